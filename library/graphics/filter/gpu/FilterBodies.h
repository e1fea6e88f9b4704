// Plans the passes in which a filter runs on the graphics card, each with its shader, constants and textures.
#pragma once

#include "library/graphics/filter/GraphFilter.h"
#include "library/graphics/filter/gpu/FilterCaches.h"
#include "platform/gpu/DeviceState.h"

namespace ReRuv {

struct FilterPass {
    FilterShader shader;
    std::vector<Platform::Float4> values;
    bool smooth = false; // samples bilinearly

    std::optional<int> extraGraph;
    bool extraIsDepth = false; // uses the extra graph's depth buffer in place of its colours
    int noiseGraph = -1;

    bool leavesPixels = false;         // some pixels of the target stay unchanged
    bool repeatsLastRow = false;       // adds the last row of the pass's source below its result
    std::optional<IntSize> scaledSize; // scales the whole source to this size, at the target's origin
};

// Each pass reads the result of the one before. Empty for a filter that the back end lacks, or with invalid
// arguments.
std::vector<FilterPass> GraphFilter_PlanPasses(const GraphFilterWork& run);

} // namespace ReRuv
