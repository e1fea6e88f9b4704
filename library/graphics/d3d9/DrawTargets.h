// The surfaces that the card draws into: the draw target with its depth buffer and draw area, further targets
// for shaders, and the mask screen, which replaces the draw target while masking is on.
#pragma once

#include "library/graphics/GraphicsBackend.h"
#include "library/graphics/d3d9/Device.h"

namespace ReRuv::D3D9 {

struct Renderer;

class DrawTargets {
public:
    explicit DrawTargets(Renderer& renderer) : renderer(renderer) {}

    void SetDrawScreen(const Surface& target);
    bool SetRenderTargetToShader(int slot, const Surface& target); // slots from 1; no image clears one
    void SetDrawArea(const IntRect& wanted);
    void ApplyDepthStencil();
    void ApplyProjection();

    // Sends target, depth buffer and draw area to the card again, after any of them was replaced.
    void Apply();
    void Forget() { slots = {}; } // for a lost or closed device

    const Surface& Current() const { return slots[0]; }
    const IntRect& Area() const { return area; }
    bool HasAlpha() const { return hasAlpha; } // there is only one target, and it has an alpha channel

    // The surface to draw into for an image or the screen; for a multisampled image, its multisample surface.
    Platform::Surface SurfaceOf(const Surface& target) const;

    SharedTexture maskScreen; // takes the draw target's place while masking is on

private:
    bool IsMasked() const;
    SharedTexture DepthSurface() const;
    void Leave(const Surface& target);
    void RefreshTargetAlphaFlag();

    Renderer& renderer;
    std::array<Surface, Platform::MaxRenderTargets> slots;
    IntRect area;
    bool hasAlpha = false;
};

} // namespace ReRuv::D3D9
