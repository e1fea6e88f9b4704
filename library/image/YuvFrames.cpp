/*
 * Reads film frames in six arrangements of Y, U and V with just two loops. A small function for
 * each arrangement turns the frame size into a `Layout` of offsets, pitches and steps; `ToImage`
 * then makes colours from it, and `ToPlanes` sorts the samples into Y and UV pairs. The public
 * functions only pair a layout with a loop. Another arrangement therefore needs a new layout, not
 * a new loop, as long as fixed steps can describe it.
 */
#include "library/image/YuvFrames.h"

#include <bit>
#include <cstring>

namespace ReRuv {
namespace {

struct Layout {
    int64_t y, u, v;             // offsets of the first samples
    int64_t yPitch, uvPitch;     // from row to row
    int yStep, uvStep;           // from sample to sample
    int groupWidth, groupHeight; // pixels that share U and V
};

// All Y first, then pairs of U and V, one pair for 4 pixels of a row. A row of 8 pixels has 2
// pairs, thus 4 bytes or w / 2.
Layout NV11(int64_t w, int64_t h) { return {0, w * h, w * h + 1, w, w / 2, 1, 2, 4, 1}; }
// One pair serves 2 x 2 pixels, so a row of pairs is as long as a row of Y but there are half as
// many.
Layout NV12(int64_t w, int64_t h) { return {0, w * h, w * h + 1, w, w, 1, 2, 2, 2}; }
// Here V comes before U, each in a plane of its own: in a 4 x 4 frame V starts at 16 and U at 16 +
// 2 * 2 = 20.
Layout YV12(int64_t w, int64_t h) { return {0, w * h + (w / 2) * (h / 2), w * h, w, w / 2, 1, 1, 2, 2}; }
// Y, U and V share one row of 2 bytes a pixel. Four bytes hold two pixels as Y U Y V, so Y repeats
// every 2 bytes and U and V every 4. The next two layouts differ only in the offsets.
Layout YUY2(int64_t w, int64_t) { return {0, 1, 3, 2 * w, 2 * w, 2, 4, 2, 1}; }
Layout UYVY(int64_t w, int64_t) { return {1, 0, 2, 2 * w, 2 * w, 2, 4, 2, 1}; }
Layout YVYU(int64_t w, int64_t) { return {0, 3, 1, 2 * w, 2 * w, 2, 4, 2, 1}; }

int ToImage(const uint8_t* frame, const Layout& layout, int width, int height, const BaseImage& image) {
    const int groupsAcross = width / layout.groupWidth, groupsDown = height / layout.groupHeight;
    // A frame smaller than one group has no U and V to read. The image is left as it was, and the
    // result is still 0.
    if (groupsAcross == 0 || groupsDown == 0) return 0;
    for (int row = 0; row < height; ++row) {
        const uint8_t* y = frame + layout.y + row * layout.yPitch;
        // Rows beyond the last whole group use that group again. Columns do the same below: at
        // width 5 with groups of 2, pixel 4 would ask for group 2 and gets group 1.
        const int64_t uvRow = std::min(row / layout.groupHeight, groupsDown - 1) * layout.uvPitch;
        uint8_t* out = image.Row(row);
        for (int x = 0; x < width; ++x, out += 4) {
            const int64_t uv =
                uvRow + int64_t(std::min(x / layout.groupWidth, groupsAcross - 1)) * layout.uvStep;
            const ArgbPixel color =
                YuvToColor(y[x * layout.yStep], frame[layout.u + uv], frame[layout.v + uv]);
            std::memcpy(out, &color, 4);
        }
    }
    return 0;
}

// Writes both outputs without gaps, U before V whatever their order in the frame. Only whole
// groups give a pair, so 8 x 4 pixels with groups of 2 x 2 need 32 bytes for Y and 2 * 4 * 2 = 16
// for the pairs.
int ToPlanes(const uint8_t* frame, const Layout& layout, int width, int height, uint8_t* yOut,
             uint8_t* uvOut) {
    for (int row = 0; row < height; ++row)
        for (int x = 0; x < width; ++x) *yOut++ = frame[layout.y + row * layout.yPitch + x * layout.yStep];
    for (int row = 0; row < height / layout.groupHeight; ++row)
        for (int x = 0; x < width / layout.groupWidth; ++x) {
            const int64_t uv = row * layout.uvPitch + x * layout.uvStep;
            *uvOut++ = frame[layout.u + uv];
            *uvOut++ = frame[layout.v + uv];
        }
    return 0;
}

} // namespace

int YuvToXRGB8_NV11(const uint8_t* frame, int width, int height, BaseImage& image) {
    return ToImage(frame, NV11(width, height), width, height, image);
}
int YuvToXRGB8_NV12(const uint8_t* frame, int width, int height, BaseImage& image) {
    return ToImage(frame, NV12(width, height), width, height, image);
}
int YuvToXRGB8_YV12(const uint8_t* frame, int width, int height, BaseImage& image) {
    return ToImage(frame, YV12(width, height), width, height, image);
}
int YuvToXRGB8_YUY2(const uint8_t* frame, int width, int height, BaseImage& image) {
    return ToImage(frame, YUY2(width, height), width, height, image);
}
int YuvToXRGB8_UYVY(const uint8_t* frame, int width, int height, BaseImage& image) {
    return ToImage(frame, UYVY(width, height), width, height, image);
}
int YuvToXRGB8_YVYU(const uint8_t* frame, int width, int height, BaseImage& image) {
    return ToImage(frame, YVYU(width, height), width, height, image);
}

int YuvToYAndUV_NV11(const uint8_t* frame, int width, int height, uint8_t* y, uint8_t* uv) {
    return ToPlanes(frame, NV11(width, height), width, height, y, uv);
}
int YuvToYAndUV_NV12(const uint8_t* frame, int width, int height, uint8_t* y, uint8_t* uv) {
    return ToPlanes(frame, NV12(width, height), width, height, y, uv);
}
int YuvToYAndUV_YV12(const uint8_t* frame, int width, int height, uint8_t* y, uint8_t* uv) {
    return ToPlanes(frame, YV12(width, height), width, height, y, uv);
}
int YuvToYAndUV_YUY2(const uint8_t* frame, int width, int height, uint8_t* y, uint8_t* uv) {
    return ToPlanes(frame, YUY2(width, height), width, height, y, uv);
}
int YuvToYAndUV_UYVY(const uint8_t* frame, int width, int height, uint8_t* y, uint8_t* uv) {
    return ToPlanes(frame, UYVY(width, height), width, height, y, uv);
}
int YuvToYAndUV_YVYU(const uint8_t* frame, int width, int height, uint8_t* y, uint8_t* uv) {
    return ToPlanes(frame, YVYU(width, height), width, height, y, uv);
}

} // namespace ReRuv
