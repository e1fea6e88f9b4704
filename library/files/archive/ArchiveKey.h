// Keys that scramble archives.
#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <string_view>

namespace ReRuv {

using ArchiveKey = std::array<uint8_t, 7>;

inline constexpr std::string_view DefaultArchiveKeyString = "QMVTRKLP";

uint32_t ArchiveCrc32(std::span<const uint8_t> bytes);
ArchiveKey ArchiveMakeKey(std::string_view keyString);

// Scrambles bytes, or unscrambles them again, with the key repeated endlessly; `position` is where in that
// sequence the bytes begin.
void ArchiveXorBytes(std::span<uint8_t> bytes, uint64_t position, const ArchiveKey& key);

} // namespace ReRuv
