// Graphs and colours in the depth of the screen, 16 or 32 bits. The kernels draw only between equal formats.
#pragma once

#include "library/graphics/software/SoftwareImage.h"

namespace ReRuv {

uint32_t RawColor(int format, uint32_t color); // from 0xFFRRGGBB

// An empty image of a format with alpha and holes as in the model; not valid without memory. The key is
// 0xFFRRGGBB.
SoftwareImage MakeImageLike(const SoftwarePixels& model, IntSize size, int format, uint32_t key);

// Copies a whole image to a place in one of the other depth. Holes stay holes, and no colour that is merely
// near the key becomes one.
void CopyToOtherDepth(SoftwareImage& to, IntPoint at, const SoftwareImage& from);

} // namespace ReRuv
