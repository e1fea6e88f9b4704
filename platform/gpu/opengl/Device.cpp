// The render device on OpenGL 3.3. The setters only note what has changed; `Pipeline` sends it with a draw.
#include "platform/gpu/opengl/Pipeline.h"
#include "platform/gpu/opengl/Transfers.h"

#include <algorithm>
#include <cstring>

namespace Platform {
namespace Gl {
namespace {

// `glGetString` gives null on an error, and a `std::string` must not be made from null.
std::string TextOf(GLenum which) {
    const auto* text = reinterpret_cast<const char*>(glGetString(which));
    return text ? text : "";
}

// Needs a current context. What isn't asked for here keeps the default of `DeviceCaps`, so without
// the extension the anisotropy stays 1.
DeviceCaps ReadCaps() {
    DeviceCaps caps{.driver = TextOf(GL_VERSION), .description = TextOf(GL_RENDERER)};
    caps.maxTextureWidth = caps.maxTextureHeight = Limit(GL_MAX_TEXTURE_SIZE);
    caps.renderTargets =
        std::min({Limit(GL_MAX_DRAW_BUFFERS), Limit(GL_MAX_COLOR_ATTACHMENTS), MaxRenderTargets});
    if (epoxy_has_gl_extension("GL_EXT_texture_filter_anisotropic"))
        caps.anisotropy = Limit(GL_MAX_TEXTURE_MAX_ANISOTROPY_EXT);
    return caps;
}

GLenum ModeOf(Primitive primitive) {
    constexpr GLenum Modes[] = {GL_POINTS,    GL_LINES,          GL_LINE_STRIP,
                                GL_TRIANGLES, GL_TRIANGLE_STRIP, GL_TRIANGLE_FAN};
    // `Primitive` counts from 1, so `Triangles` (4) takes entry 3. A value of 0 wraps round to a
    // huge number, which the minimum turns into the last entry, as it does with values that are
    // too high.
    return Modes[std::min(size_t(primitive) - 1, std::size(Modes) - 1)];
}

void DrawElements(Primitive primitive, GLuint indices, IndexSize size, size_t offset, size_t count,
                  size_t baseVertex) {
    // OpenGL keeps this binding in the current vertex array object, so it is made anew for each
    // indexed draw. With a buffer bound, the pointer argument below is an offset in bytes.
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indices);
    glDrawElementsBaseVertex(ModeOf(primitive), GLsizei(count),
                             size == IndexSize::Bits16 ? GL_UNSIGNED_SHORT : GL_UNSIGNED_INT,
                             reinterpret_cast<const void*>(offset), GLint(baseVertex));
}

// The setters use this to ignore a slot, sampler or stage outside its array without a report.
template <class Array>
bool IsIndexOf(const Array& array, int index) {
    return index >= 0 && size_t(index) < array.size();
}

// Joins the parts: `state` holds what the setters were given, `pipeline` brings it to the driver
// when `Prepare` runs before a draw, and `transfers` moves pixels outside that state. The setters
// don't call OpenGL and so need no current context; methods that do call it make the context
// current first.
class Device : public RenderDevice {
public:
    explicit Device(std::shared_ptr<Context> opened)
        : context(std::move(opened)), caps(ReadCaps()), transfers(context), pipeline(*context, caps) {}

    const DeviceCaps& Caps() const override { return caps; }
    bool IsLost() override { return context->IsLost(); }

    bool Supports(PixelFormat format, FormatUse use) override {
        context->MakeCurrent();
        // A target is tested through `CanBeTarget`, without multisampling; for both texture uses
        // it is enough that the format has a stored form.
        return use == FormatUse::Target ? Transfer().CanBeTarget(format, 0) : FormatOf(format).stored != 0;
    }
    int MaxSamples(PixelFormat format) override {
        context->MakeCurrent();
        // Halves from the driver's limit until the format works: with a limit of 8 and a format
        // that fails at 8 and 4, it tries 2. One sample is no multisampling and gives 0.
        int samples = Limit(GL_MAX_SAMPLES);
        while (samples > 1 && !Transfer().CanBeTarget(format, samples)) samples /= 2;
        return samples > 1 ? samples : 0;
    }

