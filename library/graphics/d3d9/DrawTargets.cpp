/*
 * Keeps track of where draws end up and sends the matching surfaces, viewport and projection
 * through the state cache. Slot 0 is the ordinary draw target, and the other slots are extra
 * outputs for shaders. A change of target first finishes the work on the old one, then stores the
 * new one and refreshes the alpha flag, which makes `DrawPreparation` rethink its blending. The
 * depth buffer is chosen anew from the current target, the mask and the settings each time it is
 * applied.
 */
#include "library/graphics/d3d9/DrawTargets.h"

#include "library/graphics/d3d9/GraphTextures.h"
#include "library/graphics/d3d9/Renderer.h"

#include <algorithm>

namespace ReRuv::D3D9 {
namespace {

bool Covers(IntSize size, IntSize other) { return size.width >= other.width && size.height >= other.height; }

// Maps pixels of the target to coordinates of -1 to 1 within the draw area.
Mat4F DrawAreaMatrix(const IntRect& area) {
    // For an area from x = 100 to 300 the factor is 2 / 200 and the offset -1 - 200 / 200 = -2, so
    // 100 becomes -1 and 300 becomes 1. The y factor is negative because pixels count downwards.
    // The area must not be empty, which `ApplyProjection` checks.
    const float width = float(area.Width()), height = float(area.Height());
    Mat4F matrix = Mat4F::Identity();
    matrix.m[0][0] = 2 / width;
    matrix.m[1][1] = -2 / height;
    matrix.m[3][0] = -1 - 2 * float(area.left) / width;
    matrix.m[3][1] = 1 + 2 * float(area.top) / height;
    return matrix;
}

} // namespace

Platform::Surface DrawTargets::SurfaceOf(const Surface& target) const {
    if (!target.image) return {renderer.device.subBackBuffer};
    return EntriesOf(*target.image).front().DrawSurface(target.face, target.level);
}

bool DrawTargets::IsMasked() const { return renderer.mask.on && maskScreen; }

// Also unbinds the textures of the last draw, because the next target may be one of them, and no draw may
// read its own target.
void DrawTargets::Leave(const Surface& target) {
    // Queued draws still belong to the old target, so they are finished before its samples are
    // resolved and before the caller replaces the slot.
    renderer.FlushAndClose();
    renderer.preparation.BindTexture(nullptr);
    renderer.preparation.BindBlendTexture(nullptr);
    if (target.image) ResolveMultiSample(renderer, EntriesOf(*target.image).front());
}

void DrawTargets::SetDrawScreen(const Surface& target) {
    Leave(slots[0]);
    slots[0] = target;
    RefreshTargetAlphaFlag();
    Apply();
}

bool DrawTargets::SetRenderTargetToShader(int slot, const Surface& target) {
    if (!renderer.ShadersAvailable() || slot < 1 || slot >= renderer.device.caps.renderTargets) return false;
    if (target.image && !target.image->setup.renderTarget) return false;
    Leave(slots[size_t(slot)]);
    slots[size_t(slot)] = target;
    RefreshTargetAlphaFlag();
    // An empty target must not go through `SurfaceOf`, which would return the back buffer instead
    // of clearing the slot.
    return renderer.cache.SetRenderTarget(target.image ? SurfaceOf(target) : Platform::Surface{}, slot);
}

void DrawTargets::RefreshTargetAlphaFlag() {
    const bool isOnlyTarget = std::none_of(slots.begin() + 1, slots.end(),
                                           [](const Surface& slot) { return slot.image != nullptr; });
    hasAlpha = isOnlyTarget && slots[0].image && slots[0].image->setup.alphaChannel;
    renderer.preparation.Invalidate();
}

void DrawTargets::Apply() {
    renderer.cache.SetRenderTarget(IsMasked() ? Platform::Surface{maskScreen} : SurfaceOf(slots[0]));
    ApplyDepthStencil();
    // Direct3D 9 resets the viewport to the whole surface when target 0 is set, so the draw area
    // has to be sent again afterwards.
    renderer.cache.SetViewportRect(area);
}

void DrawTargets::SetDrawArea(const IntRect& wanted) {
    if (area == wanted) return;
    renderer.Flush();
    area = wanted;
    renderer.cache.SetViewportRect(area);
    renderer.cache.SetScissorRect(area);
    ApplyProjection();
}

void DrawTargets::ApplyProjection() {
    if (area.IsEmpty()) return;
    const PipelineSettings& pipeline = renderer.pipeline;
    Mat4F matrix = DrawAreaMatrix(area);
    if (pipeline.inSpace)
        matrix = Mat4DToMat4F(pipeline.projection) * Mat4DToMat4F(pipeline.viewport) * matrix;
    renderer.cache.SetProjectionTransform(matrix);
}

void DrawTargets::ApplyDepthStencil() { renderer.cache.SetDepthSurface(DepthSurface()); }

SharedTexture DrawTargets::DepthSurface() const {
    const GraphOriginalImage* image = slots[0].image;
    const SharedTexture own = image ? EntriesOf(*image).front().depth : nullptr;
    const SharedTexture& common = renderer.device.depthBuffer;
    if (image && image->setup.shadowMap) return own;
    if (IsMasked()) return common;
    const IntSize size = image ? LevelSize(image->size, slots[0].level) : renderer.device.screen.size;
    // A depth buffer must be at least as large as the target in Direct3D 9. The graph named in the
    // settings comes first, then the target's own buffer, then the common one. A 1024 x 1024
    // target without its own or a lent buffer gets none if the common one is 800 x 600.
    const GraphRecord* lender = FindGraph(renderer.pipeline.depthBufferGraph);
    if (lender && Covers(lender->image->size, size)) return EntriesOf(*lender->image).front().depth;
    return own ? own : Covers(SizeOf(*common), size) ? common : nullptr;
}

} // namespace ReRuv::D3D9
