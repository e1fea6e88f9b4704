// The shaders of models: one text for each stage in shaders/, and options that become its constants. Each
// back end numbers the combinations in its own way.
#pragma once

#include "library/graphics/d3d9/Renderer.h"
#include "library/model/Materials.h"

namespace ReRuv {

// Registers that only models use, besides those of the back end.
namespace ModelRegister {
enum {
    OutlineWidth = 42, // of vertices
    TextureTransform = 88,
    OutlineColor = 6, // of pixels; then 1 / the width
    Draw = 23,
};
}

// Lights

// Of the first slots: 0 for one that is off, else its `LightKind`. Only so many lights have shaders, and only
// the first three where vertices are lit.
constexpr size_t VertexLightCount = 3, PixelLightCount = 6;
using LightKinds = std::array<int, PixelLightCount>;

LightKinds LightKindsOf(const D3D9::CachedState& state); // none while the lighting is off
LightKinds LightClassesOf(LightKinds kinds);             // 1 for point and spot, 2 for directional
int CountLights(const LightKinds& kinds);
int PackLightKinds(const LightKinds& kinds); // as shaders take them

// Counts the ways to fill so many slots with no kind above the one before, from 000, 100, 110, 111, 200 on.
// Any other order has the number 0.
int LightCombination(const LightKinds& kinds, size_t slots);
LightKinds LightsOfCombination(int combination, size_t slots);

// Options

constexpr int NoLayer = -1; // in place of a `LayerBlend`

struct VertexShaderOptions {
    bool constantBuffers = false; // in place of registers, for what `D3D11::StateCache` holds
    bool outline = false;
    int boneSets = 0; // of four each
    bool bump = false, shadow = false;
    int fogMode = 0;
    LightKinds lights{};
};

struct PixelShaderOptions {
    bool depthOnly = false; // for a shadow map
    int toon = 0;           // the `MaterialType` of a toon material
    int lightCount = 0;     // without any, a register tells darkness from lighting that is off
    bool perPixel = false;  // else the vertex shader has done most of the lighting
    LightKinds lights{};    // when lit per pixel; none: a register has them
    bool bump = false, shadow = false, specular = true, specularMap = true;
    int subTextureBlend = NoLayer, sphereBlend = NoLayer;
    bool multipliesDiffuseRamp = false, addsSpecularRamp = false; // else by their alpha
};

Platform::ShaderSource SourceOf(const VertexShaderOptions& options);
Platform::ShaderSource SourceOf(const PixelShaderOptions& options);

// Both back ends number a sphere map alike: 0 none, 1 multiplied, 2 added.
int SphereDigitOf(const ModelMaterial& material);
int SphereBlendOf(int digit);

int FogDigitOf(const D3D9::CachedState& state);

// Null when the card refuses it.
Platform::SharedShader CompileModelShader(const D3D9::Device& device, const Platform::ShaderSource& source);

} // namespace ReRuv
