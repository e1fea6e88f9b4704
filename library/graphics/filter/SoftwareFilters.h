// Runs a filter on copies in memory. The work is checked and clipped. A filter that can't get its images, or
// that only a graphics card has, changes nothing.
#pragma once

#include "library/graphics/filter/GraphFilter.h"

namespace ReRuv {

void RunFilterInSoftware(const GraphFilterWork& work, int divisor); // the result is so many times smaller

// A film's planes become colours; `block` pixels share one pair of U and V.
void RunFilmFilterInSoftware(const GraphFilterWork& work, IntSize block);

} // namespace ReRuv
