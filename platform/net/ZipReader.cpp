/*
 * Lists the entries of a zip archive through libzip and unpacks them one at a time. Open records
 * names and sizes up front, and Read takes an index into that list. The index is also libzip's
 * own, because Open skips no entry but fails as a whole instead.
 */
#include "platform/net/ZipReader.h"

#include "platform/system/CodePages.h"
#include "platform/system/Descriptor.h"
#include "platform/system/Files.h"

#include <zip.h>

#include <algorithm>
#include <fcntl.h>

namespace Platform {
namespace {

constexpr size_t PieceSize = 81920;

// The raw and the converted name are equal if the archive marks the name as UTF-8.
std::string EntryName(zip* archive, zip_uint64_t index, int codePage) {
    const char* raw = zip_get_name(archive, index, ZIP_FL_ENC_RAW);
    const char* strict = zip_get_name(archive, index, ZIP_FL_ENC_STRICT);
    if (!raw || !strict) return {};
    std::string name = std::string_view(raw) == strict ? raw : CodePageToUtf8(raw, codePage);
    // Done after the conversion, since in page 932 the byte 0x5C can be the second half of a
    // character.
    std::ranges::replace(name, '\\', '/');
    return name;
}

} // namespace

void ZipReader::Closer::operator()(zip* archive) const { zip_discard(archive); }

std::optional<ZipReader> ZipReader::Open(const File& file, int codePage) {
    ZipReader reader;
    // libzip closes the descriptor that it takes over, so it gets a duplicate and the caller's
    // file stays open.
    Descriptor own(fcntl(file.Number(), F_DUPFD_CLOEXEC, 0));
    reader.archive.reset(zip_fdopen(own, ZIP_RDONLY, nullptr));
    zip* archive = reader.archive.get();
    if (!archive) return std::nullopt;
    own.Release(); // libzip has closed it
    for (zip_int64_t index = 0; index < zip_get_num_entries(archive, 0); ++index) {
        zip_stat_t status;
        std::string name = EntryName(archive, index, codePage);
        if (name.empty() || zip_stat_index(archive, index, 0, &status) != 0) return std::nullopt;
        reader.entries.push_back({std::move(name), status.size});
    }
    return reader;
}

bool ZipReader::Read(size_t entry, const Sink& sink) {
    const std::unique_ptr<zip_file_t, int (*)(zip_file_t*)> file(zip_fopen_index(archive.get(), entry, 0),
                                                                 zip_fclose);
    if (!file) return false;
    // Counts down the size that Open recorded. For 100000 bytes, pieces of 81920 and 18080 bring
    // it to 0; data that ends early or runs past it gives false.
    uint64_t left = entries[entry].size;
    std::vector<uint8_t> piece(PieceSize);
    while (true) {
        const zip_int64_t size = zip_fread(file.get(), piece.data(), piece.size());
        if (size <= 0) return size == 0 && left == 0;
        if (uint64_t(size) > left || !sink({piece.data(), size_t(size)})) return false;
        left -= size;
    }
}

} // namespace Platform
