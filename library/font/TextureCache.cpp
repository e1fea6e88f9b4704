/*
 * Keeps a font's glyphs in one texture of square cells, with the edges in a right half of the same
 * size. `Font_CreateCacheGraph` must succeed before `Store`, which paints into an image in memory
 * and hands out a ticket. `Font_FlushCacheImage` then uploads what has changed, so it has to run
 * before new glyphs are drawn. Tickets go round the cells, and the oldest glyphs are overwritten
 * first.
 */
#include "library/font/TextureCache.h"

#include "library/core/Log.h"
#include "library/graphics/DeviceLoss.h"
#include "library/graphics/DrawGeometry.h"
#include "library/graphics/GraphPixels.h"
#include "library/graphics/GraphicsBackend.h"
#include "library/graphics/Graphs.h"
#include "library/graphics/Screen.h"

#include <algorithm>
#include <utility>

namespace ReRuv {
namespace {

// Transparent pixels must be as white as the glyphs, or smooth sampling would darken the glyphs' rims. In a
// texture with a colour key they are `HoleColor`, which 16 bits can't tell from white.
constexpr uint32_t White = 0xFFFFFF, HoleColor = 0xFEFEFE;

GraphSetupParams SetupFor(bool isSmooth) {
    if (isSmooth) return {.alphaChannel = true};
    // The key must stay the colour that `Clear` fills with, or empty pixels would show.
    return {.keyed = true, .transparentColor = HoleColor, .colorBits = 16};
}

} // namespace

// Doubles the sides in turn, width first, until there is room. With cells of 32 and 10 wanted, 128
// x 64 holds 8, so the result is 128 x 128 with 16. `cell` must be above 0.
CacheShape ShapeOfTextureCache(int cell, int wantedCells, bool hasEdge, int maxTextureSize, IntSize screen) {
    constexpr int SmallestSide = 8, LargestSide = 8192, FewestCells = 10, PercentOfScreen = 85;
    // With an edge the real texture is twice as wide, so only half the largest width is available.
    const IntSize limit{std::min(hasEdge ? maxTextureSize / 2 : maxTextureSize, LargestSide),
                        std::min(maxTextureSize, LargestSide)};
    const int64_t wantedArea = int64_t(screen.width) * screen.height * PercentOfScreen / 100;
    const int most = std::max(wantedCells, MostCachedGlyphs);
    int width = SmallestSide, height = SmallestSide;
    const auto cells = [&] { return (width / cell) * (height / cell); };
    // Without a wanted number, the texture grows to 85 percent of the screen's area and at least
    // 10 cells, unless the limit on cells or sides stops it first.
    const auto isEnough = [&] {
        if (wantedCells > 0) return cells() >= wantedCells;
        return cells() >= FewestCells && width * height >= wantedArea;
    };
    while (cells() < most && !isEnough()) {
        const bool canWiden = 2 * width <= limit.width, canHeighten = 2 * height <= limit.height;
        if (canHeighten && (height < width || !canWiden))
            height *= 2;
        else if (canWiden)
            width *= 2;
        else
            break;
    }
    const bool hasGrown = wantedCells > MostCachedGlyphs; // then each new texture must serve many more glyphs
    return {cell, {width, height}, hasGrown ? cells() : std::min(cells(), MostCachedGlyphs)};
}

TextureCache::TextureCache(const FontSettings& settings)
    : isSmooth(settings.IsSmooth()), hasEdge(settings.HasEdge()) {}

TextureCache::~TextureCache() { DeleteGraphs(); }

void TextureCache::DeleteGraphs() {
    if (lost) return;
    DeleteGraphHandle(bodyGraph);
    if (hasEdge) DeleteGraphHandle(edgeGraph);
}

// Uses the backend without a check; both callers ask `IsHardwareRendering` first.
CacheShape TextureCache::ShapeWith(int cell, int cells) const {
    return ShapeOfTextureCache(cell, cells, hasEdge, ActiveBackend()->Caps().maxTextureSize, GetScreenSize());
}

// Asks for just one cell more, but the doubling usually brings many. If the limits allow no more,
// the present texture stays as it is.
bool TextureCache::Grow(int cells) {
    if (!IsHardwareRendering() || ShapeWith(shape.cell, cells + 1).cellCount <= cells) return false;
    return Font_CreateCacheGraph(shape.cell, cells + 1);
}

void TextureCache::Release() {
    DeleteGraphs();
    image = {};
}

bool TextureCache::Font_CreateCacheGraph(int cell, int wantedCells) {
    if (!IsHardwareRendering()) return false;
    const CacheShape wanted = ShapeWith(cell, wantedCells);
    // A cell larger than the largest texture gives a count of 0, by which `CellOf` would divide.
    if (wanted.cellCount == 0) return false;
    const auto [width, height] = wanted.size;
    BaseImage pixels;
    if (MakeBaseImageARGB8(hasEdge ? 2 * width : width, height, pixels) == -1) {
        LogText("文字キャッシュ基本イメージ用のメモリの確保に失敗しました\n");
        return false;
    }
    const int graph = MakeGraph(SetupFor(isSmooth), {pixels.width, height}, "glyphs");
    const int rightHalf = hasEdge ? CreateDerivedGraph(width, 0, width, height, graph) : -1;
    if (graph == -1 || (hasEdge && rightHalf == -1)) {
        DeleteGraphHandle(graph);
        return false;
    }

    // The old graphs go only now that the new ones exist, so a failure above leaves the cache as
    // it was. This must come before the handles are overwritten.
    DeleteGraphs();
    bodyGraph = graph;
    edgeGraph = rightHalf;
    for (const int each : {bodyGraph, edgeGraph})
        if (GraphRecord* record = FindGraph(each)) {
            record->survivesDeleteAll = true;
            SetGraphLostFlag(each, &lost);
        }
    // `TextureCoordinates` divides by this size, not by the one asked for.
    QueryGraphTextureSize(bodyGraph, &textureSize.width, &textureSize.height);
    shape = wanted;
    image = std::move(pixels);
    Clear({0, 0, image.width, image.height});
    dirty = {};
    // No earlier ticket is held in the new texture. `next` isn't reset, so an old ticket can't be
    // mistaken for a new one.
    firstHeld = next;
    return true;
}

IntRect TextureCache::CellOf(Ticket ticket) const {
    // Cells are numbered down each column. In 128 x 64 with 8 cells of 32, ticket 13 is cell 5:
    // column 2, row 1, at (64, 32).
    const int number = int(ticket % shape.cellCount), perColumn = shape.size.height / shape.cell;
    return Moved({0, 0, shape.cell, shape.cell}, number / perColumn * shape.cell,
                 number % perColumn * shape.cell);
}

IntRect TextureCache::PlaceOf(Ticket ticket, const GlyphCoverage& glyph) const {
    const IntRect cell = CellOf(ticket);
    // A glyph too large for its cell is cut here and in `Paint` by the same rule, so the border
    // stays free.
    const int room = shape.cell - 2 * Border;
    return Moved({0, 0, std::min(glyph.width, room), std::min(glyph.height, room)}, cell.left + Border,
                 cell.top + Border);
}

PointF TextureCache::TextureCoordinates(int graph, IntPoint point) const {
    // The edge graph is a part of the same texture, so its coordinates start where the body's half
    // ends.
    if (graph == edgeGraph) point.x += shape.size.width;
    return {double(point.x) / textureSize.width, double(point.y) / textureSize.height};
}

uint32_t* TextureCache::PixelAt(int x, int y) const { return reinterpret_cast<uint32_t*>(image.At(x, y)); }

void TextureCache::Clear(const IntRect& rect) {
    for (int y = rect.top; y < rect.bottom; ++y)
        std::fill_n(PixelAt(rect.left, y), rect.Width(), isSmooth ? White : HoleColor);
}

void TextureCache::Paint(const IntRect& cell, const GlyphCoverage& glyph, std::span<const uint8_t> levels) {
    // The whole cell is cleared because its last glyph may have been larger. Pixels of level 0
    // then keep the fill, while level 128 becomes 0x80FFFFFF.
    Clear(cell);
    const int room = shape.cell - 2 * Border;
    for (int y = 0; y < std::min(glyph.height, room); ++y)
        for (int x = 0; x < std::min(glyph.width, room); ++x)
            if (const uint32_t level = levels[size_t(y) * size_t(glyph.width) + size_t(x)])
                *PixelAt(cell.left + Border + x, cell.top + Border + y) = level << 24 | White;
}

TextureCache::Ticket TextureCache::Store(const GlyphCoverage& glyph) {
    const IntRect cell = CellOf(next);
    Paint(cell, glyph, glyph.body);
    if (hasEdge) Paint(Moved(cell, shape.size.width, 0), glyph, glyph.edge);
    // Only the body's cell is noted, as the flush derives the edge's from it.
    dirty = RectAround(dirty, cell);
    // With 8 cells, storing ticket 10 leaves 3 to 10 held. The maximum keeps tickets from before a
    // new texture out.
    firstHeld = std::max(firstHeld, next + 1 - shape.cellCount);
    return next++;
}

void TextureCache::Font_FlushCacheImage() {
    const IntRect rect = std::exchange(dirty, {});
    if (rect.IsEmpty()) return;
    // Source and target positions agree for the body. The edge is read from the right half, but
    // written without that offset, since its graph begins there.
    UploadBaseImageToGraph(image, nullptr, rect, rect.left, rect.top, bodyGraph);
    if (hasEdge)
        UploadBaseImageToGraph(image, nullptr, Moved(rect, shape.size.width, 0), rect.left, rect.top,
                               edgeGraph);
}

} // namespace ReRuv
