// Circles and ovals. Both walk along a part of the outline and mirror it.
#include "library/graphics/software/RowPainter.h"
#include "library/graphics/software/SoftwareDraw.h"

#include "library/graphics/RoundWalks.h"
#include <algorithm>
#include <cstdint>
#include <cstdlib>
#include <vector>

namespace ReRuv {
namespace {

// Draws rows and points by their distance from the middle. A shift moves the right or the lower half towards
// it; the middle column or row then has no points of its own.
class RoundPainter {
public:
    RoundPainter(const RowPainter& painter, int x, int y, bool shiftX, bool shiftY)
        : painter(painter), area(painter.Area()), x(x), y(y), shiftX(shiftX), shiftY(shiftY),
          drawnRows(size_t(area.Height())) {}

    bool IsVisible(int64_t across, int64_t down) const {
        return x - across - shiftX < area.right && x + across >= area.left &&
               y - down - shiftY < area.bottom && y + down >= area.top;
    }

    void MiddleRow(int64_t across) {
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
        if (drawnRows[size_t(row - area.top)]) return;
        drawnRows[size_t(row - area.top)] = true;
        const int64_t left = std::max<int64_t>(first, area.left),
                      end = std::min<int64_t>(last + 1, area.right);
        if (left < end) painter.PaintSolid(int(left), int(row), int(end - left));
    }

    void Point(int64_t column, int64_t row) {
        if (column >= area.left && column < area.right && row >= area.top && row < area.bottom)
            painter.PaintSolid(int(column), int(row), 1);
    }

    const RowPainter& painter;
    const IntRect& area;
    int64_t x, y;
    bool shiftX, shiftY;
    std::vector<bool> drawnRows;
};

} // namespace

void MemImgCircle(SoftwareTarget to, int centerX, int centerY, int radius, uint32_t color, bool filled,
                  bool shiftX, bool shiftY) {
    const RowPainter painter(to, BrightenColor(to, color, 256));
    if (painter.DrawsNothing() || radius < 0 || radius > LongestRadius) return;
    RoundPainter round(painter, centerX, centerY, shiftX, shiftY);
    if (!round.IsVisible(radius, radius)) return;

    CircleWalk walk(radius);
    if (filled) {
        round.MiddleRow(radius);
        if (walk.MovesAlongNext()) round.Rows(radius, 0);
        for (walk.Step(); !walk.IsOver(); walk.Step()) {
            round.Rows(walk.aside, walk.along);
            if (walk.MovesAlongNext()) round.Rows(walk.along, walk.aside);
        }
        return;
    }
    round.EndsOfMiddleRow(radius);
    round.EndsOfMiddleColumn(radius);
    for (walk.Step(); !walk.IsOver(); walk.Step()) {
        round.FourPoints(walk.along, walk.aside);
        round.FourPoints(walk.aside, walk.along);
    }
}

void MemImgOval(SoftwareTarget to, int centerX, int centerY, int radiusX, int radiusY, uint32_t color,
                bool filled, bool shiftX, bool shiftY) {
    const int64_t across = std::abs(int64_t(radiusX)), down = std::abs(int64_t(radiusY));
    const bool isWide = across >= down;
    const int64_t longRadius = std::max(across, down), shortRadius = std::min(across, down);
    const RowPainter painter(to, BrightenColor(to, color, 256));
    if (painter.DrawsNothing() || shortRadius == 0 || longRadius > LongestRadius) return;
    RoundPainter round(painter, centerX, centerY, shiftX, shiftY);
    if (!round.IsVisible(across, down)) return;

    OvalWalk walk(longRadius, shortRadius);
    if (filled) {
        if (isWide) round.MiddleRow(longRadius);
        for (walk.Step(); walk.along >= 0; walk.Step()) {
            if (isWide && walk.movedAside) round.Rows(walk.aside, walk.along);
            if (!isWide && walk.MovesAlongNext()) round.Rows(walk.along, walk.aside);
        }
        return;
    }
    isWide ? round.EndsOfMiddleRow(longRadius) : round.EndsOfMiddleColumn(longRadius);
    for (walk.Step(); walk.along > 0; walk.Step())
        if (walk.movedAside || walk.movedAlong)
            isWide ? round.FourPoints(walk.along, walk.aside) : round.FourPoints(walk.aside, walk.along);
    isWide ? round.EndsOfMiddleColumn(walk.aside) : round.EndsOfMiddleRow(walk.aside);
}

} // namespace ReRuv
