/*
 * Sets the material, blending, culling and textures for the two passes of a mesh, and skins free
 * skins on the processor. The body's setup comes first, and the outline's then replaces the
 * colours, culling, blending and specular state. Skinned vertices are kept in a copy in memory,
 * which is updated and then written to the buffer as a whole.
 */
#include "library/model/draw/d3d11/MeshState.h"

#include "library/model/VertexFormats.h"
#include "library/model/draw/MeshMaterial.h"

#include <cstring>

namespace ReRuv {
namespace {

void SetBlending(D3D9::Renderer& renderer, const ModelMesh& mesh, MeshPass pass) {
    const int mode = BlendModeOf(mesh);
    // Subtractive blending keeps its plain row even when the model asks for multiplied alpha.
    const bool premultiplied = mesh.frame->model->settings.multiplyAlpha && mode != BlendSubtract;
    const D3D9::BlendRow row = ModelBlendRow(renderer, mode, premultiplied);
    renderer.cache.SetBlend(row.blend);
    // A blend parameter of 128 with an effective opacity of 0.5 gives 128 * 0.5 / 255, about 0.25.
    SendPixelConstants(renderer, mesh, pass, float(mesh.BlendParam()) * mesh.effective.opacity / 255,
                       row.type);
}

} // namespace

bool Model_D3D11_SetupMaterial(D3D11::Backend& backend, const ModelMesh& mesh) {
    // This check comes before the first change of state, so that a skipped mesh leaves the cache
    // as it was.
    const std::optional<Platform::Material> colors = ColorsOf(mesh);
    if (!colors) return false;
    D3D9::Renderer& renderer = backend.renderer;
    renderer.cache.SetMaterialParams(*colors, mesh.material->extra);
    renderer.cache.SetCulling(CullModeOf(mesh));
    SetBlending(renderer, mesh, MeshPass::Body);
    backend.stateCache.SetSpecular(UsesSpecular(mesh, *colors));
    backend.stateCache.SetUseVertexDiffuse(mesh.base->useVertexDiffuse);
    backend.stateCache.SetUseVertexSpecular(mesh.base->useVertexSpecular);
    return true;
}

void Model_D3D11_BindMeshTextures(D3D11::Backend& backend, const ModelMesh& mesh) {
    backend.stateCache.SetTextureAddressTransform(TextureTransformOf(mesh));
    const SlotTextures textures = PrepareShaderTextures(backend.renderer, mesh, true);
    for (int slot = 0; const Platform::SharedTexture& texture : textures)
        backend.renderer.cache.SetTexture(slot++, texture);
}

void Model_D3D11_SetupOutlineMaterial(D3D11::Backend& backend, const ModelMesh& mesh, float width) {
    D3D9::Renderer& renderer = backend.renderer;
    renderer.cache.SetMaterialParams(OutlineColorsOf(mesh), mesh.material->extra);
    // The enlarged mesh would cover the body if its front faces were drawn.
    renderer.cache.SetCulling(CullFrontFaces);
    SetBlending(renderer, mesh, MeshPass::Outline);
    backend.stateCache.SetToonOutlineSize(width);
    backend.stateCache.SetSpecular(false);
}

int Model_D3D11_SkinMeshOnCpu(D3D9::Renderer& renderer, const ModelFrame& frame,
                              const ModelTriangleList& list) {
    ModelTriangleListBase& base = *list.base;
    const ListVertices target = VerticesOf(list);
    const auto stride = size_t(target.stride);
    auto& bytes = base.drawData.skinnedVertices;
    // The first call writes whole vertices in the buffer's layout. Later calls replace just the
    // placed fields at the start of each vertex, so the other fields keep their values.
    if (bytes.empty()) {
        if (!TryResize(bytes, base.vertices.size() * stride)) return -1;
        Model_WriteVertices(bytes, *base.place.buffer->layout, target.stride, base);
    }
    // When the list has had its turn in this draw, the buffer already holds the right vertices,
    // and the outline can use what the body wrote.
    if (!TakeSkinningTurn(base)) return 0;
    for (size_t vertex = 0; vertex < base.vertices.size(); ++vertex) {
        const PlacedVertex placed = SkinVertex(frame, list, vertex); // every layout begins with these fields
        std::memcpy(&bytes[vertex * stride], &placed, sizeof placed);
    }
    // The list starts at its own first vertex in the buffer: with a stride of 32 and a first
    // vertex of 100, at byte 3200.
    renderer.device->WriteBuffer(*target.buffer, size_t(target.first) * stride, bytes);
    return 0;
}

} // namespace ReRuv
