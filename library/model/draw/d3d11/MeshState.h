// Sets the states for drawing a mesh on the newer back end, except for its matrices.
#pragma once

#include "library/graphics/d3d11/Backend.h"
#include "library/model/ModelRecords.h"

namespace ReRuv {

// False, with nothing changed, for a mesh that is too transparent to be drawn.
bool Model_D3D11_SetupMaterial(D3D11::Backend& backend, const ModelMesh& mesh);
void Model_D3D11_BindMeshTextures(D3D11::Backend& backend, const ModelMesh& mesh);
void Model_D3D11_SetupOutlineMaterial(D3D11::Backend& backend, const ModelMesh& mesh, float width);

// Skins a free skin, and writes its vertices in world coordinates to its buffer, once for each draw of its
// mesh. -1 without memory; the buffer is then unchanged.
int Model_D3D11_SkinMeshOnCpu(D3D9::Renderer& renderer, const ModelFrame& frame,
                              const ModelTriangleList& list);

} // namespace ReRuv
