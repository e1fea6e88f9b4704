// Sends the draw settings to the card before a draw, but only when the settings or the kind of draw have
// changed.
#pragma once

#include "library/graphics/d3d9/TextureStages.h"
#include "library/graphics/d3d9/VertexDeclarations.h"

namespace ReRuv::D3D9 {

struct Renderer;

enum PrepareFlag : unsigned {
    Transparent = 0x1,
    OnWholePixels = 0x2,
    Gouraud = 0x8,
    WithVertexColor = 0x20, // even while the bright colour is white
    WithVertexAlpha = 0x40, // even without blending
    WithFog = 0x80,
    KeepBlendSetup = 0x100,
    WithLighting = 0x200,
    WithSpecular = 0x400,
    InSpace = 0x800,        // uses the depth settings for 3-D
    WithAddresses = 0x1000, // uses the texture addressing of the settings; without it textures are clamped
    KeepShaders = 0x2000,
    WithCulling = 0x4000,
    Textured = 0x8000,
    ImageHasAlpha = 0x10000,
    ImageIsKeyed = 0x20000,
};

inline unsigned FlagsOfDraw(const GraphDraw& draw) {
    const GraphSetupParams& setup = draw.image->setup;
    const unsigned holes = setup.alphaChannel ? ImageHasAlpha : setup.keyed ? ImageIsKeyed : 0u;
    return Textured | holes | (draw.transparent ? Transparent : 0u);
}

SharedTexture TextureOfHandle(int graphOrShadowMap); // the first texture; null for other handles

class DrawPreparation {
public:
    explicit DrawPreparation(Renderer& renderer) : renderer(renderer) {}

    // Set the textures of the following draws; null for none. The next `Prepare` sends them to the card.
    void BindTexture(const SharedTexture& texture) {
        if (boundTexture != texture) Rebind(boundTexture, texture);
    }
    void BindBlendTexture(const SharedTexture& texture) {
        if (blendTexture != texture) Rebind(blendTexture, texture);
    }

    void Prepare(unsigned flags); // does next to nothing when nothing has changed
    void PrepareState(unsigned flags);
    void RefreshLights(); // sends the lights at once; a lit draw does so by itself

    // Prepares a draw with the user's shaders and texture slots, and enables the constant layer of the
    // filters or that of the user. False without a pixel shader.
    bool PrepareUserShaderState(unsigned flags, const VertexLayout& layout, bool filterConstants);

    // Applies the caller's own blending, textures and stages until the next `Prepare`. With `texturesOnly`,
    // the stages and the pixel shader stay; without it, the pixel shader is unbound.
    void SetTextureStages(const StageDescription& description, bool texturesOnly = false);

    void Invalidate() { blendParamsChanged = true; } // makes the next draw work out blending and stages again

    // Replaces the blend mode of the settings; `nullopt` returns to it.
    void OverrideBlendMode(std::optional<int> mode) {
        blendModeInForce = mode;
        Invalidate();
    }

    unsigned changedSettings = AllSettings; // the groups that no preparation has applied yet

private:
    void Rebind(SharedTexture& bound, const SharedTexture& texture);
    void PrepareLighting(unsigned flags);
    void PrepareDepth(unsigned flags);
    void PrepareBlending(unsigned flags);
    void PrepareSamplers(unsigned flags);
    BlendSetup WantedSetup(unsigned flags) const;
    void ApplyStages();
    void ApplyTextures();
    void AddShadowMaps(StageDescription& description);
    void ApplyTextureStages(const StageDescription& description, bool texturesOnly);

    Renderer& renderer;
    SharedTexture boundTexture, blendTexture;
    BlendSetup setup;
    StageCircumstances circumstances;
    int textureStage = 0, blendTextureStage = -1;
    bool blendParamsChanged = true, texturesChanged = true;
    bool lightsChanged = true;
    std::optional<int> blendModeInForce;
    unsigned lastPrepareFlags = 0;
};

} // namespace ReRuv::D3D9
