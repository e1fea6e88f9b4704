/*
 * Keeps at most one model waiting, and draws it when the renderer or a caller asks for it.
 * `Model_Draw` stores the handle and leaves a callback in the renderer.
 * `Model_FlushPendingModelDraw` takes the handle back, gathers and sorts the visible meshes, and
 * draws them between `Model_BeginDraw` and `Model_EndDraw`, which set the card's state and restore
 * what other draws rely on. The mesh list is shared by all models, so each gathering overwrites
 * the one before.
 */
#include "library/model/DeferredDraw.h"

#include "library/graphics/DrawSteps.h"
#include "library/graphics/Lighting.h"
#include "library/graphics/Transforms.h"
#include "library/graphics/d3d9/Renderer.h"
#include "library/model/DrawColors.h"
#include "library/model/ModelHandles.h"
#include "library/model/ShapeRefresh.h"

#include <algorithm>

namespace ReRuv {
namespace {

using D3D9::Renderer;

constexpr int AnisotropicSamplers = 3;

int waitingModel = -1;
TrackedVector<ModelMesh*> drawList;

bool IsOutOfView(const ModelFrame& frame) {
    // These are drawn without a test of their box.
    if (frame.model->base->packDraw || frame.base->alwaysDraw) return false;
    const Vec3F low = frame.base->boxMinimum, high = frame.base->boxMaximum;
    const Mat4F toWorld = CompactMat4FToMat4F(frame.localToWorld);
    std::array<Vec3F, 8> corners;
    for (size_t i = 0; i < corners.size(); ++i) {
        // The three bits of `i` choose between the low and the high side for x, y and z: 5, which
        // is binary 101, gives high x, low y and high z.
        const Vec3F corner{i & 1 ? high.x : low.x, i & 2 ? high.y : low.y, i & 4 ? high.z : low.z};
        corners[i] = corner.Transform(toWorld);
    }
    return Graphics_Camera_IsBoxOutsideView(corners);
}

// The sort key of a mesh. A model sorted by material uses the material's index alone, so
// transparency doesn't affect its order. Otherwise opaque meshes get 0, semi-transparent ones of
// group 0 get 1, and those of other groups 2. Sorting asks for the key repeatedly, which is cheap
// because the transparency is cached.
int TurnOf(ModelMesh* mesh) {
    if (mesh->frame->model->base->sortByMaterial) return mesh->base->material;
    return !IsSemiTransparent(*mesh) ? 0 : mesh->base->transparentGroup == 0 ? 1 : 2;
}

// States that a model's draw changes and must restore for other draws.
struct SavedState {
    unsigned layerMask;
    uint32_t additive;
    bool inSpace;
};

SavedState Model_BeginDraw(Renderer& renderer, const ModelDrawSettings& settings) {
    const SavedState saved{renderer.constants.LayerMask(), renderer.pipeline.additive,
                           renderer.pipeline.inSpace};
    D3D9::StateCache& cache = renderer.cache;
    // Draws that were collected earlier must reach the card before the states below change, or
    // they would be drawn with the model's settings.
    renderer.Flush();
    renderer.constants.SetLayerMask(1u << D3D9::BaseLayer | 1u << D3D9::ModelLayer);
    Graphics_Transform_Use3DMatrix();
    Graphics_Light_RefreshDevice();
    Graphics_Hardware_ApplyFogEnable();
    cache.SetLighting(renderer.pipeline.lighting);
    cache.SetDepthTest(settings.depth.test);
    cache.SetDepthWrite(settings.depth.write);
    cache.SetDepthFunc(settings.depth.compare);
    cache.SetDepthBias(settings.depth.bias);
    cache.SetShadeMode(true);
    cache.SetFillMode(settings.wireFrame ? Platform::FillMode::Lines : Platform::FillMode::Solid);
    for (int sampler = 0; sampler < AnisotropicSamplers; ++sampler)
        cache.SetMaxAnisotropy(settings.maxAnisotropy, sampler);
    return saved;
}

// Also removes the model's buffers from the state cache, so that they are freed together with the model.
void Model_EndDraw(Renderer& renderer, const SavedState& saved) {
    D3D9::StateCache& cache = renderer.cache;
    cache.UnbindVertexShader();
    cache.UnbindPixelShader();
    cache.BindStreamSource(nullptr, 0);
    cache.BindIndexBuffer(nullptr);
    SetPipelineSetting(&PipelineSettings::additive, saved.additive, ShaderSettings);
    BeginPipelineChange().inSpace = saved.inSpace;
    EndPipelineChange(TransformSettings); // sends the stored world and texture matrices again
    renderer.constants.SetLayerMask(saved.layerMask);
    renderer.preparation.Invalidate();
}

// Empty when there is no memory for the list.
std::optional<std::span<ModelMesh* const>> TryToGatherMeshes(ModelHandleData& model) try {
    return Model_GatherMeshes(model);
} catch (const std::bad_alloc&) {
    // This is an optional without a value, which the caller reports as an error. A model without
    // visible meshes gives an empty span instead, and its draw succeeds.
    return {};
}

} // namespace

// Movies and the mask are updated now, because they draw by themselves. The deferred draw can happen in the
// middle of a change of state, when other draws aren't possible.
int Model_Draw(int handle) {
    Renderer* renderer = D3D9::ActiveRenderer();
    const ModelHandleData* model = FindModel(handle);
    if (!renderer || !model) return -1;
    // Has to come before `waitingModel` is overwritten below, so that a model already waiting
    // isn't lost.
    renderer->Flush();
    for (const ModelTexture& texture : model->textures)
        if (texture.user) UpdateGraphMovie(texture.user->graph);
    return DrawInside(GetDrawArea(), [&](GraphicsBackend&) {
        // Stores the handle and not a pointer: if the model is deleted while it waits, the flush
        // doesn't find it and returns 0.
        waitingModel = handle;
        renderer->pendingModelDraw = [] { Model_FlushPendingModelDraw(); };
    });
}

int Model_FlushPendingModelDraw() {
    // Emptied before anything is drawn. A nested call, for example from the flush in
    // `Model_BeginDraw`, finds no model and returns at once.
    ModelHandleData* model = FindModel(std::exchange(waitingModel, -1));
    Renderer* renderer = D3D9::ActiveRenderer();
    if (!model || !renderer) return 0;
    renderer->pendingModelDraw = nullptr;

    Model_RefreshShapeVertices(model->handle);
    const auto meshes = TryToGatherMeshes(*model);
    if (!meshes) return -1;
    const SavedState saved = Model_BeginDraw(*renderer, model->settings);
    for (ModelMesh* mesh : *meshes) Model_DrawMesh(*mesh, -1);
    Model_EndDraw(*renderer, saved);
    model->packInstanceCount = 0;
    return 0;
}

int Model_DrawModelNow(ModelHandleData& model) {
    // Takes the way through `Model_Draw`, so that movies are updated as for a deferred draw.
    return Model_Draw(model.handle) < 0 ? -1 : Model_FlushPendingModelDraw();
}

std::span<ModelMesh* const> Model_GatherMeshes(ModelHandleData& model) {
    drawList.clear();
    for (ModelFrame& frame : model.frames) {
        if (frame.meshes.empty()) continue;
        // The effective values can be outdated until this call, so it precedes the test of
        // visibility.
        Model_RefreshDrawMaterial(frame);
        if (!frame.effective.visible || IsOutOfView(frame)) continue;
        for (ModelMesh& mesh : frame.meshes) {
            Model_RefreshDrawMaterial(mesh);
            if (mesh.effective.visible) drawList.push_back(&mesh);
        }
    }
    // All meshes are in one array, so comparing addresses keeps the model's order within a turn.
    std::ranges::sort(drawList, {}, [](ModelMesh* mesh) { return std::pair(TurnOf(mesh), mesh); });
    return drawList;
}

// Assigning a new vector gives the memory back, whereas `clear` would keep it for the next draw.
void Model_ReleaseDrawLists() { drawList = TrackedVector<ModelMesh*>(); }

} // namespace ReRuv
