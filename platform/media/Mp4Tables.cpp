/*
 * Walks the nested boxes of an MP4 file and rejects it when a table claims more samples than a
 * limit drawn from the file's size. `AreBelievable` calls itself for boxes that hold others, with
 * one box count shared by all levels, and reads each number through the file's callback.
 */
#include "platform/media/Mp4Tables.h"

#include <algorithm>
#include <array>
#include <string_view>

namespace Platform {
namespace {

class Tables {
public:
    explicit Tables(const MediaBytes& given) : file(given) {}

    // Checks the boxes between two file positions, and the boxes inside them.
    bool AreBelievable(int64_t at, int64_t end, int depth = 0) {
        constexpr int MostBoxes = 100'000, Deepest = 16;
        constexpr std::string_view Parents[] = {"moov", "trak", "mdia", "minf", "stbl", "moof",
                                                "traf", "mvex", "edts", "udta", "dinf"};
        while (end - at >= 8 && ++boxes < MostBoxes) {
            const auto name = ReadBytes<4>(at + 4);
            const std::string_view kind(reinterpret_cast<const char*>(name.data()), name.size());
            int64_t header = 8, size = Number(at);
            // A size of 1 means that the real one follows the name as 64 bits, which makes the
            // header 16 bytes long.
            if (size == 1) header = 16, size = Number(at + 8) << 32 | Number(at + 12);
            // Zero means up to the end; a box that claims more than its surroundings hold is cut
            // to fit.
            if (size == 0 || size > end - at) size = end - at;
            if (size < header) return true;
            const int64_t body = at + header;
            const bool isParent = depth < Deepest && std::ranges::count(Parents, kind) > 0;
            if (isParent && !AreBelievable(body, at + size, depth + 1)) return false;
            // The count follows four bytes of version and flags and, in stsz only, four of a
            // common sample size.
            if (kind == "stsz" && !CanBe(Number(body + 8))) return false;
            if (kind == "trun" && !CanBe(Number(body + 4))) return false;
            at += size;
        }
        return true;
    }

private:
    // The limit is generous, since a movie that was cut off still states its full length.
    bool CanBe(int64_t samples) const {
        // This floor of 1,048,576 decides up to a file size of 65,536 bytes; a file of 1,000,000
        // bytes may claim 16,000,000 samples.
        constexpr int64_t AlwaysFine = 1 << 20;
        return samples <= std::max(AlwaysFine, file.size * 16);
    }

    template <size_t Count>
    std::array<uint8_t, Count> ReadBytes(int64_t at) const {
        std::array<uint8_t, Count> bytes{};
        file.readAt(at, bytes);
        return bytes;
    }
    int64_t Number(int64_t at) const {
        const auto bytes = ReadBytes<4>(at);
        return int64_t(bytes[0]) << 24 | bytes[1] << 16 | bytes[2] << 8 | bytes[3];
    }

    const MediaBytes& file;
    int boxes = 0;
};

} // namespace

bool HasBelievableTables(const MediaBytes& file) { return Tables(file).AreBelievable(0, file.size); }

} // namespace Platform
