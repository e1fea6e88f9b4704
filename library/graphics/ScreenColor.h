// Colours in the form that draws, texts and filters take: a pixel of the screen. That is a 5-6-5 word on a
// software screen of 16 bits, else 0xFFRRGGBB. The form changes with the depth, and when a card is lost for
// good: keep a colour as its levels, and make the value when it is drawn.
#pragma once

#include "library/image/ColorValue.h"

#include <cstdint>

namespace ReRuv {

uint32_t GetScreenColorValue(int red, int green, int blue); // uses the low byte of each level
inline uint32_t GetScreenColorValue(const ColorLevels& levels) {
    return GetScreenColorValue(levels.red, levels.green, levels.blue);
}

ColorLevels SplitScreenColorValue(uint32_t color); // alpha is 0

} // namespace ReRuv
