// Bytes as text of 64 letters, and back.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace ReRuv {

std::string EncodeBase64(std::span<const uint8_t> bytes); // on one line, filled up with "="
std::vector<uint8_t> DecodeBase64(std::string_view text); // letters that are none of the 64 count as zeros

} // namespace ReRuv
