// Runs a filter on the graphics card, pass by pass. Pixels are only read back to memory when the target isn't
// a render target.
#pragma once

#include "library/graphics/filter/GraphFilter.h"

namespace ReRuv {

// `run` must be checked and clipped already. The result is `divisor` times smaller. Returns -1 when a work
// texture can't be made. A filter whose shader or second picture is missing changes nothing and returns 0.
int RunFilterPasses(const GraphFilterWork& run, int divisor);

} // namespace ReRuv
