// Boxes, lines, triangles and ovals of one colour.
#include "library/graphics/DrawGeometry.h"
#include "library/graphics/DrawSteps.h"
#include "library/graphics/Draws.h"

#include <algorithm>
#include <cstdint>

namespace ReRuv {
namespace {

// The smallest box that includes both points.
IntRect BoxBetween(IntPoint a, IntPoint b) {
    const auto [left, right] = std::minmax(a.x, b.x);
    const auto [top, bottom] = std::minmax(a.y, b.y);
    // Right and bottom are exclusive, hence the added one, computed in 64 bits so that the largest
    // `int` doesn't overflow. Points (5, 2) and (1, 2) give left 1, top 2, right 6, bottom 3.
    return {left, top, ClampToInt(int64_t(right) + 1), ClampToInt(int64_t(bottom) + 1)};
}

bool MayDraw() {
    // The wait comes first, so the back end is tested as it stands afterwards.
    WaitUntilActive();
    return Front().backend != nullptr;
}

int DrawRound(const Oval& oval, uint32_t color) {
    if (!MayDraw()) return 0;
    // The whole thickness is added on each side, though a ring grows outwards by only about half
    // of it, so the box has room to spare. With x 50, radius 10 and thickness 4, it runs from 36
    // to 65, the right edge exclusive.
    const int64_t margin = std::max(oval.thickness, 1);
    const int64_t reachX = oval.radiusX + margin, reachY = oval.radiusY + margin;
    const IntRect box{ClampToInt(oval.x - reachX), ClampToInt(oval.y - reachY),
                      ClampToInt(oval.x + reachX + 1), ClampToInt(oval.y + reachY + 1)};
    return DrawInside(box, [&](GraphicsBackend& backend) { backend.DrawOval(oval, color); });
}

} // namespace

int DrawBoxPrimitive(int x1, int y1, int x2, int y2, uint32_t color, bool filled) {
    const auto [left, right] = std::minmax(x1, x2);
    const auto [top, bottom] = std::minmax(y1, y2);
    // Here the larger coordinates are already exclusive edges, unlike in `BoxBetween`, so equal
    // ones mean an empty box and return before any wait.
    const IntRect box{left, top, right, bottom};
    if (left == right || top == bottom || !MayDraw()) return 0;
    // In a box one pixel wide or high, opposite sides of an outline would fall on the same pixels,
    // so it is filled instead. The subtraction is 64-bit because the distance may exceed an `int`.
    const bool isThin = int64_t(right) - left == 1 || int64_t(bottom) - top == 1;
    return DrawInside(box, [&](GraphicsBackend& backend) { backend.DrawBox(box, color, filled || isThin); });
}

int DrawLinePrimitive(int x1, int y1, int x2, int y2, uint32_t color, int thickness) {
    if (!MayDraw()) return 0;
    const IntPoint from{x1, y1}, to{x2, y2};
    if (thickness <= 1)
        return DrawInside(BoxBetween(from, to),
                          [&](GraphicsBackend& backend) { backend.DrawLine(from, to, color); });
    // A thick line is filled as a quadrangle with its own bounding box, as its corners can lie
    // outside the box between the two ends. No shape means nothing to draw, which still counts as
    // success.
    const auto shape = ThickLine(from, to, thickness);
    if (!shape) return 0;
    return DrawInside(BoxAround(*shape),
                      [&](GraphicsBackend& backend) { backend.FillQuadrangle(*shape, color); });
}

int DrawTrianglePrimitive(int x1, int y1, int x2, int y2, int x3, int y3, uint32_t color, bool filled) {
    if (!MayDraw()) return 0;
    const std::array points = {IntPoint{x1, y1}, IntPoint{x2, y2}, IntPoint{x3, y3}};
    // Both boxes contain the middle point, so their union encloses all three.
    const IntRect first = BoxBetween(points[0], points[1]), second = BoxBetween(points[1], points[2]);
    const IntRect box{std::min(first.left, second.left), std::min(first.top, second.top),
                      std::max(first.right, second.right), std::max(first.bottom, second.bottom)};
    return DrawInside(box, [&](GraphicsBackend& backend) { backend.DrawTriangle(points, color, filled); });
}

int DrawOvalPrimitive(int x, int y, int radiusX, int radiusY, uint32_t color, bool filled, int thickness) {
    return radiusX < 1 || radiusY < 1 ? 0 : DrawRound({x, y, radiusX, radiusY, thickness, filled}, color);
}

// Radius 0 is let through here, while an oval needs at least 1 in both directions. The last flag
// selects the circle walk over the oval one.
int DrawCirclePrimitive(int x, int y, int radius, uint32_t color, bool filled, int thickness) {
    return radius < 0 ? 0 : DrawRound({x, y, radius, radius, thickness, filled, true}, color);
}

} // namespace ReRuv
