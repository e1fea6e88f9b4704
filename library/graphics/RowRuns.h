// The pixels of lines, circles and ovals, as runs within one row: the same for every back end.
#pragma once

#include "library/core/GraphicsTypes.h"

#include <functional>

namespace ReRuv {

struct Oval;

using PaintRun = std::function<void(int x, int y, int count)>; // always inside the area

// One pixel wide; the end is not drawn.
void WalkLine(IntPoint from, IntPoint to, const IntRect& area, const PaintRun& paint);

// Filled, or an outline of one pixel. A shift moves the right or the lower half one pixel towards the middle.
void WalkRound(const Oval& oval, const IntRect& area, const PaintRun& paint, bool shiftX = false,
               bool shiftY = false);

} // namespace ReRuv
