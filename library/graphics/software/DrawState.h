// What the calls of SoftwareDraw.h share: set before a draw, read while it runs.
#pragma once

#include "library/core/GraphicsTypes.h"

#include <array>
#include <cstdint>

namespace ReRuv {

struct SoftwareDrawState {
    IntRect area;
    int blendMode = 0, blendParam = 255;
    uint32_t bright = 0xFFFFFF;
    std::array<uint8_t, 256> graphWeights{}; // by the byte of the blend graph
};

extern SoftwareDrawState softwareDrawState;

constexpr uint32_t ColorBits = 0xFFFFFF; // of a 32-bit pixel; the top byte is alpha or belongs to no colour

inline bool HasBright(const SoftwareDrawState& state) { return (state.bright & ColorBits) != ColorBits; }

} // namespace ReRuv
