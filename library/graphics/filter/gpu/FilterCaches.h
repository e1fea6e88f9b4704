// What the filters keep on the graphics card. All are handles, made at their first use and made again after
// anybody has deleted them; -1, with a line in the log, for one that can't be made.
#pragma once

#include "library/graphics/GraphRecords.h"
#include "platform/gpu/DeviceResources.h"

namespace ReRuv {

struct FilterShader {
    std::string name;      // without "_PMA" and ".pso"; it tells apart all that differ in their constants
    std::string_view text; // of its family in ../shaders
    std::vector<Platform::ShaderSource::Constant> constants;
    bool premultiplied = false;
};
int GetFilterShader(const FilterShader& shader);

// A target whose sides are powers of two, with as much precision as `like`. Each size has the slots 0 and 1.
int GetWorkTexture(const GraphSetupParams& like, IntSize atLeast, int slot);

int GetLevelGammaTableGraph(float gamma); // 256 x 1
int GetSSAONoiseGraph();                  // 4 x 4 directions in the plane of the screen

int ResetFilterCaches();

} // namespace ReRuv
