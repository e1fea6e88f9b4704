// What becomes of a row of pixels when other pixels or a colour are drawn over it. A BlendRule is made once
// for a draw; the function that it chooses runs for every row.
#pragma once

#include <cstdint>

namespace ReRuv {

struct BlendRule {
    enum Mode { Copy, Blend, Add, Subtract, Multiply, WeightedMultiply };
    enum Source {
        Solid, // one colour
        Opaque,
        Keyed,       // pixels equal to the key are left out
        Weighted,    // every pixel counts as much as its alpha says
        Translucent, // the same, but clear pixels are left out and alpha 255 counts fully
    };

    Mode mode = Copy;
    Source source = Opaque;
    bool hasGraph = false; // each pixel has a weight of its own
    bool hasBright = false;

    uint32_t param = 255; // all modes but Copy and Multiply
    uint32_t bright = 0;  // 0x__RRGGBB
    uint32_t key = 0;
    bool inverted = false;    // the complement of the colour is drawn
    bool paintsClear = false; // Multiply paints clear pixels black in place of leaving them out
};

// Draws `count` pixels from `from` (one, if solid) over those at `to`. `weights` has a byte for each when
// there is a blend graph.
using BlendRow = void (*)(const BlendRule& rule, void* to, const uint32_t* from, const uint8_t* weights,
                          int count);

BlendRow ChooseBlendRow32(const BlendRule& rule);
// Source pixels take 32 bits: a 5-6-5 word, then a byte of alpha.
BlendRow ChooseBlendRow16(const BlendRule& rule);

} // namespace ReRuv
