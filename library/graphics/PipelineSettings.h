// The draw settings that only a graphics card heeds. `ResetDrawSettings` resets them too. Every setter may be
// called at any time; it gives 0, or -1 for a value that it refuses.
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
    // Source factor, target factor and operation for the colour, then for alpha. Factors: 0, 1, then each
    // with its complement the source's colour and alpha, the target's colour and alpha; 10 is the source's
    // alpha, saturated. Operations: add, subtract, subtract reversed, minimum, maximum.
    std::array<int, 6> codes{};
    bool operator==(const UserBlend&) const = default;
};

// What the blend graph does. A mix takes `DrawSettings::blendBorder` as the share of the blend graph.
enum class BlendGraphKind { Mix, Wipe, AlphaMask };

struct SceneLight {
    Platform::Light light;
    std::array<bool, ShadowMapSlots> castsShadow{true, true, true};
};

struct PipelineSettings {
    using Addresses = std::array<Platform::Address, Platform::SamplerCount>;

    // BlendSettings
    UserBlend userBlend;
    int alphaTestMode = -1, alphaTestRef = 0; // -1: as each draw needs it; else a `Platform::Compare`
    bool keepTargetAlpha = false;
    bool ignoreImageColor = false; // only the image's shape, in the bright colour
    bool textDrawing = false;      // the colours of vertices count, even while the bright colour is white
    BlendGraphKind blendGraphKind = BlendGraphKind::Wipe;
    IntPoint blendGraphPosition;
    bool blendGraphOnScreen = false; // else it moves with the drawn graph

    // SamplingSettings; the addresses, like the culling, are for lists of vertices and for models
    Addresses addressU = FilledArray<Platform::Address, Platform::SamplerCount>(Platform::Address::Clamp);
    Addresses addressV = addressU;
    int maxAnisotropy = 1;

    // DepthSettings
    Platform::DepthState depth2D{.write = false}, depth3D{.write = false};
    float drawZ = 0;
    int depthBufferGraph = -1; // lends its depth buffer to targets that are no larger
    int cullMode = 0;          // leaves out: 0 nothing, 1 what runs counterclockwise, 2 clockwise
    Platform::FillMode fillMode = Platform::FillMode::Solid;

    // ShaderSettings
    int userVertexShader = -1, userPixelShader = -1;
    std::array<int, Platform::SamplerCount> shaderTextures = FilledArray<int, Platform::SamplerCount>(-1);
    uint32_t additive = 0; // 0x00RRGGBB that the shaders of models add

    // FogSettings
    Platform::FogState fog{.density = 0};

    // LightSettings
    bool lighting = true, specular = true;
    uint32_t ambient = 0;
    std::vector<SceneLight> lights; // those that shine

    // MaterialSettings
    Platform::Material material;
    Platform::Float4 materialExtra{};
    bool useMaterialDiffuse = false, useMaterialSpecular = false;

    // TransformSettings; vertices on the screen heed none
    Mat4D world = Mat4D::Identity(), view = world, projection = world, viewport = world;
    bool inSpace = false; // false: the projection only turns pixels into the draw area
    std::optional<Mat4F> textureMatrix;
    double nearClip = 0, farClip = 2000;

    // ShadowSettings
    std::array<int, ShadowMapSlots> shadowMaps{-1, -1, -1};
};

const PipelineSettings& GetPipelineSettings();

// For a change of any field: the call before it, and the one after it with the field's group.
PipelineSettings& BeginPipelineChange();
int EndPipelineChange(unsigned groups);

//     SetPipelineSetting(&PipelineSettings::keepTargetAlpha, true, BlendSettings);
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

// A handle below 1 stands for none.
int SetUserVertexShader(int shader);
int SetUserPixelShader(int shader);
int SetShaderTextureSlot(int slot, int graphOrShadowMap);
int SetShadowMapSlot(int slot, int shadowMap);

} // namespace ReRuv
