// Masked drawing on the card. While masking is on, all draws go into the mask screen. A masked draw first
// copies its rectangle of the real target there, and at its end copies it back through the mask image, a
// texture with the mask plane. This class keeps the mask in the alpha channel of that texture.
#pragma once

#include "library/graphics/d3d9/Renderer.h"

namespace ReRuv::D3D9 {

class MaskScreen {
public:
    explicit MaskScreen(Renderer& renderer) : renderer(renderer) {}
    virtual ~MaskScreen() = default;

    // Makes the buffers for a new or larger mask plane, and copies the contents of the old ones. On failure
    // the old ones stay.
    bool CreateBuffers(IntSize oldSize);
    void ReleaseBuffers();
    void Fill() { UploadPlaneRect(WholePlane()); }
    void UploadPlaneRect(const IntRect& rect);

    void BeginDraw(const IntRect& rect);
    void EndDraw(const IntRect& rect);

protected:
    struct Layout {
        IntSize size;
        PixelFormat imageFormat;
        std::string_view imageName; // for the log
    };
    virtual Layout LayoutFor(IntSize plane) const;
    virtual void WriteImage(const IntRect& rect);
    virtual void DrawThroughMask(const IntRect& rect, const Platform::Surface& target);

    const uint8_t* PlaneAt(int x, int y) const;

    Renderer& renderer;
    SharedTexture image;
    SharedTexture& screen = renderer.targets.maskScreen;

private:
    IntRect WholePlane() const { return {0, 0, renderer.mask.size.width, renderer.mask.size.height}; }
    SharedTexture CreateTexture(IntSize size, PixelFormat format, std::string_view name) const;
    void CreateScreenFinish(const SharedTexture& oldScreen, IntSize oldSize);
};

} // namespace ReRuv::D3D9
