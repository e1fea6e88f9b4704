// Data kept inside the program as text. The build makes one of each file in a folder "packed" of the library:
//
//     #include "library/font/packed/FallbackGlyphSheet.txt.h"
//     auto bytes = UnpackEmbedded(Packed::FallbackGlyphSheet);
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

namespace ReRuv {

// The text is an LZ stream as `BytesToBase64Text` writes it. Nothing for a damaged text.
std::optional<std::vector<uint8_t>> UnpackEmbedded(std::string_view text);

} // namespace ReRuv
