// What both back ends share for the look of a mesh: its colours, blending, textures and outline.
#pragma once

#include "library/graphics/Lighting.h"
#include "library/model/draw/MeshLists.h"

namespace ReRuv {

// Colours

// The material's colours with the mesh's scales applied. Empty for a mesh that is too transparent to be
// drawn.
std::optional<Platform::Material> ColorsOf(const ModelMesh& mesh);
Platform::Material OutlineColorsOf(const ModelMesh& mesh);
bool UsesSpecular(const ModelMesh& mesh, const Platform::Material& colors);

// Culling and blending, both off while a shadow map is drawn

int CullModeOf(const ModelMesh& mesh);
int BlendModeOf(const ModelMesh& mesh);

// The row of the back ends' blend table for a blend mode. A mode that models don't support keeps the current
// blending.
D3D9::BlendRow ModelBlendRow(const D3D9::Renderer& renderer, int mode, bool premultiplied);

// Sends the constants for the last steps of the pixel shader. `opacity` is 0 to 1; `type` comes from the
// blend row.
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
    const ModelTexture* sampling = nullptr; // has the sampler settings; null for a default graph
};
ShownTexture TextureOf(const ModelMesh& mesh, int number); // the white graph for a missing texture
ShownTexture RampOf(const ModelMesh& mesh, int number);    // negative numbers are built-in ramps
ShownTexture SphereMapOf(const ModelMesh& mesh);

inline bool HasSubTexture(const ModelMaterial& material) {
    return material.diffuseTexture != NoTexture && material.subTexture != NoTexture;
}

// `blendsLevels`: also filter between mip levels.
void SetSampler(D3D9::StateCache& cache, int sampler, const ModelTexture& texture, bool blendsLevels);

// Sets the samplers, and returns the texture that the shaders expect in each slot.
using SlotTextures = std::array<Platform::SharedTexture, TextureSlotCount>;
SlotTextures PrepareShaderTextures(D3D9::Renderer& renderer, const ModelMesh& mesh, bool blendsLevels);

// The frame's texture transform combined with the diffuse texture's scale; empty when there is neither.
std::optional<Mat4F> TextureTransformOf(const ModelMesh& mesh);

// Outlines

// The outline's width in the model's units. It is large enough for the material's minimum in pixels, measured
// at the frame's origin. Empty for a mesh without an outline.
std::optional<float> OutlineWidthOf(const D3D9::Renderer& renderer, const ModelMesh& mesh);

constexpr int CullFrontFaces = 2; // an outline is drawn as the back faces of an enlarged mesh

} // namespace ReRuv
