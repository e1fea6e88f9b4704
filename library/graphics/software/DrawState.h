// The draw settings for the calls of SoftwareDraw.h. The caller owns them, and passes them with the target
// image.
#pragma once

#include "library/core/GraphicsTypes.h"
#include "library/graphics/BlendModes.h"
#include "library/graphics/software/SoftwareImage.h"

#include <array>
#include <cstdint>

namespace ReRuv {

struct SoftwareDrawState {
    IntRect area;
    int blendMode = BlendNone, blendParam = 255;
    uint32_t bright = ColorBits;
    std::array<uint8_t, 256> graphWeights{}; // a weight for each value of the blend graph

    bool HasBright() const { return (bright & ColorBits) != ColorBits; }
};

void MemImgSetDrawArea(SoftwareDrawState& state, const IntRect& area);
void MemImgSetBlendMode(SoftwareDrawState& state, int mode, int param); // param 0 to 255
void MemImgSetBright(SoftwareDrawState& state, uint32_t bright);        // 0x__RRGGBB, white changes nothing
void MemImgSetBlendGraphParams(SoftwareDrawState& state, int border, int range); // both 0 to 255

struct SoftwareTarget {
    SoftwareImage& image;
    const SoftwareDrawState& state;
};

} // namespace ReRuv
