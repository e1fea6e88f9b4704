// Draws a mesh on the older back end. If possible, a list is drawn by shaders from its vertex buffer.
// Otherwise the fixed-function pipeline draws it from main memory, and the processor does the skinning and
// the lighting of toon materials. Only shaders can draw several instances (`packDraw`); the fixed function
// draws such a list once, in its place in the model.
#pragma once

#include "library/graphics/d3d9/Renderer.h"
#include "library/model/ModelRecords.h"

namespace ReRuv {

void Model_D3D9_DrawMesh(D3D9::Renderer& renderer, ModelMesh& mesh, int listIndex);

} // namespace ReRuv
