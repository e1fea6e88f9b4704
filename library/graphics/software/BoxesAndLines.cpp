// Filled boxes and quadrangles, and lines one pixel wide.
#include "library/graphics/software/RowPainter.h"
#include "library/graphics/software/SoftwareDraw.h"

#include "library/core/Math.h"

#include <algorithm>
#include <cmath>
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

// Moves an end that lies outside the area to its edge, or `beyond` pixels past it; first across, then down.
IntPoint MoveToArea(IntPoint end, const IntRect& area, int beyond, const Slope& slope) {
    const int left = area.left - beyond, right = area.right - 1 + beyond;
    const int top = area.top - beyond, bottom = area.bottom - 1 + beyond;
    if (end.x < area.left)
        end = {left, slope.YAt(left)};
    else if (end.x >= area.right)
        end = {right, slope.YAt(right)};
    if (end.y < area.top)
        end = {slope.XAt(top), top};
    else if (end.y >= area.bottom)
        end = {slope.XAt(bottom), bottom};
    return {std::clamp(end.x, left, right), std::clamp(end.y, top, bottom)};
}

} // namespace

void MemImgFillBox(SoftwareTarget to, const IntRect* box, uint32_t color) {
    const RowPainter painter(to, BrightenColor(to, color, 256));
    if (painter.DrawsNothing()) return;
    IntRect filled{0, 0, to.image.width, to.image.height};
    if (box) {
        const auto [left, right] = std::minmax(box->left, box->right);
        const auto [top, bottom] = std::minmax(box->top, box->bottom);
        filled = {left, top, right, bottom};
    }
    filled = ClipRect(filled, painter.Area());
    if (filled.IsEmpty()) return;
    // Rows without gaps are filled as one.
    const bool isOnePiece = filled.Width() * to.image.shared->bytesPerPixel == to.image.shared->pitch;
    if (isOnePiece) return painter.PaintSolid(0, filled.top, filled.Width() * filled.Height());
    for (int y = filled.top; y < filled.bottom; ++y) painter.PaintSolid(filled.left, y, filled.Width());
}

void MemImgFillQuadrangle(SoftwareTarget to, std::span<const PointF, 4> points, uint32_t color) {
    const RowPainter painter(to, BrightenColor(to, color, 256));
    if (painter.DrawsNothing()) return;
    const IntRect& area = painter.Area();
    const auto row = [&](double y) { return int(std::clamp<double>(std::ceil(y), area.top, area.bottom)); };
    const auto column = [&](double x) {
        return int(std::clamp<double>(std::ceil(x), area.left, area.right));
    };

    const auto [highest, lowest] = std::ranges::minmax(points, {}, &PointF::y);
    for (int y = row(highest.y); y < row(lowest.y); ++y) {
        int left = area.right, right = area.left;
        for (size_t i = 0; i < points.size(); ++i) {
            PointF upper = points[i], lower = points[(i + 1) % points.size()];
            if (upper.y > lower.y) std::swap(upper, lower);
            if (y < upper.y || y >= lower.y) continue;
            const int x = column(upper.x + (y - upper.y) * (lower.x - upper.x) / (lower.y - upper.y));
            left = std::min(left, x);
            right = std::max(right, x);
        }
        if (left < right) painter.PaintSolid(left, y, right - left);
    }
}

void MemImgLine(SoftwareTarget to, int x1, int y1, int x2, int y2, uint32_t color) {
    const RowPainter painter(to, BrightenColor(to, color, 256));
    if (painter.DrawsNothing()) return;
    const IntRect& area = painter.Area();
    if (std::min(x1, x2) >= area.right || std::max(x1, x2) < area.left) return;
    if (std::min(y1, y2) >= area.bottom || std::max(y1, y2) < area.top) return;

    // The second end isn't drawn, so it may stand just beyond the area.
    const Slope slope(x1, y1, x2, y2);
    const IntPoint from = MoveToArea({x1, y1}, area, 0, slope), end = MoveToArea({x2, y2}, area, 1, slope);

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

void MemImgLineList(SoftwareTarget to, std::span<const SoftwareLine> lines) {
    for (const SoftwareLine& line : lines) MemImgLine(to, line.x1, line.y1, line.x2, line.y2, line.color);
}

} // namespace ReRuv
