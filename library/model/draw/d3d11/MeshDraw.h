// Draws a mesh on the newer back end, always from vertex buffers and with shaders. Only free skins are
// skinned by the processor, which writes them to their buffers. A list without a buffer or shaders is left
// out.
#pragma once

#include "library/graphics/d3d11/Backend.h"
#include "library/model/ModelRecords.h"

namespace ReRuv {

void Model_D3D11_DrawMesh(D3D11::Backend& backend, ModelMesh& mesh, int listIndex);

} // namespace ReRuv
