// Draws triangles, filled with a part of an image or with one colour.
#include "library/core/Math.h"
#include "library/graphics/software/RowPainter.h"
#include "library/graphics/software/SoftwareDraw.h"

#include <algorithm>
#include <array>
#include <optional>

namespace ReRuv {
namespace {

struct Point {
    int64_t x, y; // whole pixels
    // Fixed point, with One units to a pixel. Sides run through pixel middles.
    int64_t MiddleX() const { return x * One + One / 2; }
};

// One side of the triangle. Rows from `bend` on belong to its second edge.
struct Side {
    struct Edge {
        // The start row, the position there and the change per row. `x` must stay declared before
        // `step`, whose initializer reads it.
        int64_t row, x, step;
        // The two points must be on different rows, or the step divides by zero.
        Edge(Point from, Point to, int64_t shift = 0)
            : row(from.y), x(from.MiddleX() + shift), step((to.MiddleX() - x) / (to.y - from.y)) {}
        // The shift rounds down, also for negative positions. From (0, 0) to (3, 2) the position
        // starts at 0.5 and steps by 1.5, so row 1 is at 2.0, column 2.
        int64_t ColumnAt(int64_t y) const { return (x + (y - row) * step) >> FractionBits; }
    };
    Edge first;
    std::optional<Edge> second;

    int64_t ColumnAt(int64_t y) const {
        return second && y >= second->row ? second->ColumnAt(y) : first.ColumnAt(y);
    }
};

struct Sides {
    Side left, right;
};

// The points must be sorted by y, and not lie on one line.
Sides MakeSides(const Point& top, const Point& middle, const Point& bottom) {
    using Edge = Side::Edge;
    // A flat top has no usable edge between its two points, so each side is a single edge and only
    // their order by x matters.
    if (top.y == middle.y) {
        const bool middleFirst = top.x > middle.x;
        return {{Edge(middleFirst ? middle : top, bottom), {}},
                {Edge(middleFirst ? top : middle, bottom), {}}};
    }
    if (middle.y == bottom.y) {
        const bool bottomFirst = middle.x > bottom.x;
        return {{Edge(top, bottomFirst ? bottom : middle), {}},
                {Edge(top, bottomFirst ? middle : bottom), {}}};
    }
    // Columns per row along both edges from the top. For (0, 0), (4, 2), (0, 4) they are 2 and 0:
    // the middle point lies to the right, so the right side bends at row 2.
    const double toMiddle = double(middle.x - top.x) / double(middle.y - top.y);
    const double toBottom = double(bottom.x - top.x) / double(bottom.y - top.y);
    if (toBottom > toMiddle) return {{Edge(top, middle), Edge(middle, bottom)}, {Edge(top, bottom), {}}};
    // The lower right edge starts one fixed-point unit further right, and its step is worked out
    // from that shifted start.
    return {{Edge(top, bottom), {}}, {Edge(top, middle), Edge(middle, bottom, 1)}};
}

// Maps target pixels to the source, from the leftmost corner and the steps per column and row.
struct TexturePlane {
    SoftwareVertex corner;
    int64_t uByX, uByY, vByX, vByY;

    TexturePlane(const SoftwareVertex& a, const SoftwareVertex& b, const SoftwareVertex& c,
                 double determinant)
        : corner(a) {
        // Solves the two linear equations for a step by Cramer's rule. With corners (0, 0), (0,
        // 4), (4, 0) and u = 0, 0, 8, the determinant is 16 and uByX is (8 * 4 - 0 * 0) / 16 = 2
        // source pixels per column.
        const auto step = [&](double p, double q, double r, double s) {
            return DoubleToInt64((p * q - r * s) * double(One) / determinant);
        };
        // Converted before subtracting, so that far apart corners don't overflow an int.
        const double bx = double(b.x) - a.x, by = double(b.y) - a.y, cx = double(c.x) - a.x,
                     cy = double(c.y) - a.y;
        const double bu = double(b.u) - a.u, bv = double(b.v) - a.v, cu = double(c.u) - a.u,
                     cv = double(c.v) - a.v;
        uByX = step(cu, by, bu, cy);
        uByY = step(bu, cx, cu, bx);
        vByX = step(cv, by, bv, cy);
        vByY = step(bv, cx, cv, bx);
    }

    // Works from the distance to the corner, so a row that starts at the clipped left edge still
    // gets the matching source position.
    SourceLine LineFrom(int64_t x, int64_t y) const {
        return {(x - corner.x) * uByX + (y - corner.y) * uByY + corner.u * One,
                (x - corner.x) * vByX + (y - corner.y) * vByY + corner.v * One, uByX, vByX};
    }
};

// Sorts by three fixed exchanges. Don't replace them: they decide the order of equal keys, and so which
// pixels are drawn.
template <int SoftwareVertex::*key>
std::array<SoftwareVertex, 3> Sorted(std::span<const SoftwareVertex, 3> vertices) {
    std::array sorted = {vertices[0], vertices[1], vertices[2]};
    // Equal keys aren't exchanged directly but can still change order: with 2, 2, 1 the second
    // exchange swaps the first and last, which reverses the two 2s. A stable sort would keep them.
    for (const auto& [earlier, later] : {std::pair(0u, 1u), {0u, 2u}, {1u, 2u}})
        if (sorted[earlier].*key > sorted[later].*key) std::swap(sorted[earlier], sorted[later]);
    return sorted;
}

} // namespace

void MemImgTriangle(SoftwareTarget to, const SoftwareImage* from, std::span<const SoftwareVertex, 3> vertices,
                    bool transparent, const SoftwareImage* blendGraph, uint32_t color) {
    const RowPainter painter = from ? RowPainter(to, *from, transparent, blendGraph, DrawKind::Triangle)
                                    : RowPainter(to, BrightenColor(to, color, 255));
    if (painter.DrawsNothing()) return;

    const auto [a, b, c] = Sorted<&SoftwareVertex::x>(vertices);
    // Twice the signed area. It is 0 when the corners lie on one line or coincide, which neither
    // TexturePlane nor MakeSides can handle.
    const double determinant =
        (double(c.x) - a.x) * (double(b.y) - a.y) - (double(b.x) - a.x) * (double(c.y) - a.y);
    if (determinant == 0) return;
    const TexturePlane plane(a, b, c, determinant);

    // Sorted again from the caller's order, not from the order by x, because that decides which of
    // two corners on the same row comes first.
    const auto byRow = Sorted<&SoftwareVertex::y>(vertices);
    const Point top{byRow[0].x, byRow[0].y}, middle{byRow[1].x, byRow[1].y}, bottom{byRow[2].x, byRow[2].y};
    const Sides sides = MakeSides(top, middle, bottom);
    const IntRect& area = painter.Area();
    // The bottom row is left out, so a triangle that begins on that row doesn't draw it a second
    // time. A triangle of height 0 never gets here.
    for (int64_t y = std::max<int64_t>(top.y, area.top); y < std::min<int64_t>(bottom.y, area.bottom); ++y) {
        const int64_t left = std::max<int64_t>(sides.left.ColumnAt(y), area.left);
        // The right column is included: columns 2 and 5 give an end of 6 and four pixels.
        const int64_t end = std::min<int64_t>(sides.right.ColumnAt(y) + 1, area.right);
        if (left >= end) continue;
        if (from)
            painter.PaintLine(int(left), int(y), int(end - left), plane.LineFrom(left, y));
        else
            painter.PaintSolid(int(left), int(y), int(end - left));
    }
}

} // namespace ReRuv
