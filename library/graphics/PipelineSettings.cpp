/*
 * Changes the settings kept in `Front().pipeline`. A setter checks its arguments, then brackets
 * its write with `BeginPipelineChange`, which flushes the back end first, and `EndPipelineChange`,
 * which reports the touched groups to `ChangeSettings`. Where the stored value is already equal,
 * the shared helpers return 0 without a flush. The comparison with the stored value therefore has
 * to come before `BeginPipelineChange`.
 */
#include "library/graphics/PipelineSettings.h"

#include "library/graphics/DeviceObjects.h"
#include "library/graphics/FrontEnd.h"
#include "library/image/ColorValue.h"

#include <algorithm>

namespace ReRuv {
namespace {

// A positive handle must have a record of the wanted kind, or the old shader stays. Without a
// record, a handle below 1 is stored as -1.
int SetUserShader(int PipelineSettings::*field, int shader, ShaderKind kind) {
    const ShaderRecord* record = GetShaderRecord(shader);
    if (shader > 0 && (!record || record->kind != kind)) return -1;
    return SetPipelineSetting(field, record ? shader : -1, ShaderSettings);
}

template <size_t Count>
int SetSlot(std::array<int, Count> PipelineSettings::*field, int slot, int handle, unsigned groups) {
    if (slot < 0 || size_t(slot) >= Count) return -1;
    // Turning 0 and negatives into -1 first lets the comparison below recognise a slot that is
    // already clear, so clearing it again costs no flush.
    if (handle < 1) handle = -1;
    if ((GetPipelineSettings().*field)[size_t(slot)] == handle) return 0;
    (BeginPipelineChange().*field)[size_t(slot)] = handle;
    return EndPipelineChange(groups);
}

} // namespace

const PipelineSettings& GetPipelineSettings() { return Front().pipeline; }

// Returns the live settings, not a copy, so the flush has to happen before the caller gets the
// reference and writes through it. Without a back end the fields can still be changed.
PipelineSettings& BeginPipelineChange() {
    if (Front().backend) Front().backend->Flush();
    return Front().pipeline;
}

int EndPipelineChange(unsigned groups) { return Front().ChangeSettings(groups); }

// A bad mode is refused before either field is touched, while the reference is clamped: 300 is
// stored as 255.
int SetAlphaTestForDraw(int mode, int reference) {
    if (mode != -1 && (mode < int(Platform::Compare::Never) || mode > int(Platform::Compare::Always)))
        return -1;
    SetPipelineSetting(&PipelineSettings::alphaTestMode, mode, BlendSettings);
    return SetPipelineSetting(&PipelineSettings::alphaTestRef, std::clamp(reference, 0, 255), BlendSettings);
}

int SetDepthTestFlag3D(bool test) {
    // A pointer to a member of `PipelineSettings` can't reach inside `depth3D`, so this repeats
    // the steps of `SetPipelineSetting` by hand.
    if (GetPipelineSettings().depth3D.test == test) return 0;
    BeginPipelineChange().depth3D.test = test;
    return EndPipelineChange(DepthSettings);
}

int SetFogEnableFlag(bool enabled) {
    if (GetPipelineSettings().fog.enabled == enabled) return 0;
    BeginPipelineChange().fog.enabled = enabled;
    return EndPipelineChange(FogSettings);
}

int SetUseLighting(bool use) { return SetPipelineSetting(&PipelineSettings::lighting, use, LightSettings); }

int SetAdditiveColor(int red, int green, int blue) {
    const auto level = [](int value) { return std::clamp(value, 0, 255); };
    // Alpha 0 keeps the field's 0x00RRGGBB form: levels 300, -5 and 16 are stored as 0x00FF0010.
    const uint32_t color = PackColorARGB(level(red), level(green), level(blue), 0);
    return SetPipelineSetting(&PipelineSettings::additive, color, ShaderSettings);
}

void GetAdditiveColor(int* red, int* green, int* blue) {
    const ColorLevels levels = UnpackColorARGB(GetPipelineSettings().additive);
    if (red) *red = levels.red;
    if (green) *green = levels.green;
    if (blue) *blue = levels.blue;
}

int SetTextureAddressModeUV(Platform::Address u, Platform::Address v, int sampler) {
    if (sampler < -1 || sampler >= Platform::SamplerCount) return -1;
    PipelineSettings& settings = BeginPipelineChange();
    // Sampler -1 matches at each index; another value matches one. Unlike the single-field
    // setters, this flushes even if nothing differs.
    for (size_t i = 0; i < Platform::SamplerCount; ++i)
        if (sampler == -1 || size_t(sampler) == i) settings.addressU[i] = u, settings.addressV[i] = v;
    return EndPipelineChange(SamplingSettings);
}

int SetDepthBufferGraph(int graph) {
    const GraphRecord* record = FindGraph(graph);
    // Only -1 clears the setting. The record is tested before its image is used.
    if (graph != -1 && !(record && Front().backend->HasOwnDepthBuffer(*record->image))) return -1;
    return SetPipelineSetting(&PipelineSettings::depthBufferGraph, graph, DepthSettings);
}

int SetUserVertexShader(int shader) {
    return SetUserShader(&PipelineSettings::userVertexShader, shader, VertexShaderKind);
}

int SetUserPixelShader(int shader) {
    return SetUserShader(&PipelineSettings::userPixelShader, shader, PixelShaderKind);
}

int SetShaderTextureSlot(int slot, int graphOrShadowMap) {
    // A handle below 1 skips the lookup, because `SetSlot` treats it as a request to clear.
    if (graphOrShadowMap > 0 && !FindGraphOrShadowMap(graphOrShadowMap)) return -1;
    return SetSlot(&PipelineSettings::shaderTextures, slot, graphOrShadowMap, ShaderSettings);
}

int SetShadowMapSlot(int slot, int shadowMap) {
    if (shadowMap > 0 && !GetShadowMapRecord(shadowMap)) return -1;
    return SetSlot(&PipelineSettings::shadowMaps, slot, shadowMap, ShadowSettings);
}

} // namespace ReRuv
