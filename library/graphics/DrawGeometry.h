// Computes where draws land on the target, the same for every back end.
#pragma once

#include "library/core/GraphicsTypes.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <optional>

namespace ReRuv {

struct Turn;

constexpr int ClampToInt(int64_t value) { return int(std::clamp<int64_t>(value, INT32_MIN, INT32_MAX)); }

constexpr IntRect Moved(const IntRect& rect, int x, int y) {
    return {rect.left + x, rect.top + y, rect.right + x, rect.bottom + y};
}

// The smallest rectangle that holds both; an empty first one is ignored.
inline IntRect RectAround(const IntRect& a, const IntRect& b) {
    if (a.IsEmpty()) return b;
    return {std::min(a.left, b.left), std::min(a.top, b.top), std::max(a.right, b.right),
            std::max(a.bottom, b.bottom)};
}

// Rounds a position to the nearest edge between pixels; halves are rounded down.
constexpr int PixelEdge(double position) {
    if (position != position) return 0; // NaN
    const double edge = std::clamp(position - 0.5, double(INT32_MIN), double(INT32_MAX));
    return int(edge) + (int(edge) < edge);
}

// A source rectangle and the points on which its upper left and its lower right corner land.
struct Placement {
    IntRect source;
    PointF first, second;
};
// The part of a placement that lies inside the image, with both points moved in proportion. Empty when
// nothing is left.
std::optional<Placement> CutToImage(const Placement& placement, IntSize image);

// Where a point of the source lands, counted from the source's upper left corner.
PointF TurnedPoint(const Turn& turn, PointF point);

using Corners = std::array<PointF, 4>; // top left, top right, bottom left, bottom right
Corners TurnedCorners(const Turn& turn, IntSize size);
IntRect BoxAround(const Corners& corners, double margin = 2); // the margin allows for rounding

// The corners of a thick line, in order around it; empty when both ends are equal.
std::optional<Corners> ThickLine(IntPoint from, IntPoint to, int thickness);

} // namespace ReRuv
