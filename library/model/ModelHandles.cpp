/*
 * Keeps the tables of bases and models and the reference counts that tie them together. Creating a
 * model enters it in its base's list and raises the count; deleting it undoes both by way of the
 * base's own deletion, so a base goes when its last reference does. Model_Start registers the
 * tables and the calls for screen changes and device loss, and has to run before handles are made.
 * Pending draws are flushed before models or vertex buffers go away.
 */
#include "library/model/ModelHandles.h"

#include "library/graphics/DeviceLoss.h"
#include "library/graphics/Screen.h"
#include "library/graphics/ScreenUsers.h"
#include "library/model/DeferredDraw.h"
#include "library/model/DrawColors.h"
#include "library/model/VertexBuffers.h"
#include "library/model/VertexFormats.h"

namespace ReRuv {
namespace {

constexpr int MaximumBases = 32768, MaximumModels = 32768;

template <class Record>
struct Table : HandleTable<Record> {
    using HandleTable<Record>::Handles; // unlike `ForEach`, includes records that are still being loaded
};

Table<ModelBaseHandleData>& Bases() {
    static Table<ModelBaseHandleData> bases;
    return bases;
}

Table<ModelHandleData>& Models() {
    static Table<ModelHandleData> models;
    return models;
}

// Releases one reference, and returns true while others remain. References held by models are only released
// when the models are deleted.
bool Model_DeleteModelBaseCallback(ModelBaseHandleData& base) {
    // With a count of 3 and two models, the creator's release lowers it to 2, and further releases
    // change nothing while both models exist. A model that is being deleted has already left the
    // list, so its release does count.
    if (base.referenceCount > int(base.models.size())) --base.referenceCount;
    return base.referenceCount > 0;
}

bool Model_DeleteModelCallback(ModelHandleData& model) {
    Model_FlushPendingModelDraw();
    // The model must leave the list before the base is released. With one model and a count of 1,
    // the callback of the base would otherwise see 1 > 1 and keep the base.
    std::erase(model.base->models, &model);
    Bases().Delete(model.base->handle);
    return false;
}

constexpr DeviceListener Listener{.lost = [] { Model_ReleaseAllVertexBuffers(); },
                                  .restored = [] { Model_SetupAllVertexBuffers(); },
                                  .ending = [] { DeleteAllModelBaseHandles(); }};

template <class Records>
bool Holds(const Records& records, int index) {
    return index >= 0 && size_t(index) < records.size();
}

// Calls `release` with the reference data of a mesh, a frame or the model.
template <class Release>
int WithReferenceData(int handle, int frame, int mesh, const Release& release) {
    ModelHandleData* model = FindModel(handle);
    if (!model) return -1;
    const bool hasFrame = Holds(model->frames, frame);
    if (mesh >= 0) {
        // The number of a mesh depends on the frame given. If frame 0 has two meshes, mesh 0 of
        // frame 1 is the same record as mesh 2 of the model.
        const std::span<ModelMesh> meshes = hasFrame ? model->frames[size_t(frame)].meshes : model->meshes;
        if (!Holds(meshes, mesh)) return -1;
        release(meshes[size_t(mesh)].reference);
        return 0;
    }
    // Only a negative frame stands for the whole model here; a number past the last frame is an
    // error.
    if (frame >= 0 && !hasFrame) return -1;
    release(hasFrame ? model->frames[size_t(frame)].reference : model->reference);
    return 0;
}

template <class Container>
void Free(Container& container) {
    // Assigning an empty container gives the memory back, whereas `clear` would keep the capacity.
    container = Container();
}

} // namespace

int Model_Start() {
    // A repeated start returns here, so the screen user and the device listener are not added
    // twice.
    if (Models().IsRegistered() || !IsHardwareRendering()) return 0;
    Bases().Register({HandleType::ModelBase, MaximumBases, "ModelBase"}, Model_DeleteModelBaseCallback);
    Models().Register({HandleType::Model, MaximumModels, "Model"}, Model_DeleteModelCallback);
    AddScreenUser(DeleteAllModelHandles);
    AddDeviceListener(Listener);
    return 0;
}

int Model_End() {
    if (!Models().IsRegistered()) return 0;
    RemoveScreenUser(DeleteAllModelHandles);
    // Models go before bases, because deleting a model reaches into its base.
    Models().Unregister();
    Bases().Unregister();
    Model_ReleaseDrawLists();
    Model_EndBackEnd();
    return 0;
}

int Model_CreateBase() { return Bases().Create(); }

int Model_CreateHandle(int baseHandle) {
    ModelBaseHandleData* base = FindModelBase(baseHandle);
    // The base is changed only once the model exists, so a failed creation leaves its list and
    // count as they were.
    ModelHandleData* model = base ? FindModel(Models().Create()) : nullptr;
    if (!model) return -1;
    model->base = base;
    base->models.push_back(model);
    ++base->referenceCount;
    return model->handle;
}

ModelBaseHandleData* FindModelBase(int base, bool asynchronous) {
    return asynchronous ? Bases().FindEvenIfLoading(base) : Bases().Find(base);
}

ModelHandleData* FindModel(int model, bool asynchronous) {
    return asynchronous ? Models().FindEvenIfLoading(model) : Models().Find(model);
}

int DeleteAllModelHandles() { return Models().DeleteAll(); }

int DeleteAllModelBaseHandles() {
    // This drops the creator's references and leaves one for each model. A base without models
    // gets 0 and is deleted; one with two models gets 2, which its callback doesn't lower.
    Bases().ForEach([](ModelBaseHandleData& base) { base.referenceCount = int(base.models.size()); });
    return Bases().DeleteAll();
}

int Model_ReleaseAllVertexBuffers() {
    Model_FlushPendingModelDraw();
    for (const int base : Bases().Handles()) Model_ReleaseBaseVertexBuffers(base);
    for (const int model : Models().Handles()) Model_ReleaseModelVertexBuffers(model);
    return 0;
}

int Model_SetupAllVertexBuffers(bool asynchronous) {
    if (!Bases().IsRegistered()) return -1;
    Model_FlushPendingModelDraw();
    for (const int base : Bases().Handles()) Model_SetupBaseVertexBuffers(base, true, asynchronous);
    return 0;
}

int Model_DetachAnimation(int handle, int slot) {
    ModelHandleData* model = FindModel(handle);
    if (!model || !Holds(model->attachSlots, slot)) return -1;
    model->attachChanged = model->animationIsCurrent = false;
    // The animation leaves its slot but is kept until the end of the call, because its entries
    // tell which frames it had changed.
    const auto animation = std::exchange(model->attachSlots[size_t(slot)], {});
    if (!animation) return 0;

    model->matricesNeedRefresh = true;
    for (ModelFrame& frame : model->frames) {
        frame.needsRefresh |= frame.base->animated;
        // Frames without an entry took nothing from this animation, so their matrices and shapes
        // aren't marked as changed.
        if (!animation->EntryOf(frame)) continue;
        Model_SetChangeBits(frame.matrixChange);
        frame.shapesChanged = model->shapesChanged = true;
    }
    return 0;
}

int Model_ReleaseReferenceBuffer(int model, int frame, bool a, bool b, int mesh) {
    // A mesh has two buffers, chosen by `a` alone. A frame or model has four: `a` set and `b`
    // clear gives 2, both set gives 3.
    const size_t number = mesh >= 0 ? a : 2 * a + b;
    return WithReferenceData(model, frame, mesh, [&](auto& data) { Free(data.buffers[number]); });
}

int Model_ReleaseBlockChain(int model, int frame, int mesh) {
    return WithReferenceData(model, frame, mesh, [](auto& data) { Free(data.blockChain); });
}

} // namespace ReRuv
