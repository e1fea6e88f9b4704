#include "library/sound/convert/VorbisSetup.h"

#include "library/sound/convert/OggPages.h"

#include <algorithm>
#include <bit>
#include <map>
#include <string_view>
#include <vector>

namespace ReRuv {
namespace {

constexpr int HeaderCount = 3; // the setup is the last
constexpr std::string_view FirstHeader = "\1vorbis", SetupHeader = "\5vorbis";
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
    if (!StartsWith(packet, SetupHeader)) return false;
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

    bool Add(ogg_page& page) { // false for a setup that makes no sense
        ogg_stream_pagein(&stream, &page);
        ogg_packet packet;
        while (!AreDone() && ogg_stream_packetout(&stream, &packet) > 0) {
            if (count == 0 && !StartsWith(packet, FirstHeader)) count = HeaderCount - 1; // not Vorbis
            if (++count == HeaderCount && StartsWith(packet, SetupHeader)) return IsSaneSetup(packet);
        }
        return true;
    }

private:
    ogg_stream_state stream;
    int count = 0; // headers seen
};

// Looks for a first page in the first 64 KiB; libvorbis doesn't look further either.
bool IsOgg(FileStream& file) {
    constexpr std::string_view PageMark = "OggS";
    std::vector<uint8_t> start(65536);
    file.Seek(0);
    start.resize(file.Read(start));
    return !std::ranges::search(start, PageMark).empty();
}

} // namespace

bool HasSaneVorbisSetups(FileStream& file) {
    if (!IsOgg(file)) return true;
    OggPages pages(file);
    std::map<int, Headers> open;
    for (ogg_page page; pages.Next(page);) {
        const int serial = ogg_page_serialno(&page);
        if (ogg_page_bos(&page)) {
            open.erase(serial);
            open.try_emplace(serial, serial);
        }
        const auto headers = open.find(serial);
        if (headers == open.end()) continue;
        if (!headers->second.Add(page)) return false;
        if (headers->second.AreDone()) open.erase(headers);
    }
    return true;
}

} // namespace ReRuv
