// Draws one quad with a filter's shader, on either hardware back end.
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
    bool extraIsDepth = false;   // like `noise`, only for the newer back end
    int noise = -1;
};

// The older back end draws a filter like a draw with a user's shader, so the draw settings affect it. Its
// quads must be drawn between these two calls: the first saves the settings and sets neutral ones, the second
// restores them. The newer back end doesn't need this.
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
