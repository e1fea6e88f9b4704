/*
 * Unpacks one LZ stream: a 9-byte header with both sizes and the escape byte, then literal bytes
 * mixed with items that begin with the escape. `ArchiveLzDecode` checks the sizes and allocates
 * the whole output first, so the body is decoded into a buffer of fixed size. `DecodeBody`
 * switches between runs of literals and matches, which repeat earlier output. A stream counts as
 * good only if its items fill that buffer exactly.
 */
#include "library/files/archive/LzDecoder.h"

#include "library/files/ByteReader.h"

#include <algorithm>
#include <cstring>

namespace ReRuv {
namespace {

constexpr size_t HeaderSize = 9;
constexpr uint64_t LargestGain = 2049; // 4 bytes may stand for 8195
constexpr size_t Step = 16;

// Copies what lies `distance` bytes back, which may reach into the copy itself.
void CopyMatch(uint8_t* out, size_t distance, size_t length, size_t room) {
    const uint8_t* from = out - distance;
    // Whole steps may write up to 15 bytes past the match, hence the spare room; later output
    // overwrites them. With a distance under 16, source and target of one step would overlap.
    if (distance >= Step && room >= length + Step) {
        for (size_t done = 0; done < length; done += Step) std::memcpy(out + done, from + done, Step);
        return;
    }
    while (length > 0) {
        // The usable source grows with each copy: distance 3 and length 10 are copied as 3, 6 and
        // 1 bytes.
        const size_t part = std::min(length, size_t(out - from));
        std::memcpy(out, from, part);
        out += part;
        length -= part;
    }
}

// Copies up to the next escape byte, or as far as both sides have room. Gives the number of bytes copied.
size_t CopyLiterals(const uint8_t* in, size_t inSize, uint8_t* out, size_t outSize, uint8_t escape) {
    const size_t limit = std::min(inSize, outSize);
    const uint64_t pattern = escape * 0x0101010101010101u;
    size_t done = 0;
    for (; done + 8 <= limit; done += 8) {
        uint64_t eight;
        std::memcpy(&eight, in + done, 8);
        std::memcpy(out + done, &eight, 8);
        const uint64_t difference = eight ^ pattern;
        // Sets the high bit of each byte equal to the escape. A borrow can give false hits only
        // above a true one, so the lowest hit is exact.
        const uint64_t hits = (difference - 0x0101010101010101u) & ~difference & 0x8080808080808080u;
        if (hits) return done + size_t(std::countr_zero(hits)) / 8;
    }
    while (done < limit && in[done] != escape) {
        out[done] = in[done];
        ++done;
    }
    return done;
}

bool DecodeBody(std::span<const uint8_t> body, uint8_t escape, std::span<uint8_t> decoded) {
    const uint8_t* in = body.data();
    const uint8_t* const inEnd = in + body.size();
    uint8_t* out = decoded.data();
    uint8_t* const outEnd = out + decoded.size();
    while (in < inEnd) {
        const size_t literals = CopyLiterals(in, size_t(inEnd - in), out, size_t(outEnd - out), escape);
        in += literals;
        out += literals;
        if (in == inEnd) break;
        if (*in != escape || inEnd - in < 2) return false; // no room left, or half an item
        const uint8_t given = in[1];
        in += 2;
        if (given == escape) {
            if (out == outEnd) return false;
            *out++ = escape;
            continue;
        }
        // The escape itself can't be a code, so codes from there up are stored one higher: with
        // escape 5, a stored 6 means code 5.
        const unsigned code = given > escape ? given - 1u : given;
        const size_t distanceBytes = (code & 3) + 1;
        const size_t lengthBytes = code >> 2 & 1;
        if (distanceBytes > 3 || size_t(inEnd - in) < distanceBytes + lengthBytes) return false;
        size_t length = code >> 3;
        if (lengthBytes) length |= size_t(*in++) << 5;
        length += 4;
        size_t distance = 1;
        for (size_t i = 0; i < distanceBytes; ++i) distance += size_t(*in++) << 8 * i;
        const size_t room = size_t(outEnd - out);
        if (distance > size_t(out - decoded.data()) || length > room) return false;
        CopyMatch(out, distance, length, room);
        out += length;
    }
    return out == outEnd;
}

} // namespace

std::optional<std::vector<uint8_t>> ArchiveLzDecode(std::span<const uint8_t> stream, uint64_t maximumSize) {
    ByteReader header(stream);
    const uint64_t decodedSize = header.U32(), storedSize = header.U32();
    const uint8_t escape = header.U8();
    if (!header.ok() || storedSize < HeaderSize || storedSize > stream.size()) return std::nullopt;
    if (decodedSize > maximumSize || decodedSize / LargestGain > storedSize) return std::nullopt;
    std::vector<uint8_t> decoded(static_cast<size_t>(decodedSize));
    if (!DecodeBody(stream.subspan(HeaderSize, size_t(storedSize) - HeaderSize), escape, decoded))
        return std::nullopt;
    return decoded;
}

} // namespace ReRuv
