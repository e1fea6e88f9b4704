/*
 * Draws one mesh: its material is set once, then the body and, where wanted, the outline go
 * through a Pass of their own. For each list a pass tries the shader route first and falls back to
 * the fixed function when that route declines. Textures are set when the first list settles on a
 * route, and again when a later list takes the other one. Both passes share one MeshWork, which
 * carries the stage description and shader numbers from the material setup to the texture setup
 * and the draws.
 */
#include "library/model/draw/d3d9/MeshDraw.h"

#include "library/graphics/Transforms.h"
#include "library/graphics/d3d9/RegisterLayout.h"
#include "library/model/draw/MeshLists.h"
#include "library/model/draw/MeshMaterial.h"
#include "library/model/draw/d3d9/CpuVertices.h"
#include "library/model/draw/d3d9/MeshState.h"

namespace ReRuv {
namespace {

using namespace D3D9;

// Draws the body or the outline of a mesh whose material is already set.
class Pass {
public:
    Pass(Renderer& renderer, ModelMesh& mesh, MeshWork& work, MeshPass pass, float outlineWidth = 0)
        : renderer(renderer), mesh(mesh), work(work), pass(pass), outlineWidth(outlineWidth) {}

    void Draw(int listIndex) {
        ForEachDrawnList(mesh, listIndex, pass, [&](ModelTriangleList& list) {
            if (!DrawByShaders(list)) DrawByFixedFunction(list);
        });
    }

private:
    void TakeRoute(MeshRoute wanted) {
        // The route starts empty, so the first list to get here sets the textures. Later lists on
        // the same route reuse them: the order shaders, shaders, fixed function costs two setups.
        if (std::exchange(route, wanted) == wanted) return;
        const auto setup =
            pass == MeshPass::Body ? Model_D3D9_SetupMeshTextures : Model_D3D9_SetupOutlineTextures;
        setup(renderer, work, mesh, wanted);
    }

    bool DrawByShaders(const ModelTriangleList& list) {
        const ModelTriangleListBase& base = *list.base;
        if (!base.place.buffer || base.kind == VertexKind::FreeSkin) return false;
        // The bone digit goes into a copy, so `work.variants` stays right for the next list.
        // Selection comes before TakeRoute, so a list that fails here causes no change of
        // textures.
        if (!ModelShader_Select(renderer, WithBoneSets(work.variants, BoneSetsOf(mesh, base)))) return false;
        renderer.cache.BindVertexDeclaration(*base.place.buffer->layout);
        TakeRoute(MeshRoute::Shaders);
        ForEachMatrixBatch(mesh, base, [&](std::span<const CompactMat4F> matrices, int instances) {
            renderer.constants.Write(RegisterKind::VertexFloat, BaseLayer, VertexRegister::World,
                                     std::as_bytes(matrices));
            DrawFromBuffers(renderer, list, pass, instances);
        });
        return true;
    }

    void DrawByFixedFunction(ModelTriangleList& list) {
        ModelTriangleListBase& base = *list.base;
        if (!Model_D3D9_CreateCpuVertices(base)) return;
        if (pass == MeshPass::Outline && !Model_D3D9_CreateCpuOutlineVertices(base)) return;
        const bool isRigid = base.kind == VertexKind::Rigid;
        // The card places a rigid list by the matrix of its frame. Other kinds come out of the
        // skinning already placed, and any matrix but the identity would move them a second time.
        const Mat4F world = isRigid ? CompactMat4FToMat4F(mesh.frame->localToWorld) : Mat4F::Identity();
        Graphics_Transform_SetWorldMatrixDirect(world);
        TakeRoute(MeshRoute::FixedFunction);
        // An earlier list may have left shaders bound, and the card would use them instead of the
        // fixed function.
        renderer.cache.UnbindVertexShader();
        renderer.cache.UnbindPixelShader();

        PlaceCpuVertices(*mesh.frame, list);
        if (pass == MeshPass::Outline) {
            PlaceCpuOutlineVertices(base, outlineWidth, mesh.material->outlineColor);
            return Send(base, DeclarationByFormatCode(Colored3D), std::span(base.drawData.outlineVertices));
        }
        if (mesh.material->base->IsToon()) Model_D3D9_ComputeToonLighting(renderer, mesh, base, world);
        Send(base, ModelDeclaration(false, 0, CpuVertex::UvSets), std::span(base.drawData.cpuVertices));
    }

    template <class Vertex>
    void Send(const ModelTriangleListBase& list, const VertexLayout& layout, std::span<Vertex> vertices) {
        renderer.cache.SetVertexFVF(layout);
        renderer.device->DrawIndexed(Primitive::Triangles, std::as_bytes(vertices), sizeof(Vertex),
                                     std::as_bytes(IndicesOf(list, pass)), Platform::IndexSize::Bits16);
        ++renderer.drawCallCount;
    }

    Renderer& renderer;
    ModelMesh& mesh;
    MeshWork& work;
    const MeshPass pass;
    const float outlineWidth;
    std::optional<MeshRoute> route; // the route for which textures are set
};

} // namespace

void Model_D3D9_DrawMesh(Renderer& renderer, ModelMesh& mesh, int listIndex) {
    MeshWork work;
    // Leaving here also skips the outline and the reset of lighting at the end, which needs no
    // reset because a refused setup has changed nothing.
    if (!Model_D3D9_SetupMeshMaterial(renderer, work, mesh)) return;
    if (!mesh.frame->model->settings.suppressBody) Pass(renderer, mesh, work, MeshPass::Body).Draw(listIndex);
    if (const std::optional<float> width = OutlineWidthOf(renderer, mesh)) {
        Model_D3D9_SetupOutlineMaterial(renderer, work, mesh, *width);
        // A new Pass has no route yet, so the outline sets its own textures even if its lists take
        // the same route as the body's.
        Pass(renderer, mesh, work, MeshPass::Outline, *width).Draw(listIndex);
    }
    renderer.cache.SetLighting(renderer.pipeline.lighting); // toon and special materials have switched it off
}

} // namespace ReRuv
