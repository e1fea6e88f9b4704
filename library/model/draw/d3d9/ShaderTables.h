// The model shaders of the older back end. Each has a number in one of four tables, whose digits say what it
// does. The tables begin empty, and while they are, the fixed function draws every model.
#pragma once

#include "library/model/draw/ModelShaders.h"

namespace ReRuv::D3D9 {

// Shader model 2.0 lights vertices, with up to three lights; 3.0 lights pixels, with up to six.
enum ModelShaderTable { Vertex20, Pixel20, Vertex30, Pixel30 };

struct ModelShaderVariants {
    std::array<int, 4> numbers{}; // by table; negative: no shader is wanted
    bool manyLights = false;      // the 3.0 pair comes first

    bool operator==(const ModelShaderVariants&) const = default;
};

// The digits of lights, fog and shadows, as the card is set now.
ModelShaderVariants ModelShader_UpdateVariant(const Renderer& renderer);
ModelShaderVariants WithMaterial(ModelShaderVariants variants, const ModelMaterial& material, bool specular);
ModelShaderVariants WithBoneSets(ModelShaderVariants variants, int boneSets);
ModelShaderVariants OutlineVariants(const Renderer& renderer);

// Binds a pair, which is made at its first use. False when neither can be had.
bool ModelShader_Select(Renderer& renderer, const ModelShaderVariants& variants);

// What the tables hold; null empties them. Shaders that were made stay until their device goes.
using ModelShaderCode = std::optional<Platform::ShaderSource> (*)(ModelShaderTable table, int number);
void FillModelShaderTables(ModelShaderCode code);
std::optional<Platform::ShaderSource> LibraryModelShaderCode(ModelShaderTable table, int number);

} // namespace ReRuv::D3D9
