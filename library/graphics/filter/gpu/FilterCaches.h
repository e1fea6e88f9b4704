// Shaders and textures that the filters keep on the graphics card. Each is made at its first use, and again
// if it was deleted. The functions return its handle, or -1 when it can't be made.
#pragma once

#include "library/graphics/GraphRecords.h"
#include "platform/gpu/DeviceResources.h"

namespace ReRuv {

struct FilterShader {
    std::string name;      // unique for each set of `constants`; "_PMA" and ".pso" are appended
    std::string_view text; // the file in ../shaders that contains the filter
    std::vector<Platform::ShaderSource::Constant> constants;
    bool premultiplied = false;
};
int GetFilterShader(const FilterShader& shader);

// A render target that is at least as large as `atLeast` and as precise as `like`. There are two of each
// size, with the slots 0 and 1.
int GetWorkTexture(const GraphSetupParams& like, IntSize atLeast, int slot);

int GetLevelGammaTableGraph(float gamma); // 256 x 1
int GetSSAONoiseGraph();                  // 4 x 4 directions in the plane of the screen

int ResetFilterCaches();

} // namespace ReRuv
