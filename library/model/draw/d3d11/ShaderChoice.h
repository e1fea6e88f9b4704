// The model shaders of the newer back end: one table of entries, in families. Inside its family, the digits
// of an entry's number say what it does.
#pragma once

#include "library/model/ModelRecords.h"
#include "library/model/draw/MeshLists.h"
#include "library/model/draw/ModelShaders.h"

namespace ReRuv::D3D11 {

struct ModelShaderChoice {
    int vertexEntry = 0, pixelEntry = 0;
    bool perPixel = false; // there are too many lights for vertices

    bool operator==(const ModelShaderChoice&) const = default;
};

// By the material, and by lights, fog and shadows as the card is set now.
ModelShaderChoice ChooseModelShaders(const D3D9::Renderer& renderer, const ModelMaterial& material,
                                     int boneSets, MeshPass pass);

int ModelShaderEntryCount();
Platform::ShaderSource ModelShaderSource(int entry);

// Binds shaders, which are made at their first use, alpha test and vertex layout. False, with a line in the
// log: the list can't be drawn.
bool Model_D3D11_ShaderSetup(D3D9::Renderer& renderer, const ModelMesh& mesh, int boneSets, MeshPass pass);

} // namespace ReRuv::D3D11
