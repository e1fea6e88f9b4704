// One quad through a filter's shader, on either hardware back end.
#pragma once

#include "library/graphics/d3d9/Renderer.h"

namespace ReRuv {

struct FilterDraw {
    Platform::Surface target;
    std::array<D3D9::BatchVertex2DBlend, 4> corners;
    int shader = -1;
    std::vector<Platform::Float4> constants;
    bool smooth = false;

    int source = -1, extra = -1; // graphs or shadow maps
    bool extraIsDepth = false;   // this and the noise only on the newer back end
    int noise = -1;
};

// The newer back end draws under a state of its own. The older one draws a filter as it draws with a user's
// shader, so its quads stand between these two calls: the first makes the settings plain ones.
struct FilterSavedState {
    PipelineSettings pipeline;
    int filterMode = 0, blendMode = 0, blendParam = 0;
    std::array<Platform::Surface, Platform::MaxRenderTargets> targets;
};
FilterSavedState SaveDrawState(D3D9::Renderer& renderer);
void RestoreDrawState(D3D9::Renderer& renderer, const FilterSavedState& saved);

void DrawFilterQuad(D3D9::Renderer& renderer, const FilterDraw& draw);

Platform::SharedTexture FilterTextureOf(int graphOrShadowMap, bool depth = false); // null for none

} // namespace ReRuv
