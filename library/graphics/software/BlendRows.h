// Blends a row of source pixels, or a single colour, into a row of the target. A BlendRule is made once for
// each draw, and selects the function that blends the rows.
#pragma once

#include <cstdint>

namespace ReRuv {

struct BlendRule {
    enum Mode { Copy, Blend, Add, Subtract, Multiply, WeightedMultiply };
    enum Source {
        Solid, // one colour
        Opaque,
        Keyed,       // pixels equal to the key are left out
        Weighted,    // each pixel is weighted by alpha / 256
        Translucent, // the same, but transparent pixels are left out and an alpha of 255 is fully opaque
    };

    Mode mode = Copy;
    Source source = Opaque;
    bool hasGraph = false; // a blend graph gives each pixel a weight
    bool hasBright = false;

    uint32_t param = 255; // the blend parameter; Copy and Multiply ignore it
    uint32_t bright = 0;  // 0x__RRGGBB
    uint32_t key = 0;
    bool inverted = false;    // draws the complement of the colour
    bool paintsClear = false; // Multiply paints transparent pixels black in place of leaving them out
};

// Draws `count` pixels from `from` (a single one for `Solid`) over those at `to`. With a blend graph,
// `weights` has a byte for each pixel.
using BlendRow = void (*)(const BlendRule& rule, void* to, const uint32_t* from, const uint8_t* weights,
                          int count);

BlendRow ChooseBlendRow32(const BlendRule& rule);
// Source pixels take 32 bits: a 5-6-5 word, then a byte of alpha.
BlendRow ChooseBlendRow16(const BlendRule& rule);

} // namespace ReRuv
