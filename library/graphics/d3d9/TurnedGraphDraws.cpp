// Draws of rotated graphs, and of graphs given by four corners.
#include "library/core/Math.h"
#include "library/graphics/d3d9/GraphDraws.h"
#include "library/graphics/d3d9/GraphPainter.h"

#include <cmath>

namespace ReRuv::D3D9 {
namespace {

// Vertices per side, which gives 7 by 7 cells.
constexpr int GridSide = 8;
constexpr double QuadInset = 1.0 / 16, GridInset = 0.001; // texels to stay away from a tile's edge

PointF operator+(PointF a, PointF b) { return {a.x + b.x, a.y + b.y}; }
PointF operator-(PointF a, PointF b) { return {a.x - b.x, a.y - b.y}; }
PointF operator*(PointF point, double factor) { return {point.x * factor, point.y * factor}; }

constexpr PointF Half{HalfPixel, HalfPixel};

struct Centering { // `pivot`, a point of the graph, lands at `center`
    PointF center, pivot;
    bool snaps = false;
};

// Chooses the centre so that unsmoothed graphs keep their texels on whole pixels where possible.
// Smooth and fast draws use the exact position. Otherwise the position is rounded, and one that
// wasn't whole also asks for `Snap`.
Centering CenteringOf(const Turn& turn, IntSize size, bool isSmooth) {
    const PointF middle{size.width * 0.5, size.height * 0.5};
    const PointF pixel{std::round(turn.at.x), std::round(turn.at.y)};
    if (isSmooth || turn.fast) return {turn.at - Half, middle};
    if (std::abs(turn.at.x - pixel.x) >= 1e-5 || std::abs(turn.at.y - pixel.y) >= 1e-5)
        return {pixel, middle, true};
    const bool evenWidth = size.width % 2 == 0, evenHeight = size.height % 2 == 0;
    if (turn.rateX != 1 || (evenWidth && evenHeight)) return {pixel - Half, middle};
    // An odd side has its middle inside a texel, an even side between two. A 5x4 graph at (10, 10)
    // gets the pivot (2.5, 1.5), so unturned its left edge is at 7.5 and its top at 8.5, both
    // between pixels.
    return {pixel, middle - PointF{evenWidth * 0.5, evenHeight * 0.5}};
}

// Moves a quad whose edges run through the middles of pixels by half a pixel, so that they run between
// pixels.
void Snap(Quad& quad, double PointF::*axis) {
    const double corner = quad[0].place.*axis;
    // One neighbour of the first corner shares its coordinate only if the quad is turned by a
    // multiple of 90 degrees. Other quads stay as they are.
    const bool isStraight =
        std::abs(corner - quad[1].place.*axis) < 0.01 || std::abs(corner - quad[2].place.*axis) < 0.01;
    if (!isStraight || std::abs(corner - std::round(corner)) >= 0.001) return;
    for (QuadCorner& each : quad) each.place.*axis -= HalfPixel;
}

// Both shares run from 0 to 1, and the corners come in the order top left, top right, bottom left,
// bottom right.
PointF Bilinear(const Corners& corners, double across, double down) {
    const PointF left = corners[0] + (corners[2] - corners[0]) * down;
    const PointF right = corners[1] + (corners[3] - corners[1]) * down;
    return left + (right - left) * across;
}

// Compares the top edge with the bottom edge and allows less than one pixel of difference on each
// axis.
bool IsParallelogram(const Corners& corners) {
    const PointF skew = (corners[1] - corners[0]) - (corners[3] - corners[2]);
    return std::abs(skew.x) < 1 && std::abs(skew.y) < 1;
}

Corners PlacesOf(const Quad& quad) { return {quad[0].place, quad[1].place, quad[2].place, quad[3].place}; }

// Orders the corners so that both triangles run clockwise, even in a mirrored quad.
Quad Clockwise(Quad quad) {
    const PointF across = quad[1].place - quad[0].place, down = quad[2].place - quad[0].place;
    // Swapping these two corners reverses the direction but covers the same area, and each corner
    // takes its texel along. Steps of (10, 0) and (0, 10) give 100 and stay; mirrored to (-10, 0)
    // they give -100 and are swapped.
    if (across.x * down.y - down.x * across.y <= 0) std::swap(quad[1], quad[2]);
    return quad;
}

GraphDrawTile Inset(GraphDrawTile tile, double texels) {
    for (GraphDrawTile::Axis* axis : {&tile.x, &tile.y})
        axis->firstTexel += texels, axis->lastTexel -= texels;
    return tile;
}

void DrawTileGrid(Renderer& renderer, const GraphPainter& painter, const Quad& quad) {
    // Places and texels are interpolated alike, so the bend that two large triangles would show
    // along their diagonal is spread over small cells.
    const Corners places = PlacesOf(quad), texels{quad[0].texel, quad[1].texel, quad[2].texel, quad[3].texel};
    std::array<BatchVertex2DTextured, GridSide * GridSide> grid;
    for (int index = 0; BatchVertex2DTextured & vertex : grid) {
        // The first division of `down` is a whole-number one and gives the row: index 10 is column
        // 2 of row 1, so 2/7 across and 1/7 down.
        const double across = index % GridSide / (GridSide - 1.0), down = index / GridSide / (GridSide - 1.0);
        vertex = painter.VertexOf({Bilinear(places, across, down), {}, Bilinear(texels, across, down)});
        ++index;
    }
    renderer.batch.IndexedGrid(grid, GridSide, GridSide);
}

template <class Place>
void DrawTileQuad(Renderer& renderer, const GraphPainter& painter, const GraphDrawTile& tile, double inset,
                  const Place& place) {
    // The test is made for each tile, as a small tile can pass where the whole graph doesn't. A
    // skew of 1.5 pixels is only 0.375 in each tile of an even 2 by 2 split.
    const Quad quad = QuadOfTile(Inset(tile, inset), place);
    if (IsParallelogram(PlacesOf(quad)))
        painter.Add(Clockwise(quad));
    else
        DrawTileGrid(renderer, painter, QuadOfTile(Inset(tile, GridInset), place));
}

// Splits the quadrangle from the top right to the bottom left corner, and puts its corners on whole pixels.
void DrawAsTwoTriangles(Renderer& renderer, const GraphDraw& draw, Corners corners) {
    for (PointF& corner : corners)
        corner = PointF{double(PixelEdge(corner.x)), double(PixelEdge(corner.y))} - Half;
    const auto [topLeft, topRight, bottomLeft, bottomRight] = corners;
    GraphPainter painter(renderer, draw, OnWholePixels);
    const auto place = [&](PointF point) {
        const double across = point.x / draw.source.Width(), down = point.y / draw.source.Height();
        // The two formulas agree on the diagonal, so the halves meet without a gap: at (0.5, 0.5)
        // both give the middle between top right and bottom left.
        if (across + down <= 1)
            return topLeft + (topRight - topLeft) * across + (bottomLeft - topLeft) * down;
        return bottomRight + (bottomLeft - bottomRight) * (1 - across) +
               (topRight - bottomRight) * (1 - down);
    };
    painter.ForEachTile(false,
                        [&](const GraphDrawTile& tile) { painter.Add(Clockwise(QuadOfTile(tile, place))); });
}

} // namespace

void DrawGraphRotated(Renderer& renderer, const GraphDraw& draw, const Turn& turn) {
    GraphPainter painter(renderer, draw);
    const Centering centering =
        CenteringOf(turn, {draw.source.Width(), draw.source.Height()}, painter.IsSmooth());
    float sine = 0, cosine = 1;
    if (turn.angle != 0) (turn.fast ? SinCosLookup : FloatSinCos)(float(turn.angle), sine, cosine);
    // The step on the screen for one texel to the right in the graph. A quarter turn makes it (0,
    // 1) at rate 1, so the graph's rows run downwards.
    const PointF across = PointF{cosine, sine} * (turn.turnX ? -turn.rateX : turn.rateX);
    const PointF down = PointF{-sine, cosine} * (turn.turnY ? -turn.rateX : turn.rateX);
    const auto place = [&](PointF point) {
        const PointF fromPivot = point - centering.pivot;
        return centering.center + across * fromPivot.x + down * fromPivot.y;
    };
    if (turn.angle == 0) {
        const PointF end{double(draw.source.Width()), double(draw.source.Height())};
        // Two opposite corners are enough without a turn. The 5x4 graph at (10, 10) from
        // `CenteringOf` goes from (7.5, 8.5) to (12.5, 12.5), and `Half` brings that to (8, 9) and
        // (13, 13). A mirrored graph has its end before its start.
        return DrawGraphStretched(renderer, draw, place({0, 0}) + Half, place(end) + Half);
    }
    painter.ForEachTile(true, [&](const GraphDrawTile& tile) {
        Quad quad = QuadOfTile(tile, place);
        // Each axis is tested by itself, so one may move while the other stays.
        if (centering.snaps && !painter.HasBlendGraph()) Snap(quad, &PointF::x), Snap(quad, &PointF::y);
        painter.Add(quad);
    });
}

void DrawGraphQuad(Renderer& renderer, const GraphDraw& draw, const Corners& corners) {
    GraphPainter painter(renderer, draw);
    if (painter.HasBlendGraph()) return DrawAsTwoTriangles(renderer, draw, corners);
    const auto place = [&](PointF point) {
        // The shares refer to the whole graph and not to the tile, so that neighbouring tiles
        // agree on their common edge.
        return Bilinear(corners, point.x / draw.source.Width(), point.y / draw.source.Height()) - Half;
    };
    // Uses the corners of the whole graph, so all tiles get the same treatment. Without the fence
    // each tile keeps `QuadInset` away from its edges instead.
    const bool isFenced = painter.IsSmooth() && IsParallelogram(corners);
    painter.ForEachTile(isFenced, [&](const GraphDrawTile& tile) {
        DrawTileQuad(renderer, painter, tile, isFenced ? 0 : QuadInset, place);
    });
}

} // namespace ReRuv::D3D9
