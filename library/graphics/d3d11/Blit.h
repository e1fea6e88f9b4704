// Draws one quad from a texture to a surface, for filters and masks. The draw settings have no effect on it,
// and all states of the card are restored afterwards.
#pragma once

#include "library/graphics/d3d9/Renderer.h"

namespace ReRuv::D3D11 {

using Platform::SharedShader;
using Platform::SharedTexture;

struct Blit {
    struct Source {
        SharedTexture texture;
        std::optional<IntRect> rect; // in texels; if empty, the whole texture
    };

    Source source; // sampler 0, read at `coordinates0`
    Platform::Surface target;
    std::optional<IntRect> targetRect;
    bool linear = false, alphaBlend = false;
    SharedShader vertexShader, pixelShader; // null copies the texels unchanged

    Source extra;                  // sampler 1, read at `coordinates1`
    SharedTexture secondExtra;     // sampler 2
    bool secondExtraWraps = false; // wraps the second extra texture and samples its nearest texel

    // If set, replaces the rectangles: top left, top right, bottom left, bottom right, in the card's
    // coordinates.
    std::optional<std::array<D3D9::BatchVertex2DBlend, 4>> corners;
};

void BlitTextureRect(D3D9::Renderer& renderer, const Blit& blit);

} // namespace ReRuv::D3D11
