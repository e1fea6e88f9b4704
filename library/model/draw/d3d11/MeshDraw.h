// Draws a mesh on the newer back end: always from its buffers and by shaders. The processor skins only free
// skins, into their buffers. A list without a buffer, or without shaders, is left out.
#pragma once

#include "library/graphics/d3d11/Backend.h"
#include "library/model/ModelRecords.h"

namespace ReRuv {

void Model_D3D11_DrawMesh(D3D11::Backend& backend, ModelMesh& mesh, int listIndex);

} // namespace ReRuv
