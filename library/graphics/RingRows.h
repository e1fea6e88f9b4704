// The pixels of a thick outline of a circle or an oval, the same for every back end.
#pragma once

#include "library/core/GraphicsTypes.h"

#include <vector>

namespace ReRuv {

struct Oval;

// Pieces of one row each, inside the area, that hold every pixel once. A ring without room for a hole is
// filled.
std::vector<IntRect> BuildRingRows(const Oval& oval, const IntRect& area);

} // namespace ReRuv
