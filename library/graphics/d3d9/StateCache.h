// A copy of every state that the card has. A setter does nothing when the value is unchanged. Otherwise it
// first sends the batched draws, because they belong to the old state. Lights, fog, material and matrices are
// also written to the registers of RegisterLayout.h, so that shaders see the same values as the
// fixed-function pipeline.
#pragma once

#include "library/core/Matrix.h"
#include "library/graphics/d3d9/ConstantStore.h"
#include "library/graphics/d3d9/Shaders.h"
#include "library/graphics/d3d9/VertexDeclarations.h"

namespace ReRuv::D3D9 {

using Platform::Address;
using Platform::Compare;
struct Renderer;

constexpr int AllSamplers = -1, MaxLights = 256;

enum DrawMode { PointSampling, BilinearSampling, AnisotropicSampling, SamplingBySampler };
enum class FilterUse { Magnify = 16, Minify, Levels };

template <class Value>
using PerSampler = std::array<Value, Platform::SamplerCount>;
template <class Value>
using PerStage = std::array<Value, Platform::StageCount>;

struct CachedState {
    std::array<Platform::Surface, Platform::MaxRenderTargets> renderTargets;
    SharedTexture depthSurface;
    Platform::Viewport viewport;
    std::optional<IntRect> scissor;

    Platform::BlendState blend;
    Platform::AlphaTest alphaTest;
    Platform::DepthState depth{.write = false};
    Platform::RasterState raster{.flat = true};

    PerSampler<SharedTexture> textures;
    PerSampler<Platform::SamplerState> samplers;
    int drawMode = SamplingBySampler, maxAnisotropy = 1; // anisotropy -1: the samplers have different values
    PerStage<Platform::TextureStage> stages;
    PerStage<std::optional<Mat4F>> textureTransforms;
    uint32_t textureFactor = 0xFFFFFFFF;

    SharedShader vertexShader, pixelShader;
    bool vertexShaderByLibrary = false, pixelShaderByStageSetup = false;
    const VertexLayout* layout = nullptr;
    Platform::SharedBuffer streamBuffer, indexBuffer;
    int streamStride = 0;

    Mat4F world = Mat4F::Identity(), view = world, projection = world;
    Platform::FogState fog{.density = 0};
    Platform::LightingState lighting;
    Platform::Material material;
    Float4 materialExtra{};
    std::array<Platform::Light, MaxLights> lights;
    std::bitset<MaxLights> lightEnabled;
    int maxEnabledLightIndex = 0;
};

class StateCache {
public:
    explicit StateCache(Renderer& renderer);

    const CachedState& State() const { return state; }

    bool forceApply = false;  // setters also send unchanged values, and don't send the batched draws first
    bool cacheChanged = true; // a state was changed since the last preparation of a draw

    // The render targets. Setting the first one also sets the viewport to its whole size.
    bool SetRenderTarget(const Platform::Surface& surface, int index = 0);
    void SetDepthSurface(const SharedTexture& depth);
    void SetViewport(const Platform::Viewport& viewport);
    void SetViewportRect(const IntRect& rect) { SetViewport({ToPixelRect(rect)}); }
    void SetScissorRect(const IntRect& rect); // only stored, because the viewport does the clipping

    void SetCulling(int cullValue); // 0 draws all faces, 2 skips clockwise ones, else counterclockwise ones
    void SetFillMode(Platform::FillMode mode);
    void SetShadeMode(bool gouraud);
    void SetDepthTest(bool test);
    void SetDepthWrite(bool write);
    void SetDepthFunc(Compare compare);
    void SetDepthBias(float bias);
    bool HasTestedDepth() const { return hasTestedDepth; } // until then no depth buffer needs clearing
    void SetBlend(const Platform::BlendState& blend);
    void SetAlphaTest(const Platform::AlphaTest& test);

