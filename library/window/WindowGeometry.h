// Sizes of the window, worked out without one.
#pragma once

#include "library/core/GraphicsTypes.h"

namespace ReRuv {

constexpr int SmallestClientSide = 16;

// The client size that a window gets after its player dragged the frame from one size to another: the side
// that was dragged leads, the other follows in the shape of the screen. No side leaves the limit.
IntSize FittingClientSize(IntSize before, IntSize dragged, IntSize screen, IntSize limit);

// The same for a window that cuts the picture off: never larger than the picture.
IntSize CuttingClientSize(IntSize dragged, IntSize picture);

// The wanted scale of the screen's picture, lessened until the window fits into an area with its frame.
PointF FittingScale(PointF wanted, IntSize screen, const IntRect& area, const IntRect& frame);

// Where a window stands in the middle of an area: its client area's corner. `frame` is the frame's thickness.
IntPoint CenteredClientCorner(const IntRect& area, IntSize client, const IntRect& frame);

} // namespace ReRuv
