// The graphics card: textures, a state, and draws. One device at a time, on the main thread only.
//
// Setting a state costs next to nothing: what changed reaches the driver with the next draw, which also
// compiles the shaders that the state needs. Nothing but the setters changes the state. No call keeps
// pointers to the caller's memory after it returns. A call that fails gives false or null and has done
// nothing.
#pragma once

#include "platform/gpu/DeviceState.h"

#include <functional>
#include <optional>
#include <span>

namespace Platform {

// OpenGL has all the abilities below; a device of the tests may report less.
struct DeviceCaps {
    std::string driver, description;
    int maxTextureWidth = 0, maxTextureHeight = 0;
    bool powersOfTwoOnly = false, squaresOnly = false;
    bool conditionalSizes = false; // other sizes than powers of two work without levels and wrapping
    int renderTargets = 1;         // at once, up to `MaxRenderTargets`
    int stages = StageCount;
    int anisotropy = 1;
    int vertexShaderVersion = 0x300, pixelShaderVersion = 0x300; // 0: none
    bool blendOperations = true, separateAlphaBlend = true, temporaryStage = true;
    int maxPrimitives = 0xFFFFF, maxVertexIndex = 0xFFFFFF;
};
constexpr int MaxRenderTargets = 8;

enum class FormatUse : uint8_t { Texture, VertexTexture, Target }; // a depth surface is a target

class RenderDevice {
public:
    virtual ~RenderDevice() = default;

    virtual const DeviceCaps& Caps() const = 0;
    virtual bool Supports(PixelFormat format, FormatUse use) = 0;
    virtual int MaxSamples(PixelFormat format) = 0; // 0: no multisampling

    // The driver was reset: all resources are gone, and only a new device draws again.
    virtual bool IsLost() = 0;

    // Resources

    virtual SharedTexture CreateTexture(const TextureDescription& description) = 0;
    virtual SharedBuffer CreateBuffer(BufferUse use, size_t size) = 0; // with undefined bytes
    virtual bool WriteBuffer(Buffer& buffer, size_t offset, std::span<const std::byte> bytes) = 0;

    // Only keeps the text. A draw with a shader that doesn't compile fails; `Compiles` asks beforehand.
    virtual SharedShader CreateShader(const ShaderSource& source) = 0;
    virtual bool Compiles(const Shader& shader) = 0;

    // Pixels. Rectangles lie inside their surfaces, and no state acts on these calls. In memory, pixels have
    // the surface's format and rows lie `pitch` bytes apart. All but `Write` need a format that can be a
    // target.

    // In compressed formats the rectangle lies on whole blocks or ends at the edge, and `pitch` is for a row
    // of blocks.
    virtual bool Write(const Surface& to, const PixelRect& rect, const void* pixels, int pitch) = 0;
    // Waits for all that was drawn. Unused bits (X) are set.
    virtual bool Read(const Surface& from, const PixelRect& rect, void* pixels, int pitch) = 0;
    // Stretches, converts the format and resolves samples; the two may be one surface.
    virtual bool Copy(const Surface& from, const PixelRect& source, const Surface& to,
                      const PixelRect& target, bool smooth = false) = 0;
    // In a depth surface, red gives the depth.
    virtual bool Fill(const Surface& surface, const PixelRect& rect, const Float4& color) = 0;

    // State

    virtual void SetTarget(int slot, const Surface& surface) = 0; // leaves the viewport as it is
    virtual void SetDepthSurface(const SharedTexture& depth) = 0;
    virtual void SetViewport(const Viewport& viewport) = 0;
    virtual void SetBlend(const BlendState& blend) = 0;
    virtual void SetAlphaTest(const AlphaTest& test) = 0;
    virtual void SetDepth(const DepthState& depth) = 0;
    virtual void SetRaster(const RasterState& raster) = 0;

    // Sets the texture for both kinds of shader and for the stage with the same number. A texture that a draw
    // writes reads as black in that draw.
    virtual void SetTexture(int sampler, const SharedTexture& texture) = 0;
    virtual void SetSampler(int sampler, const SamplerState& state) = 0;
    virtual void SetStage(int stage, const TextureStage& state) = 0; // all begin disabled
    virtual void SetTextureFactor(uint32_t argb) = 0;                // begins white

    virtual void SetTransform(Transform which, const DeviceMatrix& matrix) = 0; // all begin as the identity
    // Coordinates of two floats are transformed as (u, v, 1, 0). Not for vertices on the screen.
    virtual void SetTextureTransform(int stage, const std::optional<DeviceMatrix>& matrix) = 0;
    virtual void SetLighting(const LightingState& lighting) = 0;
    virtual void SetLight(int number, const Light& light) = 0;
    virtual void EnableLight(int number, bool enabled) = 0;
    virtual void SetMaterial(const Material& material) = 0;
    virtual void SetFog(const FogState& fog) = 0;

    virtual void SetShader(ShaderStage stage, const SharedShader& shader) = 0; // null: the fixed function
    // Whole registers. They begin as 0, and keep their values when the shader changes.
    virtual void SetRegisters(RegisterKind kind, int first, std::span<const std::byte> values) = 0;
    virtual void SetConstantBuffer(ShaderStage stage, int slot, const SharedBuffer& buffer) = 0;

    virtual void SetVertexLayout(const VertexLayout& layout) = 0;

    // Draws. Vertices lie `stride` bytes apart; vertices after the last whole primitive are ignored.

    virtual bool Draw(Primitive primitive, std::span<const std::byte> vertices, int stride) = 0;
    virtual bool DrawIndexed(Primitive primitive, std::span<const std::byte> vertices, int stride,
                             std::span<const std::byte> indices, IndexSize indexSize) = 0;

    struct BufferDraw {
        const Buffer* vertices = nullptr;
        int stride = 0;
        const Buffer* indices = nullptr; // null: the vertices in their order
        IndexSize indexSize = IndexSize::Bits16;
        int first = 0, count = 0; // indices, or vertices
        int baseVertex = 0;       // added to each index
    };
    virtual bool DrawBuffers(Primitive primitive, const BufferDraw& draw) = 0;

    // Scales a part of the picture into an area of the main window; the rest gets the border's colour. Does
    // nothing when nobody can see the window.
    struct Presentation {
        PixelRect source, area;
        uint32_t border = 0; // 0x__RRGGBB
        bool smooth = false, waitForBlank = false;
    };
    virtual bool Present(const Surface& picture, const Presentation& how) = 0;
};

struct DeviceWish {
    // Receives the reason when there is no device, the compiler's messages about a refused shader and, with
    // `debug`, each call that the driver finds wrong.
    std::function<void(std::string_view)> report;
    bool debug = false;
    // Receives the whole text of each compiled shader.
    std::function<void(ShaderStage, std::string_view)> watchShader;
};

// Takes the main window away from the presenter until the device ends, or makes a hidden window where there
// is none. Null without OpenGL 3.3, and when OpenGL would run on the processor, unless the user has asked for
// that with LIBGL_ALWAYS_SOFTWARE; a machine without a card is recognised without loading a driver. Null also
// on a desktop that nobody sees, so that tests draw alike on every machine.
std::unique_ptr<RenderDevice> OpenRenderDevice(const DeviceWish& wish);

// For tests: `OpenRenderDevice` calls this function in place of `OpenGlDevice`. An empty function restores
// the default.
using DeviceOpener = std::function<std::unique_ptr<RenderDevice>(const DeviceWish&)>;
void SetDeviceOpener(DeviceOpener opener);
std::unique_ptr<RenderDevice> OpenGlDevice(const DeviceWish& wish);

} // namespace Platform
