#include "library/graphics/software/DrawState.h"

#include "library/graphics/software/SoftwareDraw.h"

#include <algorithm>

namespace ReRuv {

constinit SoftwareDrawState softwareDrawState;

void MemImgSetDrawArea(const IntRect& area) { softwareDrawState.area = area; }

void MemImgSetBlendMode(int mode, int param) {
    softwareDrawState.blendMode = mode;
    softwareDrawState.blendParam = std::clamp(param, 0, 255);
}

void MemImgSetBright(uint32_t bright) { softwareDrawState.bright = bright; }

void MemImgSetBlendGraphParams(int border, int range) {
    const int width = std::clamp(range, 0, 255) + 1;
    const int threshold = std::clamp(border, 0, 255) * (65536 / width + 256) / 256;
    for (int i = 0; i < 256; ++i)
        softwareDrawState.graphWeights[size_t(i)] =
            uint8_t(std::clamp(i * 256 / width + 256 - threshold, 0, 255));
}

} // namespace ReRuv
