// Hue, saturation and lightness in whole numbers, the way the filters have always rounded them.
#pragma once

#include "library/image/ColorFormat.h"

#include <algorithm>
#include <array>
#include <cstdint>

namespace ReRuv {

inline constexpr int HueTurn = 1536; // red 0, green 512, blue 1024

// Exact division of numbers up to 65536 by 1 to 511.
inline int DivideFast(int value, int by) {
    static constexpr auto Reciprocals = [] {
        std::array<uint32_t, 512> table{};
        for (uint32_t i = 2; i < 512; ++i) table[i] = uint32_t((uint64_t(1) << 32) / i) + 1;
        return table;
    }();
    return by == 1 ? value : int(uint64_t(value) * Reciprocals[size_t(by)] >> 32);
}

struct RgbLevels {
    int red = 0, green = 0, blue = 0;
};

struct Hsl {
    int hue = 0, saturation = 0; // saturation 0 to 256
    int lightness = 0;           // 0 to 255
    RgbLevels pure;              // the same hue at its most colourful, 0 to 256

    explicit Hsl(const PaletteEntry& pixel) {
        const int red = pixel.red, green = pixel.green, blue = pixel.blue;
        const int most = std::max({red, green, blue}), least = std::min({red, green, blue}),
                  spread = most - least;
        lightness = (most + least) >> 1;
        if (spread == 0) return;
        saturation = DivideFast(spread * 256, lightness <= 128 ? most + least : 512 - most - least);
        const auto distance = [&](int level) { return DivideFast((most - level) * 256, spread); };
        const auto positive = [](int value) { return std::max(value, 0); };
        if (red == most) {
            hue = distance(blue) - distance(green);
            pure = {255, positive(hue), positive(-hue)};
        } else if (green == most) {
            hue = distance(red) - distance(blue);
            pure = {positive(-hue), 255, positive(hue)};
            hue += 512;
        } else {
            hue = distance(green) - distance(red);
            pure = {positive(hue), positive(-hue), 255};
            hue += 1024;
        }
        if (hue < 0) hue += HueTurn;
    }
};

// The most colourful colour of a hue.
inline RgbLevels PureColor(int hue) {
    const int x = hue & 255;
    switch (hue >> 8) {
    case 0: return {255, x, 0};
    case 1: return {255 - x, 255, 0};
    case 2: return {0, 255, x};
    case 3: return {0, 255 - x, 255};
    case 4: return {x, 0, 255};
    default: return {255, 0, 255 - x};
    }
}

// Mixes grey into a pure colour (0 none, 256 all) and gives it a lightness.
inline PaletteEntry HslColor(const RgbLevels& pure, int grey, int lightness, uint8_t alpha) {
    const auto level = [=](int color) {
        color += ((128 - color) * grey) >> 8;
        return uint8_t(std::min(lightness <= 128 ? (2 * lightness * color) >> 8
                                                 : color + (((255 - color) * (lightness - 128) * 2) >> 8),
                                255));
    };
    return {level(pure.blue), level(pure.green), level(pure.red), alpha};
}

} // namespace ReRuv
