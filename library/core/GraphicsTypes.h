// Points, sizes and rectangles of everything that draws.
#pragma once

namespace ReRuv {

struct IntPoint {
    int x = 0, y = 0;
    bool operator==(const IntPoint&) const = default;
};

struct IntSize {
    int width = 0, height = 0;
    bool operator==(const IntSize&) const = default;
};

struct PointF {
    double x = 0, y = 0;
    bool operator==(const PointF&) const = default;
};

struct IntRect { // `right` and `bottom` are exclusive
    int left = 0, top = 0, right = 0, bottom = 0;
    bool operator==(const IntRect&) const = default;
    int Width() const { return right - left; }
    int Height() const { return bottom - top; }
    bool IsEmpty() const { return right <= left || bottom <= top; }
};

// The part of `rect` inside `clip`. It is empty, but never inverted, when they don't overlap.
IntRect ClipRect(IntRect rect, const IntRect& clip);

} // namespace ReRuv
