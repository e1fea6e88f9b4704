// One quad through a filter's shader, on either hardware back end. Every setting is afterwards as it was.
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

void DrawFilterQuad(D3D9::Renderer& renderer, const FilterDraw& draw);

Platform::SharedTexture FilterTextureOf(int graphOrShadowMap, bool depth = false); // null for none

} // namespace ReRuv
