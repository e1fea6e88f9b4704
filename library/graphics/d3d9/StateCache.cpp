// The states of every draw: targets, rasterizer, samplers, shaders.
#include "library/graphics/d3d9/StateCache.h"

#include "library/graphics/DeviceObjects.h"
#include "library/graphics/d3d9/RegisterLayout.h"
#include "library/graphics/d3d9/Renderer.h"

#include <algorithm>
#include <bit>

namespace ReRuv::D3D9 {
namespace {

using Platform::Filter;
using Platform::SamplerState;
using Platform::ShaderStage;

// How many stages a negative stage number stands for in `SetTextureTransform`.
constexpr int StagesWithTransform = 4;

// Also turns away negative numbers, which would become huge indices once cast to `size_t`.
bool IsBelow(int index, int count) { return index >= 0 && index < count; }

// Reinterprets the matrix without transposing it. An empty optional stays empty and means no
// transform.
std::optional<Platform::DeviceMatrix> ForDevice(const std::optional<Mat4F>& matrix) {
    return matrix ? std::optional(std::bit_cast<Platform::DeviceMatrix>(*matrix)) : std::nullopt;
}

} // namespace

// Only fills in the remembered state. The card gets these address modes when `ApplyBaseState`
// sends the samplers.
StateCache::StateCache(Renderer& renderer) : renderer(renderer), device(renderer.device) {
    state.samplers.fill({.u = Address::Clamp, .v = Address::Clamp, .w = Address::Clamp});
}

// Batched draws belong to the old states, so they are sent before a state changes. While
// `forceApply` is set this is skipped, because `ReapplyAll` has already flushed.
void StateCache::BeginChange() {
    if (!forceApply) renderer.Flush();
    cacheChanged = true;
}

// False only for an index the card doesn't have; setting the same target again counts as success.
// A new target 0 resets the viewport to its whole area, so a smaller viewport has to be set after
// the target.
bool StateCache::SetRenderTarget(const Platform::Surface& surface, int index) {
    if (!IsBelow(index, device.caps.renderTargets)) return false;
    if (!Change(state.renderTargets[size_t(index)], surface)) return true;
    device->SetTarget(index, surface);
    if (index == 0 && surface) SetViewport({WholeOf(surface)});
    return true;
}

void StateCache::SetDepthSurface(const SharedTexture& depth) {
    if (Change(state.depthSurface, depth)) device->SetDepthSurface(depth);
}

void StateCache::SetViewport(const Platform::Viewport& viewport) {
    if (Change(state.viewport, viewport)) device->SetViewport(viewport);
}

void StateCache::SetScissorRect(const IntRect& rect) { state.scissor = rect; }

// The value names the side that is dropped: 0 none, 2 clockwise, and any other value
// counterclockwise. Culling, fill and shading form one record, so each of their setters sends all
// three.
void StateCache::SetCulling(int cullValue) {
    using enum Platform::Culling;
    const Platform::Culling culling = cullValue == 0 ? None : cullValue == 2 ? Clockwise : Counterclockwise;
    if (Change(state.raster.culling, culling)) device->SetRaster(state.raster);
}

void StateCache::SetFillMode(Platform::FillMode mode) {
    if (Change(state.raster.fill, mode)) device->SetRaster(state.raster);
}

void StateCache::SetShadeMode(bool gouraud) {
    if (Change(state.raster.flat, !gouraud)) device->SetRaster(state.raster);
}

void StateCache::SetDepthTest(bool test) {
    if (Change(state.depth.test, test)) device->SetDepth(state.depth);
    // Stays set when the test is turned off again, so it tells whether a depth test was ever
    // requested, not whether one is active.
    hasTestedDepth |= test;
}

void StateCache::SetDepthWrite(bool write) {
    if (Change(state.depth.write, write)) device->SetDepth(state.depth);
}

void StateCache::SetDepthFunc(Compare compare) {
    if (Change(state.depth.compare, compare)) device->SetDepth(state.depth);
}

void StateCache::SetDepthBias(float bias) {
    if (Change(state.depth.bias, bias)) device->SetDepth(state.depth);
}

void StateCache::SetBlend(const Platform::BlendState& blend) {
    if (Change(state.blend, blend)) device->SetBlend(blend);
}

void StateCache::SetAlphaTest(const Platform::AlphaTest& test) {
    if (Change(state.alphaTest, test)) device->SetAlphaTest(test);
}

void StateCache::SetTexture(int sampler, const SharedTexture& texture) {
    if (IsBelow(sampler, Platform::SamplerCount) && Change(state.textures[size_t(sampler)], texture))
        device->SetTexture(sampler, texture);
}

void StateCache::SetStage(int stage, const Platform::TextureStage& wanted) {
    if (!IsBelow(stage, device.caps.stages)) return;
    Platform::TextureStage possible = wanted;
    // Masked before the comparison, so on a card without a temporary register two stages that
    // differ only in this flag count as equal and nothing is sent.
    possible.toTemporary &= device.caps.temporaryStage;
    if (Change(state.stages[size_t(stage)], possible)) device->SetStage(stage, possible);
}

// The factor is kept in two places: the state of the texture stages and a pixel shader register.
// The register holds blue first, so for 0xFFFF0000, opaque red, the full channel is the third
// component.
void StateCache::SetTextureFactor(uint32_t argb) {
    if (!Change(state.textureFactor, argb)) return;
    device->SetTextureFactor(argb);
    const auto [red, green, blue, alpha] = Platform::ColorOfArgb(argb);
    WriteFloats(RegisterKind::PixelFloat, PixelRegister::TextureFactor, {{blue, green, red, alpha}});
}

// Makes stage n read coordinate set n and keeps the rest of each stage. `SetStage` ignores the
// stages that the card lacks.
void StateCache::ResetTexCoordIndices() {
    for (int stage = 0; stage < Platform::StageCount; ++stage) {
        Platform::TextureStage own = state.stages[size_t(stage)];
        own.coordinates = uint8_t(stage);
        SetStage(stage, own);
    }
}

// A negative sampler means all of them, and a number past the last one edits none. Each sampler is
// edited as a copy, so that it can be compared with the remembered one and sent only if it
// differs.
template <class Edit>
void StateCache::EditSamplers(int sampler, const Edit& edit) {
    const int first = std::max(sampler, 0), end = sampler < 0 ? Platform::SamplerCount : sampler + 1;
    for (int number = first; number < std::min(end, Platform::SamplerCount); ++number) {
        SamplerState edited = state.samplers[size_t(number)];
        edit(edited);
        if (Change(state.samplers[size_t(number)], edited)) device->SetSampler(number, edited);
    }
}

bool StateCache::SetDrawMode(int mode) {
    // `SamplingBySampler` is refused, because it isn't a filter but a mark that the samplers were
    // set one by one.
    if (!IsBelow(mode, SamplingBySampler)) return false;
    if (!Change(state.drawMode, mode)) return true;
    EditSamplers(AllSamplers, [&](SamplerState& sampler) {
        sampler.magnify = sampler.levels = mode == PointSampling ? Filter::Point : Filter::Linear;
        // Anisotropic filtering applies only to minifying; magnifying and the mip levels stay
        // linear in that mode.
        sampler.minify = mode == AnisotropicSampling ? Filter::Anisotropic : sampler.magnify;
    });
    return true;
}

void StateCache::SetSamplerFilter(int sampler, FilterUse use, Filter filter) {
    if (!IsBelow(sampler, Platform::SamplerCount)) return;
    // Without this mark, a later `SetDrawMode` with the mode that was set before would find no
    // change, return early and leave this sampler's filter in place. A negative sampler is refused
    // above, unlike in the address setters.
    Change(state.drawMode, SamplingBySampler);
    EditSamplers(sampler, [&](SamplerState& edited) {
        (use == FilterUse::Magnify  ? edited.magnify
         : use == FilterUse::Minify ? edited.minify
                                    : edited.levels) = filter;
    });
}

void StateCache::SetMaxAnisotropy(int value, int sampler) {
    // The inner maximum keeps the upper bound at 1 or more when the card reports 0, since
    // `std::clamp` needs ordered bounds.
    value = std::clamp(value, 1, std::max(device.caps.anisotropy, 1));
    // Remembers the value common to all samplers, or -1 once a single one was set. After 16 for
    // all and 4 for sampler 2, setting 16 for all isn't skipped, as -1 never equals a clamped
    // value. `Change` comes first in the condition because it also has to store the value for a
    // single sampler.
    if (!Change(state.maxAnisotropy, sampler < 0 ? value : -1) && sampler < 0) return;
    EditSamplers(sampler, [&](SamplerState& edited) { edited.anisotropy = uint8_t(value); });
}

void StateCache::SetTextureAddress(Address mode, int sampler) {
    SetTextureAddressUVW(mode, mode, mode, sampler);
}

void StateCache::SetTextureAddressU(Address mode, int sampler) {
    EditSamplers(sampler, [&](SamplerState& edited) { edited.u = mode; });
}

void StateCache::SetTextureAddressV(Address mode, int sampler) {
    EditSamplers(sampler, [&](SamplerState& edited) { edited.v = mode; });
}

void StateCache::SetTextureAddressW(Address mode, int sampler) {
    EditSamplers(sampler, [&](SamplerState& edited) { edited.w = mode; });
}

void StateCache::SetTextureAddressUVW(Address u, Address v, Address w, int sampler) {
    EditSamplers(sampler, [&](SamplerState& edited) { edited.u = u, edited.v = v, edited.w = w; });
}

void StateCache::SetTextureTransform(const std::optional<Mat4F>& matrix, int stage) {
    // With 8 stages, -1 covers stages 0 to 3 and 5 covers only stage 5. With 2 stages, -1 covers 0
    // and 1.
    const int end = std::min(stage < 0 ? StagesWithTransform : stage + 1, device.caps.stages);
    for (int number = std::max(stage, 0); number < end; ++number)
        if (Change(state.textureTransforms[size_t(number)], matrix))
            device->SetTextureTransform(number, ForDevice(matrix));
}

void StateCache::BindVertexShader(const SharedShader& shader, bool byLibrary) {
    if (Change(state.vertexShader, shader)) device->SetShader(ShaderStage::Vertex, shader);
    // Set even when the shader is the same, because it may now be bound by someone else. Without a
    // shader the flag is false.
    state.vertexShaderByLibrary = shader && byLibrary;
}

void StateCache::BindPixelShader(const SharedShader& shader, bool byStageSetup) {
    if (Change(state.pixelShader, shader)) device->SetShader(ShaderStage::Pixel, shader);
    state.pixelShaderByStageSetup = shader && byStageSetup;
}

bool StateCache::BindVertexShaderHandle(int shader) {
    const ShaderRecord* record = GetShaderRecord(shader);
    // An unknown handle or one of the other kind leaves the bound shader in place.
    if (!record || record->kind != VertexShaderKind) return false;
    BindVertexShader(record->object);
    return true;
}

bool StateCache::BindPixelShaderHandle(int shader) {
    const ShaderRecord* record = GetShaderRecord(shader);
    if (!record || record->kind != PixelShaderKind) return false;
    BindPixelShader(record->object);
    return true;
}

void StateCache::UnbindVertexShader(bool keepOwn) {
    // With `keepOwn`, a shader that the library bound itself stays, and only one bound from
    // elsewhere is removed.
    if (!keepOwn || !state.vertexShaderByLibrary) BindVertexShader(nullptr);
}

void StateCache::UnbindPixelShader(bool keepOwn) {
    if (!keepOwn || !state.pixelShaderByStageSetup) BindPixelShader(nullptr);
}

// Doesn't send the batched draws first, because the batch sets its own layout when it is sent.
void StateCache::SetVertexFVF(const VertexLayout& layout) {
    // Layouts are compared by address, not by content. The pointer is kept and read again in
    // `ApplyBaseState`, so a layout must outlive its use here.
    if (state.layout == &layout && !forceApply) return;
    state.layout = &layout;
    device->SetVertexLayout(layout);
}

void StateCache::BindVertexDeclaration(const VertexLayout& layout) {
    // Sending the batch sets the batch's own layout, so this has to happen before the new layout
    // is set, or it would be replaced.
    BeginChange();
    SetVertexFVF(layout);
}

void StateCache::BindVertexDeclarationByKind(bool tangentFrame, int boneSets, int coordinateSets) {
    BindVertexDeclaration(ModelDeclaration(tangentFrame, boneSets, coordinateSets));
}

// Only records the buffer and its stride: nothing is sent to the card and the batch isn't flushed.
void StateCache::BindStreamSource(const Platform::SharedBuffer& buffer, int stride) {
    state.streamBuffer = buffer;
    state.streamStride = stride;
}

void StateCache::BindIndexBuffer(const Platform::SharedBuffer& buffer) { state.indexBuffer = buffer; }

// Sends the remembered values without comparing, for a card whose states may differ from them.
void StateCache::ApplyBaseState() {
    for (int slot = 0; slot < device.caps.renderTargets; ++slot)
        device->SetTarget(slot, state.renderTargets[size_t(slot)]);
    device->SetDepthSurface(state.depthSurface);
    // Comes after the targets, because Direct3D 9 resets the viewport when target 0 is set.
    device->SetViewport(state.viewport);
    device->SetBlend(state.blend);
    device->SetAlphaTest(state.alphaTest);
    device->SetDepth(state.depth);
    device->SetRaster(state.raster);
    for (int sampler = 0; sampler < Platform::SamplerCount; ++sampler) {
        device->SetTexture(sampler, state.textures[size_t(sampler)]);
        device->SetSampler(sampler, state.samplers[size_t(sampler)]);
    }
    for (int stage = 0; stage < device.caps.stages; ++stage) {
        device->SetStage(stage, state.stages[size_t(stage)]);
        device->SetTextureTransform(stage, ForDevice(state.textureTransforms[size_t(stage)]));
    }
    device->SetShader(ShaderStage::Vertex, state.vertexShader);
    device->SetShader(ShaderStage::Pixel, state.pixelShader);
    if (state.layout) device->SetVertexLayout(*state.layout);
    device->SetLighting(state.lighting);
    device->SetFog(state.fog);
}

void StateCache::ReapplyAll() {
    // Has to come before `forceApply` is set, because `BeginChange` doesn't flush after that.
    renderer.Flush();
    forceApply = true;
    renderer.constants.SendAll();
    WriteFloats(RegisterKind::VertexFloat, VertexRegister::Numbers, {{0, 1, 0, 0}});
    WriteFloats(RegisterKind::PixelFloat, PixelRegister::Numbers, {{0, 0.5f, 1, 2}});
    ApplyBaseState();
    // These go through their setters, since the texture factor also fills a shader register.
    // Without `forceApply`, passing the remembered value would look like no change and send
    // nothing.
    SetTextureFactor(state.textureFactor);
    SetMaterialParams(state.material, state.materialExtra);
    SendColorSources();
    forceApply = false;
}

// Drops the references to objects of the card but keeps plain values such as blending, depth and
// samplers, so that `ReapplyAll` can send them later. The shader flags are cleared along with the
// shaders they describe.
void StateCache::ForgetDeviceObjects() {
    state.renderTargets = {};
    state.textures = {};
    state.depthSurface = nullptr;
    state.vertexShader = state.pixelShader = nullptr;
    state.vertexShaderByLibrary = state.pixelShaderByStageSetup = false;
    state.streamBuffer = state.indexBuffer = nullptr;
}

} // namespace ReRuv::D3D9
