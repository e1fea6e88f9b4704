/*
 * Turns the states of lights, fog and materials into small numbers, and sets of options into the
 * sources that a device compiles. A combination of lights becomes a number by counting through the
 * allowed ones in a fixed order, and the same count turns the number back into lights. Both
 * directions step with Advance, so a change to its order changes them together.
 */
#include "library/model/draw/ModelShaders.h"

#include "library/model/draw/shaders/ModelLight.glsl.h"
#include "library/model/draw/shaders/ModelPixel.glsl.h"
#include "library/model/draw/shaders/ModelVertex.glsl.h"

#include <algorithm>

namespace ReRuv {
namespace {

// LightCombination stops once the first slot exceeds this kind, so it must be the highest one.
constexpr int Directional = int(Platform::LightKind::Directional);
// The index is the digit, for SphereDigitOf as well as for its reverse, SphereBlendOf.
constexpr std::array<int, 3> SphereBlends = {NoLayer, LayerMultiply, LayerAdd};

// Steps to the next combination: raises the last slot that is lower than the one before it, and sets all
// later ones to 0.
void Advance(LightKinds& kinds, size_t slots) {
    // With three slots, 110 becomes 111, 111 becomes 200, and 211 becomes 220.
    size_t slot = slots - 1;
    while (slot > 0 && kinds[slot] == kinds[slot - 1]) --slot;
    ++kinds[slot];
    std::fill(kinds.begin() + slot + 1, kinds.end(), 0);
}

} // namespace

// A light that is off leaves a 0 in its own slot, and later lights don't move up.
LightKinds LightKindsOf(const D3D9::CachedState& state) {
    LightKinds kinds{};
    for (size_t slot = 0; slot < kinds.size(); ++slot)
        if (state.lighting.enabled && state.lightEnabled[slot]) kinds[slot] = int(state.lights[slot].kind);
    return kinds;
}

// Directional is the highest kind and gets the highest class, so kinds that don't rise give
// classes that don't rise: 3, 2, 1 becomes 2, 1, 1.
LightKinds LightClassesOf(LightKinds kinds) {
    for (int& kind : kinds) kind = kind == Directional ? 2 : kind != 0;
    return kinds;
}

int CountLights(const LightKinds& kinds) { return int(std::ssize(kinds) - std::ranges::count(kinds, 0)); }

// Slot 0 has the lowest bits: the kinds 3, 1, 0 give 3 + (1 << 2) = 7. A kind above 3 would spill
// into the next slot's bits.
int PackLightKinds(const LightKinds& kinds) {
    int packed = 0;
    for (size_t slot = 0; slot < kinds.size(); ++slot) packed |= kinds[slot] << 2 * slot;
    return packed;
}

int LightCombination(const LightKinds& kinds, size_t slots) {
    int combination = 0;
    for (LightKinds tried{}; tried[0] <= Directional; Advance(tried, slots), ++combination)
        if (std::equal(tried.begin(), tried.begin() + slots, kinds.begin())) return combination;
    // Also the number for no lights, so the caller can't tell the two cases apart.
    return 0;
}

// Three steps with three slots give 100, 110, 111. Slots from `slots` on stay 0.
LightKinds LightsOfCombination(int combination, size_t slots) {
    LightKinds kinds{};
    for (int step = 0; step < combination; ++step) Advance(kinds, slots);
    return kinds;
}

Platform::ShaderSource SourceOf(const VertexShaderOptions& options) {
    return {Platform::ShaderStage::Vertex,
            {Glsl::ModelLight, Glsl::ModelVertex},
            {{"CONSTANT_BUFFERS", options.constantBuffers},
             {"OUTLINE", options.outline},
             {"BONE_SETS", options.boneSets},
             {"BUMP", options.bump},
             {"SHADOW", options.shadow},
             {"FOG_MODE", options.fogMode},
             {"LIGHT_KINDS", PackLightKinds(options.lights)}}};
}

Platform::ShaderSource SourceOf(const PixelShaderOptions& options) {
    return {Platform::ShaderStage::Pixel,
            {Glsl::ModelLight, Glsl::ModelPixel},
            {{"DEPTH_ONLY", options.depthOnly},
             {"TOON", options.toon},
             {"LIGHTS", options.lightCount},
             {"PER_PIXEL", options.perPixel},
             {"LIGHT_KINDS", PackLightKinds(options.lights)},
             {"BUMP", options.bump},
             {"SHADOW", options.shadow},
             {"SPECULAR", options.specular},
             {"SPECULAR_MAP", options.specularMap},
             {"SUB_TEXTURE_BLEND", options.subTextureBlend},
             {"SPHERE_BLEND", options.sphereBlend},
             {"DIFFUSE_RAMP_BLEND", options.multipliesDiffuseRamp ? LayerMultiply : LayerByAlpha},
             {"SPECULAR_RAMP_BLEND", options.addsSpecularRamp ? LayerAdd : LayerByAlpha}}};
}

// A blend that isn't in the table counts as no sphere map.
int SphereDigitOf(const ModelMaterial& material) {
    const auto found = std::ranges::find(SphereBlends, material.sphereMapBlend);
    return material.sphereMap < 0 || found == SphereBlends.end() ? 0 : int(found - SphereBlends.begin());
}

int SphereBlendOf(int digit) { return SphereBlends[size_t(digit)]; }

int FogDigitOf(const D3D9::CachedState& state) { return state.fog.enabled ? int(state.fog.mode) : 0; }

Platform::SharedShader CompileModelShader(const D3D9::Device& device, const Platform::ShaderSource& source) {
    const Platform::SharedShader shader = device->CreateShader(source);
    return shader && device->Compiles(*shader) ? shader : nullptr;
}

} // namespace ReRuv
