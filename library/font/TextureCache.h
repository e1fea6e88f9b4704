// The glyphs of one font on a graphics card: white pictures in the square cells of one graph, which are
// filled column by column and then used again in the same order. With an edge the graph is twice as wide, and
// the edges lie in its right half.
#pragma once

#include "library/core/GraphicsTypes.h"
#include "library/font/FontSettings.h"
#include "library/font/GlyphLevels.h"
#include "library/image/BaseImage.h"

#include <cstdint>

namespace ReRuv {

constexpr int MostCachedGlyphs = 2024; // when a cache is new; it can grow

struct CacheShape {
    int cell = 0; // side of a cell
    IntSize size; // the whole graph, or one half of it when there are edges
    int cellCount = 0;
};

// The smallest shape with `wantedCells` cells; for 0, one about as large as the screen. There are fewer cells
// when the card's largest texture can't hold them, and none when it can't hold a single one.
CacheShape ShapeOfTextureCache(int cell, int wantedCells, bool hasEdge, int maxTextureSize, IntSize screen);

class TextureCache {
public:
    static constexpr int Border = 1; // clear pixels around a glyph, for smooth sampling

    // The running number of a stored glyph, which also tells whether its cell has been reused since.
    using Ticket = int64_t;
    static constexpr Ticket NoTicket = -1;

    explicit TextureCache(const FontSettings& settings);
    TextureCache(const TextureCache&) = delete;
    ~TextureCache();

    // Replaces the graph by an empty one with cells of that side. False, and the old graph stays, when there
    // is no card or the new graph can't be made.
    bool Font_CreateCacheGraph(int cell, int wantedCells);
    // Replaces the graph by an empty one with more than `cells` cells. False, and nothing changes, when the
    // card allows no more.
    bool Grow(int cells);
    void Release(); // frees the graph, which then counts as lost
    bool IsLost() const { return lost; }
    const CacheShape& Shape() const { return shape; }

    bool Holds(Ticket ticket) const { return ticket >= firstHeld; }
    bool StoringDrops(Ticket ticket) const { return ticket == next - shape.cellCount; }
    Ticket Store(const GlyphCoverage& glyph); // what doesn't fit is cut off
    void Font_FlushCacheImage();              // uploads the glyphs stored since the last call

    // The pixels of a stored glyph, counted from the corner of either graph.
    IntRect PlaceOf(Ticket ticket, const GlyphCoverage& glyph) const;
    int BodyGraph() const { return bodyGraph; }
    int EdgeGraph() const { return edgeGraph; } // -1 without edge
    PointF TextureCoordinates(int graph, IntPoint point) const;

private:
    CacheShape ShapeWith(int cell, int cells) const;
    IntRect CellOf(Ticket ticket) const;
    uint32_t* PixelAt(int x, int y) const;
    void Clear(const IntRect& rect);
    void Paint(const IntRect& cell, const GlyphCoverage& glyph, std::span<const uint8_t> levels);
    void DeleteGraphs();

    bool isSmooth, hasEdge;
    CacheShape shape;
    Ticket firstHeld = 0, next = 0;

    BaseImage image;
    IntRect dirty; // the part of its left half that isn't uploaded yet
    int bodyGraph = -1, edgeGraph = -1;
    int lost = 1; // 1 when both graphs are gone
    IntSize textureSize;
};

} // namespace ReRuv
