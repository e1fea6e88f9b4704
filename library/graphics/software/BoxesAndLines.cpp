// Filled boxes, and lines one pixel wide.
#include "library/graphics/software/DrawState.h"
#include "library/graphics/software/RowPainter.h"
#include "library/graphics/software/SoftwareDraw.h"

#include "library/core/Math.h"

#include <algorithm>
#include <cstdlib>

namespace ReRuv {
namespace {

// The endless line through two points, for the ends that clipping moves.
class Slope {
public:
    Slope(int x1, int y1, int x2, int y2)
        : xByY(y1 == y2 ? 0 : (double(x2) - x1) / (double(y2) - y1)),
          yByX(x1 == x2 ? 0 : (double(y2) - y1) / (double(x2) - x1)), xAtZero(x1 - y1 * xByY),
          yAtZero(y1 - x1 * yByX) {}
    int XAt(int y) const { return TruncateToInt(y * xByY + xAtZero); }
    int YAt(int x) const { return TruncateToInt(x * yByX + yAtZero); }

private:
    double xByY, yByX, xAtZero, yAtZero;
};

// Moves an end into the limits, first across and then down.
IntPoint MoveInside(IntPoint end, const IntRect& limits, const Slope& slope) {
    const int right = limits.right - 1, bottom = limits.bottom - 1;
    if (end.x < limits.left)
        end = {limits.left, slope.YAt(limits.left)};
    else if (end.x > right)
        end = {right, slope.YAt(right)};
    if (end.y < limits.top)
        end = {slope.XAt(limits.top), limits.top};
    else if (end.y > bottom)
        end = {slope.XAt(bottom), bottom};
    return {std::clamp(end.x, limits.left, right), std::clamp(end.y, limits.top, bottom)};
}

} // namespace

void MemImgFillBox(SoftwareImage& to, const IntRect* box, uint32_t color) {
    const RowPainter painter(to, BrightenColor(to, color, 256));
    if (painter.DrawsNothing()) return;
    IntRect filled{0, 0, to.width, to.height};
    if (box) {
        const auto [left, right] = std::minmax(box->left, box->right);
        const auto [top, bottom] = std::minmax(box->top, box->bottom);
        filled = {left, top, right, bottom};
    }
    filled = ClipRect(filled, painter.Area());
    if (filled.IsEmpty()) return;
    // Rows without gaps are filled as one.
    const bool isOnePiece = filled.Width() * to.shared->bytesPerPixel == to.shared->pitch;
    if (isOnePiece) return painter.PaintSolid(0, filled.top, filled.Width() * filled.Height());
    for (int y = filled.top; y < filled.bottom; ++y) painter.PaintSolid(filled.left, y, filled.Width());
}

void MemImgLine(SoftwareImage& to, int x1, int y1, int x2, int y2, uint32_t color) {
    const RowPainter painter(to, BrightenColor(to, color, 256));
    if (painter.DrawsNothing()) return;
    const IntRect& area = painter.Area();
    if (std::min(x1, x2) >= area.right || std::max(x1, x2) < area.left) return;
    if (std::min(y1, y2) >= area.bottom || std::max(y1, y2) < area.top) return;

    // The second end isn't drawn, so it may stand just beyond the area.
    const Slope slope(x1, y1, x2, y2);
    const IntPoint from = MoveInside({x1, y1}, area, slope);
    const IntPoint end =
        MoveInside({x2, y2}, {area.left - 1, area.top - 1, area.right + 1, area.bottom + 1}, slope);
    const int dx = end.x - from.x, dy = end.y - from.y;
    const int stepX = dx < 0 ? -1 : 1, stepY = dy < 0 ? -1 : 1;
    const int across = std::abs(dx), down = std::abs(dy);
    if (down == 0) {
        if (across) painter.PaintSolid(std::min(from.x, end.x + 1), from.y, across);
        return;
    }
    const int steps = std::max(across, down);
    int x = from.x, y = from.y, errorX = steps / 2, errorY = steps / 2;
    for (int i = 0; i < steps; ++i) {
        if (x >= area.left && x < area.right && y >= area.top && y < area.bottom) painter.PaintSolid(x, y, 1);
        errorX += across;
        errorY += down;
        if (errorX >= steps) x += stepX, errorX -= steps;
        if (errorY >= steps) y += stepY, errorY -= steps;
    }
}

void MemImgLineList(SoftwareImage& to, std::span<const SoftwareLine> lines) {
    for (const SoftwareLine& line : lines) MemImgLine(to, line.x1, line.y1, line.x2, line.y2, line.color);
}

} // namespace ReRuv
