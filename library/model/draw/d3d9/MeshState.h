// Sets the states for drawing a mesh on the older back end: first its material, then its textures for the
// route by which it is drawn.
#pragma once

#include "library/model/ModelRecords.h"
#include "library/model/draw/d3d9/ShaderTables.h"

namespace ReRuv {

enum class MeshRoute { FixedFunction, Shaders };

// Values that the setup of the material passes on to the textures and the draws.
struct MeshWork {
    D3D9::StageDescription description;
    D3D9::ModelShaderVariants variants;
    bool specular = false;
};

// False, with nothing changed, for a mesh that is too transparent to be drawn.
bool Model_D3D9_SetupMeshMaterial(D3D9::Renderer& renderer, MeshWork& work, const ModelMesh& mesh);
void Model_D3D9_SetupMeshTextures(D3D9::Renderer& renderer, MeshWork& work, const ModelMesh& mesh,
                                  MeshRoute route);

// Call these after the body's material was set.
void Model_D3D9_SetupOutlineMaterial(D3D9::Renderer& renderer, MeshWork& work, const ModelMesh& mesh,
                                     float width);
void Model_D3D9_SetupOutlineTextures(D3D9::Renderer& renderer, MeshWork& work, const ModelMesh& mesh,
                                     MeshRoute route);

} // namespace ReRuv
