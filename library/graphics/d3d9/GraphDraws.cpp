// Draws of unrotated graphs, and of lists of quads and vertices.
#include "library/graphics/d3d9/GraphDraws.h"

#include "library/graphics/d3d9/GraphPainter.h"
#include "library/graphics/d3d9/Shapes.h"

#include <cmath>
#include <utility>

namespace ReRuv::D3D9 {
namespace {

// A shift in texels that decides which texel is taken when the middle of a pixel lies on the border of two.
constexpr double TieBreak = 1.0 / 64;

// One axis of a draw: a point p of the graph lands at start + p * scale.
struct Stretch {
    double start, scale;
    int areaStart, areaEnd;
    // Without smoothing, a sample point exactly between two texels could fall either way, so
    // `Cover` adds the tie-breaking shift only then.
    bool isNearest;

    // One border of the visible part: its place on the target, its coordinate in the graph, and
    // the matching coordinate in the tile's texture.
    struct Edge {
        double place, inGraph, texel;
    };

    // Finds the pixels that a tile covers inside the draw area, and the texels at their outer edges. The
    // edges of the quad then lie between pixels, where all drivers agree which pixels to fill.
    bool Cover(const GraphDrawTile::Axis& axis, Edge& first, Edge& last) const {
        // A negative scale mirrors the tile, so `from` can lie beyond `to`; the pixel range is
        // therefore taken from the smaller to the larger. With start 100, scale -1 and a tile from
        // 0 to 10, pixels 90 to 100 are covered, and the edge at 90 belongs to graph position 10.
        const double from = start + axis.from * scale, to = start + axis.to * scale;
        const int begin = std::max(PixelEdge(std::min(from, to)), areaStart);
        const int end = std::min(PixelEdge(std::max(from, to)), areaEnd);
        // Also catches a scale of zero, where both ends coincide, before the division below.
        if (begin >= end) return false;
        // The shift follows the direction of the axis and shrinks when the graph is enlarged: at
        // scale 2 it is 1/128 of a texel. When the graph is reduced, it stays at 1/64.
        const double perPixel = 1 / scale, nudge = isNearest ? TieBreak * std::clamp(perPixel, -1.0, 1.0) : 0;
        const auto edge = [&](int pixel) {
            // Going back from the pixel to the graph makes clipping move the texels too. With
            // start 10, scale 2 and a draw area that begins at 20, the first edge lies at graph
            // position (20 - 10) / 2 = 5, before the shift. An axis whose first and last texel are
            // equal keeps that one texel over its whole length.
            const double inGraph = (pixel - start) * perPixel + nudge;
            const double along = axis.firstTexel == axis.lastTexel ? 0 : inGraph - axis.from;
            return Edge{pixel - double(HalfPixel), inGraph, axis.firstTexel + along};
        };
        first = edge(begin);
        last = edge(end);
        return true;
    }
};

// The most frequent draw: one texel per pixel, from a single texture. The viewport does the clipping.
void DrawSprite(Renderer& renderer, const GraphDraw& draw, IntPoint at) {
    // `DrawGraphAt` comes here only with a single texture, so the first entry is the whole image.
    const SharedTexture& texture = EntriesOf(*draw.image).front().texture;
    renderer.preparation.BindTexture(texture);
    renderer.preparation.BindBlendTexture({});
    renderer.preparation.Prepare(FlagsOfDraw(draw) | OnWholePixels);

    const IntRect& source = draw.source;
    // The size is that of the texture, not of the source. A source from 32 to 64 in a texture 256
    // wide gives u from 0.125 to 0.25.
    const auto width = float(texture->description.width), height = float(texture->description.height);
    const float left = float(at.x) - HalfPixel, right = left + float(source.Width());
    const float top = float(at.y) - HalfPixel, bottom = top + float(source.Height());
    const float u0 = float(source.left) / width, u1 = float(source.right) / width;
    const float v0 = float(source.top) / height, v1 = float(source.bottom) / height;
    const auto corner = [z = renderer.pipeline.drawZ, color = renderer.diffuseColor](float x, float y,
                                                                                     float u, float v) {
        return BatchVertex2DTextured{x, y, z, 1, color, u, v};
    };
    renderer.batch.AppendQuad(corner(left, top, u0, v0), corner(right, top, u1, v0),
                              corner(left, bottom, u0, v1), corner(right, bottom, u1, v1));
}

void DrawScaled(Renderer& renderer, const GraphDraw& draw, PointF origin, PointF scale, bool onWholePixels) {
    GraphPainter painter(renderer, draw, onWholePixels ? OnWholePixels : 0u);
    const IntRect& area = renderer.targets.Area();
    const Stretch across{origin.x, scale.x, area.left, area.right, !painter.IsSmooth()};
    const Stretch down{origin.y, scale.y, area.top, area.bottom, !painter.IsSmooth()};
    painter.ForEachTile(!onWholePixels, [&](const GraphDrawTile& tile) {
        Stretch::Edge left, right, top, bottom;
        // Tiles without a pixel in the draw area are skipped, so a large graph costs only its
        // visible tiles.
        if (!across.Cover(tile.x, left, right) || !down.Cover(tile.y, top, bottom)) return;
        const auto corner = [](const Stretch::Edge& x, const Stretch::Edge& y) {
            return QuadCorner{{x.place, y.place}, {x.inGraph, y.inGraph}, {x.texel, y.texel}};
        };
        painter.Add({corner(left, top), corner(right, top), corner(left, bottom), corner(right, bottom)});
    });
}

// The corners may come in either order, as in a mirrored draw. A rectangle that merely touches the
// area counts as outside. A first corner that isn't a number fails the comparisons and is outside
// too, which keeps `DrawGraphAt` from converting it to an integer.
bool IsOutside(const IntRect& area, PointF first, PointF second) {
    return !(std::max(first.x, second.x) > area.left && std::min(first.x, second.x) < area.right &&
             std::max(first.y, second.y) > area.top && std::min(first.y, second.y) < area.bottom);
}

void TakeCoordinates(std::span<BatchVertex2DTextured> vertices, const GraphDrawTile& tile, bool turnX,
                     bool turnY) {
    // Two triangles share the corners 1 and 2 of the quad. Bit 0 of a corner number selects the
    // side and bit 1 the row, so flipping a bit turns the picture: with `turnX`, vertex 0 takes
    // corner 1 and vertex 3 takes corner 2.
    constexpr std::array<size_t, 6> CornerOfVertex = {0, 1, 2, 3, 2, 1};
    const Quad quad = QuadOfTile(tile, [](PointF point) { return point; });
    const auto [width, height] = tile.entry->TextureSize();
    // Rounds down to whole pairs of triangles; of eight vertices, the last two keep their
    // coordinates.
    for (size_t i = 0; i < vertices.size() / 6 * 6; ++i) {
        const PointF texel = quad[CornerOfVertex[i % 6] ^ size_t(turnX + 2 * turnY)].texel;
        vertices[i].u = float(texel.x / width);
        vertices[i].v = float(texel.y / height);
    }
}

std::vector<GraphDrawTile> TilesOf(const GraphDraw& draw) {
    std::vector<GraphDrawTile> tiles;
    ForEachDrawTile(*draw.image, draw.source, [&](const GraphDrawTile& tile) { tiles.push_back(tile); });
    return tiles;
}

} // namespace

void DrawGraphAt(Renderer& renderer, const GraphDraw& draw, PointF topLeft) {
    const PointF end{topLeft.x + draw.source.Width(), topLeft.y + draw.source.Height()};
    if (IsOutside(renderer.targets.Area(), topLeft, end)) return;
    const IntPoint pixel{int(topLeft.x), int(topLeft.y)};
    const bool isWhole = topLeft.x == pixel.x && topLeft.y == pixel.y;
    // A fractional position, a blend graph or an image in several textures needs the general path,
    // though a whole position is still passed on to it.
    if (isWhole && renderer.settings.blendGraph == -1 && EntriesOf(*draw.image).size() == 1)
        return DrawSprite(renderer, draw, pixel);
    DrawScaled(renderer, draw, topLeft, {1, 1}, isWhole);
}

void DrawGraphStretched(Renderer& renderer, const GraphDraw& draw, PointF first, PointF second) {
    // The points are opposite corners, so swapped ones give a negative scale: from 100 to 40 with
    // a source 30 wide, it is -2. An empty source divides by zero, and the check for finite values
    // rejects the draw.
    const PointF scale{(second.x - first.x) / draw.source.Width(),
                       (second.y - first.y) / draw.source.Height()};
    if (IsOutside(renderer.targets.Area(), first, second) || !std::isfinite(scale.x + scale.y)) return;
    DrawScaled(renderer, draw, first, scale, false);
}

bool DrawGraphQuadList(Renderer& renderer, const GraphDraw& draw, std::span<const GraphQuad> quads) {
    // The coordinates of a quad refer to one texture, so a source spread over several can't be
    // drawn this way, and nothing has been drawn when false is returned. The cheap count of
    // entries spares most images the list of tiles.
    if (EntriesOf(*draw.image).size() > 1 && TilesOf(draw).size() > 1) return false;
    GraphPainter painter(renderer, draw);
    bool isDrawn = false;
    painter.ForEachTile(false, [&](const GraphDrawTile& tile) {
        if (std::exchange(isDrawn, true)) return; // a blend graph in several textures makes several tiles
        const auto [width, height] = tile.entry->TextureSize();
        Quad quad = QuadOfTile(tile, [](PointF point) { return point; });
        for (const GraphQuad& given : quads) {
            for (size_t i = 0; const auto& [x, y, u, v] : given.corners) {
                quad[i].place = {x - HalfPixel, y - HalfPixel};
                // Given coordinates are fractions of the texture, while the painter's quads hold
                // texels: 0.5 in a texture 256 wide becomes 128.
                quad[i++].texel = {double(u) * width, double(v) * height};
            }
            painter.Add(quad);
        }
    });
    return true;
}

void DrawGraphTileVertices(Renderer& renderer, std::span<BatchVertex2DTextured> vertices, Primitive primitive,
                           const GraphDraw* draw, const TileVertexOptions& options) {
    constexpr unsigned OwnColors = WithCulling | WithVertexAlpha | WithVertexColor | Gouraud;
    unsigned flags = options.extraFlags | WithAddresses | (options.uvFromGraph ? 0 : OwnColors);
    if (options.use3DSettings) flags |= InSpace | WithFog;
    SharedTexture texture;
    if (draw) {
        const std::vector<GraphDrawTile> tiles = TilesOf(*draw);
        // The conversion turns a negative index into a huge one, so this check covers both ends,
        // before any texture is bound.
        if (size_t(options.tileIndex) >= tiles.size()) return;
        texture = tiles[size_t(options.tileIndex)].entry->texture;
        flags |= FlagsOfDraw(*draw);
        if (options.uvFromGraph) TakeCoordinates(vertices, tiles.front(), options.turnX, options.turnY);
    }
    renderer.preparation.BindBlendTexture(nullptr);
    renderer.preparation.BindTexture(texture);
    renderer.preparation.Prepare(flags);
    if (draw) return renderer.batch.DrawNow<BatchVertex2DTextured>(CallerVertices2D, primitive, vertices);

    // The device has a rule for edges through the middles of pixels, but only for vertices without texture
    // coordinates.
    std::vector<BatchVertex2DColor> plain;
    for (const auto& [x, y, z, rhw, color, u, v] : vertices) plain.push_back({x, y, z, rhw, color});
    renderer.batch.DrawNow<BatchVertex2DColor>(Colored2D, primitive, plain);
}

// Vertices without a graph are treated like shapes, which aren't shifted by half a pixel.
void DrawUserVertices2D(Renderer& renderer, std::span<const Vertex2D> vertices, Primitive primitive,
                        const GraphDraw* draw) {
    // A copy, because the caller's vertices are read-only, while colours, places and possibly
    // texture coordinates are changed on the way to the batch.
    std::vector<Vertex2D> prepared(vertices.begin(), vertices.end());
    for (Vertex2D& vertex : prepared) {
        vertex.color = ModulateColor(vertex.color, renderer.diffuseColor);
        if (draw) vertex.x -= HalfPixel, vertex.y -= HalfPixel;
    }
    DrawGraphTileVertices(renderer, prepared, primitive, draw);
}

} // namespace ReRuv::D3D9
