/*
 * Packs bytes into an LZ stream: a nine-byte header, then plain bytes mixed with references to
 * earlier ones. A greedy loop looks up earlier places whose next four bytes hash alike, through a
 * table of newest places and a chain of older ones, and takes the longest match it meets.
 * References open with the escape byte, the rarest one in the input, so that few plain bytes need
 * doubling.
 */
#include "authoring/LzEncoder.h"

#include "library/files/ByteWriter.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <utility>

namespace Authoring {

using ReRuv::ByteWriter;

std::vector<uint8_t> EncodeLz(std::span<const uint8_t> bytes) {
    std::array<size_t, 256> counts{};
    for (const uint8_t byte : bytes) ++counts[byte];
    const uint8_t escape = uint8_t(std::ranges::min_element(counts) - counts.begin());

    // Longest - Shortest = 8191 fills the 5 + 8 length bits, and Farthest - 1 fills three distance
    // bytes.
    constexpr size_t Shortest = 4, Longest = 8195, Farthest = 1 << 24, Tries = 32, None = ~size_t(0);
    std::vector<size_t> newest(1 << 16, None), older(bytes.size(), None);
    const auto remember = [&](size_t at) {
        if (at + Shortest > bytes.size()) return None;
        uint32_t four;
        std::memcpy(&four, &bytes[at], 4);
        size_t& head = newest[four * 2654435761u >> 16];
        older[at] = head;
        return std::exchange(head, at);
    };

    ByteWriter out;
    out.U32(uint32_t(bytes.size()));
    out.U32(0);
    out.U8(escape);
    for (size_t at = 0; at < bytes.size();) {
        size_t bestLength = 0, bestDistance = 0;
        size_t candidate = remember(at);
        for (size_t tries = 0; tries < Tries && candidate != None && at - candidate <= Farthest; ++tries) {
            size_t length = 0;
            while (length < Longest && at + length < bytes.size() &&
                   bytes[candidate + length] == bytes[at + length])
                ++length;
            if (length > bestLength) bestLength = length, bestDistance = at - candidate;
            candidate = older[candidate];
        }
        // Wraps around without a match, but the length of 0 then picks the plain byte.
        const size_t field = bestDistance - 1;
        const int distanceBytes = field < 256 ? 1 : field < 65536 ? 2 : 3;
        if (bestLength < Shortest || bestLength <= size_t(3 + distanceBytes)) {
            out.U8(bytes[at]);
            if (bytes[at] == escape) out.U8(escape);
            ++at;
            continue;
        }
        // Length 40 at distance 300 gives 36 here, code 4 << 3 | 4 | 1 = 37, then the bytes 1,
        // 0x2B and 0x01. Codes from the escape upwards move up by one, so a doubled escape can
        // only mean a plain byte; the highest code, 254, still fits.
        const size_t length = bestLength - Shortest;
        const unsigned code =
            unsigned(length & 31) << 3 | (length > 31 ? 4u : 0u) | unsigned(distanceBytes - 1);
        out.U8(escape);
        out.U8(uint8_t(code >= escape ? code + 1 : code));
        if (length > 31) out.U8(uint8_t(length >> 5));
        for (int i = 0; i < distanceBytes; ++i) out.U8(uint8_t(field >> 8 * i));
        // Places inside the match join the chains too, so later matches can start there.
        for (const size_t end = at + bestLength; ++at < end;) remember(at);
    }
    out.Patch(4, uint32_t(out.Position()));
    return out.Take();
}

} // namespace Authoring
