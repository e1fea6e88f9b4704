// Which surfaces the card draws into: the draw target with its depth buffer and its draw area, further
// targets for shaders, and the mask screen in front of them all.
#pragma once

#include "library/graphics/GraphicsBackend.h"
#include "library/graphics/d3d9/Device.h"

namespace ReRuv::D3D9 {

struct Renderer;

class DrawTargets {
public:
    explicit DrawTargets(Renderer& renderer) : renderer(renderer) {}

    void SetDrawScreen(const Surface& target);
    bool SetRenderTargetToShader(int slot, const Surface& target); // from slot 1; no image: none
    void SetDrawArea(const IntRect& wanted);
    void ApplyDepthStencil();
    void ApplyProjection();

    // Target, depth buffer and area again, after they were replaced or somebody has bound others.
    void Apply();
    void Forget() { slots = {}; } // their images have lost their textures

    const Surface& Current() const { return slots[0]; }
    const IntRect& Area() const { return area; }
    bool HasAlpha() const { return hasAlpha; } // it is the only target, and keeps the alpha that is drawn

    // Where draws into an image or the screen land; of a multisampled one the samples.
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
