// Runs a filter on the graphics card, pass by pass. Nothing is read back unless the target is a graph that
// only takes uploads.
#pragma once

#include "library/graphics/filter/GraphFilter.h"

namespace ReRuv {

// The run is checked and clipped; its result is `divisor` times smaller. -1 when a work texture can't be
// made. A filter that lacks its shader or its second picture changes nothing, and that is no error.
int RunFilterPasses(const GraphFilterWork& run, int divisor);

} // namespace ReRuv
