// Filled boxes and quadrangles, and lines one pixel wide.
#include "library/graphics/RowRuns.h"
#include "library/graphics/software/RowPainter.h"
#include "library/graphics/software/SoftwareDraw.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

namespace ReRuv {

// Without a box, the whole image is filled. The corners of a box may come in either order.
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
    // Rows that follow each other in memory are filled as one long row.
    const bool isOnePiece = filled.Width() * to.image.shared->bytesPerPixel == to.image.shared->pitch;
    // A width that takes up the whole pitch leaves no room beside it, so the piece starts at
    // column 0.
    if (isOnePiece) return painter.PaintSolid(0, filled.top, filled.Width() * filled.Height());
    for (int y = filled.top; y < filled.bottom; ++y) painter.PaintSolid(filled.left, y, filled.Width());
}

void MemImgFillQuadrangle(SoftwareTarget to, std::span<const PointF, 4> points, uint32_t color) {
    const RowPainter painter(to, BrightenColor(to, color, 256));
    if (painter.DrawsNothing()) return;
    const IntRect& area = painter.Area();
    // Rounding up at both ends, with the end left out, covers the whole coordinates from the first
    // edge up to the second: 1.5 to 3.5 gives 2 and 3. Clamping comes before the conversion, so
    // far-off points still fit an int.
    const auto row = [&](double y) { return int(std::clamp<double>(std::ceil(y), area.top, area.bottom)); };
    const auto column = [&](double x) {
        return int(std::clamp<double>(std::ceil(x), area.left, area.right));
    };

    const auto [highest, lowest] = std::ranges::minmax(points, {}, &PointF::y);
    for (int y = row(highest.y); y < row(lowest.y); ++y) {
        // The limits start reversed, so the first crossing replaces both, and a row without one
        // paints nothing.
        int left = area.right, right = area.left;
        for (size_t i = 0; i < points.size(); ++i) {
            PointF upper = points[i], lower = points[(i + 1) % points.size()];
            if (upper.y > lower.y) std::swap(upper, lower);
            // Leaves out horizontal edges as well, which would divide by zero below. The lower end
            // belongs to the next edge.
            if (y < upper.y || y >= lower.y) continue;
            // On an edge from (0, 0) to (10, 4), row 2 crosses at 0 + 2 * 10 / 4 = 5.
            const int x = column(upper.x + (y - upper.y) * (lower.x - upper.x) / (lower.y - upper.y));
            left = std::min(left, x);
            right = std::max(right, x);
        }
        // Fills from the outermost crossing to the other, so a dent in the side of a quadrangle is
        // filled too.
        if (left < right) painter.PaintSolid(left, y, right - left);
    }
}

void MemImgLine(SoftwareTarget to, int x1, int y1, int x2, int y2, uint32_t color) {
    const RowPainter painter(to, BrightenColor(to, color, 256));
    if (painter.DrawsNothing()) return;
    WalkLine({x1, y1}, {x2, y2}, painter.Area(),
             [&](int x, int y, int count) { painter.PaintSolid(x, y, count); });
}

// Lines are drawn in order, so later ones cover earlier ones where they cross.
void MemImgLineList(SoftwareTarget to, std::span<const SoftwareLine> lines) {
    for (const SoftwareLine& line : lines) MemImgLine(to, line.x1, line.y1, line.x2, line.y2, line.color);
}

} // namespace ReRuv
