/*
 * Paints rows of a software image by fetching source pixels and handing them to a blend function.
 * The constructors check the images, let `Prepare` set the area and the blend mode, complete the
 * rule and finally choose `blendRow`. That pointer stays null when nothing can be drawn, so
 * callers must ask `DrawsNothing` before they paint. Rows that need a place for each pixel go
 * through `PaintPlaces`, which fills small buffers with the help of a place functor. Solid rows
 * and unmapped 32-bit rows without a blend graph skip the buffers.
 */
#include "library/graphics/software/RowPainter.h"

#include "library/graphics/software/PixelLanes.h"

#include <algorithm>
#include <array>
#include <cstring>

namespace ReRuv {
namespace {

constexpr int ChunkSize = 256;           // pixels that are fetched before they are painted
constexpr uint32_t NoColor = 0xFFFFFFFF; // a transparent palette pixel; no palette contains this value

// Functions from the number of a pixel in a target row to its column and row in the source.
struct InARow {
    int column, row;
    IntPoint operator()(int i) const { return {column + i, row}; }
};
struct ByColumns {
    const int* columns;
    int row;
    IntPoint operator()(int i) const { return {columns[i], row}; }
};
// With 18 fraction bits, a position of 917504 is 3.5 pixels and gives column 3.
struct AlongLine {
    SourceLine line;
    IntPoint operator()(int i) const {
        return {int((line.u + i * line.stepU) >> FractionBits),
                int((line.v + i * line.stepV) >> FractionBits)};
    }
};

struct AlongWrappedLine { // only for lines without negative positions or steps
    AlongLine along;
    IntSize size;
    IntPoint operator()(int i) const {
        const IntPoint at = along(i);
        // The line itself runs on past the image: at width 32, column 70 is read from column 6.
        return {at.x % size.width, at.y % size.height};
    }
};

// The remainder of a negative number is negative or 0 in C++, hence the added period. At size 4, a
// place of -1 pixel becomes 3, and a step of -1 also becomes 3, which visits the same columns
// after wrapping.
int64_t Wrapped(int64_t place, int size) {
    const int64_t period = size * One;
    return (place % period + period) % period;
}

// Narrows the range from `first` to `end` to the pixels i with 0 <= start + i * lineStep < limit. Extreme
// values of `start` and `lineStep` are clamped, so that no sum overflows.
void NarrowToInside(int64_t& start, int64_t& lineStep, int64_t limit, int64_t& first, int64_t& end) {
    start = std::clamp(start, -(int64_t(1) << 61), int64_t(1) << 61);
    lineStep = std::clamp(lineStep, -(int64_t(1) << 40), int64_t(1) << 40);
    int64_t step = lineStep, from = start;
    // A place that doesn't move is inside for the whole range or for none of it, and the division
    // below needs a step other than 0.
    if (step == 0) {
        if (from < 0 || from >= limit) end = first;
        return;
    }
    // With limit 10, start 9 and step -3, the places 9, 6, 3, 0 become 0, 3, 6, 9. `stepsTo(10)`
    // is then (10 + 2) / 3 = 4, so pixels 0 to 3 remain.
    if (step < 0) from = limit - 1 - from, step = -step; // mirrored
    // Positions now rise: they enter the range at 0 and leave it at the limit.
    const auto stepsTo = [&](int64_t target) {
        return target <= from ? 0 : (target - from + step - 1) / step;
    };
    // The old bounds take part, so that one call for u and one for v leave the pixels that are
    // inside in both directions.
    first = std::max(first, stepsTo(0));
    end = std::min(end, stepsTo(limit));
}

} // namespace

uint32_t BrightenColor(SoftwareTarget to, uint32_t color, uint32_t divisor) {
    if (!to.state.HasBright() || !to.image.shared) return color;
    const int format = to.image.shared->format;
    // The top byte of a 32-bit pixel is kept as it is; just the channels are multiplied.
    uint32_t result = format == Rgb16 ? 0 : color & ~ColorBits;
    for (const PixelField& field : FieldsOf(format).colors) {
        const uint32_t factor = to.state.bright >> field.brightShift & 0xFF;
        result |= uint32_t(field.Of(color)) * factor / divisor << field.shift;
    }
    return result;
}

RowPainter::RowPainter(SoftwareTarget to, const SoftwareImage& from, bool transparent,
                       const SoftwareImage* blendGraph, DrawKind kind)
    : target(to.image), state(to.state), source(&from) {
    // An early return leaves `blendRow` null, which makes `DrawsNothing` true.
    if (!from.shared || !target.shared || from.shared->format != target.shared->format) return;
    const SoftwarePixels& pixels = *from.shared;
    if (!Prepare(pixels.palette)) return;

    transparent = transparent && pixels.transparent;
    rule.hasBright = state.HasBright();
    rule.bright = state.bright;
    // A graph of another format or without pixels is ignored. `FetchWeights` relies on this when
    // it clamps to the last column and row.
    if (blendGraph && blendGraph->shared && blendGraph->shared->format == Grey8 && blendGraph->width > 0 &&
        blendGraph->height > 0) {
        graph = blendGraph;
        rule.hasGraph = true;
    }
    // An image with alpha is copied together with its alpha byte only if nothing else alters the
    // draw. Otherwise its alpha takes part in the blend.
    const bool copiesAlpha = kind == DrawKind::Plain && rule.mode == BlendRule::Copy && !transparent &&
                             !rule.hasGraph && !rule.hasBright;
    if (pixels.alpha && !copiesAlpha)
        rule.source = transparent ? BlendRule::Translucent : BlendRule::Weighted;
    else
        rule.source = transparent ? BlendRule::Keyed : BlendRule::Opaque;
    // `FetchPixels` has already replaced palette indexes by colours, and transparent ones by
    // `NoColor`.
    rule.key = pixels.palette ? NoColor : pixels.transparentColor;
    rule.paintsClear = rule.mode == BlendRule::Multiply && kind != DrawKind::Scaled;
    onlyCopies = rule.mode == BlendRule::Copy && rule.source == BlendRule::Opaque && !rule.hasGraph &&
                 !rule.hasBright && pixels.bytesPerPixel == target.shared->bytesPerPixel;
    ChooseRow();
}

RowPainter::RowPainter(SoftwareTarget to, uint32_t color) : target(to.image), state(to.state), color(color) {
    if (!target.shared || !Prepare(false)) return;
    rule.source = BlendRule::Solid;
    ChooseRow();
}

// False when nothing is to be drawn.
bool RowPainter::Prepare(bool fromPalette) {
    SoftwarePixels& pixels = *target.shared;
    if (pixels.palette || pixels.alpha || (pixels.format != Rgb16 && pixels.format != Rgb32)) return false;
    area = ClipRect(state.area, {0, 0, target.width, target.height});
    if (area.IsEmpty()) return false;
    // The coming draw changes the pixels, so the side buffers would no longer match them.
    pixels.sideBuffersValid = false;

    rule.param = uint32_t(state.blendParam);
    rule.inverted = state.blendMode == BlendInverseAlpha;
    switch (state.blendMode) {
    case BlendNone: rule.mode = BlendRule::Copy; return true;
    case BlendAlpha:
        // Full alpha is a plain copy, which can take the fast path of `onlyCopies`.
        rule.mode = state.blendParam == 255 ? BlendRule::Copy : BlendRule::Blend;
        return state.blendParam != 0;
    case BlendAdd: rule.mode = BlendRule::Add; return state.blendParam != 0;
    case BlendSubtract: rule.mode = BlendRule::Subtract; return state.blendParam != 0 || fromPalette;
    case BlendMultiply: rule.mode = BlendRule::Multiply; return true;
    case BlendInverseAlpha: rule.mode = BlendRule::Blend; return true;
    case BlendWeightedMultiply: rule.mode = BlendRule::WeightedMultiply; return true;
    default: return false;
    }
}

void RowPainter::ChooseRow() {
    blendRow = target.shared->format == Rgb32 ? ChooseBlendRow32(rule) : ChooseBlendRow16(rule);
}

template <class Place>
void RowPainter::FetchPixels(uint32_t* pixels, int first, int count, Place place) const {
    const SoftwarePixels& from = *source->shared;
    const uint8_t* start = source->pixels;
    const ptrdiff_t pitch = from.pitch;
    if (from.bytesPerPixel == 4) {
        const auto pixelAt = [&](int i) {
            const IntPoint at = place(first + i);
            uint32_t pixel;
            std::memcpy(&pixel, start + at.y * pitch + at.x * ptrdiff_t(4), sizeof pixel);
            return pixel;
        };
        int i = 0;
        for (; i + 4 <= count; i += 4) { // one store for four pixels
            const Vectors<16>::Pixels four{pixelAt(i), pixelAt(i + 1), pixelAt(i + 2), pixelAt(i + 3)};
            std::memcpy(pixels + i, &four, sizeof four);
        }
        for (; i < count; ++i) pixels[i] = pixelAt(i);
    } else if (from.bytesPerPixel == 2) {
        for (int i = 0; i < count; ++i) {
            const IntPoint at = place(first + i);
            uint16_t word;
            std::memcpy(&word, start + at.y * pitch + at.x * ptrdiff_t(2), 2);
            pixels[i] = word;
        }
    } else {
        // An index is one byte, so comparing it with `NoColor` leaves out nothing.
        const uint32_t leftOut = rule.source == BlendRule::Keyed ? from.transparentColor : NoColor;
        for (int i = 0; i < count; ++i) {
            const IntPoint at = place(first + i);
            const uint32_t index = start[at.y * pitch + at.x];
            pixels[i] = index == leftOut ? NoColor : from.colors[index];
        }
    }
}

// A blend graph that is smaller than the source repeats its last column and row.
template <class Place>
void RowPainter::FetchWeights(uint8_t* weights, int first, int count, Place place) const {
    for (int i = 0; i < count; ++i) {
        const IntPoint at = place(first + i);
        const int column = std::min(at.x, graph->width - 1), row = std::min(at.y, graph->height - 1);
        weights[i] = state.graphWeights[graph->pixels[ptrdiff_t(row) * graph->shared->pitch + column]];
    }
}

template <class Place>
void RowPainter::PaintPlaces(int x, int y, int count, const Place& place) const {
    std::array<uint32_t, ChunkSize> pixels;
    std::array<uint8_t, ChunkSize> weights;
    // A row of 600 pixels is painted as 256, 256 and 88.
    for (int first = 0; first < count; first += ChunkSize) {
        const int some = std::min(count - first, ChunkSize);
        FetchPixels(pixels.data(), first, some, place);
        if (graph) FetchWeights(weights.data(), first, some, place);
        blendRow(rule, target.At(x + first, y), pixels.data(), weights.data(), some);
    }
}

void RowPainter::PaintRow(int x, int y, int count, int column, int row) const {
    const SoftwarePixels& from = *source->shared;
    // Blend functions take 32-bit pixels, so narrower sources are widened in a buffer first,
    // unless their bytes are just moved.
    if (graph || (from.bytesPerPixel != 4 && !onlyCopies))
        return PaintPlaces(x, y, count, InARow{column, row});
    const uint8_t* pixels = source->At(column, row);
    // Source and target can overlap when both lie in one image, which `memcpy` doesn't allow.
    if (onlyCopies)
        std::memmove(target.At(x, y), pixels, size_t(count) * size_t(from.bytesPerPixel));
    else
        blendRow(rule, target.At(x, y), reinterpret_cast<const uint32_t*>(pixels), nullptr, count);
}

// `count` must be at most `FetchedRow::Length`, the size of the buffers.
void RowPainter::FetchMapped(FetchedRow& fetched, int count, const int* columns, int row) const {
    const ByColumns place{columns, row};
    FetchPixels(fetched.pixels.data(), 0, count, place);
    if (graph) FetchWeights(fetched.weights.data(), 0, count, place);
}

void RowPainter::PaintFetched(int x, int y, int count, const FetchedRow& fetched) const {
    blendRow(rule, target.At(x, y), fetched.pixels.data(), fetched.weights.data(), count);
}

void RowPainter::PaintLine(int x, int y, int count, SourceLine line) const {
    int64_t first = 0, end = count;
    // With width 4, u at -2 pixels, a step of 1 and 5 pixels to paint, `first` becomes 2 and `end`
    // stays 5. If v is inside throughout, three pixels are painted from x + 2.
    NarrowToInside(line.u, line.stepU, int64_t(source->width) << FractionBits, first, end);
    NarrowToInside(line.v, line.stepV, int64_t(source->height) << FractionBits, first, end);
    if (first >= end) return;
    line.u += first * line.stepU;
    line.v += first * line.stepV;
    PaintPlaces(x + int(first), y, int(end - first), AlongLine{line});
}

void RowPainter::PaintWrappedLine(int x, int y, int count, SourceLine line) const {
    const IntSize size{source->width, source->height};
    line = {Wrapped(line.u, size.width), Wrapped(line.v, size.height), Wrapped(line.stepU, size.width),
            Wrapped(line.stepV, size.height)};
    PaintPlaces(x, y, count, AlongWrappedLine{{line}, size});
}

void RowPainter::PaintSolid(int x, int y, int count) const {
    // The pointer leads to a single colour, which the `Solid` rule uses for the whole row.
    blendRow(rule, target.At(x, y), &color, nullptr, count);
}

} // namespace ReRuv
