/*
 * Brings the card's state in line with the draw settings, the bound textures and the flags of the
 * coming draw. Callers bind textures first and then call `Prepare`, which runs the full pass of
 * `PrepareState`, resends just the textures, or leaves both out. The full pass handles lighting
 * and depth before blending, because the blending step reads both back from the state cache.
 * Blending compares the wanted `BlendSetup` and the present `StageCircumstances` with those last
 * applied, and plans the texture stages anew when, for example, one of them differs. Rebinding a
 * texture flushes the queued vertices first, since they still belong to the old one.
 */
#include "library/graphics/d3d9/DrawPreparation.h"

#include "library/graphics/DeviceObjects.h"
#include "library/graphics/d3d9/GraphTextures.h"
#include "library/graphics/d3d9/Renderer.h"

#include <algorithm>
#include <utility>

namespace ReRuv::D3D9 {
namespace {

// `PrepareSamplers` writes samplers 0 to 7 at most, so the shadow maps from sampler 8 on keep the
// clamping that `AddShadowMaps` gives them.
constexpr int FirstShadowSampler = 8, AddressedSamplers = 8, ClampedSamplers = 4;

} // namespace

SharedTexture TextureOfHandle(int handle) {
    // A graph may be a part of a larger image, so its source rectangle picks the texture; a shadow
    // map takes the first entry of its image.
    if (const GraphRecord* graph = FindGraph(handle)) return FirstEntry(*graph->image, graph->source).texture;
    const ShadowMapRecord* map = GetShadowMapRecord(handle);
    return map ? EntriesOf(*map->image).front().texture : nullptr;
}

// The flush has to come before the assignment, because queued vertices must be drawn with the
// texture they were queued for. Swapping one texture for another leaves the stage plan valid, so
// `Prepare` can resend the textures alone. The plan is outdated only when a texture appears or
// disappears, compared with the circumstances it was made for.
void DrawPreparation::Rebind(SharedTexture& bound, const SharedTexture& texture) {
    renderer.Flush();
    bound = texture;
    texturesChanged = true;
    blendParamsChanged |= circumstances.textured != bool(boundTexture) ||
                          circumstances.blendTextured != (boundTexture && blendTexture);
}

void DrawPreparation::Prepare(unsigned flags) {
    renderer.FlushPendingModelDraw();
    const bool isNewScene = renderer.scene.BeginIfNeeded();
    // A preparation with `KeepBlendSetup` never reaches `ApplyStages`, which is what clears
    // `blendParamsChanged`. A pending invalidation therefore survives such a draw and forces the
    // full pass again, until a draw without that flag works out the blending. `texturesChanged` is
    // likewise kept for later.
    if (isNewScene || changedSettings || renderer.cache.cacheChanged || blendParamsChanged ||
        lastPrepareFlags != flags)
        PrepareState(flags);
    else if (texturesChanged && !(flags & KeepBlendSetup))
        ApplyTextures();
    // Cleared at the end, so that a change flagged during this preparation doesn't cause another
    // full pass at the next draw.
    renderer.cache.cacheChanged = false;
}

void DrawPreparation::PrepareState(unsigned flags) {
    StateCache& cache = renderer.cache;
    const PipelineSettings& pipeline = renderer.pipeline;
    if (!(flags & KeepShaders)) {
        cache.UnbindVertexShader(true);
        cache.UnbindPixelShader(true);
    }
    // Lighting and depth go before `PrepareBlending`, which takes the specular and depth test
    // values from the cached state. In the other order, it would plan the stages with the values
    // of the previous draw. `PrepareLighting` also needs `changedSettings` before it is reset
    // below.
    PrepareLighting(flags);
    PrepareDepth(flags);
    cache.SetFillMode(pipeline.fillMode);
    cache.SetFogEnable(flags & WithFog && pipeline.fog.enabled);
    cache.SetShadeMode(flags & Gouraud);
    cache.SetCulling(flags & WithCulling ? pipeline.cullMode : 0);
    if (changedSettings & TransformSettings) cache.SetTextureTransform(pipeline.textureMatrix);
    PrepareSamplers(flags);
    if (!(flags & KeepBlendSetup)) PrepareBlending(flags);
    changedSettings = 0;
    cache.cacheChanged = false;
    lastPrepareFlags = flags;
}

void DrawPreparation::PrepareLighting(unsigned flags) {
    StateCache& cache = renderer.cache;
    const PipelineSettings& pipeline = renderer.pipeline;
    const bool isLit = flags & WithLighting && pipeline.lighting;
    // `changedSettings` is reset after each full pass, even an unlit one, so a change of the
    // lights is remembered here separately. If lights change and a flat unlit draw comes next, the
    // flag stays set, and the first lit draw after it sends the lights.
    lightsChanged |= (changedSettings & LightSettings) != 0;
    cache.SetLighting(isLit);
    cache.SetSpecular(flags & WithSpecular && pipeline.specular);
    if (!isLit) return;
    if (std::exchange(lightsChanged, false)) RefreshLights();
    cache.SetMaterialParams(pipeline.material, pipeline.materialExtra);
    cache.SetDiffuseFromVertex(!pipeline.useMaterialDiffuse);
    cache.SetSpecularFromVertex(!pipeline.useMaterialSpecular);
}

// Shaders expect directional lights first, then spots, then points.
void DrawPreparation::RefreshLights() {
    using enum Platform::LightKind;
    StateCache& cache = renderer.cache;
    int slot = 0;
    // One pass over the lights for each kind gives the order without sorting, and lights of one
    // kind keep their order in the settings. With a point, a directional and a spot light in the
    // list, the directional one gets slot 0, the spot slot 1 and the point slot 2.
    for (const Platform::LightKind kind : {Directional, Spot, Point})
        for (const SceneLight& shining : renderer.pipeline.lights) {
            if (shining.light.kind != kind) continue;
            cache.SetLight(slot, shining.light);
            cache.SetLightEnable(slot++, true);
        }
    // Turns off lights left over from a longer list. If the highest enabled index was 4 and three
    // lights were sent, slots 4 and 3 are disabled.
    for (int unused = cache.State().maxEnabledLightIndex; unused >= slot; --unused)
        cache.SetLightEnable(unused, false);
    cache.SetAmbient(renderer.pipeline.ambient);
}

void DrawPreparation::PrepareDepth(unsigned flags) {
    StateCache& cache = renderer.cache;
    const Platform::DepthState& depth =
        flags & InSpace ? renderer.pipeline.depth3D : renderer.pipeline.depth2D;
    cache.SetDepthTest(depth.test);
    // With the test off, Direct3D 9 neither compares nor writes depth, so the other values can
    // stay as they are until a draw with the test on sends them.
    if (!depth.test) return;
    cache.SetDepthWrite(depth.write);
    cache.SetDepthFunc(depth.compare);
    cache.SetDepthBias(depth.bias);
}

void DrawPreparation::PrepareSamplers(unsigned flags) {
    StateCache& cache = renderer.cache;
    const PipelineSettings& pipeline = renderer.pipeline;
    cache.SetDrawMode(renderer.settings.filterMode);
    cache.SetMaxAnisotropy(pipeline.maxAnisotropy);
    const bool asSet = flags & WithAddresses;
    // Without `WithAddresses`, samplers 0 to 3 are clamped and samplers 4 to 7 keep the addressing
    // of an earlier draw.
    for (size_t i = 0; i < size_t(asSet ? AddressedSamplers : ClampedSamplers); ++i) {
        const Address u = asSet ? pipeline.addressU[i] : Address::Clamp;
        const Address v = asSet ? pipeline.addressV[i] : Address::Clamp;
        const Platform::SamplerState& sampler = cache.State().samplers[i];
        // Comparing with the cached state first spares up to sixteen calls in a full pass.
        if (sampler.u != u) cache.SetTextureAddressU(u, int(i));
        if (sampler.v != v) cache.SetTextureAddressV(v, int(i));
    }
}

BlendSetup DrawPreparation::WantedSetup(unsigned flags) const {
    const DrawSettings& settings = renderer.settings;
    const PipelineSettings& pipeline = renderer.pipeline;
    BlendSetup wanted{.mode = blendModeInForce.value_or(settings.blendMode),
                      .user = pipeline.userBlend,
                      .alphaTestMode = pipeline.alphaTestMode,
                      .alphaTestRef = pipeline.alphaTestRef,
                      .ignoreTextureColor = pipeline.ignoreImageColor,
                      .keepDestAlpha = pipeline.keepTargetAlpha};
    wanted.useVertexAlpha = flags & WithVertexAlpha || wanted.mode != BlendNone;
    // Vertex colours carry the brightness, so they are needed as soon as the bright colour isn't
    // white, even if the caller didn't ask for them.
    wanted.useVertexColor = flags & WithVertexColor || settings.bright != 0xFFFFFF || pipeline.textDrawing;
    // Chooses between blending by the texture's alpha and merely testing it. A keyed image drawn
    // on whole pixels without a blend mode has only hard edges, so the test is enough. The same
    // image at a fractional position with bilinear sampling gets partly transparent edges and has
    // to be blended. An alpha channel always leads to blending here.
    if (flags & Textured && flags & Transparent && flags & (ImageHasAlpha | ImageIsKeyed)) {
        const bool blends = wanted.mode != BlendNone && wanted.mode != BlendKeepTarget;
        const bool hasSoftEdges = !(flags & OnWholePixels) && settings.filterMode == BilinearSampling;
        wanted.textureAlphaBlend = blends || hasSoftEdges || flags & ImageHasAlpha;
        wanted.textureAlphaTest = !wanted.textureAlphaBlend;
    }
    if (blendTexture) {
        wanted.blendTextureType = pipeline.blendGraphKind;
        // The blend border serves both kinds of blend graph: as the ratio of a mix and as the
        // threshold of a wipe.
        wanted.mixRatio = wanted.wipeThreshold = settings.blendBorder;
        wanted.wipeBorder = settings.blendRange;
    }
    return wanted;
}

// Draws with a blend texture or a specular colour use the texture stages, not the shaders.
void DrawPreparation::PrepareBlending(unsigned flags) {
    const CachedState& state = renderer.cache.State();
    const bool addsSpecular = flags & InSpace && state.lighting.specular;
    const StageCircumstances now{.textured = bool(boundTexture),
                                 .blendTextured = boundTexture && blendTexture,
                                 .targetHasAlpha = renderer.targets.HasAlpha(),
                                 .depthTest = state.depth.test,
                                 .canSubtract = renderer.device.caps.blendOperations,
                                 .shaders = renderer.ShadersAvailable() && !addsSpecular && !blendTexture};
    const BlendSetup wanted = WantedSetup(flags);
    // The cached state tells whether the stage setup's own pixel shader is bound. If that
    // disagrees with what this draw needs, the stages are applied again even though setup and
    // circumstances are unchanged.
    const bool lostShader = now.shaders != state.pixelShaderByStageSetup;
    if (blendParamsChanged || lostShader || wanted != setup || now != circumstances) {
        setup = wanted;
        circumstances = now;
        ApplyStages();
    }
    // Needed even when the stages were kept, because one texture may have replaced another since
    // then.
    ApplyTextures();
}

void DrawPreparation::ApplyStages() {
    StagePlan plan = PlanStages(setup, circumstances);
    // Vertices already queued were meant for the old value, so they have to leave the batch before
    // it flips.
    if (renderer.batch.suppressDraw != plan.suppressDraw) renderer.Flush();
    renderer.batch.suppressDraw = plan.suppressDraw;
    textureStage = plan.textureStage;
    blendTextureStage = plan.blendTextureStage;
    // `ApplyTextureStages` writes every sampler, so the bound textures must be in the description
    // beforehand; otherwise they would be replaced by whatever the plan holds there.
    plan.description.stages[size_t(textureStage)].texture = boundTexture;
    if (blendTextureStage >= 0) plan.description.stages[size_t(blendTextureStage)].texture = blendTexture;
    AddShadowMaps(plan.description);
    // When the plan has a shader, the fixed stages are left alone and the shader is bound
    // afterwards. Without one, this call unbinds the pixel shader and sends the stages.
    ApplyTextureStages(plan.description, plan.shader.has_value());
    if (plan.shader) renderer.cache.BindPixelShader(renderer.shaders.Find(*plan.shader), true);
    blendParamsChanged = false;
}

void DrawPreparation::ApplyTextures() {
    renderer.cache.SetTexture(textureStage, boundTexture);
    renderer.cache.SetTexture(blendTextureStage, blendTexture);
    texturesChanged = false;
}

void DrawPreparation::AddShadowMaps(StageDescription& description) {
    StateCache& cache = renderer.cache;
    for (int sampler = FirstShadowSampler; const int handle : renderer.pipeline.shadowMaps) {
        // A handle without a shadow map still uses up its sampler, so each map keeps the sampler
        // of its place in the list. If only the second handle is valid, it goes to sampler 9 and
        // the stage count becomes 10, which lets `ApplyTextureStages` reach it.
        if (GetShadowMapRecord(handle)) {
            description.stages[size_t(sampler)].handle = handle;
            description.stageCount = sampler + 1;
            cache.SetTextureAddress(Address::Clamp, sampler);
            for (const FilterUse use : {FilterUse::Magnify, FilterUse::Minify, FilterUse::Levels})
                cache.SetSamplerFilter(sampler, use, Platform::Filter::Linear);
        }
        ++sampler;
    }
}

void DrawPreparation::ApplyTextureStages(const StageDescription& description, bool texturesOnly) {
    StateCache& cache = renderer.cache;
    Platform::BlendState blend = description.blend;
    blend.separateAlpha &= renderer.device.caps.separateAlphaBlend;
    cache.SetBlend(blend);
    cache.SetAlphaTest(description.alphaTest);
    cache.SetTextureFactor(description.textureFactor);
    if (!texturesOnly) cache.UnbindPixelShader();
    const StageDescription::Stage unused;
    // Runs over all samplers, not just the described ones, so that textures and stages of an
    // earlier, longer setup don't remain active.
    for (int number = 0; number < Platform::SamplerCount; ++number) {
        const auto& stage = number < description.stageCount ? description.stages[size_t(number)] : unused;
        cache.SetTexture(number, stage.handle > 0 ? TextureOfHandle(stage.handle) : stage.texture);
        if (!texturesOnly) cache.SetStage(number, stage.state);
    }
}

void DrawPreparation::SetTextureStages(const StageDescription& description, bool texturesOnly) {
    renderer.Flush();
    renderer.batch.suppressDraw = false;
    ApplyTextureStages(description, texturesOnly);
    // The stage plan no longer matches the card, so the next preparation that handles blending has
    // to rebuild it.
    Invalidate();
}

bool DrawPreparation::PrepareUserShaderState(unsigned flags, const VertexLayout& layout,
                                             bool filterConstants) {
    StateCache& cache = renderer.cache;
    const PipelineSettings& pipeline = renderer.pipeline;
    BindTexture(nullptr);
    // `KeepBlendSetup` leaves blending to the description built below, and `KeepShaders` avoids
    // unbinding shaders that are about to be replaced.
    Prepare(flags | WithCulling | KeepShaders | WithAddresses | WithSpecular | KeepBlendSetup);
    renderer.Flush();
    renderer.constants.SetLayerMask(1u << BaseLayer | 1u << (filterConstants ? FilterLayer : UserLayer));

    const int mode = renderer.settings.blendMode;
    const bool subtracts = mode == BlendSubtract && renderer.device.caps.blendOperations;
    // By default, pixels with zero alpha are dropped; an alpha test mode other than -1 replaces
    // this rule.
    StageDescription description{.alphaTest = {true, Compare::Greater, 0}};
    description.blend = BlendRowOf(subtracts ? BlendReverseSubtract : mode, pipeline.userBlend).blend;
    if (pipeline.alphaTestMode != -1)
        description.alphaTest = {true, Compare(pipeline.alphaTestMode), pipeline.alphaTestRef};
    // The count ends after the last filled slot, so gaps are kept: with slots 0 and 3 in use it is
    // 4, and slots 1 and 2 are sent without a handle.
    for (size_t slot = 0; slot < pipeline.shaderTextures.size(); ++slot)
        if ((description.stages[slot].handle = pipeline.shaderTextures[slot]) > 0)
            description.stageCount = int(slot) + 1;
    SetTextureStages(description, true);
    cache.ResetTexCoordIndices();

    cache.BindVertexDeclaration(layout);
    // A missing vertex shader isn't an error: the fixed vertex processing takes over, and the
    // result depends on the pixel shader alone.
    if (!cache.BindVertexShaderHandle(pipeline.userVertexShader)) cache.UnbindVertexShader();
    return cache.BindPixelShaderHandle(pipeline.userPixelShader);
}

} // namespace ReRuv::D3D9
