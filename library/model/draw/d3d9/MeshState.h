// The states under which the older back end draws a mesh: first its material, then for each route its
// textures.
#pragma once

#include "library/model/ModelRecords.h"
#include "library/model/draw/d3d9/ShaderTables.h"

namespace ReRuv {

enum class MeshRoute { FixedFunction, Shaders };

// What a material leaves for its textures and lists.
struct MeshWork {
    D3D9::StageDescription description;
    D3D9::ModelShaderVariants variants;
    bool specular = false;
};

// False, with nothing changed, for a mesh that is too transparent to be drawn.
bool Model_D3D9_SetupMeshMaterial(D3D9::Renderer& renderer, MeshWork& work, const ModelMesh& mesh);
void Model_D3D9_SetupMeshTextures(D3D9::Renderer& renderer, MeshWork& work, const ModelMesh& mesh,
                                  MeshRoute route);

// After the material of the body.
void Model_D3D9_SetupOutlineMaterial(D3D9::Renderer& renderer, MeshWork& work, const ModelMesh& mesh,
                                     float width);
void Model_D3D9_SetupOutlineTextures(D3D9::Renderer& renderer, MeshWork& work, const ModelMesh& mesh,
                                     MeshRoute route);

} // namespace ReRuv
