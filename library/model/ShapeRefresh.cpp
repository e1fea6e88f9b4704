/*
 * Recomputes the vertices of meshes that shapes deform. For each changed frame it copies the
 * undeformed vertices, adds the offsets of the active shapes, and passes the result on to the
 * triangle lists and their own vertex buffers. Flags on the model and on its frames limit the work
 * to what has changed; without an active renderer they stay set for a later call.
 */
#include "library/model/ShapeRefresh.h"

#include "library/graphics/d3d9/Renderer.h"
#include "library/model/ModelHandles.h"
#include "library/model/VertexBuffers.h"
#include "library/model/VertexFormats.h"

#include <algorithm>

namespace ReRuv {
namespace {

// Shapes with a smaller rate are skipped, and so are those with a negative one.
constexpr float LeastRate = 1e-7f;

// Starting again from the base's vertices keeps the offsets of earlier refreshes from piling up.
bool ResetShapeBuffer(ModelMesh& mesh) {
    if (!TryResize(mesh.shapeBuffer, mesh.base->vertices.size())) return false;
    const ModelFrameBase& frame = *mesh.base->frame;
    std::ranges::transform(mesh.base->vertices, mesh.shapeBuffer.begin(), [&](const MeshVertex& vertex) {
        return ShapedVertex{frame.positions[size_t(vertex.position)],
                            frame.normals[size_t(vertex.normal)].normal};
    });
    return true;
}

float RateOf(const ModelFrame& frame, size_t shape) {
    const ShapeState& state = frame.shapes[shape];
    if (state.mode != ShapeMode::WithAnimations) return state.mode == ShapeMode::OwnRate ? state.rate : 0;
    // The frame's own rate is the starting value. With 0.25 here and an animation whose shape rate
    // 0.5 is blended at 0.5, the result is 0.5.
    float rate = state.rate;
    for (const std::optional<AttachedAnimation>& animation : frame.model->attachSlots) {
        const auto* entry = animation && !animation->leavesShapes ? animation->EntryOf(frame) : nullptr;
        if (entry) rate += entry->shapeRates[shape] * entry->blendRate;
    }
    return rate;
}

void AddShape(ModelFrame& frame, const ModelShape& shape, float rate) {
    for (const ModelShape::Target& target : shape.targets)
        for (const ShapeVertex& offset : target.vertices) {
            ShapedVertex& vertex = frame.meshes[size_t(target.mesh)].shapeBuffer[size_t(offset.meshVertex)];
            vertex.position = vertex.position + offset.position * rate;
            vertex.normal = vertex.normal + offset.normal * rate;
        }
}

// Keeps the positions in main memory even when there is a buffer, because only the draw knows whether it can
// use the buffer.
void RewriteList(D3D9::Renderer& renderer, const ModelMesh& mesh, ModelTriangleList& own) {
    const ModelTriangleListBase& list = *own.base;
    // If this fails on the first refresh, the positions stay empty and `PositionOf` falls back to
    // those of the base.
    if (!TryResize(own.shapedPositions, list.vertices.size())) return;
    std::ranges::transform(list.vertices, own.shapedPositions.begin(), [&](const ListVertex& vertex) {
        return mesh.shapeBuffer[size_t(vertex.meshVertex)].position;
    });
    if (!own.ownVertices) return;

    const ModelBaseHandleData& base = *mesh.frame->model->base;
    // The list's own buffer has the layout and stride of the shared one, so a list with its own
    // vertices must also have a place in a shared buffer.
    const ModelVertexBuffer& shared = *list.place.buffer;
    const std::span bytes = Model_ReserveWorkBuffer(BytesInBuffer(base, list));
    if (bytes.empty()) return;
    Model_WriteVertices(bytes, *shared.layout, shared.stride, list, own.shapedPositions,
                        CopiesInBuffer(base, list));
    renderer.device->WriteBuffer(*own.ownVertices, 0, bytes.first(BytesInBuffer(base, list)));
}

void RefreshFrame(D3D9::Renderer& renderer, ModelFrame& frame) {
    // All copies are reset before a shape is added, since a shape may have targets in several
    // meshes. If memory runs out, the lists keep their previous vertices.
    for (ModelMesh& mesh : frame.meshes)
        if (mesh.base->hasShapes && !ResetShapeBuffer(mesh)) return;
    // With shapes off nothing is added, but the lists are still rewritten below, which returns
    // them to the undeformed state.
    for (size_t shape = 0; shape < frame.shapes.size() && !frame.model->shapesOff; ++shape)
        if (const float rate = RateOf(frame, shape); rate >= LeastRate)
            AddShape(frame, frame.base->shapes[shape], rate);
    for (ModelMesh& mesh : frame.meshes)
        if (mesh.base->hasShapes)
            for (ModelTriangleList& list : mesh.lists) RewriteList(renderer, mesh, list);
}

} // namespace

int Model_RefreshShapeVertices(int handle) {
    D3D9::Renderer* renderer = D3D9::ActiveRenderer();
    if (!renderer) return 0;
    ModelHandleData* model = FindModel(handle);
    if (!model) return -1;
    if (!std::exchange(model->shapesChanged, false)) return 0;
    for (ModelFrame& frame : model->frames)
        if (std::exchange(frame.shapesChanged, false)) RefreshFrame(*renderer, frame);
    return 0;
}

} // namespace ReRuv
