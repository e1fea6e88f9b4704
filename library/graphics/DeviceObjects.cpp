/*
 * Keeps shaders, buffers and shadow maps in handle tables and creates their counterparts on the
 * current back end. New shaders and buffers go through `LoadIntoHandle` in two steps: one prepares
 * the data, the other fills the record and creates the device object. The records keep the shader
 * text and buffer bytes, from which `RecreateDeviceObjects` builds everything again on another
 * device. The tables are shared by all functions here and have to be registered before use.
 */
#include "library/graphics/DeviceObjects.h"

#include "library/core/loading/LoadIntoHandle.h"
#include "library/graphics/FrontEnd.h"

#include <algorithm>
#include <cstring>

namespace ReRuv {
namespace {

constexpr int MaximumShaders = 4096, MaximumBuffers = 16384, MaximumShadowMaps = 8192;
constexpr int MaximumConstantBuffers = 32768;
// With 88 bytes per vertex, this allows at most 12,201,611 vertices in a buffer.
constexpr int64_t MaximumBufferBytes = int64_t(1) << 30;
// The index is the type: vertex type 1 takes 88 bytes, index type 0 takes 2.
constexpr std::array VertexSizes = {48, 88}, IndexSizes = {2, 4};

struct Tables {
    HandleTable<ShaderRecord> shaders;
    HandleTable<BufferRecord> vertexBuffers, indexBuffers;
    HandleTable<ShadowMapRecord> shadowMaps;
    HandleTable<BufferRecord> constantBuffers; // a known handle type, but no call makes such buffers
};

Tables& Objects() {
    static Tables tables;
    return tables;
}

// Turns the back end's yes or no into the 0 or -1 that the install steps return.
int CreateOnDevice(DeviceObject& object) { return Front().backend->CreateObject(object) ? 0 : -1; }

// Shared by vertex and index buffers; `sizes` decides which types are valid. A bad type, a count
// below 1 or too many bytes gives -1 before a handle is made.
int CreateBuffer(HandleTable<BufferRecord>& table, Platform::BufferUse use, std::span<const int> sizes,
                 int count, int type) {
    if (type < 0 || size_t(type) >= sizes.size() || count < 1) return -1;
    const int elementSize = sizes[size_t(type)];
    // Multiplied in 64 bits, since 100,000,000 vertices of 88 bytes are 8,800,000,000 bytes, more
    // than an `int` holds.
    if (int64_t(count) * elementSize > MaximumBufferBytes) return -1;
    const auto allocate = [=] {
        // A vector of this length starts with all bytes 0, which gives the new buffer its
        // contents.
        return std::optional(std::vector<std::byte>(size_t(count) * size_t(elementSize)));
    };
    const auto install = [=](BufferRecord& buffer, std::vector<std::byte> zeros) {
        buffer.use = use;
        buffer.type = type;
        buffer.elementSize = elementSize;
        buffer.count = count;
        buffer.copy = std::move(zeros);
        // Comes last, because the back end gets nothing but the record and needs its fields
        // filled.
        return CreateOnDevice(buffer);
    };
    return LoadIntoHandle(table, allocate, install, {.asynchronous = false});
}

int SetBufferData(BufferRecord* buffer, int first, const void* elements, int count) {
    // Subtracting `first` instead of adding it to `count` avoids overflow. In a buffer of 100
    // elements with `first` 90, 10 elements fit and 11 are refused; a `first` beyond the end
    // leaves a negative rest, which refuses every count.
    if (!buffer || !elements || first < 0 || count < 0 || count > buffer->count - first) return -1;
    const auto size = size_t(buffer->elementSize);
    // The copy is changed before the upload, so it has the new elements even when the upload fails
    // and the result is -1. `memmove` also allows elements that come from this same copy.
    std::memmove(buffer->copy.data() + size_t(first) * size, elements, size_t(count) * size);
    return Front().backend->UploadObject(*buffer, first, count) ? 0 : -1;
}

// Unties a shadow map from the draw targets and from every shader slot that names it, so no
// setting keeps the handle of a map that is gone.
void ForgetShadowMap(int handle) {
    LeaveTarget(handle);
    for (int slot = 0; slot < ShadowMapSlots; ++slot)
        if (GetPipelineSettings().shadowMaps[size_t(slot)] == handle) SetShadowMapSlot(slot, -1);
}

} // namespace

void RegisterDeviceObjects() {
    Tables& tables = Objects();
    tables.shaders.Register({HandleType::Shader, MaximumShaders, "Shader"});
    tables.vertexBuffers.Register({HandleType::VertexBuffer, MaximumBuffers, "VertexBuffer"});
    tables.indexBuffers.Register({HandleType::IndexBuffer, MaximumBuffers, "IndexBuffer"});
    tables.constantBuffers.Register(
        {HandleType::ShaderConstantBuffer, MaximumConstantBuffers, "ShaderConstantBuffer"});
    tables.shadowMaps.Register({HandleType::ShadowMap, MaximumShadowMaps, "ShadowMap"},
                               [](ShadowMapRecord& map) { return ForgetShadowMap(map.handle), false; });
}

// Goes in the reverse order of registration.
void UnregisterDeviceObjects() {
    Tables& tables = Objects();
    tables.shadowMaps.Unregister();
    tables.constantBuffers.Unregister();
    tables.indexBuffers.Unregister();
    tables.vertexBuffers.Unregister();
    tables.shaders.Unregister();
}

// Called while the device is being restored, after the back end was reopened or replaced. What
// can't be created there loses its handle, so later lookups don't find a record without a device
// object.
void RecreateDeviceObjects() {
    Tables& tables = Objects();
    GraphicsBackend& backend = *Front().backend;
    // Shadow maps have a table of their own, so the pass over the images of graphs doesn't reach
    // them.
    tables.shadowMaps.ForEach([&](ShadowMapRecord& map) {
        map.image->device = backend.CreateImage(*map.image);
        if (!map.image->device) tables.shadowMaps.Delete(map.handle);
    });
    const auto create = [&](DeviceObject& object) {
        if (!backend.CreateObject(object)) DeleteHandle(object.handle);
    };
    tables.vertexBuffers.ForEach(create);
    tables.indexBuffers.ForEach(create);
    tables.shaders.ForEach(create);
}

int Graphics_Shader_CreateHandle(int kind, std::string_view code,
                                 std::span<const Platform::ShaderSource::Constant> constants,
                                 bool asynchronous) {
    // Code and constants are copied into the two steps, because an asynchronous load can run after
    // the caller's text is gone.
    const auto text = [copy = std::string(code)] { return std::optional(copy); };
    const auto install = [kind, defined = std::vector(constants.begin(), constants.end())](
                             ShaderRecord& shader, std::string copy) {
        shader.kind = kind;
        shader.code = std::move(copy);
        shader.constants = defined;
        return CreateOnDevice(shader);
    };
    return LoadIntoHandle(Objects().shaders, text, install, {.asynchronous = asynchronous});
}

int LoadPixelShaderFromMemory(std::string_view code) {
    return Graphics_Shader_CreateHandle(PixelShaderKind, code, {}, IsAsyncLoadMode());
}

ShaderRecord* GetShaderRecord(int shader) { return Objects().shaders.Find(shader); }

int CreateVertexBuffer(int count, int type) {
    return CreateBuffer(Objects().vertexBuffers, Platform::BufferUse::Vertices, VertexSizes, count, type);
}

int CreateIndexBuffer(int count, int type) {
    return CreateBuffer(Objects().indexBuffers, Platform::BufferUse::Indices, IndexSizes, count, type);
}

int SetVertexBufferData(int first, const void* vertices, int count, int buffer) {
    return SetBufferData(GetVertexBufferRecord(buffer), first, vertices, count);
}

int SetIndexBufferData(int first, const void* indices, int count, int buffer) {
    return SetBufferData(GetIndexBufferRecord(buffer), first, indices, count);
}

BufferRecord* GetVertexBufferRecord(int buffer) { return Objects().vertexBuffers.Find(buffer); }
BufferRecord* GetIndexBufferRecord(int buffer) { return Objects().indexBuffers.Find(buffer); }

int MakeShadowMap(int width, int height, int bitDepth, bool floatFormat) {
    if (!IsHardwareRendering()) return -1;
    // Every depth other than 16 counts as 32, so 24 gives a 32-bit map. Those are always in float
    // format; a 16-bit map is only when asked for.
    const bool isWide = bitDepth != 16;
    GraphSetupParams setup{.renderTarget = true};
    setup.channelCount = 1;
    setup.channelBits = setup.depthBits = isWide ? 32 : 16;
    setup.floatFormat = floatFormat || isWide;
    setup.shadowMap = setup.ownDepthBuffer = true;
    auto image = MakeImage(setup, {width, height}, "shadow map");
    // No handle is made without an image, so a failure gives -1 and leaves no empty record behind.
    const int handle = image ? Objects().shadowMaps.Create() : -1;
    if (ShadowMapRecord* map = GetShadowMapRecord(handle)) map->image = std::move(image);
    return handle;
}

int SetShadowMapMatrix(int shadowMap, const Mat4F& viewProjection) {
    ShadowMapRecord* map = GetShadowMapRecord(shadowMap);
    if (!map) return -1;
    // The matrix is a pipeline setting too, so it is changed between these two calls, and the
    // second one is told which group of settings changed.
    BeginPipelineChange();
    map->viewProjection = viewProjection;
    return EndPipelineChange(ShadowSettings);
}

ShadowMapRecord* GetShadowMapRecord(int shadowMap) { return Objects().shadowMaps.Find(shadowMap); }

int DeleteAllShadowMaps() { return Objects().shadowMaps.DeleteAll(); }

// Graphs are looked up first. A graph that has no image gives null at once, without a look at the
// shadow maps.
GraphOriginalImage* FindGraphOrShadowMap(int handle) {
    if (const GraphRecord* graph = FindGraph(handle)) return graph->image.get();
    const ShadowMapRecord* map = GetShadowMapRecord(handle);
    return map ? map->image.get() : nullptr;
}

} // namespace ReRuv
