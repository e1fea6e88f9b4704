/*
 * Holds the latest set of touches for the query functions. TakeTouches converts the desktop's
 * fingers to image coordinates and passes them to AddTouchInputData, which replaces the whole set.
 */
#include "library/core/Time.h"
#include "library/input/InputState.h"
#include "library/window/MainWindow.h"

#include <algorithm>

namespace ReRuv {
namespace {

TouchInput current;

} // namespace

void TakeTouches(const std::vector<Platform::TouchPoint>& fingers) {
    const IntRect client = GetClientScreenRect();
    // Widened before the multiplication, since milliseconds times 1000 soon exceed 32 bits.
    TouchInput touches{.time = int64_t(GetSystemMilliseconds()) * 1000};
    // Fingers beyond the size of `points` are dropped.
    touches.count = int(std::min(fingers.size(), touches.points.size()));
    for (size_t i = 0; i < size_t(touches.count); ++i) {
        TouchInput::Point& point = touches.points[i];
        point.id = int32_t(fingers[i].id);
        ScreenToImagePoint(client.left + fingers[i].x, client.top + fingers[i].y, &point.x, &point.y);
    }
    AddTouchInputData(touches);
}

int AddTouchInputData(const TouchInput& touches) {
    current = touches;
    // GetTouchPoint checks an index only against `count`, so this limit keeps it inside `points`.
    current.count = std::clamp(touches.count, 0, int(touches.points.size()));
    return 0;
}

int GetTouchPointCount() { return current.count; }

int GetTouchPoint(int index, int* x, int* y, int* id, int* device, int* extra) {
    // On a bad index the outputs stay untouched; otherwise any of them may be null.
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
