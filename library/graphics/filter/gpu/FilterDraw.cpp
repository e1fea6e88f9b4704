#include "library/graphics/filter/gpu/FilterDraw.h"

#include "library/graphics/DeviceObjects.h"
#include "library/graphics/DrawSettings.h"
#include "library/graphics/d3d11/Backend.h"
#include "library/graphics/d3d11/Blit.h"
#include "library/graphics/d3d9/GraphTextures.h"

#include <cstring>

namespace ReRuv {
namespace {

// The older back end draws a filter as it draws with a user's shader. While this lives, the settings that
// such a draw heeds are the filter's.
class FilterSettings {
public:
    explicit FilterSettings(D3D9::Renderer& renderer, const FilterDraw& draw)
        : renderer(renderer), saved(GetPipelineSettings()), savedSampling(renderer.settings.filterMode),
          savedTargets(renderer.cache.State().renderTargets) {
        GetBlendModeAndParam(&savedBlendMode, &savedBlendParam);
        SetBlendModeAndParam(BlendCopy, 255);
        SetDrawFilterMode(draw.smooth ? D3D9::BilinearSampling : D3D9::PointSampling);
        PipelineSettings& own = BeginPipelineChange() = {};
        own.alphaTestMode = int(Platform::Compare::Always);
        own.textureMatrix = saved.textureMatrix; // not for the quad; it may still be on its way to the card
        own.userPixelShader = draw.shader;
        own.shaderTextures[0] = draw.source;
        own.shaderTextures[1] = draw.extra;
        EndPipelineChange(Groups);

        for (int slot = 1; slot < Platform::MaxRenderTargets; ++slot)
            if (savedTargets[size_t(slot)]) renderer.cache.SetRenderTarget({}, slot);
        renderer.cache.SetRenderTarget(draw.target);
        renderer.cache.SetViewport({WholeOf(draw.target)});
        renderer.cache.SetDepthSurface(nullptr);
    }

    ~FilterSettings() {
        BeginPipelineChange() = saved;
        EndPipelineChange(Groups);
        SetDrawFilterMode(savedSampling);
        SetBlendModeAndParam(savedBlendMode, savedBlendParam);
        for (int slot = 1; slot < Platform::MaxRenderTargets; ++slot)
            if (savedTargets[size_t(slot)]) renderer.cache.SetRenderTarget(savedTargets[size_t(slot)], slot);
        renderer.targets.Apply();
    }

    FilterSettings(const FilterSettings&) = delete;

private:
    static constexpr unsigned Groups = BlendSettings | SamplingSettings | DepthSettings | ShaderSettings;

    D3D9::Renderer& renderer;
    PipelineSettings saved;
    int savedSampling, savedBlendMode = 0, savedBlendParam = 0;
    std::array<Platform::Surface, Platform::MaxRenderTargets> savedTargets;
};

void DrawAsUserShader(D3D9::Renderer& renderer, const FilterDraw& draw) {
    constexpr auto Kind = Platform::RegisterKind::PixelFloat;
    const FilterSettings settings(renderer, draw);
    if (!renderer.preparation.PrepareUserShaderState(0, DeclarationByFormatCode(D3D9::Shader2D), true))
        return;
    renderer.constants.Write(Kind, D3D9::FilterLayer, 0, std::as_bytes(std::span(draw.constants)), false);
    renderer.batch.DrawNow<D3D9::BatchVertex2DBlend>(D3D9::Shader2D, Platform::Primitive::TriangleStrip,
                                                     draw.corners);
    renderer.constants.Reset(Kind, D3D9::FilterLayer, 0, int(draw.constants.size()));
}

void DrawAsBlit(D3D11::Backend& backend, const FilterDraw& draw) {
    D3D11::ConstantBuffer& buffer = backend.filterConstants;
    std::memcpy(buffer.values.data(), draw.constants.data(), std::span(draw.constants).size_bytes());
    buffer.isDirty = true;
    buffer.Commit(backend.renderer.device);

    D3D11::Blit blit{
        .target = draw.target, .linear = draw.smooth, .secondExtraWraps = true, .corners = draw.corners};
    blit.pixelShader = GetShaderRecord(draw.shader)->object;
    blit.source.texture = FilterTextureOf(draw.source);
    blit.extra.texture = FilterTextureOf(draw.extra, draw.extraIsDepth);
    blit.secondExtra = FilterTextureOf(draw.noise);
    D3D11::BlitTextureRect(backend.renderer, blit);
}

} // namespace

Platform::SharedTexture FilterTextureOf(int graphOrShadowMap, bool depth) {
    const GraphOriginalImage* image = FindGraphOrShadowMap(graphOrShadowMap);
    if (!image) return nullptr;
    const D3D9::GraphTextureEntry& entry = D3D9::EntriesOf(*image).front();
    return depth ? entry.depth : entry.texture;
}

void DrawFilterQuad(D3D9::Renderer& renderer, const FilterDraw& draw) {
    if (D3D11::Backend* newer = D3D11::ActiveBackend())
        DrawAsBlit(*newer, draw);
    else
        DrawAsUserShader(renderer, draw);
}

} // namespace ReRuv
