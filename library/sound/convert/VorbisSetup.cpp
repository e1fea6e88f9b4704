#include "library/sound/convert/VorbisSetup.h"

#include <ogg/ogg.h>

#include <algorithm>
#include <bit>
#include <cerrno>
#include <cstring>
#include <map>
#include <optional>
#include <string_view>
#include <vector>

namespace ReRuv {
namespace {

constexpr int HeaderCount = 3; // the setup is the last
constexpr std::string_view FirstHeader = "\1vorbis", SetupHeader = "\5vorbis";
constexpr size_t MostStreams = 256;     // that begin side by side
constexpr int64_t MostEntries = 65536;  // in one codebook
constexpr int64_t MostValues = 1 << 23; // in all codebooks of a stream

bool StartsWith(const ogg_packet& packet, std::string_view mark) {
    return std::string_view(reinterpret_cast<const char*>(packet.packet), size_t(packet.bytes))
        .starts_with(mark);
}

// Reads the numbers of a setup header; past its end they are -1.
class SetupBits {
public:
    explicit SetupBits(const ogg_packet& packet) {
        oggpack_readinit(&bits, packet.packet, int(packet.bytes));
        Skip(8 * int64_t(SetupHeader.size()));
    }
    int64_t Read(int count) { return oggpack_read(&bits, count); }
    void Skip(int64_t count) {
        for (; count > 0; count -= 32) oggpack_adv(&bits, int(std::min<int64_t>(count, 32)));
    }

private:
    oggpack_buffer bits;
};

// The number of values per dimension: the highest n with n^dimensions <= entries.
int64_t LookupValues(int64_t entries, int64_t dimensions) {
    int64_t values = 1;
    const auto fits = [&](int64_t base) {
        int64_t product = 1;
        for (int64_t i = 0; i < dimensions && product <= entries; ++i) product *= base;
        return product <= entries;
    };
    while (dimensions > 0 && fits(values + 1)) ++values;
    return values;
}

// Skips the codeword lengths; false when they are damaged.
bool SkipLengths(SetupBits& bits, int64_t entries) {
    const bool isOrdered = bits.Read(1);
    if (isOrdered) {
        bits.Skip(5);
        int64_t done = 0;
        for (int length = 0; length < 32 && done < entries; ++length) {
            const int64_t count = bits.Read(std::bit_width(uint64_t(entries - done)));
            if (count < 0) return false;
            done += count;
        }
        return done == entries;
    }
    const bool hasGaps = bits.Read(1);
    for (int64_t i = 0; i < entries; ++i)
        if (!hasGaps || bits.Read(1)) bits.Skip(5);
    return true;
}

bool IsSaneSetup(const ogg_packet& packet) {
    SetupBits bits(packet);
    int64_t allValues = 0;
    for (int64_t books = bits.Read(8) + 1; books > 0; --books) {
        bits.Skip(24);
        const int64_t dimensions = bits.Read(16), entries = bits.Read(24);
        allValues += entries * std::max<int64_t>(dimensions, 1);
        if (entries < 0 || entries > MostEntries || allValues > MostValues || !SkipLengths(bits, entries))
            return false;
        const int64_t lookup = bits.Read(4);
        if (lookup == 0) continue;
        bits.Skip(2 * 32);
        const int64_t size = bits.Read(4) + 1;
        bits.Skip(1 + size * (lookup == 1 ? LookupValues(entries, dimensions) : entries * dimensions));
    }
    return true;
}

// Collects the headers of one stream from its pages.
class Headers {
public:
    explicit Headers(int serial) { ogg_stream_init(&stream, serial); }
    ~Headers() { ogg_stream_clear(&stream); }
    Headers(const Headers&) = delete;

    bool AreDone() const { return count == HeaderCount; }

    // Gives the setup when the page completes it; it is valid until the next call.
    std::optional<ogg_packet> Add(ogg_page& page) {
        ogg_stream_pagein(&stream, &page);
        ogg_packet packet;
        while (!AreDone() && ogg_stream_packetout(&stream, &packet) > 0) {
            if (count == 0 && !StartsWith(packet, FirstHeader)) count = HeaderCount - 1; // not Vorbis
            ++count;
            if (StartsWith(packet, SetupHeader)) return packet;
        }
        return {};
    }

private:
    ogg_stream_state stream;
    int count = 0; // headers seen
};

} // namespace

// Takes the pages apart as libvorbis does, just before it gets them.
class VorbisSetups {
public:
    VorbisSetups() { ogg_sync_init(&sync); }
    ~VorbisSetups() { ogg_sync_clear(&sync); }
    VorbisSetups(const VorbisSetups&) = delete;

    // Gets the bytes of the file in order. False for a setup that makes no sense.
    bool Accept(std::span<const uint8_t> next) {
        char* room = ogg_sync_buffer(&sync, long(next.size()));
        if (!room) return false;
        std::memcpy(room, next.data(), next.size());
        ogg_sync_wrote(&sync, long(next.size()));
        ogg_page page;
        while (const long used = ogg_sync_pageseek(&sync, &page)) // below 0: skipped bytes outside of pages
            if (used > 0 && !Accept(page)) return false;
        return true;
    }

    void Restart() { // the next bytes come from another place
        ogg_sync_reset(&sync);
        open.clear();
    }

    bool AreAlike() const { return areAlike; }

private:
    bool Accept(ogg_page& page) {
        const int serial = ogg_page_serialno(&page);
        // libvorbis may or may not take a second beginning for more of the same headers.
        if (ogg_page_bos(&page) && (open.size() == MostStreams || !open.try_emplace(serial, serial).second))
            return false;
        const auto headers = open.find(serial);
        if (headers == open.end()) return true;
        const std::optional<ogg_packet> setup = headers->second.Add(page);
        const bool isSane = !setup || Accept(*setup);
        if (headers->second.AreDone()) open.erase(headers);
        return isSane;
    }

    bool Accept(const ogg_packet& setup) {
        const std::span bytes(setup.packet, size_t(setup.bytes));
        if (std::ranges::equal(bytes, lastSetup)) return true; // the streams of a chain are mostly alike
        areAlike = lastSetup.empty();
        lastSetup.assign(bytes.begin(), bytes.end());
        return IsSaneSetup(setup);
    }

    ogg_sync_state sync;
    std::map<int, Headers> open; // by serial number
    std::vector<uint8_t> lastSetup;
    bool areAlike = true;
};

CheckedVorbisFile::CheckedVorbisFile(FileStream& stream)
    : file(stream), setups(std::make_unique<VorbisSetups>()) {}

CheckedVorbisFile::~CheckedVorbisFile() = default;

bool CheckedVorbisFile::AreStreamsAlike() const { return setups->AreAlike(); }

size_t CheckedVorbisFile::Read(std::span<uint8_t> out) {
    const size_t count = hasFailed ? 0 : file.Read(out);
    hasFailed = hasFailed || !setups->Accept(out.first(count));
    if (!hasFailed) return count;
    errno = EIO; // tells libvorbis that this isn't the end of the file, where it would search on
    return 0;
}

void CheckedVorbisFile::Seek(int64_t position) {
    file.Seek(position);
    setups->Restart();
}

} // namespace ReRuv
