/*
 * Turns a font's raw picture into coverage bytes, either separate body and edge levels for a
 * texture cache or one packed byte per pixel. `GlyphShape` fixes place and size first, then
 * `ForBody` reads each body pixel through `ValueAt`, and `ForEdge` stamps the brush around it.
 * `CoverGlyph` and `CellsOfGlyph` share this walk and differ only in how they store a level. The
 * brush must come from the same radius as the glyph's edge, because `ForEdge` works out the
 * brush's side from that radius.
 */
#include "library/font/GlyphLevels.h"

#include "library/font/FontSettings.h"
#include "library/image/ImageDrawing.h"

#include <algorithm>
#include <bit>

namespace ReRuv {
namespace {

// The brushes for radius 1 to 4, found at radius - 1. The rows run together into one string of 9,
// 25, 49 or 81 marks, and `EdgeBrush` reads exactly that many, so a changed row must keep its
// length.
constexpr const char* SmallBrushes[4] = {".x."
                                         "xxx"
                                         ".x.",
                                         ".xxx."
                                         "xxxxx"
                                         "xxxxx"
                                         "xxxxx"
                                         ".xxx.",
                                         "...x..."
                                         ".xxxxx."
                                         ".xxxxx."
                                         "xxxxxxx"
                                         ".xxxxx."
                                         ".xxxxx."
                                         "...x...",
                                         "..xxxxx.."
                                         ".xxxxxxx."
                                         "xxxxxxxxx"
                                         "xxxxxxxxx"
                                         "xxxxxxxxx"
                                         "xxxxxxxxx"
                                         "xxxxxxxxx"
                                         ".xxxxxxx."
                                         "..xxxxx.."};

// These replace the packed levels only in cells made from `Bits`; `PixelOfCell` compares with
// `BodyCell` for fonts without smoothing.
constexpr uint8_t BodyCell = 1, EdgeCell = 2;

// The texture level of a fully covered pixel.
int TopLevel(GlyphSource source) {
    // The default covers every source that `TextureLevel` brings to 0..64: 16 bits of a 4 x 4
    // block times 4, for instance, give 64.
    switch (source) {
    case GlyphSource::Bits: return 1;
    case GlyphSource::Bits16x16:
    case GlyphSource::Levels255: return 255;
    default: return 64;
    }
}

// Rounds towards minus infinity, where plain division rounds towards 0: -5 by 4 gives -((3 + 5) /
// 4) = -2. The constructor needs this to keep `skipped` from 0 to divisor - 1.
int FloorDivide(int value, int divisor) {
    return value >= 0 ? value / divisor : -((divisor - 1 - value) / divisor);
}

// How many bits of a row are set from column `first` to before `end`.
int CountBits(const uint8_t* row, int first, int end) {
    int count = 0;
    for (int x = first; x < end;) {
        // Takes the bits up to the next byte boundary at once. From column 6 to 11, the first step
        // takes the 2 lowest bits of byte 0, the second the 3 highest of byte 1.
        const int take = std::min(8 - x % 8, end - x);
        count += std::popcount(unsigned(row[x / 8] >> (8 - x % 8 - take) & ((1 << take) - 1)));
        x += take;
    }
    return count;
}

// Counts the set bits in the square that makes one pixel. `skipped` rows above the picture count as empty.
int BlockSum(const RawGlyph& raw, int x, int y, int skipped) {
    const int oversize = OversizeOf(raw.source);
    int sum = 0;
    // With an oversize of 4 and 3 skipped rows, pixel row 0 covers picture rows -3 to 0, of which
    // only row 0 exists. The last block is cut off at the picture's height in the same way.
    const int first = std::max(y * oversize - skipped, 0),
              end = std::min((y + 1) * oversize - skipped, raw.height);
    for (int row = first; row < end; ++row)
        sum += CountBits(raw.pixels.data() + ptrdiff_t(row) * raw.pitch, x * oversize,
                         std::min((x + 1) * oversize, raw.width));
    return sum;
}

// A pixel's value in the scale of its source.
int ValueAt(const RawGlyph& raw, int x, int y, int skipped) {
    // Sources with one sample per pixel can ignore `skipped` below: with an oversize of 1 it is 0.
    if (OversizeOf(raw.source) > 1) return BlockSum(raw, x, y, skipped);
    const uint8_t* row = raw.pixels.data() + ptrdiff_t(y) * raw.pitch;
    if (raw.source == GlyphSource::Bits) return row[x / 8] >> (7 - x % 8) & 1;
    return raw.source == GlyphSource::Nibbles ? row[x / 2] >> (x % 2 ? 0 : 4) & 15 : row[x];
}

int TextureLevel(GlyphSource source, int value) {
    // Brings the smaller scales to 0..64; a nibble of 8 becomes 8 * 64 / 15 = 34. The final limit
    // matters for `Bits16x16`, where a full block counts 256 bits but the top is 255.
    if (source == GlyphSource::Bits4x4 || source == GlyphSource::Levels16) value *= 4;
    if (source == GlyphSource::Nibbles) value = value * 64 / 15;
    return std::min(value, TopLevel(source));
}

// A level of 0 to 15. The faintest of the sixteen levels above 0 becomes 0 too, so that four bits are enough.
int CellLevel(GlyphSource source, int value) {
    // `Bits` and `Nibbles` already fit in four bits and return early. The others are brought to
    // 0..16 and then lowered by one: 64 of `Levels64` becomes 16 and then 15, while 4 to 7 become
    // 1 and then 0.
    switch (source) {
    case GlyphSource::Bits:
    case GlyphSource::Nibbles: return value;
    case GlyphSource::Bits8x8:
    case GlyphSource::Levels64: value /= 4; break;
    case GlyphSource::Bits16x16: value /= 16; break;
    case GlyphSource::Levels255: value = 16 * value / 255; break;
    default: break;
    }
    return std::clamp(value - 1, 0, 15);
}

// Stretches 0..64 to a byte: 32 gives 127 and 64 gives 255. The first test also keeps level 0 from
// becoming -1, which would wrap to 255.
uint8_t ToByte(int level, int top) {
    if (level <= 0) return 0;
    if (level >= top) return 255;
    return uint8_t(top == 64 ? level * 4 - 1 : level);
}

// Works out a glyph's place and size, and walks over its pixels.
class GlyphShape {
public:
    // Keeps a reference to `raw` and a view of the brush, so both must outlive the shape. The
    // advance is set before the early return, so a blank still moves the pen while its size stays
    // 0. Adding a quarter of the oversize rounds up only from three quarters of a pixel: at 4, an
    // advance of 7 gives 2, but 6 gives 1.
    GlyphShape(const RawGlyph& raw, int radius, std::span<const uint8_t> brush)
        : raw(raw), radius(radius), brush(brush) {
        const int oversize = OversizeOf(raw.source);
        glyph.advance = (raw.advance + oversize / 4) / oversize + 2 * radius;
        if (raw.pixels.empty() || raw.width <= 0 || raw.height <= 0) return;
        glyph.left = (raw.left + oversize / 4) / oversize;
        glyph.top = FloorDivide(raw.top, oversize);
        // Aligns the picture with whole screen rows. A top of -5 at oversize 4 gives row -2 and 3
        // skipped rows; a height of 10 then needs (10 + 3 + 3) / 4 = 4 rows.
        skipped = raw.top - glyph.top * oversize;
        glyph.width = (raw.width + oversize - 1) / oversize + 2 * radius;
        glyph.height = (raw.height + skipped + oversize - 1) / oversize + 2 * radius;
    }

