/*
 * Draws through a mask with two textures of equal size: `image` holds the mask plane, and `screen`
 * collects the drawing. `BeginDraw` copies the target's rectangle into `screen`, the masked draws
 * follow, and `EndDraw` draws the result back wherever the mask lets it through. Changes to the
 * plane in main memory reach the card only through `UploadPlaneRect`. `screen` is a reference to
 * the texture held by the renderer's targets, so replacing it here also changes where they draw.
 * The layout, the upload and the final draw are virtual, so a derived class can store the mask in
 * another way.
 */
#include "library/graphics/d3d9/MaskScreen.h"

#include "library/core/Log.h"

namespace ReRuv::D3D9 {
namespace {

using enum Platform::StageArgument;

// Passes one argument through the stage unchanged.
constexpr Platform::StageRule Select(Platform::StageArgument argument) {
    return {Platform::StageOperation::SelectFirst, argument};
}

bool HasFormat(PixelFormat format, std::string_view buffer) {
    if (format == PixelFormat::None)
        LogFormat("マスク描画用%sバッファで使用できるテクスチャフォーマットがありませんでした", buffer);
    return format != PixelFormat::None;
}

} // namespace

MaskScreen::Layout MaskScreen::LayoutFor(IntSize plane) const {
    // The textures may be larger than the plane, so texture coordinates must be divided by the
    // texture's size and not the plane's.
    const Device& device = renderer.device;
    return {device.TextureSizeFor(PowersOfTwo(plane)), device.formats[MaskAlphaKind],
            "マスク用イメージテクスチャ"};
}

SharedTexture MaskScreen::CreateTexture(IntSize size, PixelFormat format, std::string_view name) const {
    const SharedTexture texture = renderer.device.CreateCleared({size.width, size.height, format});
    if (!texture) LogFormat("%sの作成に失敗しました", name);
    return texture;
}

// The mask screen has an alpha channel, because it stands in for targets with one too.
bool MaskScreen::CreateBuffers(IntSize oldSize) {
    const TextureFormats& formats = renderer.device.formats;
    const auto [size, imageFormat, imageName] = LayoutFor(renderer.mask.size);
    if (!HasFormat(formats[MaskColorKind], "カラー") || !HasFormat(imageFormat, "アルファチャンネル"))
        return false;
    // Without an alpha target format, the mask screen falls back to the format of the screen.
    const bool canHaveAlpha = formats[AlphaTargetKind] == PixelFormat::A8R8G8B8;
    const PixelFormat screenFormat = canHaveAlpha ? PixelFormat::A8R8G8B8 : renderer.device.screenFormat;
    // Both textures are made before any member changes, which is what keeps the old pair intact on
    // failure.
    const SharedTexture newImage = CreateTexture(size, imageFormat, imageName);
    const SharedTexture newScreen =
        newImage ? CreateTexture(size, screenFormat, "マスク用スクリーンテクスチャ") : nullptr;
    if (!newScreen) return false;

    // Waiting draws belong in the old screen and must be there before it is copied. `image` is set
    // first because `CreateScreenFinish` uploads the plane into it.
    renderer.Flush();
    image = newImage;
    CreateScreenFinish(std::exchange(screen, newScreen), oldSize);
    return true;
}

// Copies the contents of the old, smaller buffers into the new ones.
void MaskScreen::CreateScreenFinish(const SharedTexture& oldScreen, IntSize oldSize) {
    const IntRect kept{0, 0, oldSize.width, oldSize.height};
    if (oldScreen) renderer.device->Copy({oldScreen}, ToPixelRect(kept), {screen}, ToPixelRect(kept));
    // Only the old area is uploaded. The rest of the new image stays as it was cleared.
    UploadPlaneRect(kept);
    // The current target may be the screen that was just replaced, so it is bound anew.
    renderer.targets.Apply();
}

// Also empties the targets' reference. `BeginDraw` and `EndDraw` do nothing from then on.
void MaskScreen::ReleaseBuffers() { image = screen = nullptr; }

const uint8_t* MaskScreen::PlaneAt(int x, int y) const {
    return renderer.mask.bytes.data() + ptrdiff_t(y) * renderer.mask.pitch + x;
}

void MaskScreen::UploadPlaneRect(const IntRect& rect) {
    // `WriteImage` reads the plane without checking bounds, so the rectangle must be clipped
    // first.
    const IntRect inside = ClipRect(rect, WholePlane());
    if (image && !inside.IsEmpty()) WriteImage(inside);
}

// All bytes of a texel are 0xFF or all are 0, so the number of alpha bits doesn't matter.
void MaskScreen::WriteImage(const IntRect& rect) {
    const PixelFormat format = image->description.format;
    const Transfer transfer(renderer.surfacePool, {SizeOf(*image), format});
    if (!transfer.Memory()) return;
    const int texelBytes = Platform::BytesPerUnit(format);
    uint8_t* texel = transfer.Memory();
    // Rows are packed without gaps, which is why the pitch given to `Write` is the width times the
    // texel size: 3 texels of 4 bytes make 12 bytes.
    for (int y = rect.top; y < rect.bottom; ++y)
        for (const uint8_t hides : std::span(PlaneAt(rect.left, y), size_t(rect.Width())))
            texel = std::fill_n(texel, texelBytes, hides ? 0xFF : 0);
    renderer.device->Write({image}, ToPixelRect(rect), transfer.Memory(), rect.Width() * texelBytes);
}

void MaskScreen::BeginDraw(const IntRect& rect) {
    if (!screen) return;
    // Earlier draws must be in the target before it is copied. With the target's pixels in the
    // screen, blending works as usual and pixels that the draw doesn't touch come back unchanged.
    renderer.Flush();
    const Platform::Surface target = renderer.targets.SurfaceOf(renderer.targets.Current());
    renderer.device->Copy(target, ToPixelRect(rect), {screen}, ToPixelRect(rect));
}

void MaskScreen::EndDraw(const IntRect& rect) {
    if (!screen) return;
    renderer.FlushAndClose();
    DrawThroughMask(rect, renderer.targets.SurfaceOf(renderer.targets.Current()));
}

// Without shaders, the alpha test needs the mask in the alpha channel, so only the colours are copied and the
// target keeps its own alpha.
void MaskScreen::DrawThroughMask(const IntRect& rect, const Platform::Surface& target) {
    StateCache& cache = renderer.cache;
    // Bypasses the renderer's own choice of target until `Apply` at the end restores it. The
    // states below are set because those left by earlier draws would affect the copy.
    cache.SetRenderTarget(target);
    cache.SetDepthTest(false);
    cache.SetCulling(0);
    cache.SetFillMode(Platform::FillMode::Solid);
    cache.SetSpecular(false);
    cache.SetDrawMode(PointSampling);
    cache.UnbindVertexShader();

    StageDescription description{.stageCount = 2};
    description.stages[0] = {.texture = screen, .state = {Select(Texture), Select(Current), 0}};
    // Keeps the colour of the first stage and takes only the alpha from the mask.
    description.stages[1] = {.texture = image, .state = {Select(Current), Select(Texture), 1}};
    if (!renderer.ShadersAvailable()) {
        using enum Platform::BlendFactor;
        // `WriteImage` stores 0 where the plane's byte is 0, so exactly those pixels pass.
        description.alphaTest = {true, Compare::Equal, 0};
        description.blend = {true, true, {One, Zero}, {Zero, One}};
    }
    renderer.preparation.SetTextureStages(description);
    if (renderer.ShadersAvailable()) cache.BindPixelShader(renderer.shaders.Find("ps_mask_blend.pso"));

    // Positions move by half a pixel and texture coordinates don't, so each texel falls on its own
    // pixel. In a texture 256 wide, x = 10 gives position 9.5 and u = 10 / 256. Both textures
    // share the coordinates because their sizes are equal.
    const auto corner = [size = SizeOf(*screen)](int x, int y) {
        const float u = float(x) / float(size.width), v = float(y) / float(size.height);
        return BatchVertex2DBlend{
            float(x) - HalfPixel, float(y) - HalfPixel, 0, 1, 0xFFFFFFFF, 0, u, v, u, v};
    };
    const std::array corners = {corner(rect.left, rect.top), corner(rect.right, rect.top),
                                corner(rect.left, rect.bottom), corner(rect.right, rect.bottom)};
    renderer.batch.DrawNow<BatchVertex2DBlend>(Blended2D, Primitive::TriangleStrip, corners);
    renderer.targets.Apply();
}

} // namespace ReRuv::D3D9
