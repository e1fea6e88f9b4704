// Hue, saturation and lightness of eight pixels at a time, in whole numbers; games show how they are rounded.
#pragma once

#include "library/image/BaseImage.h"
#include "library/image/filter/Pixels.h"

#include <algorithm>
#include <cstdint>
#include <cstring>

// The compiler warns that calls pass vectors of this size differently for different processors. Everything
// here is inlined into one loop, so no such call is left.
#pragma GCC diagnostic ignored "-Wpsabi"

namespace ReRuv {

using Levels = int32_t __attribute__((vector_size(32))); // one number for each pixel

struct Colors {
    Levels red, green, blue;
};

constexpr int HueTurn = 1536; // red 0, green 512, blue 1024

inline Levels Each(int level) { return Levels{} + level; }
inline Levels Smaller(Levels a, Levels b) { return a < b ? a : b; }
inline Levels Larger(Levels a, Levels b) { return a > b ? a : b; }
inline Levels ClampLevels(Levels levels) { return Smaller(Larger(levels, Each(0)), Each(255)); }

// Exact for numbers up to 65536. 0 divided by 0 is 0.
inline Levels DivideLevels(Levels value, Levels by) {
    using Floats = float __attribute__((vector_size(32)));
    return __builtin_convertvector(__builtin_convertvector(value, Floats) /
                                       __builtin_convertvector(Larger(by, Each(1)), Floats),
                                   Levels);
}

struct Hsl {
    Levels hue, saturation; // saturation 0 to 256
    Levels lightness;       // 0 to 255
    Levels leader;          // the hue of the strongest channel: 0, 512 or 1024
    Levels lean;            // from `leader` to the pixel's hue, -256 to 256

    explicit Hsl(const Colors& colors) {
        const auto& [red, green, blue] = colors;
        const Levels most = Larger(Larger(red, green), blue), least = Smaller(Smaller(red, green), blue);
        const Levels spread = most - least;
        lightness = (most + least) >> 1;
        saturation = DivideLevels(spread * 256, lightness <= 128 ? most + least : 512 - most - least);
        leader = red == most ? Each(0) : green == most ? Each(512) : Each(1024);
        const Levels next = red == most ? green : green == most ? blue : red;
        const Levels last = red == most ? blue : green == most ? red : green;
        lean = DivideLevels((most - last) * 256, spread) - DivideLevels((most - next) * 256, spread);
        hue = leader + lean;
        hue += hue < 0 ? Each(HueTurn) : Each(0);
    }

    Colors Pure() const { // the same hue, fully saturated
        const Levels next = Larger(lean, Each(0)), last = Larger(-lean, Each(0));
        return {leader == 0     ? Each(255)
                : leader == 512 ? last
                                : next,
                leader == 512 ? Each(255)
                : leader == 0 ? next
                              : last,
                leader == 1024  ? Each(255)
                : leader == 512 ? next
                                : last};
    }
};

// The fully saturated colours of these hues.
inline Colors PureColors(Levels hue) {
    return {ClampLevels(Larger(511 - hue, hue - 1024)), ClampLevels(Smaller(hue, 1023 - hue)),
            ClampLevels(Smaller(hue - 512, 1535 - hue))};
}

// Mixes grey into pure colours (0 none, 256 all) and gives them a lightness.
inline Colors HslColors(const Colors& pure, Levels grey, Levels lightness) {
    const Levels dark = 2 * Smaller(lightness, Each(128)), light = 2 * Larger(lightness - 128, Each(0));
    const auto shade = [&](Levels color) {
        color += ((128 - color) * grey) >> 8;
        return Smaller(((dark * color) >> 8) + (((255 - color) * light) >> 8), Each(255));
    };
    return {shade(pure.red), shade(pure.green), shade(pure.blue)};
}

template <class Change>
ALSO_FOR_AVX2 __attribute__((flatten)) void ChangeHueRow(const uint8_t* from, uint8_t* to, int width,
                                                         Change change) {
    const auto changeEight = [&](const uint8_t* pixelsAt, uint8_t* changed) {
        Levels pixels;
        std::memcpy(&pixels, pixelsAt, sizeof pixels);
        const auto [red, green, blue] = change(Colors{pixels >> 16 & 255, pixels >> 8 & 255, pixels & 255});
        pixels = (pixels & int(0xFF000000)) | red << 16 | green << 8 | blue;
        std::memcpy(changed, &pixels, sizeof pixels);
    };
    int x = 0;
    for (; x + 8 <= width; x += 8) changeEight(from + x * 4, to + x * 4);
    uint8_t rest[sizeof(Levels)] = {};
    std::copy_n(from + x * 4, (width - x) * 4, rest);
    changeEight(rest, rest);
    std::copy_n(rest, (width - x) * 4, to + x * 4);
}

// Gives `change` the colours of all pixels, never premultiplied, and stores what it returns.
template <class Change>
void ChangeHues(const BaseImage& source, BaseImage& target, bool premultiplied, Change change) {
    const auto mapRow = [&](const uint8_t* from, uint8_t* to, const AlphaTable& table) {
        for (int x = 0; x < target.width; ++x) {
            const ArgbPixel mapped = MapColor(ReadArgb(from + x * 4), table);
            std::memcpy(to + x * 4, &mapped, 4);
        }
    };
    for (int y = 0; y < target.height; ++y) {
        const uint8_t* from = source.Row(y);
        uint8_t* to = target.Row(y);
        if (premultiplied) mapRow(from, to, UnpremultiplyTable());
        ChangeHueRow(premultiplied ? to : from, to, target.width, change);
        if (premultiplied) mapRow(to, to, PremultiplyTable());
    }
}

} // namespace ReRuv
