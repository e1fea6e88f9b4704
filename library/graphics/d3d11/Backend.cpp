/*
 * Builds on the older back end: opening and closing the device run its code, with the additions of
 * this one around it. The constructor puts in a mask screen that blends with a shader, and
 * `OpenDevice` adds a buffer of constants for the filters. What was created on the device is let
 * go before the base class closes it.
 */
#include "library/graphics/d3d11/Backend.h"

#include "library/core/Log.h"
#include "library/graphics/d3d11/Blit.h"

#include <utility>

namespace ReRuv::D3D11 {
namespace {

// Keeps the bytes of the mask plane unchanged, in a texture with a single channel.
class MaskScreen : public D3D9::MaskScreen {
public:
    using D3D9::MaskScreen::MaskScreen;

private:
    Layout LayoutFor(IntSize plane) const override {
        constexpr auto Format = Platform::PixelFormat::R8;
        const bool exists = renderer.device->Supports(Format, Platform::FormatUse::Texture);
        return {plane, exists ? Format : Platform::PixelFormat::None, "マスクイメージ用テクスチャ"};
    }

    void WriteImage(const IntRect& rect) override {
        // The plane's bytes go to the texture as they are; the pitch steps over the rest of each
        // row when the area is narrower than the plane.
        renderer.device->Write({image}, D3D9::ToPixelRect(rect), PlaneAt(rect.left, rect.top),
                               renderer.mask.pitch);
    }

    void DrawThroughMask(const IntRect& rect, const Platform::Surface& target) override {
        // The same area serves the screen, the mask and the target, so each pixel meets its own
        // mask byte.
        BlitTextureRect(renderer, {.source = {screen, rect},
                                   .target = target,
                                   .targetRect = rect,
                                   .pixelShader = renderer.shaders.Find("ps_mask_blend_use_grhandle_chr.pso"),
                                   .extra = {image, rect}});
    }
};

} // namespace

Backend* ActiveBackend() {
    // The cast is valid only for this back end, so the active kind is checked first.
    const bool isActive = GetGraphicsState().activeApi == Direct3D11Api;
    return isActive ? static_cast<Backend*>(ReRuv::ActiveBackend()) : nullptr;
}

bool ConstantBuffer::Create(const D3D9::Device& device) {
    buffer = device->CreateBuffer(Platform::BufferUse::Constants, values.size() * sizeof(float));
    // The values outlive a closed device and may be marked as sent, but a new buffer has none of
    // them yet.
    isDirty = true;
    Commit(device);
    return buffer != nullptr;
}

void ConstantBuffer::Commit(const D3D9::Device& device) {
    // Without a buffer the mark stays set, so changes made while the device is closed are sent
    // later.
    if (buffer && std::exchange(isDirty, false))
        device->WriteBuffer(*buffer, 0, std::as_bytes(std::span(values)));
}

Backend::Backend(const D3D9::FrontEndRecords& records) : D3D9::Backend(records) {
    maskScreen = std::make_unique<MaskScreen>(renderer);
}

bool Backend::OpenDevice(const ScreenMode& mode) {
    // The base class must open the device first: the checks and the buffer need it.
    if (!D3D9::Backend::OpenDevice(mode)) return false;
    const D3D9::Device& device = renderer.device;
    if (device.shaderModel < 300 || device.caps.powersOfTwoOnly || device.caps.squaresOnly) {
        LogText("the graphics card is too old for this back end\n");
        return false;
    }
    if (!filterConstants.Create(device)) return false;
    device->SetConstantBuffer(Platform::ShaderStage::Pixel, FilterConstantSlot, filterConstants.buffer);
    return true;
}

void Backend::CloseDevice() {
    filterConstants.buffer = nullptr;
    stateCache.ForgetDeviceObjects();
    D3D9::Backend::CloseDevice();
}

} // namespace ReRuv::D3D11
