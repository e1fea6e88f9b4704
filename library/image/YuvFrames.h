// Converts film frames from brightness (Y) and colour difference (U, V) to colours. Films use the limited
// range: 16 is black, 235 white. Frames come without gaps, the top row first.
#pragma once

#include "library/image/BaseImage.h"

#include <algorithm>
#include <array>
#include <cstdint>

namespace ReRuv {

constexpr ArgbPixel YuvToColor(int y, int u, int v) {
    const int light = (y - 16) * 19070; // steps of 1/16384
    u -= 128;
    v -= 128;
    const auto level = [](int value) { return uint8_t(std::clamp(value >> 14, 0, 255)); };
    return {level(light + u * 33062), level(light - u * 6406 - v * 13320), level(light + v * 26148), 255};
}

// The source holds width x height pixels in the layout of its name; the image is 32 bits a pixel and as
// large. Pixels of a group that the edge cuts share its U and V as well.
int YuvToXRGB8_NV11(const uint8_t* frame, int width, int height, BaseImage& image);
int YuvToXRGB8_NV12(const uint8_t* frame, int width, int height, BaseImage& image);
int YuvToXRGB8_YV12(const uint8_t* frame, int width, int height, BaseImage& image);
int YuvToXRGB8_YUY2(const uint8_t* frame, int width, int height, BaseImage& image);
int YuvToXRGB8_UYVY(const uint8_t* frame, int width, int height, BaseImage& image);
int YuvToXRGB8_YVYU(const uint8_t* frame, int width, int height, BaseImage& image);

// Splits a frame into its Y, one byte for each pixel, and its pairs of U and V.
int YuvToYAndUV_NV11(const uint8_t* frame, int width, int height, uint8_t* y, uint8_t* uv);
int YuvToYAndUV_NV12(const uint8_t* frame, int width, int height, uint8_t* y, uint8_t* uv);
int YuvToYAndUV_YV12(const uint8_t* frame, int width, int height, uint8_t* y, uint8_t* uv);
int YuvToYAndUV_YUY2(const uint8_t* frame, int width, int height, uint8_t* y, uint8_t* uv);
int YuvToYAndUV_UYVY(const uint8_t* frame, int width, int height, uint8_t* y, uint8_t* uv);
int YuvToYAndUV_YVYU(const uint8_t* frame, int width, int height, uint8_t* y, uint8_t* uv);

} // namespace ReRuv
