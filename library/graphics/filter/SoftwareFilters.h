// Runs a filter on copies in memory. `work` must be checked and clipped already. A filter that can't get its
// images, or that only exists for graphics cards, changes nothing.
#pragma once

#include "library/graphics/filter/GraphFilter.h"

namespace ReRuv {

void RunFilterInSoftware(const GraphFilterWork& work, int divisor); // the result is `divisor` times smaller

// Converts the planes of a movie frame to colours. `block` is the group of pixels that share one pair of U
// and V.
void RunFilmFilterInSoftware(const GraphFilterWork& work, IntSize block);

} // namespace ReRuv
