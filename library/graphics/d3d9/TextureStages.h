// How a draw is coloured and blended: rules over plain values, which `DrawPreparation` hands to the card.
#pragma once

#include "library/graphics/DrawSettings.h"
#include "library/graphics/PipelineSettings.h"
#include "library/graphics/d3d9/Shaders.h"

namespace ReRuv::D3D9 {

// What happens to a colour before it is blended.
enum StageType {
    PlainType,
    WeightedType, // fades to white as its alpha falls
    InverseType,
    FourfoldType,
    PremultipliedType, // these three are also multiplied by the alpha of the vertex
    PremultipliedInverseType,
    PremultipliedFourfoldType,
};

// Rows of the blend table that the back end chooses by itself.
constexpr int BlendAddForSubtract = 5, BlendKeepTarget = 8, BlendReverseSubtract = 16;

struct BlendRow {
    Platform::BlendState blend;
    StageType type = PlainType;
    bool skipsClearTexels = false;
};
BlendRow BlendRowOf(int mode, const UserBlend& user); // an unknown mode leaves the target as it is

struct StageDescription {
    struct Stage {
        int handle = -1; // a graph or a shadow map, for callers that have no texture at hand
        SharedTexture texture;
        Platform::TextureStage state;
    };

    Platform::AlphaTest alphaTest;
    Platform::BlendState blend;
    uint32_t textureFactor = 0xFFFFFFFF;
    int stageCount = 0; // those behind it are disabled and have no texture
    std::array<Stage, Platform::SamplerCount> stages;
};

// The draw settings as far as they choose blending and stages.
struct BlendSetup {
    int mode = BlendNone;
    UserBlend user;
    bool textureAlphaTest = false, textureAlphaBlend = false; // what becomes of the texture's alpha
    int alphaTestMode = -1, alphaTestRef = 0;
    bool ignoreTextureColor = false, useVertexAlpha = false, useVertexColor = false, keepDestAlpha = false;
    BlendGraphKind blendTextureType = BlendGraphKind::Wipe;
    int mixRatio = 0, wipeThreshold = 0, wipeBorder = 0;

    bool operator==(const BlendSetup&) const = default;
};

struct StageCircumstances {
    bool textured = false, blendTextured = false;
    bool targetHasAlpha = false, depthTest = false;
    bool canSubtract = true, shaders = true;

    bool operator==(const StageCircumstances&) const = default;
};

struct StagePlan {
    StageDescription description;      // still without textures
    std::optional<BasicShader> shader; // in place of the stages
    int textureStage = 0, blendTextureStage = -1;
    bool suppressDraw = false;
};

StagePlan PlanStages(const BlendSetup& setup, const StageCircumstances& circumstances);

} // namespace ReRuv::D3D9
