// One quad from a texture into a surface, under a state of its own: nothing of the draw settings acts on it,
// and every state is afterwards as it was. Filters and masks are made of these.
#pragma once

#include "library/graphics/d3d9/Renderer.h"

namespace ReRuv::D3D11 {

using Platform::SharedShader;
using Platform::SharedTexture;

struct Blit {
    struct Source {
        SharedTexture texture;
        std::optional<IntRect> rect; // in texels; nothing: all of it
    };

    Source source; // sampler 0, read at `coordinates0`
    Platform::Surface target;
    std::optional<IntRect> targetRect;
    bool linear = false, alphaBlend = false;
    SharedShader vertexShader, pixelShader; // null: the texels as they are

    Source extra;                  // sampler 1, read at `coordinates1`
    SharedTexture secondExtra;     // sampler 2
    bool secondExtraWraps = false; // and is read by the nearest texel

    // In place of the rectangles; from top left, top right, bottom left to bottom right, as the card takes
    // them.
    std::optional<std::array<D3D9::BatchVertex2DBlend, 4>> corners;
};

void BlitTextureRect(D3D9::Renderer& renderer, const Blit& blit);

} // namespace ReRuv::D3D11
