/*
 * Draws the body of a mesh and then its outline, one triangle list at a time. Material states and
 * textures are set once for each pass and shared by its lists, while DrawList chooses shaders for
 * each list, because they depend on its number of bone sets. The outline must come last, since its
 * setup replaces states that the body needs.
 */
#include "library/model/draw/d3d11/MeshDraw.h"

#include "library/model/DefaultTextures.h"
#include "library/model/draw/MeshMaterial.h"
#include "library/model/draw/d3d11/MeshState.h"
#include "library/model/draw/d3d11/ShaderChoice.h"

namespace ReRuv {
namespace {

void DrawList(D3D11::Backend& backend, const ModelMesh& mesh, const ModelTriangleList& list, MeshPass pass) {
    D3D9::Renderer& renderer = backend.renderer;
    D3D11::StateCache& constants = backend.stateCache;
    const int boneSets = BoneSetsOf(mesh, *list.base);
    if (!list.base->place.buffer || !D3D11::Model_D3D11_ShaderSetup(renderer, mesh, boneSets, pass)) return;

    const auto draw = [&](std::span<const CompactMat4F> matrices, int instances) {
        boneSets ? constants.SetBoneMatrices(matrices) : constants.SetWorldMatrix(matrices.front());
        if (constants.Apply(renderer)) DrawFromBuffers(renderer, list, pass, instances);
    };
    if (list.base->kind != VertexKind::FreeSkin) return ForEachMatrixBatch(mesh, *list.base, draw);
    // The processor has already applied the frames' matrices to these vertices, so they are drawn
    // with the identity matrix.
    Model_D3D11_SkinMeshOnCpu(renderer, *mesh.frame, list);
    draw({&IdentityModelMatrix, 1}, 1);
}

} // namespace

void Model_D3D11_DrawMesh(D3D11::Backend& backend, ModelMesh& mesh, int listIndex) {
    const auto drawLists = [&](MeshPass pass) {
        ForEachDrawnList(mesh, listIndex, pass, [&](auto& list) { DrawList(backend, mesh, list, pass); });
    };
    // A mesh that is too transparent gets no outline either.
    if (!Model_D3D11_SetupMaterial(backend, mesh)) return;
    Model_D3D11_BindMeshTextures(backend, mesh);
    if (!mesh.frame->model->settings.suppressBody) drawLists(MeshPass::Body);

    const std::optional<float> width = OutlineWidthOf(backend.renderer, mesh);
    if (!width) return;
    Model_D3D11_SetupOutlineMaterial(backend, mesh, *width);
    // Without this, the mesh's own diffuse texture would stay bound from the body.
    backend.renderer.cache.SetTexture(DiffuseSlot, D3D9::TextureOfHandle(Model_GetWhiteGraph()));
    drawLists(MeshPass::Outline);
}

} // namespace ReRuv
