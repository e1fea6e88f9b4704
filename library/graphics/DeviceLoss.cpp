/*
 * Brings the graphics back after the device is lost, by reopening the back end or switching to
 * software and then rebuilding what lived on it. `Graphics_RestoreDevice` runs the whole sequence:
 * it saves the targets, creates images and device objects anew, deletes graphs that can't go on,
 * and only then refills pictures. The order matters, since each step works on what the one before
 * it left in the front end's shared records.
 */
#include "library/graphics/DeviceLoss.h"

#include "library/core/LibraryState.h"
#include "library/core/Log.h"
#include "library/core/loading/AsyncLoad.h"
#include "library/graphics/FrontEnd.h"
#include "library/graphics/Graphs.h"
#include "library/graphics/MovieImages.h"
#include "library/movie/MovieHandles.h"

#include <algorithm>
#include <set>
#include <utility>

namespace ReRuv {
namespace {

void Tell(void (*DeviceListener::*event)()) {
    // The loop runs over a copy of the list, so a listener may add another one during its
    // callback. The new one is first called at the next event.
    for (const DeviceListener* listener : std::vector(Front().deviceListeners))
        if (listener->*event) (listener->*event)();
}

// Visits each image once, however many graphs share it.
template <class Visit>
void ForEachImage(const Visit& visit) {
    // The set holds shared pointers, so an image stays alive during the visits even if its graph
    // is deleted meanwhile.
    std::set<std::shared_ptr<GraphOriginalImage>> images;
    Front().graphs.ForEach([&](GraphRecord& graph) { images.insert(graph.image); });
    for (const auto& image : images)
        if (image) visit(*image);
}

bool ReopenBackend() {
    FrontEnd& front = Front();
    if (front.backend->Restore()) return true;
    // The software renderer must start before it is installed. If it doesn't, the old back end
    // stays in place and the caller ends the program.
    auto software = MakeBackend(SoftwareApi);
    if (!software->Start(front.state.screen)) return false;
    UseBackend(std::move(software));
    return true;
}

// The software renderer has no targets with alpha, so they continue without it.
void RecreateImage(GraphOriginalImage& image) {
    if (!IsHardwareRendering() && image.setup.renderTarget) image.setup.alphaChannel = false;
    image.device = Front().backend->CreateImage(image);
    if (image.movie) Movie_MarkTheoraImageLost(image.movie->handle);
}

// Must run after `RecreateImage`, which leaves `device` null where creation failed. A graph
// without an image is deleted only if it has a lost flag.
void Graphics_DeleteGraphsLostOnRestore() {
    Front().graphs.ForEach([](const GraphRecord& graph) {
        if (graph.lostFlag || (graph.image && !graph.image->device)) DeleteGraphHandle(graph.handle);
    });
}

void Graphics_Image_RestoreAll() {
    LogText("グラフィックを復帰します\n");
    ForEachImage([](GraphOriginalImage& image) {
        if (image.origin) image.origin(image);
    });
    LogText("グラフィックの復帰が完了しました\n");
}

struct TargetSettings {
    int target, face, level;
    IntRect area;
    std::array<ExtraTarget, Platform::MaxRenderTargets> extras;
};

// Slot 0 comes from the separate fields, so `extras[0]` is not used.
void SetTargets(const TargetSettings& wanted) {
    Graphics_SetRenderTargetSlot(0, wanted.target, wanted.face, wanted.level);
    SetDrawAreaRect(wanted.area.left, wanted.area.top, wanted.area.right, wanted.area.bottom);
    for (int slot = 1; slot < Platform::MaxRenderTargets; ++slot) {
        const auto [graph, face, level] = wanted.extras[size_t(slot)];
        Graphics_SetRenderTargetSlot(slot, graph, face, level);
    }
}

} // namespace

int Graphics_Hardware_CheckDeviceLost() {
    if (!Front().backend || !Front().backend->IsLost()) return 0;
    Graphics_RestoreDevice();
    return 1;
}

int Graphics_RestoreDevice() {
    FrontEnd& front = Front();
    if (!front.backend) return -1;
    // The software renderer has no device to lose, so there is nothing to do and this counts as
    // success.
    if (!IsHardwareRendering()) return 0;
    front.graphs.FinishLoads(); // loading threads use the back end
    const TargetSettings before{front.settings.target, front.target.face, front.target.level,
                                front.settings.area, front.extraTargets};
    // `before` had to be filled first, because this call overwrites the settings it was read from.
    SetTargets({.target = BackScreen});
    Tell(&DeviceListener::lost);
    // The depth buffer is detached while images are recreated, and set again once the new ones
    // exist.
    const int depthBufferGraph = std::exchange(front.pipeline.depthBufferGraph, -1);
    if (!ReopenBackend())
        ExitWithFatalError("the graphics card is lost, and there is no memory to draw without it");

    ForEachImage(RecreateImage);
    RecreateDeviceObjects();
    Graphics_DeleteGraphsLostOnRestore();
    SetDepthBufferGraph(depthBufferGraph);
    SetTargets(before);
    front.ChangeSettings(AllSettings);
    const bool loadsInBackground = IsAsyncLoadMode();
    SetAsyncLoadMode(false); // the restored graphs are needed at once
    Graphics_Image_RestoreAll();
    if (front.state.restoreCallback) front.state.restoreCallback();
    SetAsyncLoadMode(loadsInBackground);
    Tell(&DeviceListener::restored);
    // Set a second time because the restore callback and the listeners may have chosen other
    // targets.
    SetTargets(before);
    return 0;
}

// A null flag takes the mark away, so the graph is kept at the next restore.
int SetGraphLostFlag(int graph, int* flag) {
    GraphRecord* record = FindGraph(graph);
    if (!record) return -1;
    record->lostFlag = flag;
    if (flag) *flag = 0;
    return 0;
}

void AddDeviceListener(const DeviceListener& listener) {
    auto& listeners = Front().deviceListeners;
    // Only the address is stored, and only once, so the listener must live as long as the
    // graphics.
    if (std::ranges::count(listeners, &listener) == 0) listeners.push_back(&listener);
}

} // namespace ReRuv
