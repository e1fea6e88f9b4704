// Draws graphs. Each call works out where the image lands, and a few common functions do the rest.
#include "library/graphics/DrawGeometry.h"
#include "library/graphics/DrawSteps.h"
#include "library/graphics/Draws.h"
#include "library/graphics/Graphs.h"
#include "library/graphics/Screen.h"

#include <algorithm>
#include <cmath>
#include <cstdint>

namespace ReRuv {
namespace {

PointF PointOf(int x, int y) { return {double(x), double(y)}; }
PointF Shifted(PointF point, double x, double y) { return {point.x + x, point.y + y}; }

// Points in reverse order mirror the image.
int DrawPlaced(const GraphRecord& graph, const Placement& wanted, bool transparent) {
    // The cut takes away what lies outside the image and moves the corners to match. An empty
    // result means that nothing is visible, which counts as success.
    const auto cut = CutToImage(wanted, graph.image->size);
    if (!cut) return 0;
    const auto& [source, first, second] = *cut;
    const GraphDraw draw{graph.image.get(), source, transparent};
    // A mirrored image has its first corner to the right of or below the second, so the edges of
    // the box are sorted. The mask relies on this box to hold every pixel touched.
    const IntRect box{PixelEdge(std::min(first.x, second.x)), PixelEdge(std::min(first.y, second.y)),
                      PixelEdge(std::max(first.x, second.x)), PixelEdge(std::max(first.y, second.y))};
    // Decides between a plain copy and a stretch. A source 32 wide placed from 10 to 42 is a copy;
    // mirrored from 42 to 10 its width is -32, so it takes the stretched path.
    const bool hasOwnSize =
        second.x - first.x == double(source.Width()) && second.y - first.y == double(source.Height());
    return DrawInside(box, [&](GraphicsBackend& backend) {
        if (hasOwnSize)
            backend.DrawAt(draw, first);
        else
            backend.DrawStretched(draw, first, second);
    });
}

int DrawWhole(PointF first, PointF second, int handle, bool transparent) {
    // An empty destination is an impossible size. This is tested before the handle is looked up,
    // so it gives -1 even without a back end.
    if (first.x == second.x || first.y == second.y) return -1;
    return WithDrawableGraph(handle, [&](const GraphRecord& graph) {
        return DrawPlaced(graph, {graph.source, first, second}, transparent);
    });
}

int DrawAtPoint(PointF point, int handle, bool transparent) {
    return WithDrawableGraph(handle, [&](const GraphRecord& graph) {
        // The size is known only once the record is found, so the end point is worked out in here.
        const PointF end = Shifted(point, graph.source.Width(), graph.source.Height());
        return DrawPlaced(graph, {graph.source, point, end}, transparent);
    });
}

struct Region { // a part of a graph, relative to its upper left corner
    int x, y, width, height;
};

int DrawRegion(PointF first, PointF second, const Region& region, int handle, bool transparent) {
    if (region.width < 1 || region.height < 1 || first.x == second.x || first.y == second.y) return -1;
    return WithDrawableGraph(handle, [&](const GraphRecord& graph) {
        // Added in 64 bits, because an offset near the limit of int plus the graph's own corner
        // would overflow.
        const int64_t left = int64_t(graph.source.left) + region.x,
                      top = int64_t(graph.source.top) + region.y;
        const int64_t right = left + region.width, bottom = top + region.height;
        if (left < INT32_MIN || top < INT32_MIN || right > INT32_MAX || bottom > INT32_MAX)
            return 0; // far outside the image
        const IntRect source{int(left), int(top), int(right), int(bottom)};
        // The region is cut to the image, not to the graph's own part. A region that reaches past
        // a graph cut from a larger image can therefore show the pixels beside it.
        return DrawPlaced(graph, {source, first, second}, transparent);
    });
}

int DrawRegionAt(PointF point, const Region& region, int handle, bool transparent, bool turnX, bool turnY) {
    // Turning swaps destination corners and leaves the source alone, so the image covers the same
    // rectangle: at x 10 with width 32, a turned image runs from 42 to 10.
    PointF first = point, second = Shifted(point, region.width, region.height);
    if (turnX) std::swap(first.x, second.x);
    if (turnY) std::swap(first.y, second.y);
    return DrawRegion(first, second, region, handle, transparent);
}

// Draws a scaled and turned graph. The corners come from the whole source, and an upright draw is
// handed to DrawPlaced where possible, which places it as a plain copy or stretch. Otherwise the
// visible piece goes to the back end together with the turn.
int DrawTurned(const GraphRecord& graph, Turn turn, bool transparent) {
    const IntRect& source = graph.source;
    const Corners corners = TurnedCorners(turn, {source.Width(), source.Height()});
    // Only the cut source matters here, so the destination corners are left empty.
    const auto cut = CutToImage({source, {}, {}}, graph.image->size);
    if (!cut) return 0;
    // A card places a whole graph that turns about its middle by rules of its own, even at an angle of 0.
    const bool isPlacedByCard = turn.aboutMiddle && IsHardwareRendering() && cut->source == source;
    // Corners 0 and 3 are the upper left and lower right ones, with rates and mirroring already in
    // them. The uncut source is passed on because DrawPlaced makes the cut itself.
    if (turn.angle == 0 && !isPlacedByCard)
        return DrawPlaced(graph, {source, corners[0], corners[3]}, transparent);
    // The pivot counts from the corner of the source, so it must move when the cut moves that
    // corner. If the source starts at -8 and the cut at 0, a pivot of 20 becomes 12, which is the
    // same point of the image.
    turn.pivot = Shifted(turn.pivot, source.left - cut->source.left, source.top - cut->source.top);
    const GraphDraw draw{graph.image.get(), cut->source, transparent};
    // A mirrored image is centred exactly, so it lies half a source pixel beside these corners when a side is
    // odd.
    const double margin = 2 + (std::abs(turn.rateX) + std::abs(turn.rateY)) / 2;
    // With both rates at 1 the margin is 3.
    return DrawInside(BoxAround(corners, margin),
                      [&](GraphicsBackend& backend) { backend.DrawTurned(draw, turn); });
}

bool IsPossibleTurn(const Turn& turn) {
    // A rate of 0 leaves no area to draw. NaN differs from 0 and would pass the first two tests,
    // so the finite tests are needed as well. Negative rates are accepted.
    return turn.rateX != 0 && turn.rateY != 0 && std::isfinite(turn.rateX) && std::isfinite(turn.rateY) &&
           std::isfinite(turn.angle);
}

int DrawWholeTurned(int handle, const Turn& turn, bool transparent) {
    if (!IsPossibleTurn(turn)) return -1;
    return WithDrawableGraph(handle,
                             [&](const GraphRecord& graph) { return DrawTurned(graph, turn, transparent); });
}

Turn TurnAboutMiddle(int x, int y, double rate, double angle, int graph, bool turnX, bool turnY) {
    int width = 0, height = 0;
    // The handle is not checked here; DrawWholeTurned does that later, before anything is drawn.
    QueryGraphSize(graph, &width, &height);
    // Whole number division: an image 33 wide turns about 16, not 16.5.
    Turn turn{PointOf(x, y), PointOf(width / 2, height / 2), rate, rate, angle, turnX, turnY};
    // On a graphics card this keeps DrawTurned from using the upright shortcut for a graph that
    // lies wholly inside its image.
    turn.aboutMiddle = true;
    return turn;
}

// When a quadrangle shows the source rectangle `whole`, these are the corners of the piece that shows `part`.
Corners CornersOfPart(const Corners& corners, const IntRect& whole, const IntRect& part) {
    // A share of 0 gives `a`, 1 gives `b`.
    const auto mix = [](PointF a, PointF b, double share) {
        return PointF{a.x + (b.x - a.x) * share, a.y + (b.y - a.y) * share};
    };
    // Finds where a source point lands: first along the upper and the lower edge, then between
    // those two points. In a source from 0 to 100, x = 25 lies a quarter of the way along both
    // edges. The corners are ordered upper left, upper right, lower left, lower right, and the
    // result keeps that order.
    const auto place = [&](int x, int y) {
        const double across = (double(x) - whole.left) / whole.Width(),
                     down = (double(y) - whole.top) / whole.Height();
        return mix(mix(corners[0], corners[1], across), mix(corners[2], corners[3], across), down);
    };
    return {place(part.left, part.top), place(part.right, part.top), place(part.left, part.bottom),
            place(part.right, part.bottom)};
}

struct TileRange { // columns and rows of copies; `right` and `bottom` are excluded
    int64_t left, top, right, bottom;
};

// Which copies of a tile can touch the rectangle, counted from the copy at `origin`.
TileRange TilesThatTouch(const IntRect& rect, PointF origin, PointF tile, double angle) {
    const double cosine = std::cos(angle), sine = std::sin(angle);
    // Turns the point back by the angle about `origin` and divides by the tile size, so that one
    // unit is one copy and the copies lie on whole numbers.
    const auto inTiles = [&](double x, double y) {
        const double dx = x - origin.x, dy = y - origin.y;
        return PointF{(dx * cosine + dy * sine) / tile.x, (dy * cosine - dx * sine) / tile.y};
    };
    // A turned rectangle can have its extreme points at any corner, so all four are compared. The
    // range is the box around them, and with an angle some copies in it may miss the rectangle.
    const Corners corners{inTiles(rect.left, rect.top), inTiles(rect.right, rect.top),
                          inTiles(rect.left, rect.bottom), inTiles(rect.right, rect.bottom)};
    const auto [left, right] = std::ranges::minmax(corners, {}, &PointF::x);
    const auto [top, bottom] = std::ranges::minmax(corners, {}, &PointF::y);
    // Rounded outwards: for tiles of 32 from origin 0, a rectangle from 10 to 100 spans 0.31 to
    // 3.13, which gives columns 0 to 3 with 4 excluded.
    return {int64_t(std::floor(left.x)), int64_t(std::floor(top.y)), int64_t(std::ceil(right.x)),
            int64_t(std::ceil(bottom.y))};
}

int DrawTiles(const GraphRecord& graph, const IntRect& rect, PointF origin, double rate, double angle,
              bool transparent) {
    const IntSize size = graph.image->size;
    // The back end is offered the whole pattern only when no part of the source is cut off. If it
    // declines, the copies are drawn one by one below.
    const bool liesInImage = ClipRect(graph.source, {0, 0, size.width, size.height}) == graph.source;
    const Turn all{.at = origin, .pivot = {}, .rateX = rate, .rateY = rate, .angle = angle};
    if (liesInImage && Front().backend->DrawTurnedTiles({graph.image.get(), graph.source, transparent}, all))
        return 0;

    const PointF tile{graph.source.Width() * rate, graph.source.Height() * rate};
    const TileRange tiles = TilesThatTouch(rect, origin, tile, angle);
    for (int64_t row = tiles.top; row < tiles.bottom; ++row) {
        for (int64_t column = tiles.left; column < tiles.right; ++column) {
            const PointF first = Shifted(origin, double(column) * tile.x, double(row) * tile.y);
            // Worked out from the next column and row instead of adding a size to `first`, so that
            // neighbouring copies get exactly the same edge and rounding leaves no gap between
            // them.
            const PointF second = Shifted(origin, double(column + 1) * tile.x, double(row + 1) * tile.y);
            if (angle == 0) {
                DrawPlaced(graph, {graph.source, first, second}, transparent);
                continue;
            }
            // Every copy turns about the same screen point, and only its pivot differs. Column 2
            // of a source 32 wide has its pivot at -64, so the copy lies two tiles along from the
            // origin. The pivot is in source pixels, since the turn applies the rate.
            const PointF pivot{double(-column) * graph.source.Width(), double(-row) * graph.source.Height()};
            DrawTurned(graph, {.at = origin, .pivot = pivot, .rateX = rate, .rateY = rate, .angle = angle},
                       transparent);
        }
    }
    return 0;
}

} // namespace

int DrawGraphAt(int x, int y, int graph, bool transparent) {
    return DrawAtPoint(PointOf(x, y), graph, transparent);
}
int DrawGraphAtF(float x, float y, int graph, bool transparent) {
    return DrawAtPoint({x, y}, graph, transparent);
}

int DrawGraphStretched(int x1, int y1, int x2, int y2, int graph, bool transparent) {
    return DrawWhole(PointOf(x1, y1), PointOf(x2, y2), graph, transparent);
}
int DrawGraphStretchedF(float x1, float y1, float x2, float y2, int graph, bool transparent) {
    return DrawWhole({x1, y1}, {x2, y2}, graph, transparent);
}

int DrawGraphRegion(int x, int y, int sourceX, int sourceY, int width, int height, int graph,
                    bool transparent, bool turnX, bool turnY) {
    return DrawRegionAt(PointOf(x, y), {sourceX, sourceY, width, height}, graph, transparent, turnX, turnY);
}

int DrawGraphRegionStretched(int x1, int y1, int x2, int y2, int sourceX, int sourceY, int width, int height,
                             int graph, bool transparent) {
    return DrawRegion(PointOf(x1, y1), PointOf(x2, y2), {sourceX, sourceY, width, height}, graph,
                      transparent);
}

int DrawGraphRegionF(float x, float y, int sourceX, int sourceY, int width, int height, int graph,
                     bool transparent, bool turnX, bool turnY) {
    return DrawRegionAt({x, y}, {sourceX, sourceY, width, height}, graph, transparent, turnX, turnY);
}

int DrawGraphRegionStretchedF(float x1, float y1, float x2, float y2, int sourceX, int sourceY, int width,
                              int height, int graph, bool transparent) {
    return DrawRegion({x1, y1}, {x2, y2}, {sourceX, sourceY, width, height}, graph, transparent);
}

int DrawGraphRotated(int x, int y, double rate, double angle, int graph, bool transparent, bool turnX,
                     bool turnY) {
    return DrawWholeTurned(graph, TurnAboutMiddle(x, y, rate, angle, graph, turnX, turnY), transparent);
}

int DrawGraphRotatedFast(int x, int y, float rate, float angle, int graph, bool transparent, bool turnX,
                         bool turnY) {
    Turn turn = TurnAboutMiddle(x, y, rate, angle, graph, turnX, turnY);
    // Leaves the choice of a less exact placement to the back end; the geometry is the same as in
    // DrawGraphRotated.
    turn.fast = true;
    return DrawWholeTurned(graph, turn, transparent);
}

int DrawGraphRotatedAboutPoint(int x, int y, int pointX, int pointY, double rateX, double rateY, double angle,
                               int graph, bool transparent, bool turnX, bool turnY) {
    // Without the mark for turning about the middle, an angle of 0 takes the upright path in
    // DrawTurned on a graphics card too.
    const Turn turn{PointOf(x, y), PointOf(pointX, pointY), rateX, rateY, angle, turnX, turnY};
    return DrawWholeTurned(graph, turn, transparent);
}

int DrawGraphRotatedAboutPointFast(int x, int y, int pointX, int pointY, double rateX, double rateY,
                                   double angle, int graph, bool transparent, bool turnX, bool turnY) {
    Turn turn{PointOf(x, y), PointOf(pointX, pointY), rateX, rateY, angle, turnX, turnY};
    turn.fast = true;
    return DrawWholeTurned(graph, turn, transparent);
}

int DrawGraphQuad(PointF topLeft, PointF topRight, PointF bottomLeft, PointF bottomRight, int graph,
                  bool transparent) {
    return WithDrawableGraph(graph, [&](const GraphRecord& record) {
        const Corners corners{topLeft, topRight, bottomLeft, bottomRight};
        // NaN would make the comparisons below and the box around the corners meaningless.
        if (std::ranges::any_of(corners, [](PointF at) { return std::isnan(at.x) || std::isnan(at.y); }))
            return -1;
        // An upright rectangle, mirrored or not, goes the same way as a stretched graph, so it can
        // also end as a plain copy.
        if (topLeft.x == bottomLeft.x && topRight.x == bottomRight.x && topLeft.y == topRight.y &&
            bottomLeft.y == bottomRight.y)
            return DrawPlaced(record, {record.source, topLeft, bottomRight}, transparent);
        const auto cut = CutToImage({record.source, {}, {}}, record.image->size);
        if (!cut) return 0;
        const GraphDraw draw{record.image.get(), cut->source, transparent};
        // When part of the source lies outside the image, the quadrangle shrinks by the same
        // share, so the visible piece stays where it was.
        const Corners shown =
            cut->source == record.source ? corners : CornersOfPart(corners, record.source, cut->source);
        return DrawInside(BoxAround(shown), [&](GraphicsBackend& backend) { backend.DrawQuad(draw, shown); });
    });
}

int DrawGraphTiled(int x1, int y1, int x2, int y2, int offsetX, int offsetY, double rate, double angle,
                   int graph, bool transparent) {
    return WithDrawableGraph(graph, [&](const GraphRecord& record) {
        // Tiles thinner than a pixel would take endlessly many draws.
        const bool isThin = !(record.source.Width() * rate >= 1 && record.source.Height() * rate >= 1);
        // An infinite rate passes the size test above, so it needs a test of its own. The angle
        // must be finite for the sine and cosine.
        if (isThin || !std::isfinite(rate) || !std::isfinite(angle)) return -1;
        FrontEnd& front = Front();
        // `area` is a copy, needed to put the old draw area back at the end.
        const IntRect area = front.settings.area, rect = ClipRect({x1, y1, x2, y2}, area);
        if (rect.IsEmpty()) return 0;
        return DrawInside(rect, [&](GraphicsBackend&) {
            // Copies stick out over the edge of the rectangle, so the draw area is narrowed to cut
            // them. It is written directly, because SetDrawAreaRect would end the masked draw that
            // DrawInside may just have begun. The back end has to be told both times.
            front.settings.area = rect;
            front.ChangeSettings(AreaSettings);
            // The origin uses the corner as given, not the cut one, so the pattern stays in place
            // when the draw area hides a part of the rectangle.
            DrawTiles(record, rect, {double(x1) + offsetX, double(y1) + offsetY}, rate, angle, transparent);
            front.settings.area = area;
            front.ChangeSettings(AreaSettings);
        });
    });
}

int DrawBlendedGraphAt(int x, int y, int graph, bool transparent, int blendGraph, int border, int range) {
    // Must be a copy: GetDrawSettings returns a reference to the live settings, which the next
    // call changes.
    const DrawSettings before = GetDrawSettings();
    // A refused blend graph has changed nothing, so there is nothing to restore.
    if (SetBlendGraph(blendGraph, border, range) == -1) return -1;
    const int result = DrawGraphAt(x, y, graph, transparent);
    // Restored whether or not the draw succeeded.
    SetBlendGraph(before.blendGraph, before.blendBorder, before.blendRange);
    return result;
}

int DrawBaseImageThroughTemporaryGraph(int x, int y, const BaseImage& image) {
    const int graph = CreateGraphFromBaseImage(image);
    if (graph == -1) return -1;
    // Transparency follows the image: it is on if the new graph was given an alpha channel. The
    // record exists, since the graph has just been made.
    const int result = DrawGraphAt(x, y, graph, FindGraph(graph)->image->setup.alphaChannel);
    DeleteGraphHandle(graph);
    return result;
}

} // namespace ReRuv
