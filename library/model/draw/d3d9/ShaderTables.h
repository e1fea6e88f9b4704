// The model shaders of the older back end. Each has a number in one of four tables, and the digits of the
// number are its options. The tables are empty at first; while they are, the fixed-function pipeline draws
// all models.
#pragma once

#include "library/model/draw/ModelShaders.h"

namespace ReRuv::D3D9 {

// Shader model 2.0 lights vertices, with up to three lights; 3.0 lights pixels, with up to six.
enum ModelShaderTable { Vertex20, Pixel20, Vertex30, Pixel30 };

struct ModelShaderVariants {
    std::array<int, 4> numbers{}; // one for each table; negative: no shader is wanted
    bool manyLights = false;      // prefers the 3.0 pair

    bool operator==(const ModelShaderVariants&) const = default;
};

// `ModelShader_UpdateVariant` sets the digits for the card's current lights, fog and shadows. The others add
// the digits for a material or for bones, or give the numbers for outlines.
ModelShaderVariants ModelShader_UpdateVariant(const Renderer& renderer);
ModelShaderVariants WithMaterial(ModelShaderVariants variants, const ModelMaterial& material, bool specular);
ModelShaderVariants WithBoneSets(ModelShaderVariants variants, int boneSets);
ModelShaderVariants OutlineVariants(const Renderer& renderer);

// Binds a pair of shaders, compiled at its first use. False when neither the 2.0 nor the 3.0 pair can be
// made.
bool ModelShader_Select(Renderer& renderer, const ModelShaderVariants& variants);

// Sets the function that gives the source of each shader in the tables; null empties the tables. Shaders that
// are already compiled stay until the device is closed.
using ModelShaderCode = std::optional<Platform::ShaderSource> (*)(ModelShaderTable table, int number);
void FillModelShaderTables(ModelShaderCode code);
std::optional<Platform::ShaderSource> LibraryModelShaderCode(ModelShaderTable table, int number);

} // namespace ReRuv::D3D9
