// Works out how a draw is coloured and blended. `DrawPreparation` sends the result to the card.
#pragma once

#include "library/graphics/DrawSettings.h"
#include "library/graphics/PipelineSettings.h"
#include "library/graphics/d3d9/Shaders.h"

namespace ReRuv::D3D9 {

// How a colour is changed before it is blended.
enum StageType {
    PlainType,
    WeightedType, // fades to white as its alpha falls
    InverseType,
    FourfoldType,
    PremultipliedType, // this and the next two multiply the colour by the vertex's alpha
    PremultipliedInverseType,
    PremultipliedFourfoldType,
};

// Further blend modes that only the back end uses.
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
    int stageCount = 0; // later stages are disabled and have no texture
    std::array<Stage, Platform::SamplerCount> stages;
};

// The draw settings that affect blending and texture stages.
struct BlendSetup {
    int mode = BlendNone;
    UserBlend user;
    bool textureAlphaTest = false, textureAlphaBlend = false; // how the texture's alpha is used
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
    StageDescription description;      // the textures aren't filled in yet
    std::optional<BasicShader> shader; // if set, replaces the stages
    int textureStage = 0, blendTextureStage = -1;
    bool suppressDraw = false;
};

StagePlan PlanStages(const BlendSetup& setup, const StageCircumstances& circumstances);

} // namespace ReRuv::D3D9
