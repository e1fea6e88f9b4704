// The steps that all draws of a graph share. They prepare the card, visit the graph's tiles (one for each of
// its textures), and add a quad for each tile to the batch, with coordinates for the blend graph if there is
// one.
#pragma once

#include "library/graphics/DrawGeometry.h"
#include "library/graphics/d3d9/GraphTextures.h"
#include "library/graphics/d3d9/Renderer.h"

#include <algorithm>

namespace ReRuv::D3D9 {

struct QuadCorner {
    PointF place;   // on the target, already shifted by the half pixel
    PointF inGraph; // in pixels from the upper left corner of the drawn part
    PointF texel;
};
using Quad = std::array<QuadCorner, 4>; // top left, top right, bottom left, bottom right

// `place` maps a point of the graph to the target.
template <class Place>
Quad QuadOfTile(const GraphDrawTile& tile, const Place& place) {
    const auto corner = [&](PointF inGraph, PointF texel) {
        return QuadCorner{place(inGraph), inGraph, texel};
    };
    const auto& [entry, x, y] = tile;
    return {corner({x.from, y.from}, {x.firstTexel, y.firstTexel}),
            corner({x.to, y.from}, {x.lastTexel, y.firstTexel}),
            corner({x.from, y.to}, {x.firstTexel, y.lastTexel}),
            corner({x.to, y.to}, {x.lastTexel, y.lastTexel})};
}

class GraphPainter {
public:
    GraphPainter(Renderer& renderer, const GraphDraw& draw, unsigned extraFlags = 0);

    bool HasBlendGraph() const { return blendImage != nullptr; }
    bool IsSmooth() const { return renderer.settings.filterMode != PointSampling; }

    // Visits each tile with its textures bound. With `fenced`, smooth sampling doesn't mix in texels from
    // beside the drawn part: the outermost half texels become tiles of their own, which repeat the edge.
    template <class Visit>
    void ForEachTile(bool fenced, const Visit& visit) {
        const auto bindAndVisit = [&](const GraphDrawTile& tile) {
            Bind(*tile.entry);
            if (!fenced || !IsSmooth()) return visit(tile);
            const Pieces columns = Fence(tile.x, tile.entry->part.Width());
            for (const GraphDrawTile::Axis& row : Fence(tile.y, tile.entry->part.Height()))
                for (const GraphDrawTile::Axis& column : columns)
                    if (row.from < row.to && column.from < column.to)
                        visit(GraphDrawTile{tile.entry, column, row});
        };
        if (!blendImage) return ForEachDrawTile(*draw.image, draw.source, bindAndVisit);
        for (const auto& [tile, blendPart] : TilesWithBlendGraph()) {
            blendEntry = blendPart;
            bindAndVisit(tile);
        }
    }

    void Add(const Quad& quad) const; // adds a quad of the tile that is being visited to the batch
    BatchVertex2DTextured VertexOf(const QuadCorner& corner) const {
        return {float(corner.place.x),
                float(corner.place.y),
                z,
                1,
                color,
                float(corner.texel.x * perTexel.x),
                float(corner.texel.y * perTexel.y)};
    }

private:
    using Pieces = std::array<GraphDrawTile::Axis, 3>;

    static Pieces Fence(const GraphDrawTile::Axis& axis, int usedTexels);
    std::vector<std::pair<GraphDrawTile, const GraphTextureEntry*>> TilesWithBlendGraph() const;
    void Bind(const GraphTextureEntry& entry);
    BatchVertex2DBlend BlendVertexOf(const QuadCorner& corner) const;

    Renderer& renderer;
    const GraphDraw& draw;
    unsigned flags;
    uint32_t color;
    float z;
    PointF perTexel;
    const GraphOriginalImage* blendImage = nullptr;
    const GraphTextureEntry* blendEntry = nullptr;
};

} // namespace ReRuv::D3D9
