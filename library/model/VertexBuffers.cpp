/*
 * Gives triangle lists their ranges in shared vertex and index buffers, then creates and fills
 * these buffers. Building takes two passes: `Place` assigns the ranges and adds up the counts, and
 * only then does `Fill` allocate that much and write each list at its `place`, which drawing reads
 * later. Lists with shapes also get a vertex buffer per model. That step must follow the base's,
 * because the size of such a buffer depends on the stride of the shared one.
 */
#include "library/model/VertexBuffers.h"

#include "library/core/loading/AsyncLoad.h"
#include "library/graphics/d3d9/Renderer.h"
#include "library/model/ModelHandles.h"
#include "library/model/VertexFormats.h"

#include <algorithm>

namespace ReRuv {
namespace {

using D3D9::Renderer;
using Platform::BufferUse;

// Before a buffer would reach one of these, a new one begins.
constexpr int VertexLimit = 0x60000, IndexLimit = 0xC0000;
constexpr int SpareRigidBytes = 32; // unused bytes after each vertex that the fixed function can draw

bool IsNewerBackend() { return GetGraphicsState().activeApi == Direct3D11Api; }

// Decides which lists can share a buffer: those with an equal `Number` go to the same chain.
struct BufferClass {
    VertexKind kind; // never a free skin
    bool tangents;
    int uvSets;

