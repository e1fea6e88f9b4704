#include "library/graphics/DeviceObjects.h"
#include "library/graphics/FrontEnd.h"
#include "library/window/ActiveWait.h"

#include <utility>

namespace ReRuv {
namespace {

// Without an image when the handle is none that can be drawn into.
Surface FindTarget(int handle, int face) {
    GraphOriginalImage* image = FindGraphOrShadowMap(handle);
    const bool exists =
        image && image->setup.renderTarget && face >= 0 && face < (image->setup.cubeMap ? 6 : 1);
    return exists ? Surface{image, face} : Surface{};
}

int SetFirstTarget(int target, int face) {
    FrontEnd& front = Front();
    if (!front.backend) return -1;
    FinishMaskedDraw();
    front.backend->Flush(); // under the settings of the old target
    const Surface surface = FindTarget(target, face);
    const bool exists = surface.image || target == BackScreen || target == FrontScreen;

    DrawSettings& settings = front.settings;
    settings.target = exists ? target : BackScreen;
    settings.targetSize = surface.image ? surface.image->size : front.state.screen.size;
    settings.area = {0, 0, settings.targetSize.width, settings.targetSize.height};
    if (!front.mask.bytes.empty()) ResizeMaskPlane(settings.targetSize.width, settings.targetSize.height);
    front.target = surface;
    front.backend->SetTarget(front.target);
    front.ChangeSettings(AreaSettings);
    return exists ? 0 : -1;
}

} // namespace

int SetDrawTarget(int target) { return SetFirstTarget(target, 0); }

int Graphics_SetRenderTargetSlot(int slot, int graph, int face) {
    FrontEnd& front = Front();
    if (slot == 0) return SetFirstTarget(graph, face);
    const Surface surface = FindTarget(graph, face);
    if (!front.backend || (graph != -1 && !surface.image) || !front.backend->SetExtraTarget(slot, surface))
        return -1;
    front.extraTargets[size_t(slot)] = {graph, face};
    return 0;
}

void LeaveTarget(int handle) {
    FrontEnd& front = Front();
    if (handle == front.settings.target) SetDrawTarget(BackScreen);
    if (handle == front.pipeline.depthBufferGraph) SetDepthBufferGraph(-1);
    for (int slot = 1; slot < Platform::MaxRenderTargets; ++slot)
        if (front.extraTargets[size_t(slot)].graph == handle) Graphics_SetRenderTargetSlot(slot, -1);
}

int GetDrawTarget() { return Front().settings.target; }

int ClearDrawTarget() {
    const IntSize size = Front().settings.targetSize;
    return ClearDrawTargetArea({0, 0, size.width, size.height});
}

int ClearDrawTargetArea(const IntRect& area) {
    WaitUntilActive();
    FrontEnd& front = Front();
    if (!front.backend) return -1;
    FinishMaskedDraw();
    const IntSize size = front.settings.targetSize;
    const IntRect rect = ClipRect(area, {0, 0, size.width, size.height});
    if (!rect.IsEmpty()) front.backend->Clear(front.target, rect);
    front.state.drawnSincePresent = true;
    return 0;
}

} // namespace ReRuv
