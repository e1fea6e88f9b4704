// Where things land: rules over plain numbers, the same for every back end.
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

// The smallest rectangle that holds both; an empty first one counts for nothing.
inline IntRect RectAround(const IntRect& a, const IntRect& b) {
    if (a.IsEmpty()) return b;
    return {std::min(a.left, b.left), std::min(a.top, b.top), std::max(a.right, b.right),
            std::max(a.bottom, b.bottom)};
}

// The pixel at which an edge between pixels begins: halves belong to the pixel before them.
constexpr int PixelEdge(double position) {
    if (position != position) return 0; // no number
    const double edge = std::clamp(position - 0.5, double(INT32_MIN), double(INT32_MAX));
    return int(edge) + (int(edge) < edge);
}

// A source rectangle and the points on which its upper left and its lower right corner land.
struct Placement {
    IntRect source;
    PointF first, second;
};
// What is left of it inside an image; the points move by the same share.
std::optional<Placement> CutToImage(const Placement& placement, IntSize image);

// Where a point of the source lands, counted from the source's upper left corner.
PointF TurnedPoint(const Turn& turn, PointF point);

using Corners = std::array<PointF, 4>; // top left, top right, bottom left, bottom right
Corners TurnedCorners(const Turn& turn, IntSize size);
IntRect BoxAround(const Corners& corners, double margin = 2); // with room for what rounding moves

// A line with a width, as points in order around it; empty for equal ends.
std::optional<Corners> ThickLine(IntPoint from, IntPoint to, int thickness);

} // namespace ReRuv
