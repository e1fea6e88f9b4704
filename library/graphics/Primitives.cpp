// Boxes, lines, triangles and ovals of one colour.
#include "library/graphics/DrawGeometry.h"
#include "library/graphics/DrawSteps.h"
#include "library/graphics/Draws.h"

#include <algorithm>
#include <cstdint>

namespace ReRuv {
namespace {

int Clamped(int64_t value) { return int(std::clamp<int64_t>(value, INT32_MIN, INT32_MAX)); }

IntRect BoxAround(IntPoint a, IntPoint b) {
    const auto [left, right] = std::minmax(a.x, b.x);
    const auto [top, bottom] = std::minmax(a.y, b.y);
    return {left, top, Clamped(int64_t(right) + 1), Clamped(int64_t(bottom) + 1)};
}

bool MayDraw() {
    WaitUntilActive();
    return Front().backend != nullptr;
}

} // namespace

int DrawBoxPrimitive(int x1, int y1, int x2, int y2, uint32_t color, bool filled) {
    const auto [left, right] = std::minmax(x1, x2);
    const auto [top, bottom] = std::minmax(y1, y2);
    const IntRect box{left, top, right, bottom};
    if (left == right || top == bottom || !MayDraw()) return 0;
    const bool isThin = int64_t(right) - left == 1 || int64_t(bottom) - top == 1;
    return DrawInside(box, [&](GraphicsBackend& backend) { backend.DrawBox(box, color, filled || isThin); });
}

int DrawLinePrimitive(int x1, int y1, int x2, int y2, uint32_t color, int thickness) {
    if (!MayDraw()) return 0;
    const IntPoint from{x1, y1}, to{x2, y2};
    if (thickness <= 1)
        return DrawInside(BoxAround(from, to),
                          [&](GraphicsBackend& backend) { backend.DrawLine(from, to, color); });
    const auto shape = ThickLine(from, to, thickness);
    if (!shape) return 0;
    return DrawInside(BoxAround(*shape),
                      [&](GraphicsBackend& backend) { backend.FillQuadrangle(*shape, color); });
}

int DrawTrianglePrimitive(int x1, int y1, int x2, int y2, int x3, int y3, uint32_t color, bool filled) {
    if (!MayDraw()) return 0;
    const std::array points = {IntPoint{x1, y1}, IntPoint{x2, y2}, IntPoint{x3, y3}};
    const IntRect first = BoxAround(points[0], points[1]), second = BoxAround(points[1], points[2]);
    const IntRect box{std::min(first.left, second.left), std::min(first.top, second.top),
                      std::max(first.right, second.right), std::max(first.bottom, second.bottom)};
    return DrawInside(box, [&](GraphicsBackend& backend) { backend.DrawTriangle(points, color, filled); });
}

int DrawOvalPrimitive(int x, int y, int radiusX, int radiusY, uint32_t color, bool filled, int thickness) {
    if (radiusX < 1 || radiusY < 1 || !MayDraw()) return 0;
    const int64_t reachX = int64_t(radiusX) + std::max(thickness, 1),
                  reachY = int64_t(radiusY) + std::max(thickness, 1);
    const IntRect box{Clamped(x - reachX), Clamped(y - reachY), Clamped(x + reachX + 1),
                      Clamped(y + reachY + 1)};
    return DrawInside(box, [&](GraphicsBackend& backend) {
        backend.DrawOval({x, y, radiusX, radiusY, thickness, filled}, color);
    });
}

} // namespace ReRuv
