// Data kept inside the program as text: packed images, shaders and the like.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

namespace ReRuv {

// The text is six letters of Base64 for the length, then an LZ stream in Base64. Nothing for a damaged text.
std::optional<std::vector<uint8_t>> UnpackEmbedded(std::string_view text);

} // namespace ReRuv
