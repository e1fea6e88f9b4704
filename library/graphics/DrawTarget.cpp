#include "library/graphics/FrontEnd.h"
#include "library/window/ActiveWait.h"

#include <utility>

namespace ReRuv {

int SetDrawTarget(int target) {
    FrontEnd& front = Front();
    if (!front.backend) return -1;
    FinishMaskedDraw();
    const GraphRecord* graph = FindGraph(target);
    const bool isTarget = graph && graph->image->setup.renderTarget;
    const bool exists = isTarget || target == BackScreen || target == FrontScreen;

    DrawSettings& settings = front.settings;
    settings.target = exists ? target : BackScreen;
    settings.targetSize = isTarget ? graph->image->size : front.state.screen.size;
    settings.area = {0, 0, settings.targetSize.width, settings.targetSize.height};
    if (!front.mask.bytes.empty()) ResizeMaskPlane(settings.targetSize.width, settings.targetSize.height);
    front.target = {isTarget ? graph->image.get() : nullptr};
    front.backend->SetTarget(front.target);
    front.ChangeSettings(AreaSettings);
    return exists ? 0 : -1;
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
