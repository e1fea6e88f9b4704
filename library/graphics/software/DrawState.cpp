/*
 * Stores the draw settings in the form that the blend code reads, with the blend parameters
 * clamped to a byte.
 */
#include "library/graphics/software/DrawState.h"

#include <algorithm>

namespace ReRuv {

void MemImgSetDrawArea(SoftwareDrawState& state, const IntRect& area) { state.area = area; }

void MemImgSetBlendMode(SoftwareDrawState& state, int mode, int param) {
    state.blendMode = mode;
    state.blendParam = std::clamp(param, 0, 255);
}

void MemImgSetBright(SoftwareDrawState& state, uint32_t bright) { state.bright = bright; }

void MemImgSetBlendGraphParams(SoftwareDrawState& state, int border, int range) {
    const int width = std::clamp(range, 0, 255) + 1;
    // A small range gives a steep step: with border 100 and range 0 the threshold is 25700, and
    // the values 99, 100 and 101 get the weights 0, 156 and 255.
    const int threshold = std::clamp(border, 0, 255) * (65536 / width + 256) / 256;
    for (int i = 0; i < 256; ++i)
        state.graphWeights[size_t(i)] = uint8_t(std::clamp(i * 256 / width + 256 - threshold, 0, 255));
}

} // namespace ReRuv
