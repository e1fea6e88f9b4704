/*
 * Works out client sizes, a scale and a corner from plain numbers; each result depends on the
 * arguments alone. For a dragged window, FittingClientSize lets WidthLeads choose the leading side
 * and Scale derive the other one.
 */
#include "library/window/WindowGeometry.h"

#include <algorithm>
#include <cstdint>

namespace ReRuv {
namespace {

// The product is formed in 64 bits, as two large ints would overflow. The division drops the
// fraction: 101 * 480 / 640 gives 75.
int Scale(int value, int numerator, int denominator) { return int(int64_t(value) * numerator / denominator); }

// A side that changed alone leads. Otherwise the side that is longer in proportion to the screen
// does: 800x500 for a 640x480 screen compares 384000 with 320000, so the width leads.
bool WidthLeads(IntSize before, IntSize dragged, IntSize screen) {
    const bool widthChanged = dragged.width != before.width;
    const bool heightChanged = dragged.height != before.height;
    if (widthChanged != heightChanged) return widthChanged;
    return int64_t(dragged.width) * screen.height > int64_t(dragged.height) * screen.width;
}

} // namespace

IntSize FittingClientSize(IntSize before, IntSize dragged, IntSize screen, IntSize limit) {
    if (screen.width <= 0 || screen.height <= 0) return dragged;
    IntSize size;
    if (WidthLeads(before, dragged, screen)) {
        size.width = std::min(dragged.width, limit.width);
        size.height = Scale(size.width, screen.height, screen.width);
    } else {
        size.height = std::min(dragged.height, limit.height);
        size.width = Scale(size.height, screen.width, screen.height);
    }
    // If either side is too small, the screen's shorter side becomes 16 and the other follows:
    // 21x16 for 640x480.
    if (size.width >= SmallestClientSide && size.height >= SmallestClientSide) return size;
    if (screen.width > screen.height)
        return {Scale(SmallestClientSide, screen.width, screen.height), SmallestClientSide};
    return {SmallestClientSide, Scale(SmallestClientSide, screen.height, screen.width)};
}

IntSize CuttingClientSize(IntSize dragged, IntSize picture) {
    return {std::max(std::min(dragged.width, picture.width), SmallestClientSide),
            std::max(std::min(dragged.height, picture.height), SmallestClientSide)};
}

PointF FittingScale(PointF wanted, IntSize screen, const IntRect& area, const IntRect& frame) {
    const double width = area.Width() - frame.left - frame.right;
    const double height = area.Height() - frame.top - frame.bottom;
    // One share for both axes keeps their ratio, and the 1.0 forbids enlarging. A 1280x720 screen
    // at scale 2 in a frameless 1920x1080 area gets the share 0.75, so the scale 1.5.
    const double share =
        std::min({1.0, width / (screen.width * wanted.x), height / (screen.height * wanted.y)});
    return {wanted.x * share, wanted.y * share};
}

IntPoint CenteredClientCorner(const IntRect& area, IntSize client, const IntRect& frame) {
    const int outerWidth = client.width + frame.left + frame.right;
    const int outerHeight = client.height + frame.top + frame.bottom;
    // A window larger than the area would start at a negative offset; the maximum keeps its upper
    // left corner inside, so that it overhangs to the right and below.
    return {std::max(area.left, area.left + (area.Width() - outerWidth) / 2) + frame.left,
            std::max(area.top, area.top + (area.Height() - outerHeight) / 2) + frame.top};
}

} // namespace ReRuv
