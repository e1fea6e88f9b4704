// Gives a new model the frames, meshes, materials and bodies of its base.
#include "library/model/DrawColors.h"
#include "library/model/ModelHandles.h"
#include "library/model/VertexBuffers.h"

#include <ranges>

namespace ReRuv {
namespace {

void AddMesh(ModelFrame& frame, ModelMeshBase& base) {
    ModelMesh& mesh = frame.model->meshes.emplace_back();
    mesh.frame = &frame;
    mesh.base = &base;
    // The materials are copied before any frame is added, because this pointer is kept and must
    // not be left behind by a growing vector.
    mesh.material = &frame.model->materials[size_t(base.material)];
    for (ModelTriangleListBase& list : base.lists) mesh.lists.push_back({&list});
}

void AddFrame(ModelHandleData& model, ModelFrameBase& base) {
    ModelFrame& frame = model.frames.emplace_back();
    frame.model = &model;
    frame.base = &base;
    frame.number = model.frames.size() - 1;
    if (base.parent >= 0) frame.parent = &model.frames[size_t(base.parent)];
    frame.localToWorld = base.localToWorld;
    for (const int bone : base.skinBones) frame.skinBones.push_back(&model.boneMatrices[size_t(bone)]);
    frame.shapes.resize(base.shapes.size());
    frame.shapesChanged = true;
    for (ModelMeshBase& mesh : base.meshes) AddMesh(frame, mesh);
    // AddMesh has just appended this frame's meshes, so they are the last ones in the model.
    frame.meshes = std::span(model.meshes).last(base.meshes.size());
}

// Going backwards and putting each frame in front of its siblings leaves them in the order of the
// base. With frames 1 and 2 below 0, frame 2 becomes the first child, then frame 1 takes its place
// and points to 2.
void LinkFrames(ModelHandleData& model) {
    ModelFrame* firstAtTop = nullptr;
    for (ModelFrame& frame : model.frames | std::views::reverse)
        frame.nextSibling = std::exchange(frame.parent ? frame.parent->firstChild : firstAtTop, &frame);
}

// The bit of each frame is followed by the bits of its meshes, then by those of its child frames.
void NumberChangeBits(ModelHandleData& model) {
    // If frame 0 has two meshes and its child, frame 1, has one, the widths are 5 and 2. Frame 0
    // gets bit 1 with end 6 and its meshes bits 2 and 3; frame 1 gets bit 4 with end 6 and its
    // mesh bit 5. The model's mark then runs from 0 to 6.
    std::vector<size_t> widths(model.frames.size());
    // Children come after their parents, so going backwards completes a frame's width before it is
    // added to the parent's.
    for (const ModelFrame& frame : model.frames | std::views::reverse) {
        widths[frame.number] += 1 + frame.meshes.size();
        if (frame.parent) widths[frame.parent->number] += widths[frame.number];
    }

    size_t nextAtTop = 1;
    std::vector<size_t> nextBelow(model.frames.size());
    for (ModelFrame& frame : model.frames) {
        size_t& next = frame.parent ? nextBelow[frame.parent->number] : nextAtTop;
        size_t bit = std::exchange(next, next + widths[frame.number]);
        frame.colorChange = {&model.colorChanges, bit, next};
        frame.matrixChange = {&model.matrixChanges, bit, next};
        ++bit;
        for (ModelMesh& mesh : frame.meshes) mesh.colorChange = {&model.colorChanges, bit, bit + 1}, ++bit;
        nextBelow[frame.number] = bit;
    }
    model.colorChange = {&model.colorChanges, 0, nextAtTop};
    model.colorChanges.assign(nextAtTop, true);
    model.matrixChanges.assign(nextAtTop, false);
}

} // namespace

int Model_CreateFromBase(int baseHandle) {
    ModelHandleData* model = FindModel(Model_CreateHandle(baseHandle));
    if (!model) return -1;
    ModelBaseHandleData& base = *model->base;

    for (const ModelMaterialBase& material : base.materials)
        model->materials.push_back({material, &material});
    for (const ModelTextureBase& texture : base.textures) model->textures.push_back({&texture});
    model->boneMatrices.assign(size_t(base.skinBoneCount), IdentityModelMatrix);

    size_t meshCount = 0;
    for (const ModelFrameBase& frame : base.frames) meshCount += frame.meshes.size();
    // Frames and meshes are pointed at while more are being added, so growing either vector would
    // leave dangling pointers and spans.
    model->meshes.reserve(meshCount);
    model->frames.reserve(base.frames.size());
    for (ModelFrameBase& frame : base.frames) AddFrame(*model, frame);
    LinkFrames(*model);
    NumberChangeBits(*model);

    model->shapesChanged = true;
    model->physics = Model_CreatePhysics(base.physics);
    if (Model_SetupModelShapeVertexBuffers(model->handle) == 0) return model->handle;
    // Deleting the model also gives back the reference it holds on the base.
    DeleteHandle(model->handle);
    return -1;
}

} // namespace ReRuv