    SharedTexture CreateTexture(const TextureDescription& description) override {
        context->MakeCurrent();
        // `Gl::` is needed because the method's own name hides the free function.
        return Gl::CreateTexture(context, description);
    }
    SharedBuffer CreateBuffer(BufferUse, size_t size) override {
        context->MakeCurrent();
        state.changed |= ChangedLayout; // the new buffer may get the name of the one that was last drawn from
        return Gl::CreateBuffer(context, size);
    }
    bool WriteBuffer(Buffer& buffer, size_t offset, std::span<const std::byte> bytes) override {
        context->MakeCurrent();
        return Gl::WriteBuffer(buffer, offset, bytes);
    }
    SharedShader CreateShader(const ShaderSource& source) override { return Programs::CreateShader(source); }
    bool Compiles(const Shader& shader) override {
        context->MakeCurrent();
        return pipeline.programs.Compiles(shader);
    }

    bool Write(const Surface& to, const PixelRect& rect, const void* pixels, int pitch) override {
        context->MakeCurrent();
        // Doesn't go through `Transfer`, so the next draw need not send the targets and the depth
        // state again.
        return WritePixels(to, rect, pixels, pitch);
    }
    bool Read(const Surface& from, const PixelRect& rect, void* pixels, int pitch) override {
        return Transfer().Read(from, rect, pixels, pitch);
    }
    bool Copy(const Surface& from, const PixelRect& source, const Surface& to, const PixelRect& target,
              bool smooth) override {
        return Transfer().Copy(from, source, to, target, smooth);
    }
    bool Fill(const Surface& surface, const PixelRect& rect, const Float4& color) override {
        return Transfer().Fill(surface, rect, color);
    }
    bool Present(const Surface& picture, const Presentation& how) override {
        return Transfer().Present(picture, how);
    }

    void SetTarget(int slot, const Surface& surface) override {
        if (IsIndexOf(state.targets, slot))
            Set(state.targets[size_t(slot)], surface, ChangedTargets | ChangedBlend | ChangedDeviceValues);
    }
    void SetDepthSurface(const SharedTexture& depth) override {
        Set(state.depthSurface, depth, ChangedTargets);
    }
    void SetViewport(const Viewport& viewport) override {
        Set(state.viewport, viewport, ChangedTargets | ChangedDeviceValues);
    }
    void SetBlend(const BlendState& blend) override { Set(state.blend, blend, ChangedBlend); }
    void SetAlphaTest(const AlphaTest& test) override {
        // Core OpenGL has no alpha test of its own, so the test is part of the program. A change
        // of `reference` alone marks the program too, because `Set` compares the whole value.
        Set(state.alphaTest, test, ChangedProgram | ChangedDeviceValues);
    }
    void SetDepth(const DepthState& depth) override {
        Set(state.depth, depth, ChangedDepth | ChangedDeviceValues);
    }
    void SetRaster(const RasterState& raster) override {
        Set(state.raster, raster, ChangedRaster | ChangedProgram);
    }

    void SetTexture(int sampler, const SharedTexture& texture) override {
        if (!IsIndexOf(state.textures, sampler) || state.textures[size_t(sampler)] == texture) return;
        // Must compare before the new texture is stored. A texture of the same kind leaves the
        // program alone and marks only its sampler.
        if (SamplerKind(state.textures[size_t(sampler)]) != SamplerKind(texture))
            state.changed |= ChangedProgram;
        state.textures[size_t(sampler)] = texture;
        // One bit for each sampler: number 3 sets the value 8.
        state.changedSamplers |= 1u << sampler;
    }
    void SetSampler(int sampler, const SamplerState& wanted) override {
        if (!IsIndexOf(state.samplers, sampler)) return;
        // Stored without a comparison, so an equal state marks the sampler as well.
        state.samplers[size_t(sampler)] = wanted;
        state.changedSamplers |= 1u << sampler;
    }
    void SetStage(int stage, const TextureStage& wanted) override {
        if (IsIndexOf(state.stages, stage))
            Set(state.stages[size_t(stage)], wanted, ChangedProgram | ChangedSpaceValues);
    }
    void SetTextureFactor(uint32_t argb) override { Set(state.textureFactor, argb, ChangedDeviceValues); }

