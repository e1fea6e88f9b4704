#include "library/font/GlyphLevels.h"

#include "library/image/ImageDrawing.h"

#include <algorithm>
#include <bit>

namespace ReRuv {
namespace {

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

// The level of a wholly covered pixel.
int TopLevel(GlyphSource source) {
    switch (source) {
    case GlyphSource::Bits: return 1;
    case GlyphSource::Bits16x16:
    case GlyphSource::Levels255: return 255;
    default: return 64;
    }
}

int FloorDivide(int value, int divisor) {
    return value >= 0 ? value / divisor : -((divisor - 1 - value) / divisor);
}

// How many bits of a row are set from column `first` to before `end`.
int CountBits(const uint8_t* row, int first, int end) {
    int count = 0;
    for (int x = first; x < end;) {
        const int take = std::min(8 - x % 8, end - x);
        count += std::popcount(unsigned(row[x / 8] >> (8 - x % 8 - take) & ((1 << take) - 1)));
        x += take;
    }
    return count;
}

// One level from a square of bits. `skipped` rows above the picture count as empty.
int BlockLevel(const RawGlyph& raw, int x, int y, int oversize, int skipped) {
    int sum = 0;
    const int first = std::max(y * oversize - skipped, 0),
              end = std::min((y + 1) * oversize - skipped, raw.height);
    for (int row = first; row < end; ++row)
        sum += CountBits(raw.pixels.data() + ptrdiff_t(row) * raw.pitch, x * oversize,
                         std::min((x + 1) * oversize, raw.width));
    return oversize == 4 ? sum * 4 : std::min(sum, oversize == 8 ? 64 : 255);
}

int LevelAt(const RawGlyph& raw, int x, int y, int skipped) {
    const uint8_t* row = raw.pixels.data() + ptrdiff_t(y) * raw.pitch;
    switch (raw.source) {
    case GlyphSource::Bits: return row[x / 8] >> (7 - x % 8) & 1;
    case GlyphSource::Nibbles: return (row[x / 2] >> (x % 2 ? 0 : 4) & 15) * 64 / 15;
    case GlyphSource::Levels64:
    case GlyphSource::Levels255: return row[x];
    default: return BlockLevel(raw, x, y, OversizeOf(raw.source), skipped);
    }
}

uint8_t ToByte(int level, int top) {
    if (level <= 0) return 0;
    if (level >= top) return 255;
    return uint8_t(top == 64 ? level * 4 - 1 : level);
}

void SpreadEdge(std::vector<int>& edge, int width, int x, int y, int level, int top, int radius,
                std::span<const uint8_t> brush) {
    const int side = 2 * radius + 1;
    const int shift = top == 64 ? 6 : 8;
    for (int row = 0; row < side; ++row)
        for (int column = 0; column < side; ++column) {
            if (!brush[size_t(row * side + column)]) continue;
            int& covered = edge[size_t((y + row) * width + x + column)];
            covered = top == 1 ? 1 : covered + ((top - covered) * level >> shift);
        }
}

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
    BaseImage circle;
    if (MakeBaseImageXRGB8(side, side, circle) == -1) return {};
    DrawBaseImageCircle(circle, radius, radius, radius, 255, 255, 255, 255, true);
    for (int y = 0; y < side; ++y)
        for (int x = 0; x < side; ++x) brush[size_t(y * side + x)] = circle.At(x, y)[0];
    return brush;
}

GlyphCoverage CoverGlyph(const RawGlyph& raw, int edgeRadius, std::span<const uint8_t> edgeBrush) {
    const int oversize = OversizeOf(raw.source);
    const int around = 2 * edgeRadius;
    GlyphCoverage glyph;
    glyph.advance = (raw.advance + oversize / 4) / oversize + around;
    if (raw.pixels.empty() || raw.width <= 0 || raw.height <= 0) return glyph;

    glyph.left = (raw.left + oversize / 4) / oversize;
    glyph.top = FloorDivide(raw.top, oversize);
    const int skipped = raw.top - glyph.top * oversize;
    const int bodyWidth = (raw.width + oversize - 1) / oversize;
    const int bodyHeight = (raw.height + skipped + oversize - 1) / oversize;
    glyph.width = bodyWidth + around;
    glyph.height = bodyHeight + around;

    const int top = TopLevel(raw.source);
    const size_t size = size_t(glyph.width) * size_t(glyph.height);
    glyph.body.resize(size);
    std::vector<int> edge(edgeRadius > 0 ? size : 0);
    for (int y = 0; y < bodyHeight; ++y)
        for (int x = 0; x < bodyWidth; ++x) {
            const int level = std::min(LevelAt(raw, x, y, skipped), top);
            if (level == 0) continue;
            glyph.body[size_t((y + edgeRadius) * glyph.width + x + edgeRadius)] = ToByte(level, top);
            if (edgeRadius > 0) SpreadEdge(edge, glyph.width, x, y, level, top, edgeRadius, edgeBrush);
        }
    glyph.edge.resize(edge.size());
    std::transform(edge.begin(), edge.end(), glyph.edge.begin(),
                   [&](int level) { return ToByte(level, top); });
    return glyph;
}

} // namespace ReRuv
