// The open graphics card: its capabilities, the screen picture and the common depth buffer.
#pragma once

#include "library/graphics/Screen.h"
#include "library/graphics/d3d9/TextureFormats.h"

#include <memory>

namespace ReRuv::D3D9 {

using Platform::SharedTexture;

constexpr Platform::PixelRect ToPixelRect(const IntRect& rect) {
    return {rect.left, rect.top, rect.right, rect.bottom};
}
IntSize SizeOf(const Platform::Texture& texture);
IntSize PowersOfTwo(IntSize size); // rounds both sides up to powers of two

class Device {
public:
    // Opens the card and logs its capabilities. On failure nothing is left open.
    bool Open(const ScreenMode& mode);
    void Close() { *this = {}; }
    bool ChangeScreen(const ScreenMode& mode); // keeps the picture; false: the old screen stays

    Platform::RenderDevice* operator->() const { return card.get(); }

    Platform::RenderDevice& operator*() const { return *card; }

    PixelFormat DepthFormat(int bits) const { return depthFormats[bits <= 16 ? 0 : bits <= 24 ? 1 : 2]; }
    IntSize TextureSizeFor(IntSize used, int levels = 1) const; // rounded up to a size that the card allows

    // Makes a texture whose pixels are 0, or the greatest depth in a depth buffer. Null when the card
    // refuses.
    SharedTexture CreateCleared(const Platform::TextureDescription& description) const;

    // A lookup table as a 3-D texture: red, green and blue are the coordinates, and the texel is the colour
    // at full brightness. Made at its first use; null when the card can't have it.
    const SharedTexture& BrightnessVolume();

    Platform::DeviceCaps caps;
    int shaderModel = 0; // times 100
    TextureFormats formats{};

    // The window is never drawn into: the screen is this texture, and a flip scales it into the window.
    SharedTexture subBackBuffer, depthBuffer;
    ScreenMode screen;
    PixelFormat screenFormat = PixelFormat::None;

private:
    bool CreateDeviceAndCaps(const ScreenMode& mode);
    PixelFormat ScreenFormatFor(const ScreenMode& mode) const;
    bool CheckDepthFormat(PixelFormat format) const;
    void ChooseDepthFormats();
    void LogCaps() const;
    SharedTexture SetupDepthBuffer(IntSize screenSize) const;
    SharedTexture SetupSubBackBuffer(const ScreenMode& mode) const;

    std::unique_ptr<Platform::RenderDevice> card;
    std::array<PixelFormat, 3> depthFormats{};
    SharedTexture brightnessVolume;
};

// The same hue and saturation with a largest channel of 255; black gives white. Both are 0xFFRRGGBB.
uint32_t ColorToFullBrightness(uint32_t color);

} // namespace ReRuv::D3D9
