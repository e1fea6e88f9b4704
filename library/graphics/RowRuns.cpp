/*
 * Breaks lines, circles and ovals into horizontal runs and passes each to `paint` as column, row
 * and width, clipped to the area. `WalkLine` moves the ends near the area, then steps between
 * them. `WalkRound` gives a `RoundPainter` to `PaintCircle` or `PaintOval`, which follow a walk
 * over part of the outline while the painter mirrors, shifts and clips.
 */
#include "library/graphics/RowRuns.h"

#include "library/core/Math.h"
#include "library/graphics/GraphicsBackend.h"
#include "library/graphics/RoundWalks.h"

#include <algorithm>
#include <cstdlib>
#include <vector>

namespace ReRuv {
namespace {

// The infinite line through two points. Clipping moves the ends of a line along it.
class Slope {
public:
    // Both slopes are kept so that either coordinate can be found from the other. A vertical or
    // horizontal line gets 0 for the slope that would divide by zero, which makes the lookup
    // return its constant coordinate.
    Slope(int x1, int y1, int x2, int y2)
        : xByY(y1 == y2 ? 0 : (double(x2) - x1) / (double(y2) - y1)),
          yByX(x1 == x2 ? 0 : (double(y2) - y1) / (double(x2) - x1)), xAtZero(x1 - y1 * xByY),
          yAtZero(y1 - x1 * yByX) {}
    int XAt(int y) const { return TruncateToInt(y * xByY + xAtZero); }
    int YAt(int x) const { return TruncateToInt(x * yByX + yAtZero); }

private:
    double xByY, yByX, xAtZero, yAtZero;
};

// Moves an end that lies outside the area to the area's edge, or `beyond` pixels past the edge.
IntPoint MoveToArea(IntPoint end, const IntRect& area, int beyond, const Slope& slope) {
    const int left = area.left - beyond, right = area.right - 1 + beyond;
    const int top = area.top - beyond, bottom = area.bottom - 1 + beyond;
    if (end.x < area.left)
        end = {left, slope.YAt(left)};
    else if (end.x >= area.right)
        end = {right, slope.YAt(right)};
    // This tests the end as already moved sideways. With an area 100 wide and high from 0 and
    // `beyond` 1, the end of (0, 0) to (200, 100) moves to (100, 50) and needs no second move.
    if (end.y < area.top)
        end = {slope.XAt(top), top};
    else if (end.y >= area.bottom)
        end = {slope.XAt(bottom), bottom};
    // A line that passes a corner can leave the area sideways again after the vertical move, so
    // both coordinates are limited once more.
    return {std::clamp(end.x, left, right), std::clamp(end.y, top, bottom)};
}

// Draws rows and points by their distance from the middle. A shift moves the right or lower half one pixel
// towards the middle; the middle column or row then has no points of its own.
class RoundPainter {
public:
    RoundPainter(const PaintRun& paint, const IntRect& area, int x, int y, bool shiftX, bool shiftY)
        : paint(paint), area(area), x(x), y(y), shiftX(shiftX), shiftY(shiftY),
          drawnRows(size_t(area.Height())) {}

    // A rough test that ignores which half the shift moves, so it may accept a shape just outside.
    // `Row` and `Point` clip exactly.
    bool IsVisible(int64_t across, int64_t down) const {
        return x - across - shiftX < area.right && x + across >= area.left &&
               y - down - shiftY < area.bottom && y + down >= area.top;
    }

    void MiddleRow(int64_t across) {
        // With a shift, `Below(1)` is `y` itself, so that row belongs to the lower half and `Rows`
        // draws it.
        if (!shiftY) Row(y, across);
    }
    void Rows(int64_t down, int64_t across) {
        Row(Below(down), across);
        Row(y - down, across);
    }

    void EndsOfMiddleRow(int64_t across) {
        if (!shiftY) Point(x - across, y), Point(Right(across), y);
    }
    void EndsOfMiddleColumn(int64_t down) {
        if (!shiftX) Point(x, y - down), Point(x, Below(down));
    }
    void FourPoints(int64_t across, int64_t down) {
        for (const int64_t row : {Below(down), y - down}) Point(x - across, row), Point(Right(across), row);
    }

private:
    int64_t Right(int64_t across) const { return x + across - shiftX; }
    int64_t Below(int64_t down) const { return y + down - shiftY; }

    // Each row is drawn when it is first reached, so that nothing is blended twice.
    void Row(int64_t row, int64_t across) {
        const int64_t first = x - across, last = Right(across);
        if (row < area.top || row >= area.bottom || last < area.left || first >= area.right) return;
        // The first visit to a row wins, so callers must bring a row at its full width the first
        // time.
        if (drawnRows[size_t(row - area.top)]) return;
        drawnRows[size_t(row - area.top)] = true;
        const int64_t left = std::max<int64_t>(first, area.left),
                      end = std::min<int64_t>(last + 1, area.right);
        // With a horizontal shift, a distance of 0 puts `last` left of `first`, leaving nothing to
        // paint.
        if (left < end) paint(int(left), int(row), int(end - left));
    }

    void Point(int64_t column, int64_t row) {
        if (column >= area.left && column < area.right && row >= area.top && row < area.bottom)
            paint(int(column), int(row), 1);
    }

