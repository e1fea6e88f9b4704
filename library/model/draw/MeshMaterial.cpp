/*
 * Derives the colours, textures, samplers, blending and pixel constants of a draw from a mesh's
 * material and the renderer's state. Colours are worked out on copies, so the material stays
 * unchanged, and an empty result of `ColorsOf` or `OutlineWidthOf` means that there is nothing to
 * draw. Texture lookups return a graph together with the texture whose sampler settings apply, if
 * there is one. `PrepareShaderTextures` puts them into their slots and sets the samplers through
 * the state cache.
 */
#include "library/model/draw/MeshMaterial.h"

#include "library/graphics/Transforms.h"
#include "library/graphics/d3d9/RegisterLayout.h"
#include "library/model/DefaultTextures.h"
#include "library/model/draw/ModelShaders.h"

#include <algorithm>
#include <cmath>

namespace ReRuv {
namespace {

using D3D9::FilterUse;
using Platform::Address;
using Platform::Filter;
using Platform::Float4;

// Values up to and including these count as zero.
constexpr float InvisibleAlpha = 1e-7f, InvisibleSpecular = 1e-5f, InvisibleOutline = 1e-6f;
constexpr float UnnoticedScale = 1e-4f;
constexpr float DefaultOutlinePixels = 1.125f;
constexpr int PremultipliedAlphaRow = 17, PremultipliedAddRow = 18, PremultipliedSubtractRow = 19;

void Scale(Float4& color, const Float4& scale) {
    for (size_t channel = 0; channel < color.size(); ++channel) color[channel] *= scale[channel];
}

void SetFilters(D3D9::StateCache& cache, int sampler, Filter minify, Filter magnify, Filter levels) {
    cache.SetSamplerFilter(sampler, FilterUse::Minify, minify);
    cache.SetSamplerFilter(sampler, FilterUse::Magnify, magnify);
    cache.SetSamplerFilter(sampler, FilterUse::Levels, levels);
}

// Clamping keeps lookups at one edge of a table from blending with the opposite edge.
void SetTableSampler(D3D9::StateCache& cache, int sampler) {
    cache.SetTextureAddress(Address::Clamp, sampler);
    SetFilters(cache, sampler, Filter::Linear, Filter::Linear, Filter::Linear);
}

} // namespace

std::optional<Platform::Material> ColorsOf(const ModelMesh& mesh) {
    Platform::Material colors = mesh.material->colors;
    if (mesh.effective.scaled) {
        const auto& [diffuse, ambient, specular, emissive] = mesh.effective.scale;
        Scale(colors.diffuse, diffuse);
        Scale(colors.ambient, ambient);
        Scale(colors.specular, specular);
        Scale(colors.emissive, emissive);
    }
    // Tested after scaling, so a scale can hide an opaque material. Only alpha counts; a black
    // material is still drawn.
    if (colors.diffuse[3] <= InvisibleAlpha) return {};
    return colors;
}

Platform::Material OutlineColorsOf(const ModelMesh& mesh) {
    // The outline's own alpha is dropped, and the colour is passed on with alpha 1.
    const auto [red, green, blue, alpha] = mesh.material->outlineColor;
    return {.diffuse = {red, green, blue, 1}};
}

bool UsesSpecular(const ModelMesh& mesh, const Platform::Material& colors) {
    const auto [red, green, blue, alpha] = colors.specular;
    // Vertex colours can add specular light even when the material has none, so the flag alone is
    // enough.
    return mesh.base->useVertexSpecular || std::max({red, green, blue}) > InvisibleSpecular;
}

// While a shadow map is drawn, the mesh's own cull and blend modes are ignored.
int CullModeOf(const ModelMesh& mesh) { return IsDrawingShadowMap() ? 0 : mesh.base->cullMode; }

int BlendModeOf(const ModelMesh& mesh) { return IsDrawingShadowMap() ? BlendNone : mesh.BlendMode(); }

D3D9::BlendRow ModelBlendRow(const D3D9::Renderer& renderer, int mode, bool premultiplied) {
    const auto row = [](int number) { return D3D9::BlendRowOf(number, {}); };
    switch (mode) {
    case BlendAlpha: return row(premultiplied ? PremultipliedAlphaRow : mode);
    case BlendAdd: return row(premultiplied ? PremultipliedAddRow : mode);
    // Unlike the other modes, plain subtraction doesn't use its own number as the row.
    case BlendSubtract: return row(premultiplied ? PremultipliedSubtractRow : D3D9::BlendReverseSubtract);
    case BlendNone:
    case BlendMultiply:
    case BlendInverseAlpha:
    case BlendWeightedMultiply:
    case BlendCopy: return row(mode);
    }
    // An unknown mode keeps the blending that is currently set.
    return {renderer.cache.State().blend};
}

void SendPixelConstants(D3D9::Renderer& renderer, const ModelMesh& mesh, MeshPass pass, float opacity,
                        D3D9::StageType type) {
    using Platform::RegisterKind;
    const std::array<int, 3>& additive = mesh.material->additive;
    // Must come before the read of `pipeline.additive` below, which then holds this material's
    // colour in packed form.
    SetAdditiveColor(additive[0], additive[1], additive[2]);
    const auto [red, green, blue, alpha] = Platform::ColorOfArgb(renderer.pipeline.additive);
    renderer.constants.Write(RegisterKind::PixelFloat, D3D9::ModelLayer, D3D9::PixelRegister::AdditiveColor,
                             {{float(mesh.frame->model->settings.multiplyAlpha), red, green, blue}});

    const int lights = PackLightKinds(LightKindsOf(renderer.cache.State()));
    // Outlines and special materials count as unlit even while lighting is on.
    const bool isLit =
        renderer.pipeline.lighting && pass == MeshPass::Body && !mesh.material->base->IsSpecial();
    renderer.constants.Write(RegisterKind::PixelFloat, D3D9::ModelLayer, ModelRegister::Draw,
                             {{opacity, float(type), float(lights), float(isLit)}});
}

// The user's graph takes precedence over a replacement, then comes the second graph, then the
// texture's own. An unknown number gives white without sampler settings.
ShownTexture TextureOf(const ModelMesh& mesh, int number) {
    const ModelTexture* texture = mesh.frame->model->FindTexture(number);
    if (!texture) return {Model_GetWhiteGraph()};
    if (texture->user) return {texture->user->graph, texture};
    if (texture->replacement) return {texture->replacement->graph.Handle(), texture};
    return {texture->base->secondGraph.value_or(texture->base->graph.Handle()), texture};
}

// Negative numbers select built-in ramps, which bring no sampler settings.
ShownTexture RampOf(const ModelMesh& mesh, int number) {
    return number < 0 ? ShownTexture{Model_GetBuiltInToonGraph(number)} : TextureOf(mesh, number);
}

// A sphere map without an image is replaced by a graph that leaves the colour unchanged.
ShownTexture SphereMapOf(const ModelMesh& mesh) {
    const ShownTexture usual = TextureOf(mesh, mesh.material->sphereMap);
    const ModelTexture* texture = usual.sampling;
    // A graph from the user or a replacement is shown as usual. With `keepOffSphere` the
    // replacement is passed over, and the base's graphs are considered below.
    if (!texture || texture->user || (texture->replacement && !texture->keepOffSphere)) return usual;
    const ModelTextureBase& base = *texture->base;
    if (base.secondGraph || !base.noImage) return {base.secondGraph.value_or(base.graph.Handle()), texture};
    // White is neutral when multiplying, 0.6 * 1 = 0.6, and black when adding, 0.6 + 0 = 0.6.
    const bool multiplies = mesh.material->sphereMapBlend == LayerMultiply;
    return {multiplies ? Model_GetWhiteGraph() : Model_GetBlackGraph(), texture};
}

void SetSampler(D3D9::StateCache& cache, int sampler, const ModelTexture& texture, bool blendsLevels) {
    using enum Filter;
    cache.SetTextureAddressUVW(texture.addressU, texture.addressV, Address::Clamp, sampler);
    switch (texture.filter) {
    case TextureFilter::Point: return SetFilters(cache, sampler, Point, Point, blendsLevels ? Point : None);
    case TextureFilter::Linear:
        return SetFilters(cache, sampler, Linear, Linear, blendsLevels ? Linear : None);
    // Anisotropic filtering blends between levels whatever `blendsLevels` says.
    case TextureFilter::Anisotropic: return SetFilters(cache, sampler, Anisotropic, Linear, Linear);
    }
}

SlotTextures PrepareShaderTextures(D3D9::Renderer& renderer, const ModelMesh& mesh, bool blendsLevels) {
    const ModelMaterial& material = *mesh.material;
    SlotTextures slots;
    const auto fill = [&](TextureSlot slot, const ShownTexture& shown) {
        slots[slot] = D3D9::TextureOfHandle(shown.graph);
        // Without a texture, the sampler keeps its earlier settings.
        if (shown.sampling) SetSampler(renderer.cache, slot, *shown.sampling, blendsLevels);
    };

    fill(DiffuseSlot, TextureOf(mesh, material.diffuseTexture));
    if (material.base->HasNormalMap()) fill(NormalMapSlot, TextureOf(mesh, material.base->normalMap));
    fill(SpecularMapSlot, TextureOf(mesh, material.specularMap));
    if (material.base->IsToon()) {
        // Only this type can take a built-in ramp for diffuse light; the specular ramp can be
        // built in for every toon type.
        const bool hasBuiltInRamps = material.base->type == ToonMaterial1;
        fill(DiffuseRampSlot, (hasBuiltInRamps ? RampOf : TextureOf)(mesh, material.diffuseGradation));
        fill(SpecularRampSlot, RampOf(mesh, material.specularGradation));
        if (material.sphereMap >= 0) fill(SphereMapSlot, SphereMapOf(mesh));
        slots[BrightnessSlot] = renderer.device.BrightnessVolume();
        SetTableSampler(renderer.cache, BrightnessSlot);
    }
    if (HasSubTexture(material)) fill(SubTextureSlot, TextureOf(mesh, material.subTexture));

    // Each map takes up a slot even when its handle isn't positive, so the second one is always at
    // `FirstShadowSlot + 1`. Only the sampler is skipped then.
    for (int slot = FirstShadowSlot; const int map : renderer.pipeline.shadowMaps) {
        slots[size_t(slot)] = D3D9::TextureOfHandle(map);
        if (map > 0) SetTableSampler(renderer.cache, slot);
        ++slot;
    }
    return slots;
}

std::optional<Mat4F> TextureTransformOf(const ModelMesh& mesh) {
    const ModelTexture* texture = mesh.frame->model->FindTexture(mesh.material->diffuseTexture);
    // A scale of 1.00005 counts as 1. If neither scale matters, the frame's transform is returned
    // as it is, possibly empty, which spares the draw a matrix.
    const auto scales = [](float scale) { return std::abs(scale - 1) > UnnoticedScale; };
    if (!texture || !(scales(texture->scaleU) || scales(texture->scaleV)))
        return mesh.frame->textureTransform;
    Mat4F matrix = mesh.frame->textureTransform.value_or(Mat4F::Identity());
    // Only the diagonal is scaled; offsets stay as the frame sets them.
    matrix.m[0][0] *= texture->scaleU;
    matrix.m[1][1] *= texture->scaleV;
    return matrix;
}

std::optional<float> OutlineWidthOf(const D3D9::Renderer& renderer, const ModelMesh& mesh) {
    const ModelMaterial& material = *mesh.material;
    const float width = material.outlineWidth;
    if (mesh.frame->model->settings.suppressOutline || !material.base->IsToon()) return {};
    // Either width is enough for an outline: one is in world units, the other in pixels.
    if (width <= InvisibleOutline && material.outlineDotWidth <= InvisibleOutline) return {};

    const auto& toWorld = mesh.frame->localToWorld.m;
    const auto& view = renderer.pipeline.view.m;
    // The first column of the view matrix is the screen's horizontal axis in world coordinates, so
    // a step along it shows as a change of x.
    const Vec3D origin{toWorld[0][3], toWorld[1][3], toWorld[2][3]},
        right{view[0][0], view[1][0], view[2][0]};
    const double measure = width > InvisibleOutline ? width : 1; // a width of 0 can't be scaled up
    // The size in pixels of `measure` at the frame's origin; the whole mesh gets its width from
    // this one point.
    const double pixels = std::abs(ProjectPositionToScreenDivideW(origin + right * measure).x -
                                   ProjectPositionToScreenDivideW(origin).x);
    const float least = material.outlineDotWidth < 1e-7f ? DefaultOutlinePixels : material.outlineDotWidth;
    // Widens outlines that would look too thin. A width of 0.05 that covers 0.5 pixels, with 1.125
    // as the least, becomes 0.05 * 1.125 / 0.5 = 0.1125; at 2 pixels it stays 0.05. The first test
    // avoids dividing by almost zero.
    return pixels < 1e-8 ? width : std::max(width, float(measure * least / pixels));
}

} // namespace ReRuv