    void SetTransform(Transform which, const DeviceMatrix& matrix) override {
        Set(state.transforms[size_t(which)], matrix, ChangedSpaceValues);
    }
    void SetTextureTransform(int stage, const std::optional<DeviceMatrix>& matrix) override {
        if (IsIndexOf(state.textureTransforms, stage))
            Set(state.textureTransforms[size_t(stage)], matrix, ChangedSpaceValues);
    }
    void SetLighting(const LightingState& lighting) override {
        Set(state.lighting, lighting, ChangedProgram | ChangedSpaceValues);
    }
    void SetLight(int number, const Light& light) override {
        // The light and its switch are kept apart: new values leave it on or off as it was, and
        // switching it off keeps the values.
        Set(state.lights[number].light, light, ChangedSpaceValues);
    }
    void EnableLight(int number, bool enabled) override {
        Set(state.lights[number].enabled, enabled, ChangedSpaceValues);
    }
    void SetMaterial(const Material& material) override { Set(state.material, material, ChangedSpaceValues); }
    void SetFog(const FogState& fog) override {
        Set(state.fog, fog, ChangedProgram | ChangedDeviceValues | ChangedSpaceValues);
    }

    void SetShader(ShaderStage stage, const SharedShader& shader) override {
        // A shader made for the other stage counts as null, which selects the fixed function.
        Set(state.shaders[size_t(stage)], shader && shader->stage == stage ? shader : nullptr,
            ChangedProgram | ChangedSpaceValues);
    }
    void SetRegisters(RegisterKind kind, int first, std::span<const std::byte> values) override;
    void SetConstantBuffer(ShaderStage stage, int slot, const SharedBuffer& buffer) override {
        auto& buffers = state.constantBuffers[size_t(stage)];
        if (IsIndexOf(buffers, slot)) Set(buffers[size_t(slot)], buffer, ChangedConstantBuffers);
    }
    void SetVertexLayout(const VertexLayout& layout) override {
        Set(state.layout, layout, ChangedProgram | ChangedLayout | ChangedSpaceValues);
    }

    bool Draw(Primitive primitive, std::span<const std::byte> vertices, int stride) override;
    bool DrawIndexed(Primitive primitive, std::span<const std::byte> vertices, int stride,
                     std::span<const std::byte> indices, IndexSize indexSize) override;
    bool DrawBuffers(Primitive primitive, const BufferDraw& draw) override;

private:
    // `type_identity_t` lets `Value` follow from `kept` alone, so the argument may convert to it.
    // An equal value costs only the comparison. Flags are not taken back here: going from A to B
    // and back to A before a draw still leaves them set.
    template <class Value>
    void Set(Value& kept, const std::type_identity_t<Value>& value, unsigned changes) {
        if (kept == value) return;
        kept = value;
        state.changed |= changes;
    }

    // Every use of `transfers` goes through here. The targets and the depth state are marked
    // beforehand, so that the next draw sends them again whatever the transfer binds. This holds
    // for the queries `Supports` (for a target) and `MaxSamples` too.
    Transfers& Transfer() {
        context->MakeCurrent();
        state.changed |= ChangedTargets | ChangedDepth;
        return transfers;
    }

    // Refuses an empty layout and a stride shorter than a vertex before the pipeline is touched.
    // As the size must be above 0, a stride that passes is positive, and the draws can divide by
    // it afterwards.
    bool Prepare(GLuint vertices, int stride) {
        context->MakeCurrent();
        return stride >= state.layout.size && state.layout.size > 0 &&
               pipeline.Prepare(state, vertices, stride);
    }

