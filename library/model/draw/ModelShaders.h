// The shaders of models. There is one source file for each stage in shaders/, and options that become its
// constants. Each back end numbers the combinations of options in its own way.
#pragma once

#include "library/graphics/d3d9/Renderer.h"
#include "library/model/Materials.h"

namespace ReRuv {

// Registers that only models use, besides those of the back end.
namespace ModelRegister {
enum {
    OutlineWidth = 42, // registers of the vertex shader
    TextureTransform = 88,
    OutlineColor = 6, // registers of the pixel shader; the next one has 1 / the outline's width
    Draw = 23,
};
}

// Lights

// The `LightKind` of each of the first light slots, 0 for a light that is off. Shaders support six lights
// when they light pixels, and three when they light vertices.
constexpr size_t VertexLightCount = 3, PixelLightCount = 6;
using LightKinds = std::array<int, PixelLightCount>;

LightKinds LightKindsOf(const D3D9::CachedState& state); // all 0 while the lighting is off
LightKinds LightClassesOf(LightKinds kinds);             // 1 for point and spot, 2 for directional
int CountLights(const LightKinds& kinds);
int PackLightKinds(const LightKinds& kinds); // as one number with two bits per light, for shaders

// The number of a combination of lights in the first `slots` slots, counted from 000, 100, 110, 111, 200 on.
// Kinds must not rise from slot to slot; any other order has the number 0.
int LightCombination(const LightKinds& kinds, size_t slots);
LightKinds LightsOfCombination(int combination, size_t slots);

// Options

constexpr int NoLayer = -1; // the value for a missing texture, in place of a `LayerBlend`

struct VertexShaderOptions {
    bool constantBuffers = false; // reads the constants of `D3D11::StateCache` from buffers, not registers
    bool outline = false;
    int boneSets = 0; // sets of four bones
    bool bump = false, shadow = false;
    int fogMode = 0;
    LightKinds lights{};
};

struct PixelShaderOptions {
    bool depthOnly = false; // for a shadow map
    int toon = 0;           // the `MaterialType` of a toon material
    int lightCount = 0;     // for 0, a register tells whether lighting is on
    bool perPixel = false;  // false: the vertex shader does most of the lighting
    LightKinds lights{};    // for `perPixel`; if all are 0, a register has the kinds
    bool bump = false, shadow = false, specular = true, specularMap = true;
    int subTextureBlend = NoLayer, sphereBlend = NoLayer;
    bool multipliesDiffuseRamp = false, addsSpecularRamp = false; // false: blended by alpha
};

Platform::ShaderSource SourceOf(const VertexShaderOptions& options);
Platform::ShaderSource SourceOf(const PixelShaderOptions& options);

// The code of a sphere map in the shader numbers of both back ends: 0 none, 1 multiplied, 2 added.
int SphereDigitOf(const ModelMaterial& material);
int SphereBlendOf(int digit);

int FogDigitOf(const D3D9::CachedState& state);

// Null when the card refuses it.
Platform::SharedShader CompileModelShader(const D3D9::Device& device, const Platform::ShaderSource& source);

} // namespace ReRuv
