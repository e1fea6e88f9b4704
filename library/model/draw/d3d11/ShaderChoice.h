// Chooses the model shaders of the newer back end. All shaders are numbered in one table, which is divided
// into families. Within a family, the digits of a shader's number are its options.
#pragma once

#include "library/model/ModelRecords.h"
#include "library/model/draw/MeshLists.h"
#include "library/model/draw/ModelShaders.h"

namespace ReRuv::D3D11 {

struct ModelShaderChoice {
    int vertexEntry = 0, pixelEntry = 0;
    bool perPixel = false; // lights pixels, because there are too many lights for vertices

    bool operator==(const ModelShaderChoice&) const = default;
};

// The choice depends on the material, and on the card's current lights, fog and shadows.
ModelShaderChoice ChooseModelShaders(const D3D9::Renderer& renderer, const ModelMaterial& material,
                                     int boneSets, MeshPass pass);

int ModelShaderEntryCount();
Platform::ShaderSource ModelShaderSource(int entry);

// Binds the shaders (compiled at their first use), the alpha test and the vertex layout. False, with a line
// in the log, when the shaders can't be made.
bool Model_D3D11_ShaderSetup(D3D9::Renderer& renderer, const ModelMesh& mesh, int boneSets, MeshPass pass);

} // namespace ReRuv::D3D11
