#include "library/graphics/ScreenColor.h"

#include "library/graphics/software/SoftwareImage.h"

namespace ReRuv {
namespace {

// Whether colours are 16-bit words: only a running software screen of 16 bits sets the default format to
// them.
bool HasWords() { return MemImgDefaultFormat() == Rgb16; }

} // namespace

uint32_t GetScreenColorValue(int red, int green, int blue) {
    const uint32_t color = PackColorARGB(red, green, blue, 255);
    return HasWords() ? Fields16.FromRgb(color) : color;
}

ColorLevels SplitScreenColorValue(uint32_t color) {
    if (HasWords()) return SplitColorValue(*MemImgGetColorFormat(Rgb16, false, false), color);
    return UnpackColorARGB(color & ColorBits);
}

} // namespace ReRuv
