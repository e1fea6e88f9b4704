/*
 * Chooses the surfaces that draws land on, and clears them. A handle, face and level are first
 * turned into a surface; slot 0 makes it the main target, which also resets the target size and
 * the draw area, while the other slots pass it to the back end and remember the handle. Work that
 * is still open on the old main target is finished before the switch. A graph that is about to
 * vanish has to be unbound everywhere, so leaving looks at the main target, the depth buffer and
 * each extra slot.
 */
#include "library/graphics/DeviceObjects.h"
#include "library/graphics/FrontEnd.h"
#include "library/window/ActiveWait.h"

#include <algorithm>
#include <bit>

namespace ReRuv {
namespace {

bool HasLevel(const GraphOriginalImage& image, int level) {
    // The longest possible mip chain halves the larger side down to 1: a side of 256 has a bit
    // width of 9, so 9 levels.
    const int possible = int(std::bit_width(unsigned(std::max(image.size.width, image.size.height))));
    const int levels = IsHardwareRendering() ? std::clamp(image.setup.mipLevels, 1, possible) : 1;
    return level >= 0 && level < levels;
}

// The surface has no image when the handle isn't a render target, or lacks that face or level.
Surface FindTarget(int handle, int face, int level) {
    GraphOriginalImage* image = FindGraphOrShadowMap(handle);
    const bool exists =
        image && image->setup.renderTarget && face >= 0 && face < (image->setup.cubeMap ? 6 : 1);
    return exists && HasLevel(*image, level) ? Surface{image, face, level} : Surface{};
}

int SetFirstTarget(int target, int face, int level) {
    FrontEnd& front = Front();
    if (!front.backend) return -1;
    // The pixels that a masked draw has saved belong to the old target.
    FinishMaskedDraw();
    front.backend->Flush(); // batched draws belong to the old target
    const Surface surface = FindTarget(target, face, level);
    // The two screens have no image but are valid. Other values without a surface still cause a
    // switch, to the back screen, and give -1.
    const bool exists = surface.image || target == BackScreen || target == FrontScreen;

    DrawSettings& settings = front.settings;
    settings.target = exists ? target : BackScreen;
    settings.targetSize = surface.image ? LevelSize(surface.image->size, level) : front.state.screen.size;
    settings.area = {0, 0, settings.targetSize.width, settings.targetSize.height};
    // An existing mask plane must keep the size of the target.
    if (!front.mask.bytes.empty()) ResizeMaskPlane(settings.targetSize.width, settings.targetSize.height);
    front.target = surface;
    front.backend->SetTarget(front.target);
    front.ChangeSettings(AreaSettings);
    return exists ? 0 : -1;
}

} // namespace

int SetDrawTarget(int target) { return SetFirstTarget(target, 0, 0); }

int Graphics_SetRenderTargetSlot(int slot, int graph, int face, int level) {
    FrontEnd& front = Front();
    if (slot == 0) return SetFirstTarget(graph, face, level);
    const Surface surface = FindTarget(graph, face, level);
    // -1 empties the slot. The slot is recorded only once the back end has accepted it.
    if (!front.backend || (graph != -1 && !surface.image) || !front.backend->SetExtraTarget(slot, surface))
        return -1;
    front.extraTargets[size_t(slot)] = {graph, face, level};
    return 0;
}

void LeaveTarget(int handle) {
    FrontEnd& front = Front();
    if (handle == front.settings.target) SetDrawTarget(BackScreen);
    if (handle == front.pipeline.depthBufferGraph) SetDepthBufferGraph(-1);
    // Slot 0 is the main target, already dealt with above.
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
    // Cut to the target, not to the draw area.
    const IntRect rect = ClipRect(area, {0, 0, size.width, size.height});
    if (!rect.IsEmpty()) front.backend->Clear(front.target, rect);
    front.state.drawnSincePresent = true;
    return 0;
}

} // namespace ReRuv
