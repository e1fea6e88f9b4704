// Bytes as text of 64 letters, and back.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace ReRuv {

std::string EncodeBase64(std::span<const uint8_t> bytes); // on one line, filled up with "="
std::vector<uint8_t> DecodeBase64(std::string_view text); // other characters than the 64 count as zeros

// The form of embedded packs: six letters for the length in bytes, then the bytes, and no "=".
std::string BytesToBase64Text(std::span<const uint8_t> bytes);
std::optional<std::vector<uint8_t>> Base64TextToBytes(std::string_view text); // nothing when it is too short

} // namespace ReRuv
