// The rows are plain loops that the compiler turns into vector code.
#include "library/image/YuvPlanes.h"

#include "library/image/YuvFrames.h"
#include "library/image/filter/Pixels.h"

#include <algorithm>
#include <cstring>

namespace ReRuv {
namespace {

// The three rows must not overlap, as `__restrict` promises the compiler, and `pairs` needs room
// for 2 * count bytes.
ALSO_FOR_AVX2 VECTOR_LOOPS void InterleaveRow(const uint8_t* __restrict u, const uint8_t* __restrict v,
                                              uint8_t* __restrict pairs, size_t count) {
    for (size_t i = 0; i < count; ++i) {
        pairs[2 * i] = u[i];
        pairs[2 * i + 1] = v[i];
    }
}

inline uint32_t Pack(ArgbPixel color) {
    // Alpha is widened to unsigned before the shift, because 255 << 24 doesn't fit a signed int.
    return uint32_t(color.alpha) << 24 | color.red << 16 | color.green << 8 | color.blue;
}

// Differs from `YuvToColor` by one level at most.
inline ArgbPixel YuvToColorInFloats(int y, int u, int v) {
    const float light = 1.164f * float(y - 16), blue = float(u - 128), red = float(v - 128);
    const auto level = [](float value) { return uint8_t(std::clamp(int(value), 0, 255)); };
    return {level(2.018f * blue + light), level(light - 0.391f * blue - 0.813f * red),
            level(1.596f * red + light), 255};
}

// Two pixels for each pair of U and V.
template <auto Color>
ALSO_FOR_AVX2 VECTOR_LOOPS void ConvertHalfColorRow(const uint8_t* __restrict y, const uint8_t* __restrict uv,
                                                    uint32_t* __restrict out, size_t width) {
    for (size_t i = 0; i < width / 2; ++i) {
        out[2 * i] = Pack(Color(y[2 * i], uv[2 * i], uv[2 * i + 1]));
        out[2 * i + 1] = Pack(Color(y[2 * i + 1], uv[2 * i], uv[2 * i + 1]));
    }
    // An odd last pixel has a pair to itself: at width 5 it is pair 2 in bytes 4 and 5. The UV row
    // must therefore hold the half width rounded up.
    if (width % 2) out[width - 1] = Pack(Color(y[width - 1], uv[width - 1], uv[width]));
}

ALSO_FOR_AVX2 VECTOR_LOOPS void ConvertFullColorRow(const uint8_t* __restrict y, const uint8_t* __restrict uv,
                                                    uint32_t* __restrict out, size_t width) {
    for (size_t i = 0; i < width; ++i) out[i] = Pack(YuvToColorInFloats(y[i], uv[2 * i], uv[2 * i + 1]));
}

} // namespace

// Packs three planes into one block: Y without row gaps, then the UV pairs. U and V must be
// equally large, since only the size of U is kept.
void YuvBuffer::Assign(const MoviePlane& y, const MoviePlane& u, const MoviePlane& v) {
    bytes.resize(size_t(y.width) * y.height + size_t(u.width) * u.height * 2);
    width = y.width, height = y.height, uvWidth = u.width, uvHeight = u.height;
    uint8_t* out = bytes.data();
    for (int row = 0; row < height; ++row, out += width) std::memcpy(out, y.Row(row), size_t(width));
    for (int row = 0; row < uvHeight; ++row, out += 2 * uvWidth)
        InterleaveRow(u.Row(row), v.Row(row), out, size_t(uvWidth));
}

// The planes point into `bytes`, so they are valid only until the next `Assign` or the end of the
// buffer.
YuvPlanes YuvBuffer::Planes() const {
    return {{bytes.data(), width, height, width},
            {bytes.data() + size_t(width) * height, uvWidth, uvHeight, 2 * uvWidth}};
}

void ConvertYuvToRgb(const YuvPlanes& planes, BaseImage& image) {
    const auto& [y, uv] = planes;
    // Exactly halved planes use the integer formula, others the one in floats. At width 5 with 3
    // pairs, 3 * 2 isn't 5, so floats are used.
    const bool inWholeBlocks = uv.width * 2 == y.width && uv.height * 2 == y.height;
    const int rowsPerColor = uv.height < y.height ? 2 : 1;
    for (int row = 0; row < y.height; ++row) {
        // With halved height rows 0 and 1 share colour row 0. A height of 5 reads row 4 / 2 = 2
        // and so needs 3 colour rows.
        const uint8_t* colors = uv.Row(row / rowsPerColor);
        auto* out = reinterpret_cast<uint32_t*>(image.Row(row));
        if (inWholeBlocks)
            ConvertHalfColorRow<YuvToColor>(y.Row(row), colors, out, size_t(y.width));
        else if (uv.width < y.width)
            ConvertHalfColorRow<YuvToColorInFloats>(y.Row(row), colors, out, size_t(y.width));
        else
            ConvertFullColorRow(y.Row(row), colors, out, size_t(y.width));
    }
}

} // namespace ReRuv