    // Textures. A sampler or stage that the card lacks is ignored.
    void SetTexture(int sampler, const SharedTexture& texture);
    void SetStage(int stage, const Platform::TextureStage& wanted);
    void SetTextureFactor(uint32_t argb);
    void ResetTexCoordIndices(); // stage n reads texture coordinate set n
    bool SetDrawMode(int mode);  // sets the filters of all samplers; false for an unknown `DrawMode`
    void SetSamplerFilter(int sampler, FilterUse use, Platform::Filter filter);
    void SetMaxAnisotropy(int value, int sampler = AllSamplers);
    void SetTextureAddress(Address mode, int sampler = AllSamplers);
    void SetTextureAddressU(Address mode, int sampler = AllSamplers);
    void SetTextureAddressV(Address mode, int sampler = AllSamplers);
    void SetTextureAddressW(Address mode, int sampler = AllSamplers);
    void SetTextureAddressUVW(Address u, Address v, Address w, int sampler = AllSamplers);
    void SetTextureTransform(const std::optional<Mat4F>& matrix, int stage = -1); // -1: the first four

    // Shaders and vertices. With `keepOwn`, a shader that the back end has bound for itself stays bound.
    void BindVertexShader(const SharedShader& shader, bool byLibrary = false);
    void BindPixelShader(const SharedShader& shader, bool byStageSetup = false);
    bool BindVertexShaderHandle(int shader); // false for a handle of another kind
    bool BindPixelShaderHandle(int shader);
    void UnbindVertexShader(bool keepOwn = false);
    void UnbindPixelShader(bool keepOwn = false);
    void SetVertexFVF(const VertexLayout& layout); // layouts are compared by address, so they must stay alive
    void BindVertexDeclaration(const VertexLayout& layout);
    void BindVertexDeclarationByKind(bool tangentFrame, int boneSets, int coordinateSets);
    void BindStreamSource(const Platform::SharedBuffer& buffer, int stride); // only stored, for `DrawBuffers`
    void BindIndexBuffer(const Platform::SharedBuffer& buffer);

    // Vertices in 3-D. Matrices are sent even when unchanged, and don't send the batched draws first.
    void SetWorldTransform(const Mat4F& matrix);
    void SetViewTransform(const Mat4F& matrix);
    void SetProjectionTransform(const Mat4F& matrix);
    void SetLighting(bool enabled);
    void SetSpecular(bool enabled);
    void SetDiffuseFromVertex(bool fromVertex);
    void SetSpecularFromVertex(bool fromVertex);
    void SetAmbient(uint32_t argb);
    void SetMaterialParams(const Platform::Material& material, const Float4& extra);
    void SetLight(int index, const Platform::Light& light);
    void SetLightEnable(int index, bool enabled);
    void SetFogEnable(bool enabled);
    void SetFogVertexMode(Platform::FogMode mode);
    void SetFogColor(uint32_t color);
    void SetFogStartEnd(float start, float end);
    void SetFogDensity(float density);

    // Sends all states again except lights, matrices and registers. Needed after code has changed the card's
    // state without the cache.
    void ApplyBaseState();
    void ReapplyAll();          // also sends the material and the registers
    void ApplyDeviceSettings(); // sends everything to a new card
    void ForgetDeviceObjects(); // call before the card is closed

private:
    // Stores a value. True when it must be sent to the card.
    template <class Value>
    bool Change(Value& cached, const std::type_identity_t<Value>& value) {
        if (!forceApply && cached == value) return false;
        BeginChange();
        cached = value;
        return true;
    }
    void BeginChange();
    template <class Edit>
    void EditSamplers(int sampler, const Edit& edit);

    void WriteFloats(RegisterKind kind, int first, std::initializer_list<Float4> values);
    void WriteSwitches(int first, std::initializer_list<int32_t> switches);
    void WriteMatrix(int first, const Mat4F& matrix);
    void WriteLight(int index);
    void UpdateLightColors();
    void SendColorSources();
    void SendFog();

    Renderer& renderer;
    const Device& device;
    CachedState state;
    bool hasTestedDepth = false;
};

} // namespace ReRuv::D3D9
