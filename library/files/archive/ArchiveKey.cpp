/*
 * Derives the seven-byte key from a string and XORs data with it repeated. As XOR undoes itself, a
 * second call with the same key and position restores the bytes.
 */
#include "library/files/archive/ArchiveKey.h"

#include <cstring>
#include <string>
#include <zlib.h>

namespace ReRuv {

uint32_t ArchiveCrc32(std::span<const uint8_t> bytes) {
    return uint32_t(crc32_z(crc32_z(0, nullptr, 0), bytes.data(), bytes.size()));
}

ArchiveKey ArchiveMakeKey(std::string_view keyString) {
    std::string whole(keyString);
    if (whole.size() < 4) whole += DefaultArchiveKeyString;
    // Characters go alternately to two halves, each with its own checksum: "ABCDE" gives "ACE" and
    // "BD".
    std::string halves[2];
    for (size_t i = 0; i < whole.size(); ++i) halves[i % 2] += whole[i];
    ArchiveKey key;
    for (size_t half = 0; half < 2; ++half) {
        const auto* bytes = reinterpret_cast<const uint8_t*>(halves[half].data());
        const uint32_t checksum = ArchiveCrc32({bytes, halves[half].size()});
        // Four bytes of the first checksum and three of the second fill the key.
        std::memcpy(key.data() + 4 * half, &checksum, 4 - half);
    }
    return key;
}

void ArchiveXorBytes(std::span<uint8_t> bytes, uint64_t position, const ArchiveKey& key) {
    // The repeated key looks the same again after as many 64-bit words as it has bytes.
    constexpr size_t Words = 2 * std::tuple_size_v<ArchiveKey>;
    uint64_t pattern[Words];
    auto* patternBytes = reinterpret_cast<uint8_t*>(pattern);
    for (size_t i = 0; i < sizeof pattern; ++i) patternBytes[i] = key[(position + i) % key.size()];

    uint8_t* at = bytes.data();
    size_t left = bytes.size();
    for (; left >= sizeof pattern; left -= sizeof pattern, at += sizeof pattern) {
        uint64_t words[Words];
        std::memcpy(words, at, sizeof words);
        for (size_t i = 0; i < Words; ++i) words[i] ^= pattern[i];
        std::memcpy(at, words, sizeof words);
    }
    // The pattern is 112 bytes, sixteen whole keys, so after each full block the rest starts again
    // at its beginning.
    for (size_t i = 0; i < left; ++i) at[i] ^= patternBytes[i];
}

} // namespace ReRuv
