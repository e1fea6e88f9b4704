/*
 * Passes the draw of a mesh to the active back end, trying the newer one first.
 */
#include "library/model/DeferredDraw.h"

#include "library/graphics/d3d11/Backend.h"
#include "library/model/draw/d3d11/MeshDraw.h"
#include "library/model/draw/d3d9/MeshDraw.h"

namespace ReRuv {

void Model_DrawMesh(ModelMesh& mesh, int listIndex) {
    // Lets `TakeSkinningTurn` succeed once more for each list in this draw.
    for (ModelTriangleList& list : mesh.lists) list.base->drawData.skinnedForThisDraw = false;
    if (D3D11::Backend* newer = D3D11::ActiveBackend())
        Model_D3D11_DrawMesh(*newer, mesh, listIndex);
    else if (D3D9::Renderer* older = D3D9::ActiveRenderer())
        Model_D3D9_DrawMesh(*older, mesh, listIndex);
}

} // namespace ReRuv
