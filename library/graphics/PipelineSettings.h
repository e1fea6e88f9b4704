// The draw settings that only affect a graphics card. `ResetDrawSettings` resets them too. Every setter may
// be called at any time; it returns 0, or -1 for a value that it refuses.
#pragma once

#include "library/core/Matrix.h"
#include "library/graphics/GraphicsBackend.h"
#include "platform/gpu/RenderDevice.h"

#include <array>
#include <optional>
#include <type_traits>
#include <vector>

namespace ReRuv {

constexpr int ShadowMapSlots = 3;
constexpr int BlendByUser = 32; // the blend mode that takes its rule from `PipelineSettings::userBlend`

template <class Value, size_t Count>
constexpr std::array<Value, Count> FilledArray(Value value) {
    std::array<Value, Count> array;
    array.fill(value);
    return array;
}

struct UserBlend {
    bool enabled = false;
    // Source factor, target factor and operation for the colour, then for alpha. Factors: 0 zero, 1 one, 2
    // source colour, 3 its complement, 4 source alpha, 5 its complement, 6 target colour, 7 its complement, 8
    // target alpha, 9 its complement, 10 source alpha saturated. Operations: 0 add, 1 subtract, 2 subtract
    // reversed, 3 minimum, 4 maximum.
    std::array<int, 6> codes{};
    bool operator==(const UserBlend&) const = default;
};

// What the blend graph does. For `Mix`, `DrawSettings::blendBorder` is the share of the blend graph.
enum class BlendGraphKind { Mix, Wipe, AlphaMask };

struct SceneLight {
    Platform::Light light;
    std::array<bool, ShadowMapSlots> castsShadow{true, true, true};
};

struct PipelineSettings {
    using Addresses = std::array<Platform::Address, Platform::SamplerCount>;

    // BlendSettings
    UserBlend userBlend;
    int alphaTestMode = -1, alphaTestRef = 0; // mode -1: each draw chooses; else a `Platform::Compare`
    bool keepTargetAlpha = false;
    bool ignoreImageColor = false; // draws only the image's shape, in the bright colour
    bool textDrawing = false;      // uses the colours of vertices even while the bright colour is white
    BlendGraphKind blendGraphKind = BlendGraphKind::Wipe;
    IntPoint blendGraphPosition;
    bool blendGraphOnScreen = false; // false: the blend graph moves with the drawn graph

    // SamplingSettings; texture addressing and culling only apply to vertex draws and models
    Addresses addressU = FilledArray<Platform::Address, Platform::SamplerCount>(Platform::Address::Clamp);
    Addresses addressV = addressU;
    int maxAnisotropy = 1;

    // DepthSettings
    Platform::DepthState depth2D{.write = false}, depth3D{.write = false};
    float drawZ = 0;
    int depthBufferGraph = -1; // its depth buffer also serves other targets, up to its own size
    int cullMode = 0;          // 0 draws all faces, 1 skips counterclockwise ones, 2 clockwise ones
    Platform::FillMode fillMode = Platform::FillMode::Solid;

    // ShaderSettings
    int userVertexShader = -1, userPixelShader = -1;
    std::array<int, Platform::SamplerCount> shaderTextures = FilledArray<int, Platform::SamplerCount>(-1);
    uint32_t additive = 0; // 0x00RRGGBB, added by the shaders of models

    // FogSettings
    Platform::FogState fog{.density = 0};

    // LightSettings
    bool lighting = true, specular = true;
    uint32_t ambient = 0;
    std::vector<SceneLight> lights; // in the order of the card's slots

    // MaterialSettings
    Platform::Material material;
    Platform::Float4 materialExtra{};
    bool useMaterialDiffuse = false, useMaterialSpecular = false;

    // TransformSettings; vertices in screen coordinates ignore them
    Mat4D world = Mat4D::Identity(), view = world, projection = world, viewport = world;
    bool inSpace = false; // false: a 2-D projection from pixels of the draw area
    std::optional<Mat4F> textureMatrix;
    double nearClip = 0, farClip = 2000;

    // ShadowSettings
    std::array<int, ShadowMapSlots> shadowMaps{-1, -1, -1};
};

const PipelineSettings& GetPipelineSettings();

// To change any field, call the first, write the field, then call the second with the field's `SettingGroup`.
PipelineSettings& BeginPipelineChange();
int EndPipelineChange(unsigned groups);

// Changes one field, for example `SetPipelineSetting(&PipelineSettings::keepTargetAlpha, true,
// BlendSettings)`.
template <class Value>
int SetPipelineSetting(Value PipelineSettings::*field, const std::type_identity_t<Value>& value,
                       unsigned groups) {
    if constexpr (std::is_scalar_v<Value>)
        if (GetPipelineSettings().*field == value) return 0;
    BeginPipelineChange().*field = value;
    return EndPipelineChange(groups);
}

int SetAlphaTestForDraw(int mode, int reference);
int SetDepthTestFlag3D(bool test);
int SetFogEnableFlag(bool enabled);
int SetUseLighting(bool use);
int SetAdditiveColor(int red, int green, int blue); // 0 to 255
void GetAdditiveColor(int* red, int* green, int* blue);
int SetTextureAddressModeUV(Platform::Address u, Platform::Address v, int sampler = -1); // -1: all
int SetDepthBufferGraph(int graph); // -1 for none; else one that was made with a depth buffer of its own

// A handle below 1 clears the setting.
int SetUserVertexShader(int shader);
int SetUserPixelShader(int shader);
int SetShaderTextureSlot(int slot, int graphOrShadowMap);
int SetShadowMapSlot(int slot, int shadowMap);

} // namespace ReRuv
