// The filters themselves, on plain ARGB8 images. Source and target are different images, and of one size
// where nothing else is said. `premultiplied`: the colours are multiplied with their alpha and stay so.
#pragma once

#include "library/image/BaseImage.h"
#include "library/image/ColorValue.h"

#include <array>
#include <cstdint>

namespace ReRuv {

// Shades of grey, tinted by a blue and a red colour difference of -100 to 100.
void FilterMono(const BaseImage& source, BaseImage& target, float blueDifference, float redDifference);

enum BrightnessCompare { ClipLess = 2, ClipGreater = 5 };
// Clipped pixels get the fill colour or keep what the target shows; all others are copied.
void FilterBrightClip(const BaseImage& source, BaseImage& target, BrightnessCompare compare, float border,
                      const ColorLevels* fill, bool premultiplied);

// Stretches the lightness from `darkest` to `brightest` over the full range.
void FilterBrightnessScale(const BaseImage& source, BaseImage& target, int darkest, int brightest,
                           bool premultiplied);

// Hue in degrees, saturation and brightness in percent, -100 to 100.
void FilterHsb(const BaseImage& source, BaseImage& target, bool absoluteHue, float hue, float saturation,
               float brightness, bool premultiplied);

void FilterInvert(const BaseImage& source, BaseImage& target, bool premultiplied);

struct LevelSettings { // 0 to 255
    float inputLow = 0, inputHigh = 255;
    float gamma = 1;
    float outputLow = 0, outputHigh = 255;
};
void FilterLevel(const BaseImage& source, BaseImage& target, const LevelSettings& levels, bool premultiplied);

void FilterTwoColor(const BaseImage& source, BaseImage& target, float threshold, ColorLevels darker,
                    ColorLevels brighter, bool premultiplied);

// The first row of the gradient, from dark to bright, gives the new colours.
void FilterGradientMap(const BaseImage& source, BaseImage& target, const BaseImage& gradient, bool reverse,
                       bool premultiplied);

void FilterReplacement(const BaseImage& source, BaseImage& target, const ColorLevels& find, ColorLevels put,
                       bool premultiplied);
void FilterPremultipliedAlpha(const BaseImage& source, BaseImage& target);
void FilterInterpolatedAlpha(const BaseImage& source, BaseImage& target);

// The first weight is the pixel's own; each other one counts on both sides, and together they are 1.
constexpr int GaussWeightCount(int width) { return width <= 8 ? 4 : width <= 16 ? 8 : 16; }
std::array<float, 16> GaussWeightTable(int count, float strength);

// Reaches 6, 14 or 30 pixels to each side. What lies beyond the edge looks like the edge.
void FilterGauss(const BaseImage& source, BaseImage& target, int width, float strength);

// Averages blocks of 2, 4 or 8 pixels a side; the target is as much smaller.
void FilterDownScale(const BaseImage& source, BaseImage& target, int factor);

// `type` is a GraphBlendFilterType, `ratio` 0 to 1 says how much of the blend shows.
void FilterBlend(const BaseImage& source, const BaseImage& blend, BaseImage& target, int type, float ratio);
// Selectors for red, green, blue, alpha: 0 to 3 a channel of the source, 4 to 7 of the other image.
void FilterChannelMix(const BaseImage& source, const BaseImage& blend, BaseImage& target,
                      const std::array<int, 4>& selectors);

// Y is the first byte of the source's pixels, U and V the first two of the others; `across` x `down` pixels
// share them. With `alphaHalf` the source is twice as wide as the target and its right half gives the alpha.
void FilterYuvToRgb(const BaseImage& source, const BaseImage& uv, BaseImage& target, int across, int down,
                    bool alphaHalf);

} // namespace ReRuv
