// What a mesh looks like, as far as both back ends agree: its colours, blending, textures and outline.
#pragma once

#include "library/graphics/Lighting.h"
#include "library/model/draw/MeshLists.h"

namespace ReRuv {

// Colours

// Those of the material, scaled. Nothing for a mesh that is too transparent to be drawn.
std::optional<Platform::Material> ColorsOf(const ModelMesh& mesh);
Platform::Material OutlineColorsOf(const ModelMesh& mesh);
bool UsesSpecular(const ModelMesh& mesh, const Platform::Material& colors);

// Culling and blending; there is none of either in a shadow map

int CullModeOf(const ModelMesh& mesh);
int BlendModeOf(const ModelMesh& mesh);

// The row of the back ends' blend table. A mode that models don't know keeps the blending as it is.
D3D9::BlendRow ModelBlendRow(const D3D9::Renderer& renderer, int mode, bool premultiplied);

// What the pixel shader does to the lit colour; `opacity` runs from 0 to 1, `type` is that of the blend row.
void SendPixelConstants(D3D9::Renderer& renderer, const ModelMesh& mesh, MeshPass pass, float opacity,
                        D3D9::StageType type);

// Textures

enum TextureSlot {
    DiffuseSlot,
    NormalMapSlot,
    SpecularMapSlot,
    DiffuseRampSlot,
    SpecularRampSlot,
    SphereMapSlot,
    BrightnessSlot,
    SubTextureSlot,
    FirstShadowSlot,
    TextureSlotCount = FirstShadowSlot + ShadowMapSlots,
};

struct ShownTexture {
    int graph = -1;
    const ModelTexture* sampling = nullptr; // null for a graph of the library
};
ShownTexture TextureOf(const ModelMesh& mesh, int number); // the white graph when the model lacks it
ShownTexture RampOf(const ModelMesh& mesh, int number);    // also a built-in one
ShownTexture SphereMapOf(const ModelMesh& mesh);

inline bool HasSubTexture(const ModelMaterial& material) {
    return material.diffuseTexture != NoTexture && material.subTexture != NoTexture;
}

// `blendsLevels`: a linear filter also blends the texture's levels.
void SetSampler(D3D9::StateCache& cache, int sampler, const ModelTexture& texture, bool blendsLevels);

// Sets the samplers, and gives what the shaders expect in each slot.
using SlotTextures = std::array<Platform::SharedTexture, TextureSlotCount>;
SlotTextures PrepareShaderTextures(D3D9::Renderer& renderer, const ModelMesh& mesh, bool blendsLevels);

// The frame's transform and the diffuse texture's scale in one; nothing when there is neither.
std::optional<Mat4F> TextureTransformOf(const ModelMesh& mesh);

// Outlines

// In the model's units, and wide enough for the pixels that the material asks for where the frame's origin
// is. Nothing for a mesh that shows no outline.
std::optional<float> OutlineWidthOf(const D3D9::Renderer& renderer, const ModelMesh& mesh);

constexpr int CullFrontFaces = 2; // an outline is the inside of a larger copy

} // namespace ReRuv
