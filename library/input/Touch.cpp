#include "library/input/InputCalls.h"

#include <algorithm>

namespace ReRuv {
namespace {

TouchInput current;

} // namespace

int AddTouchInputData(const TouchInput& touches) {
    current = touches;
    current.count = std::clamp(touches.count, 0, int(touches.points.size()));
    return 0;
}

int GetTouchPointCount() { return current.count; }

int GetTouchPoint(int index, int* x, int* y, int* id, int* device, int* extra) {
    if (index < 0 || index >= current.count) return -1;
    const TouchInput::Point& point = current.points[size_t(index)];
    if (x) *x = point.x;
    if (y) *y = point.y;
    if (id) *id = point.id;
    if (device) *device = point.device;
    if (extra) *extra = point.extra;
    return 0;
}

} // namespace ReRuv
