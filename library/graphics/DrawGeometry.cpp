/*
 * Works out in floating point where cut, turned and thick shapes land on the target, and rounds
 * only for the box around them. The functions keep no state, and each result depends on the
 * arguments alone.
 */
#include "library/graphics/DrawGeometry.h"

#include "library/graphics/GraphicsBackend.h"

#include <algorithm>
#include <cmath>
#include <cstdint>

namespace ReRuv {
namespace {

// One axis of a `Placement`: source pixels from `start` to `end` land between `first` and `second`.
struct Span {
    int start, end;
    double first, second;
};

// Gives false when no source pixel is left. Example: source -10 to 30 landing on 0 to 80, in an
// image of size 20, has scale 2; it becomes source 0 to 20 landing on 20 to 60.
bool CutToSize(Span& span, int size) {
    const int start = std::max(span.start, 0), end = std::min(span.end, size);
    if (start >= end) return false;
    // An uncut span returns unchanged, without rounding errors from the scale.
    if (start == span.start && end == span.end) return true;
    // Can't divide by 0, because a span that gets here has at least one pixel.
    const double scale = (span.second - span.first) / (double(span.end) - span.start);
    const Span whole = span;
    span = {start, end, whole.first + (double(start) - whole.start) * scale,
            whole.first + (double(end) - whole.start) * scale};
    return true;
}

} // namespace

std::optional<Placement> CutToImage(const Placement& placement, IntSize image) {
    const auto& [source, first, second] = placement;
    Span across{source.left, source.right, first.x, second.x},
        down{source.top, source.bottom, first.y, second.y};
    if (!CutToSize(across, image.width) || !CutToSize(down, image.height)) return {};
    return Placement{{across.start, down.start, across.end, down.end},
                     {across.first, down.first},
                     {across.second, down.second}};
}

// Measures from the pivot, scales and mirrors, then turns, then moves to `at`. With y pointing
// down, a positive angle turns clockwise: a quarter turn takes (10, 0) to (0, 10).
PointF TurnedPoint(const Turn& turn, PointF point) {
    const double dx = (point.x - turn.pivot.x) * (turn.turnX ? -turn.rateX : turn.rateX);
    const double dy = (point.y - turn.pivot.y) * (turn.turnY ? -turn.rateY : turn.rateY);
    if (turn.angle == 0) return {turn.at.x + dx, turn.at.y + dy};
    const double cosine = std::cos(turn.angle), sine = std::sin(turn.angle);
    return {turn.at.x + dx * cosine - dy * sine, turn.at.y + dy * cosine + dx * sine};
}

Corners TurnedCorners(const Turn& turn, IntSize size) {
    const double width = size.width, height = size.height;
    return {TurnedPoint(turn, {0, 0}), TurnedPoint(turn, {width, 0}), TurnedPoint(turn, {0, height}),
            TurnedPoint(turn, {width, height})};
}

// Corners at x 10.2 and 20.7 with margin 2 give a box from 8 to 23.
IntRect BoxAround(const Corners& corners, double margin) {
    const auto [left, right] = std::ranges::minmax(corners, {}, &PointF::x);
    const auto [top, bottom] = std::ranges::minmax(corners, {}, &PointF::y);
    return {PixelEdge(left.x - margin), PixelEdge(top.y - margin), PixelEdge(right.x + margin),
            PixelEdge(bottom.y + margin)};
}

std::optional<Corners> ThickLine(IntPoint from, IntPoint to, int thickness) {
    const double dx = double(to.x) - from.x, dy = double(to.y) - from.y, length = std::hypot(dx, dy);
    if (length == 0) return {};
    // This is half the thickness at a right angle to the line. From (0, 0) to (10, 0) with
    // thickness 4 it is (0, 2), so the corners lie at y 2 and -2.
    const double nx = -dy / length * thickness / 2, ny = dx / length * thickness / 2;
    return Corners{PointF{from.x + nx, from.y + ny}, PointF{to.x + nx, to.y + ny},
                   PointF{to.x - nx, to.y - ny}, PointF{from.x - nx, from.y - ny}};
}

} // namespace ReRuv
