#include "library/model/draw/d3d11/MeshDraw.h"

#include "library/model/DefaultTextures.h"
#include "library/model/VertexFormats.h"
#include "library/model/draw/MeshLists.h"
#include "library/model/draw/MeshMaterial.h"
#include "library/model/draw/d3d11/ShaderChoice.h"

#include <cstring>

namespace ReRuv {
namespace {

class MeshPainter {
public:
    MeshPainter(D3D11::Backend& backend, ModelMesh& mesh)
        : renderer(backend.renderer), cache(renderer.cache), constants(backend.stateCache), mesh(mesh),
          settings(mesh.frame->model->settings) {}

    void Draw(int listIndex) {
        if (!SetupMaterial()) return;
        BindMeshTextures();
        if (!settings.suppressBody) DrawLists(listIndex, MeshPass::Body);
        if (const std::optional<float> width = OutlineWidthOf(renderer, mesh)) {
            SetupOutlineMaterial(*width);
            DrawLists(listIndex, MeshPass::Outline);
        }
    }

private:
    bool SetupMaterial() {
        const std::optional<Platform::Material> colors = ColorsOf(mesh);
        if (!colors) return false;
        cache.SetMaterialParams(*colors, mesh.material->extra);
        cache.SetCulling(IsDrawingShadowMap() ? 0 : mesh.base->cullMode);
        SetBlending();
        constants.SetSpecular(UsesSpecular(mesh, *colors));
        constants.SetUseVertexDiffuse(mesh.base->useVertexDiffuse);
        constants.SetUseVertexSpecular(mesh.base->useVertexSpecular);
        return true;
    }

    // The blending stays that of the body.
    void SetupOutlineMaterial(float width) {
        cache.SetMaterialParams(OutlineColorsOf(mesh), mesh.material->extra);
        cache.SetCulling(CullFrontFaces);
        cache.SetTexture(DiffuseSlot, D3D9::TextureOfHandle(Model_GetWhiteGraph()));
        constants.SetToonOutlineSize(width);
        constants.SetSpecular(false);
    }

    void SetBlending() {
        const int mode = BlendModeOf(mesh);
        if (const auto row = ModelBlendRow(mode, settings.multiplyAlpha && mode != BlendSubtract))
            cache.SetBlend(row->blend);
        const float opacity = float(mesh.BlendParam()) * mesh.effective.opacity / 255;
        SendPixelConstants(renderer, mesh, opacity, settings.multiplyAlpha);
    }

    void BindMeshTextures() {
        constants.SetTextureAddressTransform(TextureTransformOf(mesh));
        for (int slot = 0;
             const Platform::SharedTexture& texture : PrepareShaderTextures(renderer, mesh, true))
            cache.SetTexture(slot++, texture);
    }

    void DrawLists(int listIndex, MeshPass pass) {
        ForEachDrawnList(mesh, listIndex, pass, [&](ModelTriangleList& list) { DrawList(list, pass); });
    }

    void DrawList(const ModelTriangleList& list, MeshPass pass) {
        const int boneSets = BoneSetsOf(mesh, *list.base);
        if (!list.base->place.buffer || !D3D11::Model_D3D11_ShaderSetup(renderer, mesh, boneSets, pass))
            return;
        const auto draw = [&](std::span<const CompactMat4F> matrices, int instances) {
            boneSets ? constants.SetBoneMatrices(matrices) : constants.SetWorldMatrix(matrices.front());
            if (constants.Apply(renderer)) DrawFromBuffers(renderer, list, pass, instances);
        };
        if (list.base->kind != VertexKind::FreeSkin) return ForEachMatrixBatch(mesh, *list.base, draw);
        if (TakeSkinningTurn(*list.base)) SkinMeshOnCpu(list);
        draw({&IdentityModelMatrix, 1}, 1);
    }

    // Position and normal stand at the start of every vertex.
    void SkinMeshOnCpu(const ModelTriangleList& list) {
        ModelTriangleListBase& base = *list.base;
        const ListVertices target = VerticesOf(list);
        const auto stride = size_t(target.stride);
        auto& bytes = base.drawData.skinnedVertices;
        if (bytes.empty()) {
            bytes.resize(base.vertices.size() * stride);
            Model_WriteVertices(bytes, *base.place.buffer->layout, target.stride, base);
        }
        for (size_t vertex = 0; vertex < base.vertices.size(); ++vertex) {
            const PlacedVertex placed = SkinVertex(*mesh.frame, list, vertex);
            std::memcpy(&bytes[vertex * stride], &placed, sizeof placed);
        }
        renderer.device->WriteBuffer(*target.buffer, size_t(target.first) * stride, bytes);
    }

    D3D9::Renderer& renderer;
    D3D9::StateCache& cache;
    D3D11::StateCache& constants;
    ModelMesh& mesh;
    const ModelDrawSettings& settings;
};

} // namespace

void Model_D3D11_DrawMesh(D3D11::Backend& backend, ModelMesh& mesh, int listIndex) {
    MeshPainter(backend, mesh).Draw(listIndex);
}

} // namespace ReRuv
