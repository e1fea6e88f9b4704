// Colours as numbers in the pixel format of any image (for the format of the screen see
// graphics/ScreenColor.h). Levels of red, green, blue and alpha run from 0 to 255.
#pragma once

#include "library/image/ColorFormat.h"

#include <cstdint>

namespace ReRuv {

struct BaseImage;

struct ColorLevels {
    int red = 0, green = 0, blue = 0, alpha = 0;
    bool operator==(const ColorLevels&) const = default;
};

// 0xAARRGGBB, from the low byte of each.
constexpr uint32_t PackColorARGB(int red, int green, int blue, int alpha) {
    return uint32_t(alpha & 255) << 24 | uint32_t(red & 255) << 16 | uint32_t(green & 255) << 8 |
           uint32_t(blue & 255);
}
constexpr ColorLevels UnpackColorARGB(uint32_t color) {
    return {int(color >> 16 & 255), int(color >> 8 & 255), int(color & 255), int(color >> 24)};
}

struct FloatColor {
    float red = 0, green = 0, blue = 0, alpha = 0;
};
constexpr FloatColor MakeFloatColor(float red, float green, float blue, float alpha) {
    return {red, green, blue, alpha};
}

// A pixel of this format. For a palette it is the index of the nearest colour, the lowest if several are
// equally near.
uint32_t MakeColorValue(const ColorFormat& format, int red, int green, int blue, int alpha);
// A channel that the format lacks gives 0.
ColorLevels SplitColorValue(const ColorFormat& format, uint32_t pixel);

// These conversions know no denormals, infinities or rounding.
float HalfToFloat(uint16_t half);
uint16_t FloatToHalf(float value);

// Slow access to single pixels of any format. Both calls unpack a compressed image first. -1 outside of the
// image and for formats that can't be read.
int GetBaseImagePixel(BaseImage& image, int x, int y, ColorLevels& levels);
int SetBaseImagePixel(BaseImage& image, int x, int y, const ColorLevels& levels);

// Fast and without checks, only for mask formats. Narrow channels get low bits of 0.
uint32_t GetBaseImagePixelARGB(const BaseImage& image, int x, int y);

int FindHighestPaletteIndexUsed(const BaseImage& image); // -1 for an image without a palette

} // namespace ReRuv
