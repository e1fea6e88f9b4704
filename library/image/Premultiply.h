// Colours multiplied with their alpha, and back.
#pragma once

#include "library/image/BaseImage.h"

#include <array>
#include <cstdint>

namespace ReRuv {

using AlphaTable = std::array<std::array<uint8_t, 256>, 256>; // [colour][alpha]
const AlphaTable& PremultiplyTable();                         // colour x alpha / 255
const AlphaTable& UnpremultiplyTable(); // 255 x colour / alpha, at most 255; 0 for alpha 0

// An image with alpha becomes premultiplied ARGB8, one without stays as it is. -1 leaves it unchanged.
int PremultiplyBaseImageAlpha(BaseImage& image);

} // namespace ReRuv