    // Both are references, so the callback and the area must outlive the painter.
    const PaintRun& paint;
    const IntRect& area;
    int64_t x, y;
    bool shiftX, shiftY;
    std::vector<bool> drawnRows;
};

void PaintCircle(RoundPainter& round, int64_t radius, bool filled) {
    CircleWalk walk(radius);
    if (filled) {
        round.MiddleRow(radius);
        // At radius 1 the first step already ends the walk, so the single pixels above and below
        // the middle row are drawn here.
        if (walk.MovesAlongNext()) round.Rows(radius, 0);
        for (walk.Step(); !walk.IsOver(); walk.Step()) {
            round.Rows(walk.aside, walk.along);
            // The row at distance `along` widens as `aside` grows, so it waits until `along` is
            // about to shrink. At radius 5 that row is reached with `aside` 1 and 2 and drawn at
            // 2, five pixels wide without a shift.
            if (walk.MovesAlongNext()) round.Rows(walk.along, walk.aside);
        }
        return;
    }
    round.EndsOfMiddleRow(radius);
    round.EndsOfMiddleColumn(radius);
    // The points on the axes are done, so the walk starts one step in, where `aside` is no longer
    // 0.
    for (walk.Step(); !walk.IsOver(); walk.Step()) {
        round.FourPoints(walk.along, walk.aside);
        round.FourPoints(walk.aside, walk.along);
    }
}

void PaintOval(RoundPainter& round, int64_t across, int64_t down, bool filled) {
    const bool isWide = across >= down;
    const int64_t longRadius = std::max(across, down);
    OvalWalk walk(longRadius, std::min(across, down));
    if (filled) {
        if (isWide) round.MiddleRow(longRadius);
        for (walk.Step(); walk.along >= 0; walk.Step()) {
            // In a wide oval the rows lie at `aside`, and `along` only shrinks, so a row is widest
            // when first entered. In a tall one the rows lie at `along` and are widest just before
            // it changes. The loop includes `along` 0, which gives the tall oval its middle row.
            if (isWide && walk.movedAside) round.Rows(walk.aside, walk.along);
            if (!isWide && walk.MovesAlongNext()) round.Rows(walk.along, walk.aside);
        }
        return;
    }
    isWide ? round.EndsOfMiddleRow(longRadius) : round.EndsOfMiddleColumn(longRadius);
    for (walk.Step(); walk.along > 0; walk.Step())
        if (walk.movedAside || walk.movedAlong)
            isWide ? round.FourPoints(walk.along, walk.aside) : round.FourPoints(walk.aside, walk.along);
    // The loop stops before `along` 0, leaving the ends of the short axis to be drawn here, at the
    // distance the walk reached.
    isWide ? round.EndsOfMiddleColumn(walk.aside) : round.EndsOfMiddleRow(walk.aside);
}

} // namespace

void WalkLine(IntPoint start, IntPoint stop, const IntRect& area, const PaintRun& paint) {
    const auto [x1, y1] = start;
    const auto [x2, y2] = stop;
    // An empty area would also give `std::clamp` in `MoveToArea` a lower limit above its upper
    // one.
    if (area.IsEmpty()) return;
    if (std::min(x1, x2) >= area.right || std::max(x1, x2) < area.left) return;
    if (std::min(y1, y2) >= area.bottom || std::max(y1, y2) < area.top) return;

    // The second end isn't drawn, so it may stand just beyond the area.
    const Slope slope(x1, y1, x2, y2);
    const IntPoint from = MoveToArea({x1, y1}, area, 0, slope), end = MoveToArea({x2, y2}, area, 1, slope);

    const int dx = end.x - from.x, dy = end.y - from.y;
    const int stepX = dx < 0 ? -1 : 1, stepY = dy < 0 ? -1 : 1;
    const int across = std::abs(dx), down = std::abs(dy);
    if (down == 0) {
        // The run leaves out the end in both directions: from 4 to 10 it covers 4 to 9, and from
        // 10 to 4 it covers 5 to 10. Equal ends paint nothing.
        if (across) paint(std::min(from.x, end.x + 1), from.y, across);
        return;
    }
    const int steps = std::max(across, down);
    // The longer direction moves on every pass, the other when its sum reaches `steps`; starting
    // at half rounds the path evenly. From (0, 0) to (4, 2) this paints (0, 0), (1, 1), (2, 1) and
    // (3, 2).
    int x = from.x, y = from.y, errorX = steps / 2, errorY = steps / 2;
    for (int i = 0; i < steps; ++i) {
        if (x >= area.left && x < area.right && y >= area.top && y < area.bottom) paint(x, y, 1);
        errorX += across;
        errorY += down;
        if (errorX >= steps) x += stepX, errorX -= steps;
        if (errorY >= steps) y += stepY, errorY -= steps;
    }
}

void WalkRound(const Oval& oval, const IntRect& area, const PaintRun& paint, bool shiftX, bool shiftY) {
    // Widening before `std::abs` keeps the lowest `int` from overflowing.
    const int64_t across = std::abs(int64_t(oval.radiusX)), down = std::abs(int64_t(oval.radiusY));
    if (area.IsEmpty() || std::max(across, down) > LongestRadius) return;
    RoundPainter round(paint, area, oval.x, oval.y, shiftX, shiftY);
    if (!round.IsVisible(across, down)) return;
    // A circle uses only `radiusX`, and 0 is allowed. An oval needs both radii because `OvalWalk`
    // divides by the shorter one.
    if (oval.circle)
        PaintCircle(round, across, oval.filled);
    else if (across != 0 && down != 0)
        PaintOval(round, across, down, oval.filled);
}

} // namespace ReRuv
