// What each filter asks of the graphics card: for each of its passes a shader, values, and a second picture.
#pragma once

#include "library/graphics/filter/GraphFilter.h"
#include "library/graphics/filter/gpu/FilterCaches.h"
#include "platform/gpu/DeviceState.h"

namespace ReRuv {

struct FilterPass {
    FilterShader shader;
    std::vector<Platform::Float4> values;
    bool smooth = false; // sampling

    std::optional<int> extraGraph;
    bool extraIsDepth = false; // its depth buffer in place of its colours
    int noiseGraph = -1;

    bool leavesPixels = false;   // some of the target's stay
    bool repeatsLastRow = false; // below its result the next pass finds the last row of this one's source
    std::optional<IntSize> scaledSize; // the whole source goes to the target's corner with this size
};

// Each pass reads what the one before has drawn. None for a filter that the back end lacks, or whose
// arguments make no sense.
std::vector<FilterPass> GraphFilter_PlanPasses(const GraphFilterWork& run);

} // namespace ReRuv
