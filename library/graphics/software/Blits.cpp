// Draws images without rotation, at their own size or stretched.
#include "library/graphics/software/RowPainter.h"
#include "library/graphics/software/SideBuffers.h"
#include "library/graphics/software/SoftwareDraw.h"

#include <algorithm>
#include <array>
#include <span>

namespace ReRuv {
namespace {

// For one axis, gives the source pixel that each target pixel shows. `scale` is the size of a source pixel in
// 65536ths of a target pixel; positions in the source are rounded down.
class SourceSteps {
public:
    // `cutOff` counts the target pixels clipped off before the first visible one. It needs no
    // mirroring, since `Next` mirrors only its result.
    SourceSteps(int64_t targetSize, int sourceSize, bool mirrored, int64_t cutOff)
        : scale(targetSize * 65536 / sourceSize), last(sourceSize - 1), mirrored(mirrored) {
        if (scale == 0) return; // more than 65536 source pixels for one target pixel
        // Position and remainder advance by additions alone, without a division for each pixel.
        // For 2 source pixels on 3 target pixels, `scale` is 98304 and `stepRest` 65536, which
        // gives 0, 0, 1.
        position = cutOff * 65536 / scale;
        rest = cutOff * 65536 % scale;
        step = 65536 / scale;
        stepRest = 65536 % scale;
    }
    bool IsEmpty() const { return scale == 0; }
    int Next() {
        // `scale` is rounded down, so positions can run past the end: 100000 source pixels on 3
        // give a scale of 1, and the third position, 131072, is held at 99999.
        const int at = int(std::min<int64_t>(position, last));
        position += step;
        rest += stepRest;
        if (rest >= scale) rest -= scale, ++position;
        return mirrored ? last - at : at;
    }

private:
    int64_t scale, position = 0, rest = 0, step = 0, stepRest = 0;
    int last;
    bool mirrored;
};

// Draws a whole image by its runs of pixels, and skips the transparent runs.
void PaintRuns(const RowPainter& painter, std::span<const uint8_t> runs, int x, int y) {
    // Nothing is clipped here, so the caller must make sure that the whole image is visible.
    int column = 0, row = 0;
    for (const uint8_t run : runs) {
        if (run >= PixelRun::EndOfRow) {
            column = 0;
            ++row;
            continue;
        }
        const int length = PixelRun::LengthOf(run);
        if (PixelRun::ClassOf(run) != PixelRun::Clear)
            painter.PaintRow(x + column, y + row, length, column, row);
        column += length;
    }
}

} // namespace

void MemImgBlit(SoftwareTarget to, const SoftwareImage& from, int x, int y, bool transparent,
                const SoftwareImage* blendGraph) {
    const RowPainter painter(to, from, transparent, blendGraph, DrawKind::Plain);
    if (painter.DrawsNothing()) return;
    const IntRect& area = painter.Area();
    const int left = std::max(x, area.left), top = std::max(y, area.top);
    // The sum is made in 64 bits, as `x` plus the width may not fit an int.
    const int right = int(std::min<int64_t>(int64_t(x) + from.width, area.right));
    const int bottom = int(std::min<int64_t>(int64_t(y) + from.height, area.bottom));
    if (left >= right) return;
    const SoftwarePixels& shared = *from.shared;
    // The runs describe the complete shared pixels, so they fit only when the image covers all of
    // these and nothing is clipped off.
    const bool isWhole = IntSize{right - left, bottom - top} == shared.size;
    if (transparent && shared.transparent && shared.sideBuffersValid && isWhole)
        return PaintRuns(painter, shared.skipTable, x, y);
    for (int row = top; row < bottom; ++row) painter.PaintRow(left, row, right - left, left - x, row - y);
}

void MemImgStretchBlit(SoftwareTarget to, const SoftwareImage& from, int x1, int y1, int x2, int y2,
                       bool transparent, const SoftwareImage* blendGraph) {
    // Swapped corners mean a mirrored image: the area is put in order here, and the original order
    // is passed on to `SourceSteps`.
    const auto [left, right] = std::minmax(x1, x2);
    const auto [top, bottom] = std::minmax(y1, y2);
    const int64_t width = int64_t(right) - left, height = int64_t(bottom) - top;
    if (width == 0 || height == 0 || from.width <= 0 || from.height <= 0) return;
    // Mirrored images can't go this way even at their own size, because `MemImgBlit` doesn't
    // mirror.
    if (width == from.width && height == from.height && x1 < x2 && y1 < y2)
        return MemImgBlit(to, from, left, top, transparent, blendGraph);

    const RowPainter painter(to, from, transparent, blendGraph, DrawKind::Scaled);
    if (painter.DrawsNothing()) return;
    const IntRect visible = ClipRect({left, top, right, bottom}, painter.Area());
    if (visible.IsEmpty()) return;
    SourceSteps columns(width, from.width, x2 < x1, int64_t(visible.left) - left);
    const SourceSteps firstRow(height, from.height, y2 < y1, int64_t(visible.top) - top);
    // Must come before the first `Next`, as the steps aren't set up for a scale of 0.
    if (columns.IsEmpty() || firstRow.IsEmpty()) return;

    std::array<int, FetchedRow::Length> strip;
    FetchedRow fetched;
    // Works in vertical strips as wide as a fetched row. `columns` carries on from strip to strip,
    // while the rows start again from a copy of `firstRow`.
    for (int x = visible.left; x < visible.right; x += FetchedRow::Length) {
        const int count = std::min(visible.right - x, FetchedRow::Length);
        std::generate_n(strip.begin(), count, [&] { return columns.Next(); });
        SourceSteps rows = firstRow;
        // No source row is -1, so the first row is always fetched. After that, a row is fetched
        // only when it changes: 2 rows stretched to 6 need two fetches per strip, each painted
        // three times.
        for (int y = visible.top, last = -1; y < visible.bottom; ++y) {
            const int row = rows.Next();
            if (row != last) painter.FetchMapped(fetched, count, strip.data(), row);
            painter.PaintFetched(x, y, count, fetched);
            last = row;
        }
    }
}

} // namespace ReRuv
