// The states under which the newer back end draws a mesh. Its matrices go straight to `D3D11::StateCache`.
#pragma once

#include "library/graphics/d3d11/Backend.h"
#include "library/model/ModelRecords.h"

namespace ReRuv {

// False, with nothing changed, for a mesh that is too transparent to be drawn.
bool Model_D3D11_SetupMaterial(D3D11::Backend& backend, const ModelMesh& mesh);
void Model_D3D11_BindMeshTextures(D3D11::Backend& backend, const ModelMesh& mesh);
void Model_D3D11_SetupOutlineMaterial(D3D11::Backend& backend, const ModelMesh& mesh, float width);

// Writes a free skin, as it stands in the world, into its buffer: once for each draw of its mesh. -1 without
// memory; the buffer then keeps what it had.
int Model_D3D11_SkinMeshOnCpu(D3D9::Renderer& renderer, const ModelFrame& frame,
                              const ModelTriangleList& list);

} // namespace ReRuv
