/*
 * Scales colours by their alpha, with lookup tables for single values and directly for whole
 * images. Each table is built at its first request and then kept. The image path unpacks blocks,
 * copies into a new ARGB8 image, scales it there and only then replaces the caller's image.
 */
#include "library/image/Premultiply.h"

#include "library/image/BlockCompression.h"
#include "library/image/ConvertBlit.h"

#include <algorithm>

namespace ReRuv {
namespace {

template <class Rule>
AlphaTable MakeTable(Rule rule) {
    AlphaTable table;
    for (int color = 0; color < 256; ++color)
        for (int alpha = 0; alpha < 256; ++alpha)
            table[size_t(color)][size_t(alpha)] = uint8_t(rule(color, alpha));
    return table;
}

} // namespace

const AlphaTable& PremultiplyTable() {
    // The division drops the fraction: colour 128 at alpha 128 gives 16384 / 255 = 64, and the way
    // back gives 255 * 64 / 128 = 127.
    static const AlphaTable table = MakeTable([](int color, int alpha) { return color * alpha / 255; });
    return table;
}

const AlphaTable& UnpremultiplyTable() {
    static const AlphaTable table =
        MakeTable([](int color, int alpha) { return alpha ? std::min(255, 255 * color / alpha) : 0; });
    return table;
}

int PremultiplyBaseImageAlpha(BaseImage& image) {
    if (image.format.alpha.width == 0) return 0;
    if (DecompressBaseImageDXT(image) < 0) return -1;
    BaseImage result;
    if (MakeBaseImageARGB8(image.width, image.height, result) < 0) return -1;
    CopyBaseImageAt(0, 0, image, result);
    for (int y = 0; y < result.height; ++y) {
        uint8_t* pixel = result.Row(y);
        for (int x = 0; x < result.width; ++x, pixel += 4)
            for (int i = 0; i < 3; ++i) pixel[i] = uint8_t(pixel[i] * pixel[3] / 255);
    }
    image = std::move(result);
    return 0;
}

} // namespace ReRuv
