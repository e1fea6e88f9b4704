#include "library/graphics/d3d9/GraphPainter.h"

namespace ReRuv::D3D9 {
namespace {

constexpr int Endless = 1 << 29;

// The area that a texture of the blend graph serves. The outer textures also serve everything beyond them.
IntRect ReachOf(const GraphTextureEntry& entry, IntSize image) {
    const IntRect& part = entry.part;
    return {part.left == 0 ? -Endless : part.left, part.top == 0 ? -Endless : part.top,
            part.right == image.width ? Endless : part.right,
            part.bottom == image.height ? Endless : part.bottom};
}

} // namespace

GraphPainter::GraphPainter(Renderer& renderer, const GraphDraw& draw, unsigned extraFlags)
    : renderer(renderer), draw(draw), flags(FlagsOfDraw(draw) | extraFlags), color(renderer.diffuseColor),
      z(renderer.pipeline.drawZ) {
    if (renderer.settings.blendGraph == -1) return;
    const GraphRecord* graph = FindGraph(renderer.settings.blendGraph);
    if (graph && graph->image.get() != renderer.targets.Current().image) blendImage = graph->image.get();
}

void GraphPainter::Bind(const GraphTextureEntry& entry) {
    static const SharedTexture none;
    renderer.preparation.BindTexture(entry.texture);
    renderer.preparation.BindBlendTexture(blendEntry ? blendEntry->texture : none);
    renderer.preparation.Prepare(flags);
    perTexel = {1.0 / entry.texture->description.width, 1.0 / entry.texture->description.height};
}

// Splits an axis into a half texel before, the middle, and a half texel behind. At the edge of a texture the
// outer piece stays empty, because the card repeats the edge there by itself.
GraphPainter::Pieces GraphPainter::Fence(const GraphDrawTile::Axis& axis, int usedTexels) {
    const double before = axis.firstTexel > 0 ? 0.5 : 0, behind = axis.lastTexel < usedTexels ? 0.5 : 0;
    const GraphDrawTile::Axis inner{axis.from + before, axis.to - behind, axis.firstTexel + before,
                                    axis.lastTexel - behind};
    return {{{axis.from, inner.from, inner.firstTexel, inner.firstTexel},
             inner,
             {inner.to, axis.to, inner.lastTexel, inner.lastTexel}}};
}

// The tiles of the drawn part, each with its texture of the blend graph. When the blend graph moves with the
// drawn graph, tiles are also cut along the borders of the blend graph's textures.
std::vector<std::pair<GraphDrawTile, const GraphTextureEntry*>> GraphPainter::TilesWithBlendGraph() const {
    const auto blendEntries = EntriesOf(*blendImage);
    const IntRect& source = draw.source;
    std::vector<std::pair<GraphDrawTile, const GraphTextureEntry*>> tiles;
    if (renderer.pipeline.blendGraphOnScreen) {
        ForEachDrawTile(*draw.image, source,
                        [&](const GraphDrawTile& tile) { tiles.emplace_back(tile, &blendEntries[0]); });
        if (tiles.size() == blendEntries.size())
            for (size_t i = 0; i < tiles.size(); ++i) tiles[i].second = &blendEntries[i];
        return tiles;
    }
    const IntPoint shift = renderer.pipeline.blendGraphPosition;
    for (const GraphTextureEntry& entry : blendEntries) {
        const IntRect reach =
            Moved(ReachOf(entry, blendImage->size), source.left - shift.x, source.top - shift.y);
        const IntRect share = ClipRect(source, reach);
        ForEachDrawTile(*draw.image, share, [&](GraphDrawTile tile) {
            tile.x.from += share.left - source.left, tile.x.to += share.left - source.left;
            tile.y.from += share.top - source.top, tile.y.to += share.top - source.top;
            tiles.emplace_back(tile, &entry);
        });
    }
    return tiles;
}

BatchVertex2DBlend GraphPainter::BlendVertexOf(const QuadCorner& corner) const {
    const IntPoint shift = renderer.pipeline.blendGraphPosition;
    const PointF point =
        renderer.pipeline.blendGraphOnScreen
            ? PointF{corner.place.x + HalfPixel - shift.x, corner.place.y + HalfPixel - shift.y}
            : PointF{corner.inGraph.x + shift.x, corner.inGraph.y + shift.y};
    const auto [width, height] = blendEntry->TextureSize();
    const BatchVertex2DTextured own = VertexOf(corner);
    return {.x = own.x,
            .y = own.y,
            .z = z,
            .color = color,
            .u0 = float((point.x - blendEntry->part.left) / width),
            .v0 = float((point.y - blendEntry->part.top) / height),
            .u1 = own.u,
            .v1 = own.v};
}

void GraphPainter::Add(const Quad& quad) const {
    if (blendEntry)
        renderer.batch.AppendQuad(BlendVertexOf(quad[0]), BlendVertexOf(quad[1]), BlendVertexOf(quad[2]),
                                  BlendVertexOf(quad[3]));
    else
        renderer.batch.AppendQuad(VertexOf(quad[0]), VertexOf(quad[1]), VertexOf(quad[2]), VertexOf(quad[3]));
}

} // namespace ReRuv::D3D9
