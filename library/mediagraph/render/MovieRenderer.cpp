/*
 * Converts each video sample that is due into a picture in memory and hands it over on request.
 * `TestInputType` limits the formats and sizes, and `InputMediaTypeSet` stores the layout that
 * `PresentSample` later uses to check, allocate and fill `latest`. `TakeNewFrame` swaps `latest`
 * with the caller's picture, so the buffers change hands and `EnsureBuffers` has to check them
 * again for each sample. `pictureLock` covers the layout, the picture and the `newFrame` flag,
 * because the streaming thread and the taker both use them.
 */
#include "library/mediagraph/render/MovieRenderer.h"

#include "library/image/YuvFrames.h"

#include <algorithm>

namespace ReRuv {
namespace {

constexpr GUID MovieRendererClass{0x71771540'2017'11CF, 0xAE26'0020AFD79767};

// Rows are padded to a multiple of four bytes: five pixels of three bytes take 16 bytes, not 15.
int64_t RowBytes(int width, const ColorFormat& format) {
    return (int64_t(width) * format.bytesPerPixel + 3) & ~3;
}

void SetupColorFormatRGB8(ColorFormat& format) { SetupColorFormatPAL8(format, false); }

// Colours that are missing in the type are black.
void ReadPalette(const AM_MEDIA_TYPE& type, ColorFormat& format) {
    // The colour table follows the header directly, four bytes per entry. An incomplete entry at
    // the end is ignored.
    const std::span table = std::span(type.format).subspan(sizeof(VIDEOINFOHEADER));
    format.palette.fill({.alpha = 255});
    for (size_t i = 0; i < std::min(format.palette.size(), table.size() / 4); ++i)
        format.palette[i] = {table[4 * i], table[4 * i + 1], table[4 * i + 2], 255};
}

// Keeps the memory when size and pitch still match. The format is set in either case, because a
// swapped-in picture may come from another type.
bool EnsureImage(BaseImage& image, const ColorFormat& format, int width, int height, int64_t pitch) {
    const bool fits = image.pixels && image.width == width && image.height == height && image.pitch == pitch;
    image.format = format;
    return fits || AllocateBaseImage(image, width, height, pitch);
}

// One byte per channel and no padding between rows, unlike the RGB images.
bool EnsurePlane(BaseImage& plane, int channels, int width, int height) {
    ColorFormat format;
    SetupColorFormatFromMasks(format, 0, 0, 0, 0, 0, channels, 8);
    return EnsureImage(plane, format, width, height, int64_t(width) * channels);
}

} // namespace

struct D_CMovieRender::Subtype {
    GUID id;
    MovieRendererSubtype index;
    void (*setupColors)(ColorFormat&);

    // Only for YUV.
    int groupWidth = 0, groupHeight = 0; // pixels that share U and V
    // Null for RGB types, which is how `IsYuv` tells them apart.
    int (*toColors)(const uint8_t*, int, int, BaseImage&) = nullptr;
    int (*toPlanes)(const uint8_t*, int, int, uint8_t*, uint8_t*) = nullptr;