    // The numbers are distinct as long as `uvSets` is at most `MaxUvSets`. Kind 1 with tangents
    // and 2 UV sets, for example, gives 2 + (MaxUvSets + 1) * 3.
    size_t Number() const { return size_t(uvSets + (MaxUvSets + 1) * (tangents + 2 * int(kind))); }
    bool NeedsShaders() const { return kind != VertexKind::Rigid || tangents; }
};

// An empty result means that the list gets no buffer, and its `place` stays empty.
std::optional<BufferClass> ClassOf(const Renderer& renderer, const ModelBaseHandleData& base,
                                   const ModelTriangleListBase& list) {
    using enum VertexKind;
    const bool tangents = base.materials[size_t(list.mesh->material)].HasNormalMap();
    // With `packDraw`, even a rigid vertex must name a bone, the matrix of its copy, so it needs a
    // layout with weights.
    const VertexKind kind = list.kind == Rigid && base.packDraw ? FourWeights : list.kind;
    if (IsNewerBackend()) return BufferClass{kind == FreeSkin ? Rigid : kind, tangents, 2};

    // A single UV set is stored as two, so that meshes with one and with two sets share buffers.
    // The writer repeats the first set.
    const BufferClass wanted{kind, tangents, list.mesh->uvSets == 1 ? 2 : list.mesh->uvSets};
    if (kind == FreeSkin || (wanted.NeedsShaders() && !renderer.ShadersAvailable())) return {};
    return wanted;
}

ModelVertexBuffer EmptyBuffer(const BufferClass& kind) {
    if (IsNewerBackend())
        return {.layout = &Model_D3D11_VertexLayout(kind.tangents, kind.kind),
                .stride = Model_D3D11_GetVertexSize(kind.tangents, kind.kind)};
    const Platform::VertexLayout& layout = D3D9::ModelDeclaration(kind.tangents, int(kind.kind), kind.uvSets);
    // The stride can exceed the size of the layout: a rigid layout of 48 bytes gives a stride of
    // 80. Code that steps through vertices must use the stride.
    return {.layout = &layout, .stride = layout.size + (kind.NeedsShaders() ? 0 : SpareRigidBytes)};
}

// A list is never split, however large it is.
void Place(ModelBaseHandleData& base, ModelTriangleListBase& list, const BufferClass& kind) {
    const int copies = CopiesInBuffer(base, list);
    const int vertices = int(list.vertices.size()) * copies, body = int(list.bodyIndices.size()) * copies;
    const int indices = body + int(list.outlineIndices.size()) * copies;

    // Only the last buffer of a chain accepts lists. Reaching a limit exactly already starts a new
    // one: 0x5FF00 vertices and 0x100 more make 0x60000.
    BufferChain& chain = base.buffers[kind.Number()];
    if (chain.empty() || chain.back().vertexCount + vertices >= VertexLimit ||
        chain.back().indexCount + indices >= IndexLimit)
        chain.push_back(EmptyBuffer(kind));
    ModelVertexBuffer& buffer = chain.back();
    // The bodies of all copies precede all outlines, so a draw of several instances reads one
    // unbroken range. With 4 copies of 100 body indices from index 1000, the outlines start at
    // 1400. The address of the buffer is kept, so records mustn't move when the chain grows.
    list.place = {&buffer, buffer.vertexCount, buffer.indexCount, buffer.indexCount + body};
    buffer.vertexCount += vertices;
    buffer.indexCount += indices;
}

template <class Predicate>
void DropBuffers(ModelBaseHandleData& base, const Predicate& shallGo) {
    // Places are cleared while the records still exist; in the other order they would point to
    // removed buffers. The predicate sees a buffer several times and must give the same answer.
    base.ForEachList([&](ModelTriangleListBase& list) {
        if (list.place.buffer && shallGo(*list.place.buffer)) list.place = {};
    });
    for (BufferChain& chain : base.buffers) chain.remove_if(shallGo);
}

void DropAllBuffers(ModelBaseHandleData& base) {
    DropBuffers(base, [](const ModelVertexBuffer&) { return true; });
    base.buffersBuilt = false;
}

// Null when the card refuses. Without `bytes`, the contents of the buffer are undefined.
Platform::SharedBuffer CreateBuffer(Renderer& renderer, BufferUse use, size_t size,
                                    std::span<const std::byte> bytes = {}) {
    Platform::SharedBuffer buffer;
    // The result comes back through the captured reference, so this relies on the call having
    // finished when `RunOnMainThread` returns. A failed write also yields null, which leaves
    // callers a single failure to check.
    RunOnMainThread([&] {
        buffer = renderer.device->CreateBuffer(use, size);
        if (buffer && !bytes.empty() && !renderer.device->WriteBuffer(*buffer, 0, bytes)) buffer = nullptr;
        return 0;
    });
    return buffer;
}

// Writes the indices of all copies of a list. They count from the first vertex of the first copy.
void WriteIndices(uint16_t* out, std::span<const uint16_t> indices, size_t vertexCount, int copies) {
    // For a list of 10 vertices, index 3 becomes 3, 13 and 23 in three copies. The sum must fit in
    // 16 bits, so all copies together may have at most 65536 vertices.
    for (size_t copy = 0; copy < size_t(copies); ++copy)
        for (const uint16_t index : indices) *out++ = uint16_t(index + copy * vertexCount);
}

// Needs the final counts and places of all lists in the buffer. Indices stay relative to the list,
// so a draw must pass `firstVertex` as its base vertex.
bool Fill(Renderer& renderer, ModelBaseHandleData& base, ModelVertexBuffer& buffer) {
    const size_t stride = size_t(buffer.stride);
    TrackedVector<std::byte> vertices(size_t(buffer.vertexCount) * stride);
    TrackedVector<uint16_t> indices(size_t(buffer.indexCount));
    base.ForEachList([&](const ModelTriangleListBase& list) {
        const BufferPlace& place = list.place;
        if (place.buffer != &buffer) return;
        const int copies = CopiesInBuffer(base, list);
        const std::span out = std::span(vertices).subspan(size_t(place.firstVertex) * stride);
        Model_WriteVertices(out, *buffer.layout, buffer.stride, list, {}, copies);
        WriteIndices(indices.data() + place.firstBodyIndex, list.bodyIndices, list.vertices.size(), copies);
        WriteIndices(indices.data() + place.firstOutlineIndex, list.outlineIndices, list.vertices.size(),
                     copies);
    });
    const std::span indexBytes = std::as_bytes(std::span(indices));
    buffer.vertices = CreateBuffer(renderer, BufferUse::Vertices, vertices.size(), vertices);
    buffer.indices = CreateBuffer(renderer, BufferUse::Indices, indexBytes.size(), indexBytes);
    return buffer.vertices && buffer.indices;
}

// Every list is placed before a buffer is filled, because the size is known only after the last
// one. On failure, places and some buffers remain, and the caller must drop them.
bool BuildBuffers(Renderer& renderer, ModelBaseHandleData& base) try {
    base.ForEachList([&](ModelTriangleListBase& list) {
        if (const auto kind = ClassOf(renderer, base, list)) Place(base, list, *kind);
    });
    // A buffer without indices has nothing to draw, and its lists lose their places too.
    DropBuffers(base, [](const ModelVertexBuffer& buffer) { return buffer.indexCount == 0; });
    for (BufferChain& chain : base.buffers)
        for (ModelVertexBuffer& buffer : chain)
            if (!Fill(renderer, base, buffer)) return false;
    return true;
} catch (const std::bad_alloc&) {
    return false;
}

// Whether a list with shapes needs a vertex buffer in each model. Free skins and fixed-function draws use the
// deformed positions in main memory.
bool NeedsOwnVertices(const Renderer& renderer, const ModelTriangleListBase& list) {
    // The test of the place also protects `BytesInBuffer`, which reads the stride through it.
    return list.mesh->hasShapes && list.place.buffer && list.kind != VertexKind::FreeSkin &&
           renderer.ShadersAvailable();
}

} // namespace

// Placing, filling and batching all take the number from here, so that ranges, contents and
// matrices agree.
int CopiesInBuffer(const ModelBaseHandleData& base, const ModelTriangleListBase& list) {
    return base.packDraw && list.kind != VertexKind::FreeSkin ? list.instancesPerDraw : 1;
}

int Model_SetupBaseVertexBuffers(int handle, bool requested, bool asynchronous) {
    Renderer* renderer = D3D9::ActiveRenderer();
    if (!renderer) return 0;
    ModelBaseHandleData* base = FindModelBase(handle, asynchronous);
    if (!base) return -1;
    if (base->buffersBuilt) return 0;

    base->buffersRequested = requested;
    if (!BuildBuffers(*renderer, *base)) {
        RunOnMainThread([&] { // the card's buffers must be freed there
            DropAllBuffers(*base);
            return 0;
        });
        return -1;
    }
    base->buffersBuilt = true;
    for (const ModelHandleData* model : base->models)
        if (!model->IsLoading()) Model_SetupModelShapeVertexBuffers(model->handle, asynchronous);
    return 0;
}

int Model_SetupModelShapeVertexBuffers(int handle, bool asynchronous) {
    Renderer* renderer = D3D9::ActiveRenderer();
    if (!renderer) return 0;
    ModelHandleData* model = FindModel(handle, asynchronous);
    if (!model) return -1;

    for (ModelMesh& mesh : model->meshes)
        for (ModelTriangleList& own : mesh.lists) {
            const ModelTriangleListBase& list = *own.base;
            // Lists that already have a buffer keep it, so the call can be repeated.
            if (own.ownVertices || !NeedsOwnVertices(*renderer, list)) continue;
            own.ownVertices = CreateBuffer(*renderer, BufferUse::Vertices, BytesInBuffer(*model->base, list));
            // With the older back end a refusal isn't an error, and the loop goes on to the next
            // list.
            if (!own.ownVertices && IsNewerBackend()) return -1;
            // The new buffer has undefined contents. Both flags are set so that the next refresh
            // writes it even if no rate has changed.
            mesh.frame->shapesChanged = model->shapesChanged = true;
        }
    return 0;
}

size_t BytesInBuffer(const ModelBaseHandleData& base, const ModelTriangleListBase& list) {
    return list.vertices.size() * size_t(CopiesInBuffer(base, list) * list.place.buffer->stride);
}

int Model_ReleaseBaseVertexBuffers(int handle) {
    ModelBaseHandleData* base = FindModelBase(handle);
    if (!base) return -1;
    // Afterwards the models' own vertices can't be drawn either, since their stride and indices
    // come from the shared buffer.
    DropAllBuffers(*base);
    for (const ModelHandleData* model : base->models)
        if (!model->IsLoading()) Model_ReleaseModelVertexBuffers(model->handle);
    return 0;
}

int Model_ReleaseModelVertexBuffers(int handle) {
    ModelHandleData* model = FindModel(handle);
    if (!model) return -1;
    for (ModelMesh& mesh : model->meshes)
        for (ModelTriangleList& list : mesh.lists) list.ownVertices = nullptr;
    return 0;
}

} // namespace ReRuv
