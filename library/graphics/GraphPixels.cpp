/*
 * Moves pixels between graphs, the draw target, base images and files. Calls that name a rectangle
 * of a graph turn it into one of the underlying image, check or clip it, and only then hand it to
 * the back end, which expects rectangles inside the image. FindPixels and PlaceInImage do this for
 * reads and copies, whereas uploads and fills clip by themselves. Pending masked draws are
 * finished before pixels are read, copied or filled. The save functions encode in memory first and
 * then write the result.
 */
#include "library/graphics/GraphPixels.h"

#include "library/graphics/FrontEnd.h"
#include "library/image/BaseImage.h"
#include "library/image/SaveImage.h"
#include "library/window/ActiveWait.h"

#include <algorithm>
#include <cstdint>
#include <cstring>

namespace ReRuv {
namespace {

bool IsScreen(int graph) { return graph == BackScreen || graph == FrontScreen; }

// An empty rectangle counts as outside, so callers need no separate test for it.
bool IsInside(const IntRect& rect, const IntRect& area) {
    return !rect.IsEmpty() && ClipRect(rect, area) == rect;
}

// An image or the screen, and the part of it that a graph shows.
struct PixelSource : Surface {
    IntRect part;
    // Needed because a null `image` already means the screen and can't also mean that nothing was
    // found.
    bool exists = false;
};

// Both screen constants stand for the current draw target, which may itself be an image. Without a
// back end nothing exists, so callers fail before they use it.
PixelSource FindPixels(int graph) {
    FrontEnd& front = Front();
    if (!front.backend) return {};
    const IntSize size = front.settings.targetSize;
    if (IsScreen(graph)) return {front.target, {0, 0, size.width, size.height}, true};
    const GraphRecord* record = FindGraph(graph);
    return record ? PixelSource{{record->image.get()}, record->source, true} : PixelSource{};
}

// Turns a rectangle of a graph into one of its image. Empty when it doesn't lie wholly inside both.
IntRect PlaceInImage(const PixelSource& from, const IntRect& rect) {
    // For a part that starts at (100, 50), the rectangle (10, 10, 20, 20) becomes (110, 60, 120,
    // 70). The second check below is needed because a part may reach past its image.
    if (!from.exists || !IsInside(rect, {0, 0, from.part.Width(), from.part.Height()})) return {};
    const IntRect placed{rect.left + from.part.left, rect.top + from.part.top, rect.right + from.part.left,
                         rect.bottom + from.part.top};
    const IntSize size = from.image ? from.image->size : Front().state.screen.size;
    return IsInside(placed, {0, 0, size.width, size.height}) ? placed : IntRect{};
}

// Reads a rectangle, cut to the graph, for saving. The format has an alpha channel only if the graph has one.
int ReadForFile(int graph, const IntRect& wanted, BaseImage& out) {
    FinishMaskedDraw();
    const PixelSource from = FindPixels(graph);
    if (!from.exists) return -1;
    // This cuts to the graph's size, not to its image. A rectangle that is empty or still reaches
    // past the image makes ReadGraphPixels fail.
    const IntRect rect = ClipRect(wanted, {0, 0, from.part.Width(), from.part.Height()});
    if (ReadGraphPixels(graph, rect, out) == -1) return -1;
    // Only the format description changes, not the pixels. The screen has no image and so counts
    // as having no alpha.
    if (!from.image || !from.image->setup.alphaChannel) SetupColorFormatXRGB8(out.format);
    return 0;
}

} // namespace

int UploadBaseImageToGraph(const BaseImage& image, const BaseImage* alphaImage, const IntRect& source, int x,
                           int y, int graph) {
    GraphRecord* record = FindGraph(graph);
    if (!record || !image.pixels) return -1;
    IntRect from = ClipRect(source, {0, 0, image.width, image.height});
    if (alphaImage) from = ClipRect(from, {0, 0, alphaImage->width, alphaImage->height});
    if (from.IsEmpty()) return 0;
    // The place of the upper left corner in the graph's image, and the part of the source that fits there.
    const int64_t left = int64_t(x) + from.left - source.left + record->source.left;
    // 64 bits, because a large `x` or `y` plus the offsets could overflow an int.
    const int64_t top = int64_t(y) + from.top - source.top + record->source.top;
    const IntSize size = record->image->size;
    const IntRect shown = ClipRect(record->source, {0, 0, size.width, size.height});
    // How much of the source falls before the shown part. With a 64 pixel wide source, x = -16 and
    // a graph that shows 100 to 200 of its image, `left` is 84 and `cutLeft` 16. The width becomes
    // min(64, 116) - 16 = 48, read from source column 16 and written at 100.
    const int64_t cutLeft = std::max<int64_t>(shown.left - left, 0),
                  cutTop = std::max<int64_t>(shown.top - top, 0);
    const int64_t width = std::min<int64_t>(from.Width(), shown.right - left) - cutLeft;
    const int64_t height = std::min<int64_t>(from.Height(), shown.bottom - top) - cutTop;
    // Nothing visible to write is a success. Past this point the values lie within the image, so
    // the casts to int lose nothing.
    if (width <= 0 || height <= 0) return 0;
    from.left += int(cutLeft);
    from.top += int(cutTop);
    from.right = from.left + int(width);
    from.bottom = from.top + int(height);
    const IntPoint at{int(left + cutLeft), int(top + cutTop)};
    return Front().backend->Upload(*record->image, at, image, alphaImage, from) ? 0 : -1;
}

int ReadGraphPixels(int graph, const IntRect& rect, BaseImage& out) {
    FinishMaskedDraw();
    const PixelSource from = FindPixels(graph);
    const IntRect placed = PlaceInImage(from, rect);
    // `placed` is also empty for a missing graph or back end, so this one test guards the read
    // below.
    if (placed.IsEmpty() || MakeBaseImageARGB8(placed.Width(), placed.Height(), out) == -1) return -1;
    return Front().backend->Read(from, placed, out) ? 0 : -1;
}

// Gives 0xFFRRGGBB, or -1 on failure. The 64-bit result keeps them apart: opaque white is
// 4294967295, which would be -1 in 32 bits.
int64_t GetDrawScreenPixel(int x, int y) {
    BaseImage pixel;
    // INT32_MAX is refused because x + 1 and y + 1 would overflow.
    if (x < 0 || y < 0 || x == INT32_MAX || y == INT32_MAX) return -1;
    if (ReadGraphPixels(BackScreen, {x, y, x + 1, y + 1}, pixel) == -1) return -1;
    uint32_t color;
    std::memcpy(&color, pixel.pixels, sizeof color);
    return color | 0xFF000000;
}

int CaptureScreenToGraph(int x1, int y1, int x2, int y2, int graph) {
    WaitUntilActive();
    FinishMaskedDraw();
    const PixelSource screen = FindPixels(BackScreen);
    const IntRect rect = PlaceInImage(screen, {x1, y1, x2, y2});
    GraphRecord* record = FindGraph(graph);
    // Refuses a graph whose image is the current draw target, since it would be copied onto
    // itself.
    if (rect.IsEmpty() || !record || record->image.get() == screen.image) return -1;
    const IntRect& shown = record->source;
    const IntSize size = record->image->size;
    if (shown.Width() != rect.Width() || shown.Height() != rect.Height()) return -1;
    if (!IsInside(shown, {0, 0, size.width, size.height})) return -1;
    return Front().backend->Copy(screen, rect, *record->image, {shown.left, shown.top}) ? 0 : -1;
}

int CopyDrawTargetRectToGraph(int source, const IntRect& rect, int x, int y, int graph) {
    FinishMaskedDraw();
    const PixelSource from = FindPixels(source), to = FindPixels(graph);
    const IntRect taken = PlaceInImage(from, rect);
    // The source must be the screen or a render target. The destination can't be a screen
    // constant, so `to.image` below is set whenever `place` isn't empty.
    if (taken.IsEmpty() || IsScreen(graph) || (from.image && !from.image->setup.renderTarget)) return -1;
    const IntRect place = PlaceInImage(to, {x, y, x + taken.Width(), y + taken.Height()});
    return !place.IsEmpty() && Front().backend->Copy(from, taken, *to.image, {place.left, place.top}) ? 0
                                                                                                      : -1;
}

int FillGraph(int graph, uint32_t argb) {
    FinishMaskedDraw();
    const GraphRecord* record = FindGraph(graph);
    if (!record) return -1;
    GraphOriginalImage& image = *record->image;
    const IntRect shown = ClipRect(record->source, {0, 0, image.size.width, image.size.height});
    // A graph that shows nothing of its image has nothing to fill and gives 0. When the back end
    // can't fill, a plain image of the shown size is uploaded instead.
    if (shown.IsEmpty() || Front().backend->Fill(image, shown, argb)) return 0;
    BaseImage plain;
    if (MakeBaseImageARGB8(shown.Width(), shown.Height(), plain) == -1) return -1;
    std::fill_n(reinterpret_cast<uint32_t*>(plain.pixels), size_t(plain.width) * size_t(plain.height), argb);
    const IntRect whole{0, 0, plain.width, plain.height};
    return Front().backend->Upload(image, {shown.left, shown.top}, plain, nullptr, whole) ? 0 : -1;
}

ColorFormat GetTextureColorFormat() {
    ColorFormat format;
    SetupColorFormatARGB8(format);
    return format;
}

int SaveGraphAsPng(int graph, int x1, int y1, int x2, int y2, std::string_view path, int compression) {
    return WriteImageFile(path, EncodeGraphAsPng(graph, {x1, y1, x2, y2}, compression));
}

int SaveDrawTargetAsJpeg(int x1, int y1, int x2, int y2, std::string_view path, int quality) {
    return WriteImageFile(path, EncodeDrawTargetAsJpeg({x1, y1, x2, y2}, quality));
}

std::vector<uint8_t> EncodeGraphAsPng(int graph, const IntRect& rect, int compression) {
    WaitUntilActive();
    BaseImage image;
    if (ReadForFile(graph, rect, image) == -1) return {};
    return EncodeBaseImageAsPng(image, compression);
}

// BackScreen leads to the current draw target, so an image that is set as target is saved in place
// of the screen.
std::vector<uint8_t> EncodeDrawTargetAsJpeg(const IntRect& rect, int quality) {
    WaitUntilActive();
    BaseImage image;
    if (ReadForFile(BackScreen, rect, image) == -1) return {};
    return EncodeBaseImageAsJpeg(image, quality);
}

} // namespace ReRuv
