// The states for vertices in 3-D: matrices, lights, material and fog, each with its registers.
#include "library/graphics/d3d9/RegisterLayout.h"
#include "library/graphics/d3d9/Renderer.h"
#include "library/graphics/d3d9/StateCache.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstring>
#include <numbers>

namespace ReRuv::D3D9 {
namespace {

using enum RegisterKind;
using Platform::DeviceMatrix;
using Platform::FogMode;
using Platform::LightKind;

// `UpdateLightColors` overwrites the ambient colour inside blocks that `WriteLight` has laid out,
// so these must match the order there: ambient is entry 4 after position, direction, diffuse and
// specular, and entry 2 after diffuse and specular.
constexpr int AmbientOfLight = 4, AmbientOfLightColors = 2; // offsets within a light's registers
constexpr float HardConeEdge = 100000;

Float4 Times(const Float4& a, const Float4& b) {
    return {a[0] * b[0], a[1] * b[1], a[2] * b[2], a[3] * b[3]};
}
Float4 Plus(const Float4& a, const Float4& b) { return {a[0] + b[0], a[1] + b[1], a[2] + b[2], a[3] + b[3]}; }

// Packs the last attenuation factor with the cone. The angles span the whole cone, so half of each
// is used. The third value scales a cosine to run from 0 at the outer edge to 1 at the inner one:
// for 90 and 60 degrees, 1 / (0.866 - 0.707) is about 6.3. Equal angles would divide by zero, so
// they get a very steep edge instead.
Float4 ConeOf(const Platform::Light& light) {
    const float outer = std::cos(light.outerAngle / 2), edge = std::cos(light.innerAngle / 2) - outer;
    return {light.attenuation[2], outer, std::abs(edge) < 1e-7f ? HardConeEdge : 1 / edge, 0};
}

} // namespace

void StateCache::WriteFloats(RegisterKind kind, int first, std::initializer_list<Float4> values) {
    renderer.constants.Write(kind, BaseLayer, first, values);
}

void StateCache::WriteSwitches(int first, std::initializer_list<int32_t> switches) {
    renderer.constants.Write(VertexBool, BaseLayer, first, std::as_bytes(std::span(switches)));
}

// The transposed rows are the matrix's columns. With row vectors, as in Direct3D, the dot product
// of a vertex with one register then gives one transformed component. The device itself gets the
// matrix untransposed.
void StateCache::WriteMatrix(int first, const Mat4F& matrix) {
    const auto [a, b, c, d] = matrix.Transpose().m;
    WriteFloats(VertexFloat, first, {a, b, c, d});
}

void StateCache::SetWorldTransform(const Mat4F& matrix) {
    state.world = matrix;
    device->SetTransform(Platform::Transform::World, std::bit_cast<DeviceMatrix>(matrix));
    WriteMatrix(VertexRegister::World, matrix);
}

void StateCache::SetViewTransform(const Mat4F& matrix) {
    state.view = matrix;
    device->SetTransform(Platform::Transform::View, std::bit_cast<DeviceMatrix>(matrix));
    WriteMatrix(VertexRegister::View, matrix);
    // The light registers hold positions and directions in view space, so they go stale with a new
    // view matrix. `state.view` must already be stored, because `WriteLight` reads it.
    for (int index = 0; index < PixelShaderLights; ++index)
        if (state.lights[size_t(index)].kind != LightKind::None) WriteLight(index);
}

void StateCache::SetProjectionTransform(const Mat4F& matrix) {
    state.projection = matrix;
    device->SetTransform(Platform::Transform::Projection, std::bit_cast<DeviceMatrix>(matrix));
    WriteMatrix(VertexRegister::Projection, matrix);
}

// Vertices in screen coordinates are never lit, so a batch of them needn't be sent first.
void StateCache::SetLighting(bool enabled) {
    if (state.lighting.enabled == enabled && !forceApply) return;
    if (!forceApply && renderer.batch.IsInSpace()) renderer.batch.Flush();
    state.lighting.enabled = enabled;
    cacheChanged = true;
    device->SetLighting(state.lighting);
}

void StateCache::SetSpecular(bool enabled) {
    if (Change(state.lighting.specular, enabled)) device->SetLighting(state.lighting);
}

void StateCache::SetDiffuseFromVertex(bool fromVertex) {
    if (Change(state.lighting.diffuseFromVertex, fromVertex)) SendColorSources();
}

void StateCache::SetSpecularFromVertex(bool fromVertex) {
    if (Change(state.lighting.specularFromVertex, fromVertex)) SendColorSources();
}

void StateCache::SendColorSources() {
    const Platform::LightingState& lighting = state.lighting;
    device->SetLighting(lighting);
    WriteFloats(VertexFloat, VertexRegister::ColorSources,
                {{float(lighting.diffuseFromVertex), float(lighting.specularFromVertex), 0, 0}});
}

void StateCache::SetAmbient(uint32_t argb) {
    if (!Change(state.lighting.ambient, argb)) return;
    device->SetLighting(state.lighting);
    UpdateLightColors();
}

void StateCache::SetMaterialParams(const Platform::Material& material, const Float4& extra) {
    const bool isSame = std::memcmp(&material, &state.material, sizeof material) == 0 &&
                        std::memcmp(&extra, &state.materialExtra, sizeof extra) == 0;
    if (isSame && !forceApply) return;
    BeginChange();
    state.material = material;
    state.materialExtra = extra;
    // Ambient and emissive are absent here. They reach the registers through `UpdateLightColors`,
    // which reads `state.material` and so must run after it is stored. `extra[3]` is stored but
    // not sent.
    const auto registers = {material.diffuse, material.specular,
                            Float4{material.power, extra[0], extra[1], extra[2]}};
    WriteFloats(VertexFloat, VertexRegister::Material, registers);
    WriteFloats(PixelFloat, PixelRegister::Material, registers);
    UpdateLightColors();
    device->SetMaterial(material);
}

void StateCache::SetLight(int index, const Platform::Light& light) {
    if (index < 0 || index >= MaxLights) return;
    BeginChange();
    state.lights[size_t(index)] = light;
    if (index < PixelShaderLights) WriteLight(index);
    device->SetLight(index, light);
}

void StateCache::WriteLight(int index) {
    const Platform::Light& light = state.lights[size_t(index)];
    const Vec3F place = std::bit_cast<Vec3F>(light.position).Transform(state.view);
    const Vec3F way = std::bit_cast<Vec3F>(light.direction).TransformNoTranslate(state.view);
    const Float4 ambient = Times(light.ambient, state.material.ambient);
    // The range is written squared, so 10 becomes 100, which can be compared with a squared
    // distance without a square root.
    const std::initializer_list<Float4> block = {
        {place.x, place.y, place.z, 1},
        {way.x, way.y, way.z, 0},
        light.diffuse,
        light.specular,
        ambient,
        {light.range * light.range, light.falloff, light.attenuation[0], light.attenuation[1]},
        ConeOf(light)};
    WriteFloats(PixelFloat, PixelRegister::Lights + LightRegisters * index, block);
    // This return also skips the switches and the separate colours, so `ColoredLights` must not
    // exceed `VertexShaderLights`, or the lights in between would miss their colours here.
    if (index >= VertexShaderLights) return;
    WriteFloats(VertexFloat, VertexRegister::Lights + LightRegisters * index, block);
    // The first of a light's three switches is its enabled flag, which `SetLightEnable` writes.
    // The other two tell the kinds apart: a point light gives true, false, a spot light true,
    // true, and other kinds false, false.
    const bool isSpot = light.kind == LightKind::Spot;
    WriteSwitches(VertexSwitch::Lights + 3 * index + 1, {isSpot || light.kind == LightKind::Point, isSpot});
    if (index < ColoredLights)
        WriteFloats(PixelFloat, PixelRegister::LightColors + LightColorRegisters * index,
                    {light.diffuse, light.specular, ambient});
}

void StateCache::SetLightEnable(int index, bool enabled) {
    if (index < 0 || index >= MaxLights) return;
    BeginChange();
    state.lightEnabled[size_t(index)] = enabled;
    int& highest = state.maxEnabledLightIndex;
    // Raises the bound first, then walks down past disabled lights. With lights 0 and 3 on,
    // turning 3 off goes 3, 2, 1, 0. A result of 0 therefore means light 0 or no light at all.
    highest = std::max(highest, index);
    while (highest > 0 && !state.lightEnabled[size_t(highest)]) --highest;
    // `UpdateLightColors` passes over disabled lights, so a light that is turned on may still hold
    // an ambient product from an older material. The flag must be stored before this call.
    UpdateLightColors();
    if (index < VertexShaderLights) WriteSwitches(VertexSwitch::Lights + 3 * index, {enabled});
    device->EnableLight(index, enabled);
}

void StateCache::UpdateLightColors() {
    for (int index = 0; index < PixelShaderLights; ++index) {
        if (!state.lightEnabled[size_t(index)]) continue;
        const Float4 ambient = Times(state.lights[size_t(index)].ambient, state.material.ambient);
        const int inBlock = LightRegisters * index + AmbientOfLight;
        WriteFloats(PixelFloat, PixelRegister::Lights + inBlock, {ambient});
        if (index < VertexShaderLights) WriteFloats(VertexFloat, VertexRegister::Lights + inBlock, {ambient});
        if (index < ColoredLights)
            WriteFloats(PixelFloat,
                        PixelRegister::LightColors + LightColorRegisters * index + AmbientOfLightColors,
                        {ambient});
    }
    // What a surface shows without any light source: an ambient of 0.5 on a material ambient of
    // 0.4 with 0.1 emissive gives 0.3. It is written even when no light is enabled.
    const Float4 ambient = Times(Platform::ColorOfArgb(state.lighting.ambient), state.material.ambient);
    const Float4 unlit = Plus(ambient, state.material.emissive);
    WriteFloats(VertexFloat, VertexRegister::Ambient, {unlit});
    WriteFloats(PixelFloat, PixelRegister::Ambient, {unlit});
}

void StateCache::SetFogEnable(bool enabled) {
    if (Change(state.fog.enabled, enabled)) SendFog();
}

void StateCache::SetFogVertexMode(FogMode mode) {
    if (Change(state.fog.mode, mode)) SendFog();
}

void StateCache::SetFogColor(uint32_t color) {
    if (Change(state.fog.color, color)) SendFog();
}

void StateCache::SetFogStartEnd(float start, float end) {
    // Evaluated on its own so that both values are stored: with this call on the left of `||`, a
    // changed start would keep the end from being looked at. `SendFog` then runs once for the
    // pair.
    const bool startChanged = Change(state.fog.start, start);
    if (Change(state.fog.end, end) || startChanged) SendFog();
}

void StateCache::SetFogDensity(float density) {
    if (Change(state.fog.density, density)) SendFog();
}

void StateCache::SendFog() {
    const Platform::FogState& fog = state.fog;
    device->SetFog(fog);
    // Linear fog becomes one multiplication and one addition: the unfogged share is end / length -
    // distance / length. From 100 to 300 the register holds 1.5 and -0.005, so a distance of 200
    // gives 0.5.
    const float length = fog.end - fog.start;
    WriteFloats(VertexFloat, VertexRegister::Fog,
                {{fog.end / length, -1 / length, fog.density, std::numbers::e_v<float>}});
    WriteFloats(PixelFloat, PixelRegister::FogColor, {Platform::ColorOfArgb(fog.color | 0xFF000000)});
    WriteSwitches(VertexSwitch::FogModes,
                  {fog.mode == FogMode::Linear, fog.mode == FogMode::Exponential,
                   fog.mode == FogMode::ExponentialSquared, fog.enabled && fog.mode != FogMode::None});
}

void StateCache::ApplyDeviceSettings() {
    ReapplyAll();
    // Forced, so that the calls below neither skip equal values nor send batched draws. The view
    // matrix goes before the lights, because their registers depend on it.
    forceApply = true;
    SetWorldTransform(state.world);
    SetViewTransform(state.view);
    SetProjectionTransform(state.projection);
    SendFog();
    for (int index = 0; index < MaxLights; ++index) {
        if (state.lights[size_t(index)].kind == LightKind::None) continue;
        SetLight(index, state.lights[size_t(index)]);
        SetLightEnable(index, state.lightEnabled[size_t(index)]);
    }
    forceApply = false;
}

} // namespace ReRuv::D3D9
