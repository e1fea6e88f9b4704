/*
 * Draws a textured quad with a filter's shader in one of two ways. With an active Direct3D 11 back
 * end, DrawFilterQuad fills a constant buffer and issues a blit. Otherwise it goes through the
 * shared draw settings like a draw with a user's shader, so SaveDrawState has to run before the
 * first quad and RestoreDrawState after the last.
 */
#include "library/graphics/filter/gpu/FilterDraw.h"

#include "library/graphics/DeviceObjects.h"
#include "library/graphics/DrawSettings.h"
#include "library/graphics/d3d11/Backend.h"
#include "library/graphics/d3d11/Blit.h"
#include "library/graphics/d3d9/GraphTextures.h"

#include <cstring>

namespace ReRuv {
namespace {

constexpr unsigned ReplacedSettings = BlendSettings | SamplingSettings | DepthSettings | ShaderSettings;

void BindForDraw(D3D9::Renderer& renderer, const FilterDraw& draw) {
    SetDrawFilterMode(draw.smooth ? D3D9::BilinearSampling : D3D9::PointSampling);
    SetUserPixelShader(draw.shader);
    SetShaderTextureSlot(0, draw.source);
    SetShaderTextureSlot(1, draw.extra);
    // The target comes first, because Direct3D 9 resets the viewport when a render target is set.
    renderer.cache.SetRenderTarget(draw.target);
    renderer.cache.SetViewport({WholeOf(draw.target)});
}

void DrawAsUserShader(D3D9::Renderer& renderer, const FilterDraw& draw) {
    constexpr auto Kind = Platform::RegisterKind::PixelFloat;
    BindForDraw(renderer, draw);
    if (!renderer.preparation.PrepareUserShaderState(0, DeclarationByFormatCode(D3D9::Shader2D), true))
        return;
    // The quad is drawn at once, between writing and resetting the constants, so that the filter's
    // values don't reach a later draw with a user's shader.
    renderer.constants.Write(Kind, D3D9::FilterLayer, 0, std::as_bytes(std::span(draw.constants)), false);
    renderer.batch.DrawNow<D3D9::BatchVertex2DBlend>(D3D9::Shader2D, Platform::Primitive::TriangleStrip,
                                                     draw.corners);
    renderer.constants.Reset(Kind, D3D9::FilterLayer, 0, int(draw.constants.size()));
}

void DrawAsBlit(D3D11::Backend& backend, const FilterDraw& draw) {
    D3D11::ConstantBuffer& buffer = backend.filterConstants;
    // The constants must fit in buffer.values. The first SSAO pass sends 76: two rectangles and 74
    // values of its own.
    std::memcpy(buffer.values.data(), draw.constants.data(), std::span(draw.constants).size_bytes());
    buffer.isDirty = true;
    buffer.Commit(backend.renderer.device);

    // The second extra texture is the noise; its sampler wraps, so coordinates past 1 repeat the
    // small texture.
    D3D11::Blit blit{
        .target = draw.target, .linear = draw.smooth, .secondExtraWraps = true, .corners = draw.corners};
    blit.pixelShader = GetShaderRecord(draw.shader)->object;
    blit.source.texture = FilterTextureOf(draw.source);
    blit.extra.texture = FilterTextureOf(draw.extra);
    // The graph must exist and have a depth buffer; Run::HasWork tests both before the first draw.
    if (draw.extraIsDepth)
        blit.extra.texture =
            ReadableDepthOf(backend.renderer, D3D9::EntriesOf(*FindGraphOrShadowMap(draw.extra)).front());
    blit.secondExtra = FilterTextureOf(draw.noise);
    D3D11::BlitTextureRect(backend.renderer, blit);
}

} // namespace

Platform::SharedTexture FilterTextureOf(int graphOrShadowMap, bool depth) {
    const GraphOriginalImage* image = FindGraphOrShadowMap(graphOrShadowMap);
    if (!image) return nullptr;
    // Only the first texture of an image is used, so a source split over several must be joined
    // beforehand.
    const D3D9::GraphTextureEntry& entry = D3D9::EntriesOf(*image).front();
    return depth ? entry.depth : entry.texture;
}

FilterSavedState SaveDrawState(D3D9::Renderer& renderer) {
    FilterSavedState saved{.pipeline = GetPipelineSettings(),
                           .filterMode = renderer.settings.filterMode,
                           .targets = renderer.cache.State().renderTargets};
    GetBlendModeAndParam(&saved.blendMode, &saved.blendParam);

    SetBlendModeAndParam(BlendCopy, 255);
    // `plain` refers to the live settings, now reset to their defaults, so the next lines edit
    // them in place until EndPipelineChange. The old values are already in `saved`.
    PipelineSettings& plain = BeginPipelineChange() = {};
    plain.alphaTestMode = int(Platform::Compare::Always);
    plain.textureMatrix = saved.pipeline.textureMatrix; // may not have reached the card yet
    EndPipelineChange(ReplacedSettings);
    for (int slot = 1; slot < Platform::MaxRenderTargets; ++slot) renderer.cache.SetRenderTarget({}, slot);
    renderer.cache.SetDepthSurface(nullptr);
    return saved;
}

void RestoreDrawState(D3D9::Renderer& renderer, const FilterSavedState& saved) {
    BeginPipelineChange() = saved.pipeline;
    EndPipelineChange(ReplacedSettings);
    SetDrawFilterMode(saved.filterMode);
    SetBlendModeAndParam(saved.blendMode, saved.blendParam);
    // Slots from 1 up come back from `saved`; slot 0, which the passes changed, is left to Apply.
    for (int slot = 1; slot < Platform::MaxRenderTargets; ++slot)
        renderer.cache.SetRenderTarget(saved.targets[size_t(slot)], slot);
    renderer.targets.Apply();
}

void DrawFilterQuad(D3D9::Renderer& renderer, const FilterDraw& draw) {
    if (D3D11::Backend* newer = D3D11::ActiveBackend())
        DrawAsBlit(*newer, draw);
    else
        DrawAsUserShader(renderer, draw);
}

} // namespace ReRuv