    bool IsYuv() const { return toColors != nullptr; }
};

const D_CMovieRender::Subtype* D_CMovieRender::FindSubtype(const GUID& id) {
    using enum MovieRendererSubtype;
    // Static, so the pointers that are handed out and kept in `subtype` stay valid.
    static constexpr Subtype Subtypes[] = {
        {MEDIASUBTYPE_RGB24, RGB24, SetupColorFormatRGB24},
        {MEDIASUBTYPE_RGB32, RGB32, SetupColorFormatXRGB8},
        {MEDIASUBTYPE_RGB565, RGB565, SetupColorFormatR5G6B5},
        {MEDIASUBTYPE_RGB555, RGB555, SetupColorFormatX1R5G5B5},
        {MEDIASUBTYPE_RGB8, RGB8, SetupColorFormatRGB8},
        {MEDIASUBTYPE_YV12, YV12, SetupColorFormatXRGB8, 2, 2, YuvToXRGB8_YV12, YuvToYAndUV_YV12},
        {MEDIASUBTYPE_NV12, NV12, SetupColorFormatXRGB8, 2, 2, YuvToXRGB8_NV12, YuvToYAndUV_NV12},
        {MEDIASUBTYPE_YUY2, YUY2, SetupColorFormatXRGB8, 2, 1, YuvToXRGB8_YUY2, YuvToYAndUV_YUY2},
        {MEDIASUBTYPE_UYVY, UYVY, SetupColorFormatXRGB8, 2, 1, YuvToXRGB8_UYVY, YuvToYAndUV_UYVY},
        {MEDIASUBTYPE_YVYU, YVYU, SetupColorFormatXRGB8, 2, 1, YuvToXRGB8_YVYU, YuvToYAndUV_YVYU},
        {MEDIASUBTYPE_NV11, NV11, SetupColorFormatXRGB8, 4, 1, YuvToXRGB8_NV11, YuvToYAndUV_NV11},
    };
    const Subtype* found = std::ranges::find(Subtypes, id, &Subtype::id);
    return found != std::end(Subtypes) ? found : nullptr;
}

D_CMovieRender::D_CMovieRender(bool makesPlanes, D_IUnknown* outerObject)
    : D_CBaseVideoRenderer(MovieRendererClass, outerObject), planesAllowed(makesPlanes) {}

HRESULT D_CMovieRender::TestInputType(const AM_MEDIA_TYPE& type) {
    if (type.formattype != FORMAT_VideoInfo) return E_INVALIDARG;
    if (type.majortype != MEDIATYPE_Video || !FindSubtype(type.subtype)) return E_FAIL;
    // A format block that can't be read becomes a size of 0 × 0, which the check below refuses.
    const VIDEOINFOHEADER size = type.Format<VIDEOINFOHEADER>().value_or(VIDEOINFOHEADER{});
    // Widened before `abs`, because the lowest 32-bit height has no positive counterpart in 32
    // bits.
    const int64_t across = size.width, down = std::abs(int64_t(size.height));
    const bool fitsAnImage = std::min(across, down) > 0 && std::max(across, down) <= MaxImageSide &&
                             across * down * 4 <= MaxImageBytes;
    return fitsAnImage ? S_OK : E_INVALIDARG;
}

// Needs a type that `TestInputType` accepts, since neither the header nor the subtype is checked
// again here.
HRESULT D_CMovieRender::InputMediaTypeSet(const AM_MEDIA_TYPE& type) {
    const ScopedCritSec guard(pictureLock);
    const VIDEOINFOHEADER size = *type.Format<VIDEOINFOHEADER>();
    subtype = FindSubtype(type.subtype);
    width = size.width;
    height = std::abs(size.height);
    // A positive height means that the data begins with the bottom row. Only the RGB path in
    // `WriteColors` uses this.
    isBottomUp = size.height > 0;
    subtype->setupColors(colorFormat);
    if (colorFormat.IsPalette()) ReadPalette(type, colorFormat);
    // A picture of the previous type that nobody has taken yet is no longer offered.
    newFrame = false;
    return S_OK;
}

bool D_CMovieRender::EnsureBuffers() {
    latest.subtype = subtype->index;
    // If a plane can't be allocated, the picture falls back to RGB instead of being lost.
    const bool hasPlanes =
        planesAllowed && subtype->IsYuv() && EnsurePlane(latest.y, 1, width, height) &&
        EnsurePlane(latest.uv, 2, width / subtype->groupWidth, height / subtype->groupHeight);
    // The swap may have brought in old planes. Left in place, they would make `HasPlanes` true for
    // a picture without current ones.
    if (!hasPlanes) latest.y = latest.uv = {};
    if (hasPlanes && firstRgbFrameDone) return true;
    return EnsureImage(latest.colors, colorFormat, width, height, RowBytes(width, colorFormat));
}

// YUV data holds one Y byte per pixel and a U and a V byte per group. For YV12 at 640 × 480 that
// is 307,200 + 640 × 240 = 460,800 bytes.
int64_t D_CMovieRender::SampleSize() const {
    if (!subtype->IsYuv()) return RowBytes(width, colorFormat) * height;
    const int64_t pixels = int64_t(width) * height;
    return pixels + int64_t(2) * width / subtype->groupWidth * (height / subtype->groupHeight);
}

void D_CMovieRender::WriteColors(const uint8_t* data) {
    BaseImage& image = latest.colors;
    if (subtype->IsYuv()) {
        subtype->toColors(data, width, height, image);
        return;
    }
    // The image pitch equals the padded row size of the sample, so whole rows can be copied. In
    // bottom-up data, the first row goes to `height - 1`.
    for (int row = 0; row < height; ++row, data += image.pitch)
        std::copy_n(data, image.pitch, image.Row(isBottomUp ? height - 1 - row : row));
}

HRESULT D_CMovieRender::PresentSample(D_IMediaSample& sample) {
    const ScopedCritSec guard(pictureLock);
    // A sample that is too short is skipped with `S_OK`: the stream goes on and the previous
    // picture stays. The size is checked first, because the conversions read from the sample
    // without a length.
    if (sample.GetActualDataLength() < SampleSize() || !EnsureBuffers()) return S_OK;
    // With planes, the colours are written only until the first picture is done.
    if (!latest.HasPlanes() || !firstRgbFrameDone) WriteColors(sample.GetPointer());
    if (latest.HasPlanes())
        subtype->toPlanes(sample.GetPointer(), width, height, latest.y.pixels, latest.uv.pixels);
    firstRgbFrameDone = newFrame = true;
    return S_OK;
}

VIDEOINFOHEADER D_CMovieRender::PictureSize() {
    const ScopedCritSec guard(pictureLock);
    return {width, height};
}

bool D_CMovieRender::TakeNewFrame(RenderedPicture& picture) {
    const ScopedCritSec guard(pictureLock);
    // Without a new frame, the caller's picture stays untouched. Otherwise its old buffers become
    // the target of the next sample.
    if (newFrame) std::swap(picture, latest);
    return std::exchange(newFrame, false);
}

std::unique_ptr<D_CMovieRender> CreateMovieRenderer(bool makesPlanes) {
    return std::make_unique<D_CMovieRender>(makesPlanes);
}

} // namespace ReRuv
