// The positions of the channels in 16-bit and 32-bit pixels.
#pragma once

#include <array>
#include <cstdint>

namespace ReRuv {

constexpr uint32_t ColorBits = 0xFFFFFF; // the colour in a 32-bit pixel; the top byte is alpha or unused

struct PixelField {
    int shift, width;
    int brightShift; // position of the channel's byte in a colour 0x__RRGGBB

    constexpr uint32_t Mask() const { return ((1u << width) - 1) << shift; }
    constexpr int Of(uint32_t pixel) const { return int((pixel & Mask()) >> shift); }
};

struct PixelFields {
    std::array<PixelField, 3> colors; // red, green, blue
    int alphaShift;                   // alpha is one byte, in images that have it

    constexpr uint32_t AlphaOf(uint32_t pixel) const { return pixel >> alphaShift & 0xFF; }
    constexpr uint32_t FromRgb(uint32_t rgb) const {
        uint32_t pixel = 0;
        for (const PixelField& field : colors)
            pixel |= (rgb >> field.brightShift & 0xFF) >> (8 - field.width) << field.shift;
        return pixel;
    }
};

constexpr PixelFields Fields16{{{{11, 5, 16}, {5, 6, 8}, {0, 5, 0}}}, 16};
constexpr PixelFields Fields32{{{{16, 8, 16}, {8, 8, 8}, {0, 8, 0}}}, 24};

} // namespace ReRuv
