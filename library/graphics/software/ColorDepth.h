// Converts graphs and colours to the screen's depth, 16 or 32 bits. Images can only be drawn to an equal
// format.
#pragma once

#include "library/graphics/software/SoftwareImage.h"

namespace ReRuv {

uint32_t RawColor(int format, uint32_t color); // from 0xFFRRGGBB

// Makes an empty image of the given format, with alpha and transparency as in `model`. It is invalid when
// there is no memory. `key` is the transparent colour as 0xFFRRGGBB.
SoftwareImage MakeImageLike(const SoftwarePixels& model, IntSize size, int format, uint32_t key);

// Copies a whole image into one of the other depth. Transparent pixels stay transparent, and colours that are
// only similar to the transparent colour stay visible.
void CopyToOtherDepth(SoftwareImage& to, IntPoint at, const SoftwareImage& from);

} // namespace ReRuv
