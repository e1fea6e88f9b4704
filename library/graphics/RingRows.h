// The pixels of a thick outline of a circle or an oval, the same for every back end.
#pragma once

#include "library/core/GraphicsTypes.h"

#include <vector>

namespace ReRuv {

struct Oval;

// Rectangles of one row each, clipped to the area, which together cover every pixel of the ring once. A ring
// too thick for a hole comes out filled.
std::vector<IntRect> BuildRingRows(const Oval& oval, const IntRect& area);

} // namespace ReRuv
