/*
 * Changes the colours of an image pixel by pixel, by brightness, by level tables, by hue and
 * saturation, or by comparison with a given colour. Each filter first turns its settings into
 * whole numbers, finished pixels or a table. It then applies them in a small function that the
 * shared pixel loops call, except for the brightness clip, which has its own loop because it may
 * skip pixels. Where a filter takes a premultiplied flag, it measures or changes the colours with
 * the alpha divided out.
 */
#include "library/core/Math.h"
#include "library/image/filter/Hsl.h"
#include "library/image/filter/Kernels.h"
#include "library/image/filter/Pixels.h"

#include <algorithm>
#include <cmath>

namespace ReRuv {
namespace {

// Brightness in steps of 1/4096.
int Luma(const ArgbPixel& pixel) { return 2404 * pixel.green + 1224 * pixel.red + 466 * pixel.blue; }

uint8_t ClampByte(int value) { return uint8_t(std::clamp(value, 0, 255)); }

// Clamps before multiplying, because the tables take bytes.
ArgbPixel ToPixel(const ColorLevels& color, bool premultiplied) {
    const ArgbPixel pixel{ClampByte(color.blue), ClampByte(color.green), ClampByte(color.red),
                          ClampByte(color.alpha)};
    return premultiplied ? MapColor(pixel, PremultiplyTable()) : pixel;
}

ArgbPixel Straight(const ArgbPixel& pixel, bool premultiplied) {
    return premultiplied ? MapColor(pixel, UnpremultiplyTable()) : pixel;
}

using ByteMap = std::array<uint8_t, 256>;

void MapChannels(const BaseImage& source, BaseImage& target, const ByteMap& map, bool premultiplied) {
    ChangeColors(source, target, premultiplied, [&](const ArgbPixel& pixel) {
        return ArgbPixel{map[pixel.blue], map[pixel.green], map[pixel.red], pixel.alpha};
    });
}

} // namespace

// Differences of -100 to 100 become -0.5 to 0.5 and then fixed offsets for red, green and blue, by
// the usual YCbCr factors. Scaled like the brightness, they can be added before the shift; sums
// outside a byte are clamped.
void FilterMono(const BaseImage& source, BaseImage& target, float blueDifference, float redDifference) {
    const float cb = std::clamp(blueDifference / 200, -0.5f, 0.5f),
                cr = std::clamp(redDifference / 200, -0.5f, 0.5f);
    constexpr float Scale = 255.0f * 4096;
    const int red = TruncateToInt(cr * 1.402f * Scale),
              green = TruncateToInt(-(cb * 0.34414f + cr * 0.71414f) * Scale),
              blue = TruncateToInt(cb * 1.772f * Scale);
    ChangePixels(source, target, [=](const ArgbPixel& pixel) {
        const int luma = Luma(pixel);
        return ArgbPixel{ClampByte((luma + blue) >> 12), ClampByte((luma + green) >> 12),
                         ClampByte((luma + red) >> 12), pixel.alpha};
    });
}

void FilterBrightClip(const BaseImage& source, BaseImage& target, BrightnessCompare compare, float border,
                      const ColorLevels* fill, bool premultiplied) {
    // A border of 255 gives 1044480, more than the brightness of white, so `ClipGreater` then
    // clips nothing. A pixel exactly at the limit isn't clipped either way.
    const int limit = TruncateToInt(std::clamp(border / 255, 0.0f, 1.0f) * 255 * 4096);
    const ArgbPixel filled = fill ? ToPixel(*fill, premultiplied) : ArgbPixel{};
    for (int y = 0; y < target.height; ++y)
        for (int x = 0; x < target.width; ++x) {
            const ArgbPixel pixel = ReadArgb(source.At(x, y));
            const int luma = Luma(Straight(pixel, premultiplied));
            // Without `fill` a clipped pixel isn't written, and the target keeps what it held
            // there.
            const bool clipped = compare == ClipGreater ? luma > limit : luma < limit;
            if (!clipped)
                std::memcpy(target.At(x, y), &pixel, 4);
            else if (fill)
                std::memcpy(target.At(x, y), &filled, 4);
        }
}

void FilterBrightnessScale(const BaseImage& source, BaseImage& target, int darkest, int brightest,
                           bool premultiplied) {
    // The two ranges and the step up keep the divisor from being 0. A brightest level below the
    // darkest gives a negative scale, which swaps light and dark.
    darkest = std::clamp(darkest, 0, 254);
    brightest = std::clamp(brightest, 1, 255);
    if (brightest == darkest) ++brightest;
    // Stretches the range to 0 to 255 in steps of 1/4096. From 55 to 155 the scale is 10444, and a
    // lightness of 105 becomes 50 * 10444 >> 12 = 127.
    const int scale = 0xFF000 / (brightest - darkest);
    ChangeHues(source, target, premultiplied, [=](const Colors& colors) {
        const Hsl hsl(colors);
        return HslColors(hsl.Pure(), 256 - hsl.saturation,
                         ClampLevels(((hsl.lightness - darkest) * scale) >> 12));
    });
}

void FilterHsb(const BaseImage& source, BaseImage& target, bool absoluteHue, float hue, float saturation,
               float brightness, bool premultiplied) {
    // An absolute hue covers a whole turn, a relative one half a turn either way. A turn has 6 *
    // 256 steps, so 90 degrees are 384.
    const float turns = absoluteHue ? std::clamp(hue / 360, 0.0f, 1.0f) : std::clamp(hue / 360, -0.5f, 0.5f);
    const int hueShift = TruncateToInt(turns * 6 * 256);
    float colorfulness = std::clamp(saturation / 100, -1.0f, 1.0f);
    // More saturation acts five times as strongly as less: 100 gives a scale of 1536, six times
    // the old saturation, and -100 gives 0, which is grey.
    if (colorfulness > 0) colorfulness *= 5;
    const int saturationScale = TruncateToInt(colorfulness * 256) + 256;
    const int light = TruncateToInt(std::clamp(brightness / 100, -1.0f, 1.0f) * 256);

    // At most one of the two has an effect: `darker` is 256 when brightening and `lighter` is 0
    // when darkening. A brightness of 50 lifts level 100 by 155 * 128 >> 8 = 77 to 177.
    const int darker = std::min(light, 0) + 256, lighter = std::max(light, 0);

    ChangeHues(source, target, premultiplied, [=](const Colors& colors) {
        const auto brightened = [=](Levels levels) {
            return ((levels * darker) >> 8) + (((255 - levels) * lighter) >> 8);
        };
        const Hsl hsl({brightened(colors.red), brightened(colors.green), brightened(colors.blue)});
        Levels newHue = absoluteHue ? Each(hueShift) : hsl.hue + hueShift;
        // A relative shift is at most half a turn, so adding or taking away one turn brings the
        // hue back into its range.
        newHue += newHue < 0 ? Each(HueTurn) : Each(0);
        newHue -= newHue >= HueTurn ? Each(HueTurn) : Each(0);
        // The scaled saturation is capped at 256, or the share of grey would become negative.
        const Levels grey = 256 - Smaller(Each(256), (saturationScale * hsl.saturation) >> 8);
        return HslColors(PureColors(newHue), grey, hsl.lightness);
    });
}

void FilterInvert(const BaseImage& source, BaseImage& target, bool premultiplied) {
    ByteMap inverted;
    for (int i = 0; i < 256; ++i) inverted[size_t(i)] = uint8_t(255 - i);
    MapChannels(source, target, inverted, premultiplied);
}

void FilterLevel(const BaseImage& source, BaseImage& target, const LevelSettings& levels,
                 bool premultiplied) {
    const auto fraction = [](float value) { return std::clamp(value / 255, 0.0f, 1.0f); };
    const float inputHigh = fraction(levels.inputHigh), outputHigh = fraction(levels.outputHigh);
    // A low end above the high end is pulled down to it, so neither range can be negative.
    const float inputLow = std::min(fraction(levels.inputLow), inputHigh);
    const float outputLow = std::min(fraction(levels.outputLow), outputHigh);
    // The lower bound keeps a gamma of 0 from dividing by 0. A gamma of 2 gives the exponent 0.5,
    // which lifts a place of 64 to 127.
    const float exponent = 1 / std::max(levels.gamma, 0.001f);

    const int low = TruncateToInt(inputLow * 255), range = TruncateToInt(inputHigh * 255) - low;
    const int lowest = TruncateToInt(outputLow * 255), outputRange = TruncateToInt(outputHigh * 255) - lowest;
    ByteMap map;
    for (int i = 0; i < 256; ++i) {
        // With an empty range everything from its low end on is bright.
        const int place = range > 0 ? (i - low) * 256 / range : i < low ? 0 : 255;
        const float curved = std::pow(float(std::clamp(place, 0, 255)) / 255, exponent) * 255;
        // Fits the curve into the output range: for 50 to 150, a curved level of 255 gives (255 *
        // 100 + 50 * 256) >> 8 = 149.
        map[size_t(i)] = uint8_t((std::min(TruncateToInt(curved), 255) * outputRange + lowest * 256) >> 8);
    }
    MapChannels(source, target, map, premultiplied);
}

void FilterTwoColor(const BaseImage& source, BaseImage& target, float threshold, ColorLevels darker,
                    ColorLevels brighter, bool premultiplied) {
    // A brightness equal to the limit counts as bright, so a threshold of 0 makes every pixel
    // bright. The two colours replace the whole pixel, its alpha included.
    const int limit = TruncateToInt(threshold * 4096);
    const ArgbPixel dark = ToPixel(darker, premultiplied), bright = ToPixel(brighter, premultiplied);
    ChangePixels(source, target, [=](const ArgbPixel& pixel) {
        return Luma(Straight(pixel, premultiplied)) < limit ? dark : bright;
    });
}

void FilterGradientMap(const BaseImage& source, BaseImage& target, const BaseImage& gradient, bool reverse,
                       bool premultiplied) {
    std::array<ArgbPixel, 256> colors;
    // Takes 256 samples from the first row of the gradient, which needs at least one pixel. With a
    // width of 512 they lie at 0, 2, 4 and so on up to 510, so the position stays inside the row.
    for (int i = 0; i < 256; ++i) {
        const ArgbPixel color = ReadArgb(gradient.At(int(int64_t(i) * gradient.width >> 8), 0));
        colors[size_t(reverse ? 255 - i : i)] = premultiplied ? MapColor(color, PremultiplyTable()) : color;
    }
    ChangePixels(source, target, [&](const ArgbPixel& pixel) {
        return colors[size_t(Luma(Straight(pixel, premultiplied)) >> 12)];
    });
}

void FilterReplacement(const BaseImage& source, BaseImage& target, const ColorLevels& find, ColorLevels put,
                       bool premultiplied) {
    // The wanted colour stays straight because pixels are compared after their alpha is divided
    // out, while the replacement is stored as the image needs it. Other pixels are returned just
    // as they were read, so they lose nothing by rounding.
    const ArgbPixel wanted = ToPixel(find, false), replacement = ToPixel(put, premultiplied);
    ChangePixels(source, target, [=](const ArgbPixel& pixel) {
        return Straight(pixel, premultiplied) == wanted ? replacement : pixel;
    });
}

void FilterPremultipliedAlpha(const BaseImage& source, BaseImage& target) {
    ChangePixels(source, target, [](const ArgbPixel& pixel) {
        // Multiplies with a shift instead of the table that the other filters use: level 200 at
        // alpha 128 becomes 100, and 255 at alpha 255 becomes 254.
        const auto multiply = [&](int level) { return uint8_t((level * pixel.alpha) >> 8); };
        return ArgbPixel{multiply(pixel.blue), multiply(pixel.green), multiply(pixel.red), pixel.alpha};
    });
}

void FilterInterpolatedAlpha(const BaseImage& source, BaseImage& target) {
    ChangePixels(source, target,
                 [](const ArgbPixel& pixel) { return MapColor(pixel, UnpremultiplyTable()); });
}

} // namespace ReRuv