    // The order of these members matters: `caps` is read through the opened context, and
    // `transfers` and `pipeline` are built from what stands above them. Destruction runs the other
    // way, so this hold on the context is released last.
    std::shared_ptr<Context> context;
    DeviceCaps caps;
    State state;
    Transfers transfers;
    Pipeline pipeline;
    StreamBuffer vertexStream, indexStream;
};

void Device::SetRegisters(RegisterKind kind, int first, std::span<const std::byte> values) {
    constexpr int KindsOfAStage = RegisterKindCount / 2;
    if (int(kind) >= RegisterKindCount || first < 0) return;
    const int stage = int(kind) / KindsOfAStage;
    // Each stage has one array for its three kinds, floats first, then ints, then bools.
    // `PixelBool` (5) belongs to stage 1 and starts at 224 + 16 = 240; `VertexBool` starts at 256
    // + 16 = 272.
    int start = 0; // after the registers of the kinds before it
    for (int before = stage * KindsOfAStage; before < int(kind); ++before)
        start += RegisterCount(RegisterKind(before));

    // Values past the last register of the kind are dropped, as is an incomplete register at the
    // end: 40 bytes for `VertexFloat` from 254 fill 254 and 255, and 8 bytes remain unused. A bool
    // fills only the first 4 bytes of its place.
    const auto size = size_t(RegisterSize(kind));
    for (int i = first; i < RegisterCount(kind) && values.size() >= size; ++i, values = values.subspan(size))
        std::memcpy(&state.registers[size_t(stage)][size_t(start + i)], values.data(), size);
    state.changed |=
        ShaderStage(stage) == ShaderStage::Vertex ? ChangedVertexRegisters : ChangedPixelRegisters;
}

bool Device::Draw(Primitive primitive, std::span<const std::byte> vertices, int stride) {
    if (vertices.empty()) return true;
    // The state is prepared with the whole stream buffer, and the place of the new vertices enters
    // only as the first vertex. With a stride of 24, an offset of 96 gives first vertex 4, and 80
    // bytes give 3 vertices. The offset must therefore be a multiple of the stride.
    if (!Prepare(vertexStream.Name(), stride)) return false;
    const auto offset = vertexStream.Append(vertices, size_t(stride));
    if (offset)
        glDrawArrays(ModeOf(primitive), GLint(*offset / size_t(stride)),
                     GLsizei(vertices.size() / size_t(stride)));
    return offset.has_value();
}

bool Device::DrawIndexed(Primitive primitive, std::span<const std::byte> vertices, int stride,
                         std::span<const std::byte> indices, IndexSize indexSize) {
    if (vertices.empty() || indices.empty()) return true;
    if (!Prepare(vertexStream.Name(), stride)) return false;
    const auto vertexOffset = vertexStream.Append(vertices, size_t(stride));
    const auto indexOffset = indexStream.Append(indices, size_t(indexSize));
    if (!vertexOffset || !indexOffset) return false;
    // The vertices' place in the stream becomes the base vertex, so the caller's indices can count
    // from 0: at offset 96 with a stride of 24, index 2 reads vertex 6 of the stream. The value of
    // `IndexSize` is its size in bytes, so 12 bytes of `Bits16` are 6 indices.
    DrawElements(primitive, indexStream.Name(), indexSize, *indexOffset, indices.size() / size_t(indexSize),
                 *vertexOffset / size_t(stride));
    return true;
}

bool Device::DrawBuffers(Primitive primitive, const BufferDraw& draw) {
    // `counted` is the buffer that `first` and `count` refer to: the indices if there are any,
    // otherwise the vertices.
    const OwnBuffer *vertices = Own(draw.vertices), *counted = draw.indices ? Own(draw.indices) : vertices;
    if (!vertices || !counted || std::min({draw.first, draw.count, draw.baseVertex}) < 0) return false;
    const auto first = size_t(draw.first), count = size_t(draw.count);
    const size_t unit = draw.indices ? size_t(draw.indexSize) : size_t(draw.stride);
    // `Prepare` comes first because it refuses a negative stride, which would be a huge `unit`.
    // Then the range must fit: from index 6, 30 indices of 16 bits need (6 + 30) * 2 = 72 bytes. A
    // range that ends exactly with the buffer is accepted.
    if (!Prepare(vertices->name, draw.stride) || (first + count) * unit > counted->size) return false;
    if (draw.indices)
        DrawElements(primitive, counted->name, draw.indexSize, first * unit, count, size_t(draw.baseVertex));
    else
        glDrawArrays(ModeOf(primitive), draw.first, draw.count);
    return true;
}

} // namespace
} // namespace Gl

std::unique_ptr<RenderDevice> OpenGlDevice(const DeviceWish& wish) {
    // When this is null, `Open` has already reported the reason.
    auto context = Gl::Context::Open(wish);
    return context ? std::make_unique<Gl::Device>(std::move(context)) : nullptr;
}

} // namespace Platform
