// Start and end of the back end, its images and its settings.
#include "library/graphics/d3d9/Backend.h"

#include "library/core/Log.h"
#include "library/graphics/d3d9/GraphTextures.h"
#include "library/graphics/d3d9/OnMainThread.h"
#include "library/graphics/d3d9/PixelAccess.h"
#include "library/graphics/d3d9/RegisterLayout.h"
#include "library/graphics/d3d9/Shapes.h"
#include "library/graphics/d3d9/UserObjects.h"

namespace ReRuv::D3D9 {

// The cast isn't checked, so it is made only after `IsHardwareRendering` has said yes. Callers
// must expect null at other times.
Renderer* ActiveRenderer() {
    return IsHardwareRendering() ? &static_cast<Backend*>(ActiveBackend())->renderer : nullptr;
}

// `maskScreen` is built from `renderer`, which the class declares earlier and so constructs first.
Backend::Backend(const FrontEndRecords& records)
    : renderer(records), maskScreen(std::make_unique<MaskScreen>(renderer)) {
    // A write to a disabled layer is stored but doesn't make the layer the owner of its registers,
    // so the base layer must be on before its values can count.
    renderer.constants.SetLayerMask(1u << BaseLayer);
}

// Opening isn't enough for success: the calibration must work on the open device too. If either
// step fails, everything is closed again, so false leaves no half-started back end.
bool Backend::Start(const ScreenMode& mode) {
    if (OpenDevice(mode)) {
        if (CalibrateCircleOffset(renderer)) return true;
        LogText("the graphics card does not draw what it is told\n");
    }
    CloseDevice();
    return false;
}

// Shaders, device settings and draw screen all need the open card, so they follow `Open`.
// `Restore` runs the same steps, which is why everything that belongs to a device is set up here
// and not in the constructor.
bool Backend::OpenDevice(const ScreenMode& mode) {
    if (!renderer.device.Open(mode)) return false;
    renderer.shaders.Create(renderer.device);
    renderer.cache.ApplyDeviceSettings();
    renderer.targets.SetDrawScreen({});
    return true;
}

// Nothing here reaches the card, which may be lost or gone.
void Backend::CloseDevice() {
    // Waiting vertices are dropped, not drawn.
    renderer.batch.Discard();
    renderer.pendingModelDraw = nullptr;
    maskScreen->ReleaseBuffers();
    // From here on, references to textures and other device objects are let go while the device
    // still exists.
    renderer.preparation.BindTexture(nullptr);
    renderer.preparation.BindBlendTexture(nullptr);
    renderer.targets.Forget();
    renderer.cache.ForgetDeviceObjects();
    renderer.shaders.Release();
    // This comes last and resets the whole `Device`: the screen mode, the capabilities and a
    // shader model of 0.
    renderer.device.Close();
}

bool Backend::Restore() {
    // This must be a copy, made before the close, because `CloseDevice` resets `device.screen`.
    const ScreenMode mode = renderer.device.screen;
    CloseDevice();
    const IntSize plane = renderer.mask.size;
    // A mask without bytes has no buffers to bring back, so the device alone decides. With bytes,
    // failing to create the buffers counts as failing to restore, and the device is closed again.
    if (OpenDevice(mode) && (renderer.mask.bytes.empty() || maskScreen->CreateBuffers(plane))) return true;
    CloseDevice();
    return false;
}

// Waiting draws belong to the old screen picture, so they are flushed before it is replaced.
// Afterwards the targets are applied again, since the device now has a new picture and depth
// buffer. On failure it keeps the old ones, and nothing has to be bound.
bool Backend::ChangeScreen(const ScreenMode& mode) {
    renderer.FlushAndClose();
    Upkeep(true);
    if (!renderer.device.ChangeScreen(mode)) return false;
    renderer.targets.Apply();
    return true;
}

void Backend::Present(const IntRect& area, bool smooth, bool wait) {
    renderer.FlushAndClose();
    const Device& device = renderer.device;
    // This is the size of the screen, not of the texture, which may be larger. If the card wants
    // powers of two, a 640x480 screen lies in a 1024x512 texture, and only the 640x480 part is
    // shown.
    const Platform::PixelRect picture{0, 0, device.screen.size.width, device.screen.size.height};
    device->Present({device.subBackBuffer}, {picture, ToPixelRect(area), 0, smooth, wait});
}

void Backend::Upkeep(bool all) {
    for (TransferPool* pool : {&renderer.texturePool, &renderer.surfacePool})
        all ? pool->Release(true) : pool->ReleaseIdle();
}

void Backend::Flush() {
    OnMainThread([&] { renderer.Flush(); });
}

BackendCaps Backend::Caps() const {
    const Platform::DeviceCaps& caps = renderer.device.caps;
    // The front end gets one limit for both sides, so the smaller one counts: 4096x2048 gives
    // 2048.
    return {renderer.device.shaderModel, std::min(caps.maxTextureWidth, caps.maxTextureHeight),
            caps.renderTargets, caps.description};
}

std::unique_ptr<BackendImage> Backend::CreateImage(const GraphOriginalImage& image) {
    // The new image is the return value, so the caller has to wait until the main thread has made
    // it.
    return OnMainThread([&] { return CreateTextures(renderer.device, image); });
}

bool Backend::TakesCompressed(const GraphOriginalImage& image, int kind) const {
    return !CheckConversion(image, kind);
}

// The first entry answers for the whole image here and in the next two methods, so the image must
// have at least one.
IntSize Backend::TextureSize(const GraphOriginalImage& image) const {
    return EntriesOf(image).front().TextureSize();
}

bool Backend::IsMultiSampled(const GraphOriginalImage& image) const {
    return EntriesOf(image).front().multisample != nullptr;
}

bool Backend::HasOwnDepthBuffer(const GraphOriginalImage& image) const {
    return EntriesOf(image).front().depth != nullptr;
}

bool Backend::Upload(GraphOriginalImage& to, IntPoint at, const BaseImage& image, const BaseImage* alphaImage,
                     const IntRect& from) {
    return UploadImage(renderer, to, at, image, alphaImage, from);
}

bool Backend::Read(const Surface& from, const IntRect& rect, BaseImage& out) {
    return ReadPixels(renderer, from, rect, out);
}

bool Backend::Copy(const Surface& from, const IntRect& rect, GraphOriginalImage& to, IntPoint at) {
    return CopyToGraph(renderer, from, rect, to, at);
}

void Backend::Clear(const Surface& target, const IntRect& rect) {
    ClearDrawTarget(renderer, target, rect, GetGraphicsState().backgroundColor);
}

bool Backend::Fill(GraphOriginalImage& image, const IntRect& rect, uint32_t argb) {
    return OnMainThread([&] { return FillGraph(renderer, image, rect, argb); });
}

bool Backend::CopyMovieFrame(const MovieHandleRecord& movie, GraphOriginalImage& to) {
    return Movie_CopyFrameToGraph(renderer, movie, to);
}

// Whatever isn't a shader is taken for a buffer without a check. A third kind of object would need
// its own test before the last line.
bool Backend::CreateObject(DeviceObject& object) {
    if (auto* shader = dynamic_cast<ShaderRecord*>(&object)) return CreateShaderFromMemory(renderer, *shader);
    return CreateBuffer(renderer, static_cast<BufferRecord&>(object));
}

bool Backend::UploadObject(DeviceObject& object, int first, int count) {
    return SetBufferData(renderer, static_cast<BufferRecord&>(object), first, count);
}

bool Backend::SetExtraTarget(int slot, const Surface& target) {
    return renderer.targets.SetRenderTargetToShader(slot, target);
}

// Settings that aren't applied here are left to the next draw. Often they have changed back by then.
void Backend::SettingsChanged(unsigned groups) {
    // Groups add up, because several changes can come before the next draw.
    renderer.preparation.changedSettings |= groups;
    if (groups & BlendSettings) SetBrightColor();
    if (groups & AreaSettings) renderer.targets.SetDrawArea(renderer.settings.area);
    // The call flushes the batch, so it is skipped when only blending, sampling or the area
    // changed. Fog together with blending still gets through.
    if (groups & ~(BlendSettings | SamplingSettings | AreaSettings)) ApplySpaceSettings(groups);
}

void Backend::SetBrightColor() {
    const DrawSettings& settings = renderer.settings;
    const auto alpha = uint32_t(settings.blendMode == BlendNone ? 255 : settings.blendParam);
    // The alpha goes into the top byte, so `bright` must leave that byte 0. A `blendParam` of 128
    // with a `bright` of 0x00FF8000 gives 0x80FF8000.
    renderer.diffuseColor = alpha << 24 | settings.bright;
}

// The colour starts at the register's second component, after a 0, and its alpha is dropped. It
// goes to the base layer, so an enabled higher layer that sets this register wins.
void Backend::SetAddColor() {
    const auto [red, green, blue, alpha] = Platform::ColorOfArgb(renderer.pipeline.additive);
    renderer.constants.Write(RegisterKind::PixelFloat, BaseLayer, PixelRegister::AdditiveColor,
                             {{0, red, green, blue}});
}

void Backend::ApplySpaceSettings(unsigned groups) {
    const PipelineSettings& pipeline = renderer.pipeline;
    StateCache& cache = renderer.cache;
    // The waiting draws were made under the old settings, so they must go out before any of these
    // states change.
    renderer.Flush();
    if (groups & DepthSettings) renderer.targets.ApplyDepthStencil();
    if (groups & ShaderSettings) SetAddColor();
    if (groups & FogSettings) {
        cache.SetFogVertexMode(pipeline.fog.mode);
        cache.SetFogColor(pipeline.fog.color);
        cache.SetFogStartEnd(pipeline.fog.start, pipeline.fog.end);
        cache.SetFogDensity(pipeline.fog.density);
    }
    if (groups & TransformSettings) {
        cache.SetWorldTransform(Mat4DToMat4F(pipeline.world));
        cache.SetViewTransform(Mat4DToMat4F(pipeline.view));
        renderer.targets.ApplyProjection();
    }
    // These constants depend on shadows and lights alike, so a change of either group sends them.
    // The matrices follow only the shadow settings.
    if (groups & (ShadowSettings | LightSettings)) SetShadowMapParamConstants(renderer);
    if (groups & ShadowSettings) {
        SetShadowMapMatrixConstants(renderer);
        renderer.preparation.Invalidate();
    }
}

} // namespace ReRuv::D3D9
