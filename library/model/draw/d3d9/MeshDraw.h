// Draws a mesh on the older back end. A list goes by the shader route, from its buffers, whenever it can;
// else by the fixed function, from memory, and the processor skins it and lights its toon material. Only
// shaders place the instances of a pack: the fixed function draws such a list once, where the model has it.
#pragma once

#include "library/graphics/d3d9/Renderer.h"
#include "library/model/ModelRecords.h"

namespace ReRuv {

void Model_D3D9_DrawMesh(D3D9::Renderer& renderer, ModelMesh& mesh, int listIndex);

} // namespace ReRuv
