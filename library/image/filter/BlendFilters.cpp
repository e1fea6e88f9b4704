/*
 * Lays one image over another in a chosen blend kind, and swaps or replaces single channels
 * between two images. `FilterBlend` splits its type number into a kind and a premultiplied flag.
 * Kinds that change the alpha compute each pixel directly, while the others look up their levels
 * in a table built beforehand and mix them in by the upper alpha. `BlendPixels` runs the loop for
 * both and converts premultiplied colours before and after.
 */
#include "library/core/Math.h"
#include "library/image/filter/FilterTypes.h"
#include "library/image/filter/Kernels.h"
#include "library/image/filter/Pixels.h"

#include <algorithm>
#include <cmath>

namespace ReRuv {
namespace {

using Kind = GraphBlendFilterType;

// Raises the lower level to a power from 2 down to 0.5, passing 1 near the middle. A lower level
// of 64 becomes 16 under 0 and 127 under 255.
int SoftLight(int under, int over) {
    const float level = float(over) / 255;
    const float power = over < 128 ? 2 * (1 - level) : 0.5f / level;
    return TruncateToInt(std::pow(float(under) / 255, power) * 255);
}

// The result for one channel where the upper image covers fully.
int BlendLevels(Kind kind, int under, int over) {
    // The bright half of Overlay and HardLight. For 200 over 200 it gives ((56 * 200 + 200 * 256)
    // * 2 >> 8) - 255 = 232.
    const auto light = [=] { return ((((256 - over) * under + over * 256) * 2) >> 8) - 255; };
    // Results may leave the range of a byte, such as 510 for Add or -65025 for Burn of 0 with 0,
    // so the caller has to clamp them. Dodge treats 255 apart and Burn adds 1 to avoid dividing by
    // 0. An unknown kind leaves the lower level as it is.
    switch (kind) {
    case Kind::Normal: return over;
    case Kind::Multiple: return (over * under) >> 8;
    case Kind::Difference: return under - over;
    case Kind::Add: return under + over;
    case Kind::Screen: return 255 - (((255 - over) * (255 - under)) >> 8);
    case Kind::Overlay: return under < 128 ? (over * under * 2) >> 8 : light();
    case Kind::Dodge: return over == 255 ? 255 : (under * 256) / (255 - over);
    case Kind::Burn: return ((under - 255) * 256) / (over + 1) + 255;
    case Kind::Darken: return std::min(under, over);
    case Kind::Lighten: return std::max(under, over);
    case Kind::SoftLight: return SoftLight(under, over);
    case Kind::HardLight: return over < 128 ? (under * over * 2) >> 8 : light();
    case Kind::Exclusion: return (((128 - over) * under + over * 128) * 2) >> 8;
    default: return under;
    }
}

// Calls `blend` with each pair of pixels and stores what it returns; none of the three is premultiplied.
template <class Blend>
void BlendPixels(const BaseImage& source, const BaseImage& over, BaseImage& target, bool premultiplied,
                 Blend blend) {
    // Both other images must cover the size of the target. The two pixels are read before the
    // target is written, so the target may be one of them.
    for (int y = 0; y < target.height; ++y)
        for (int x = 0; x < target.width; ++x) {
            ArgbPixel under = ReadArgb(source.At(x, y)), upper = ReadArgb(over.At(x, y));
            if (premultiplied) {
                under = MapColor(under, UnpremultiplyTable());
                upper = MapColor(upper, UnpremultiplyTable());
            }
            ArgbPixel result = blend(under, upper);
            if (premultiplied) result = MapColor(result, PremultiplyTable());
            std::memcpy(target.At(x, y), &result, 4);
        }
}

template <class Level>
ArgbPixel EachColor(const ArgbPixel& under, const ArgbPixel& over, int alpha, Level level) {
    return {uint8_t(level(under.blue, over.blue)), uint8_t(level(under.green, over.green)),
            uint8_t(level(under.red, over.red)), uint8_t(alpha)};
}

} // namespace

void FilterBlend(const BaseImage& source, const BaseImage& blend, BaseImage& target, int type, float ratio) {
    // Type numbers from `FirstPremultiplied` on repeat the same kinds for premultiplied images.
    const bool premultiplied = type >= int(Kind::FirstPremultiplied);
    const auto kind = Kind(premultiplied ? type - int(Kind::FirstPremultiplied) : type);
    const int strength = TruncateToInt(ratio * 256);

    // These three kinds change the alpha too. In the first two a pixel whose alpha becomes 0 becomes all 0.
    if (kind == Kind::NormalWithAlpha || kind == Kind::AddWithAlpha)
        return BlendPixels(
            source, blend, target, premultiplied, [=](const ArgbPixel& under, const ArgbPixel& over) {
                // With a ratio of 1, an upper alpha of 128 over a lower alpha of 128 has a weight
                // of 128 and gives 128 * 128 + 128 * 256 = 49152, an alpha of 192.
                const int weight = (over.alpha * strength) >> 8, rest = 256 - weight;
                const int alpha = under.alpha * rest + weight * 256; // in steps of 1/256
                // Tests the very number that the kind divides by below: AddWithAlpha uses the
                // alpha in whole levels, NormalWithAlpha the finer one.
                if (alpha >> (kind == Kind::AddWithAlpha ? 8 : 0) == 0) return ArgbPixel{};
                return EachColor(under, over, alpha >> 8, [=](int below, int above) {
                    if (kind == Kind::AddWithAlpha)
                        return std::min(255, (above * weight + below * under.alpha) / (alpha >> 8));
                    return (below * under.alpha * rest + above * weight * 256) / alpha;
                });
            });
    if (kind == Kind::MultiplyAlphaOnly)
        return BlendPixels(source, blend, target, premultiplied, [=](ArgbPixel under, const ArgbPixel& over) {
            // The strength moves the alpha from its old value towards the product, and the colour
            // stays. At a ratio of 1, the alphas 200 and 128 give 100.
            const int multiplied = (over.alpha * under.alpha) >> 8;
            under.alpha = uint8_t(((multiplied - under.alpha) * strength * 255 + under.alpha * 65536) >> 16);
            return under;
        });

    // Fills all 65536 pairs of levels once for each call, so that costly kinds such as SoftLight
    // don't need a power for every pixel.
    AlphaTable levels; // [under][over]
    for (int under = 0; under < 256; ++under)
        for (int over = 0; over < 256; ++over)
            levels[size_t(under)][size_t(over)] = uint8_t(std::clamp(BlendLevels(kind, under, over), 0, 255));
    BlendPixels(source, blend, target, premultiplied, [&](const ArgbPixel& under, const ArgbPixel& over) {
        // The weight is in steps of 1/65536, and the lower alpha is kept. A level of 100 with a
        // blended level of 200 and a weight of 32768 becomes 150.
        const int weight = over.alpha * strength;
        return EachColor(under, over, under.alpha, [&](int below, int above) {
            return ((levels[size_t(below)][size_t(above)] - below) * weight + below * 65536) >> 16;
        });
    });
}

void FilterChannelMix(const BaseImage& source, const BaseImage& blend, BaseImage& target,
                      const std::array<int, 4>& selectors) {
    constexpr std::array ByteOfChannel = {2, 1, 0, 3}; // red, green, blue, alpha
    // Selectors 0 to 3 take a channel of `source` and 4 to 7 one of `blend`; any other leaves the
    // target's channel untouched. Each channel is copied over the whole image before the next, so
    // the target must be a separate image if a later channel reads one already replaced, as in a
    // swap of red and blue.
    for (size_t i = 0; i < 4; ++i) {
        const int selector = selectors[i];
        if (selector < 0 || selector > 7) continue;
        const BaseImage& from = selector < 4 ? source : blend;
        for (int y = 0; y < target.height; ++y)
            for (int x = 0; x < target.width; ++x)
                target.At(x, y)[ByteOfChannel[i]] = from.At(x, y)[ByteOfChannel[size_t(selector & 3)]];
    }
}

} // namespace ReRuv
