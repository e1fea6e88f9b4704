/*
 * Turns each target pixel's Y byte and the U and V bytes its block shares into a colour, and with
 * `alphaHalf` does the same in the right half for the alpha.
 */
#include "library/image/YuvFrames.h"
#include "library/image/filter/Kernels.h"

#include <algorithm>
#include <cstring>

namespace ReRuv {

void FilterYuvToRgb(const BaseImage& source, const BaseImage& uv, BaseImage& target, int across, int down,
                    bool alphaHalf) {
    for (int y = 0; y < target.height; ++y) {
        // Keeps odd sizes inside `uv`: row 4 with `down` 2 asks for row 2, and a `uv` of two rows
        // gives row 1.
        const int uvRow = std::min(y / down, uv.height - 1);
        for (int x = 0; x < target.width; ++x) {
            const uint8_t* difference = uv.At(std::min(x / across, uv.width - 1), uvRow);
            ArgbPixel color = YuvToColor(*source.At(x, y), difference[0], difference[1]);
            if (alphaHalf) {
                const int right = std::min(x / across + uv.width / 2, uv.width - 1);
                const uint8_t* alphaDifference = uv.At(right, uvRow);
                color.alpha =
                    YuvToColor(*source.At(x + source.width / 2, y), alphaDifference[0], alphaDifference[1])
                        .red;
            }
            std::memcpy(target.At(x, y), &color, 4);
        }
    }
}

} // namespace ReRuv