    size_t Size() const { return size_t(glyph.width) * size_t(glyph.height); }

    // Gives `visit` the index and the value of each pixel of the body that is not empty.
    template <class Visit>
    void ForBody(Visit visit) const {
        // The walk leaves out the margin of `radius` pixels on each side. A blank has size 0, so
        // these bounds are at most 0 and nothing is visited.
        for (int y = 0; y < glyph.height - 2 * radius; ++y)
            for (int x = 0; x < glyph.width - 2 * radius; ++x)
                if (const int value = ValueAt(raw, x, y, skipped))
                    visit(size_t((y + radius) * glyph.width + x + radius), value);
    }

    // Gives `visit` the index of each pixel that the brush covers around the body pixel at `index`.
    template <class Visit>
    void ForEdge(size_t index, Visit visit) const {
        const int side = brush.empty() ? 0 : 2 * radius + 1;
        // Can't fall below 0 or leave the glyph, because a body pixel lies at least `radius`
        // pixels from every side.
        const size_t corner = index - size_t(radius * glyph.width + radius);
        for (int row = 0; row < side; ++row)
            for (int column = 0; column < side; ++column)
                if (brush[size_t(row * side + column)]) visit(corner + size_t(row * glyph.width + column));
    }

    GlyphCoverage glyph;

private:
    const RawGlyph& raw;
    int radius;
    std::span<const uint8_t> brush;
    int skipped = 0;
};

} // namespace

int OversizeOf(GlyphSource source) {
    switch (source) {
    case GlyphSource::Bits4x4: return 4;
    case GlyphSource::Bits8x8: return 8;
    case GlyphSource::Bits16x16: return 16;
    default: return 1;
    }
}

std::vector<uint8_t> EdgeBrush(int radius) {
    if (radius <= 0) return {};
    const int side = 2 * radius + 1;
    std::vector<uint8_t> brush(size_t(side) * size_t(side));
    if (radius <= 4) {
        std::transform(brush.begin(), brush.end(), SmallBrushes[radius - 1], brush.begin(),
                       [](uint8_t, char mark) { return uint8_t(mark == 'x'); });
        return brush;
    }
    // Larger brushes are drawn as a filled circle. It is white, so the first byte of a pixel is as
    // good as any other. If no image can be made, the empty brush makes `ForEdge` visit nothing.
    BaseImage circle;
    if (MakeBaseImageXRGB8(side, side, circle) == -1) return {};
    DrawBaseImageCircle(circle, radius, radius, radius, 255, 255, 255, 255, true);
    for (int y = 0; y < side; ++y)
        for (int x = 0; x < side; ++x) brush[size_t(y * side + x)] = circle.At(x, y)[0];
    return brush;
}

// With a radius of 0 the brush must be empty, since `edge` then has no elements to write to.
GlyphCoverage CoverGlyph(const RawGlyph& raw, int edgeRadius, std::span<const uint8_t> edgeBrush) {
    GlyphShape shape(raw, edgeRadius, edgeBrush);
    GlyphCoverage& glyph = shape.glyph;
    const int top = TopLevel(raw.source), shift = top == 64 ? 6 : 8;
    glyph.body.resize(shape.Size());
    glyph.edge.resize(edgeRadius > 0 ? shape.Size() : 0);
    // Overlapping stamps fill part of what is still uncovered, so the edge can't pass `top`. At a
    // top of 64, two stamps of level 32 give 32 and then 48.
    shape.ForBody([&](size_t index, int value) {
        const int level = TextureLevel(raw.source, value);
        glyph.body[index] = ToByte(level, top);
        shape.ForEdge(index, [&](size_t around) {
            uint8_t& covered = glyph.edge[around];
            covered = uint8_t(top == 1 ? 1 : covered + ((top - covered) * level >> shift));
        });
    });
    // An edge below the body would show through transparent text.
    for (size_t i = 0; i < glyph.edge.size(); ++i)
        glyph.edge[i] = glyph.body[i] == 255 ? 0 : ToByte(glyph.edge[i], top);
    // `glyph` refers to a member of the local shape, so without the move its vectors would be
    // copied.
    return std::move(glyph);
}

GlyphCoverage CellsOfGlyph(const RawGlyph& raw, int edgeRadius, std::span<const uint8_t> edgeBrush) {
    GlyphShape shape(raw, edgeRadius, edgeBrush);
    std::vector<uint8_t>& cells = shape.glyph.cells;
    cells.resize(shape.Size());
    shape.ForBody([&](size_t index, int value) {
        const int level = CellLevel(raw.source, value);
        // Only the low four bits are replaced, as an earlier neighbour may have left its edge in
        // the high ones. The edge keeps the strongest stamp: 0x35 stamped with level 9 becomes
        // 0x95.
        cells[index] = uint8_t((cells[index] & 0xF0) | level);
        shape.ForEdge(index, [&](size_t around) {
            cells[around] = uint8_t(std::max(cells[around] & 0xF0, level << 4) | (cells[around] & 15));
        });
    });
    // The body wins where both are set: 0x11 and 0x01 become `BodyCell`, 0x10 becomes `EdgeCell`.
    if (raw.source == GlyphSource::Bits)
        for (uint8_t& cell : cells) cell = cell & 1 ? BodyCell : cell ? EdgeCell : 0;
    return std::move(shape.glyph);
}

uint32_t PixelOfCell(uint8_t cell, int fontType, uint32_t textColor, uint32_t edgeColor) {
    const auto pixel = [](int alpha, uint32_t color) { return uint32_t(alpha) << 24 | (color & 0xFFFFFF); };
    const int body = cell & 15, edge = cell >> 4;
    // Here every cell other than `BodyCell` takes the edge's colour, even 0, so empty cells are
    // for the caller to leave out.
    if (!(fontType & SmoothFont)) return pixel(255, cell == BodyCell ? textColor : edgeColor);
    if (!(fontType & FontEdge)) return pixel(16 * body, textColor);
    if (body == 15) return pixel(255, textColor);
    if (body == 0) return pixel(16 * edge, edgeColor);

    // Lays the body over the edge. Body 8 and edge 15 give alpha 128 + 15 * 7 = 233, and the
    // text's share of the colour is 4096 * 8 / 233 = 140 of 256. Without an edge the share is
    // exactly 256. The division can't be by 0, as body is at least 1 here.
    const int alpha = 16 * body + edge * (15 - body), share = 4096 * body / alpha;
    uint32_t color = 0;
    for (int shift = 0; shift < 24; shift += 8) {
        const int text = int(textColor >> shift & 255), around = int(edgeColor >> shift & 255);
        color |= uint32_t(around + (text - around) * share / 256) << shift;
    }
    return pixel(alpha, color);
}

} // namespace ReRuv
