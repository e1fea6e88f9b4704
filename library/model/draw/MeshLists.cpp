/*
 * Supplies what draws of a triangle list need: shader matrices, buffer ranges, or vertices skinned
 * by the processor. `ForEachMatrixBatch` stages matrices in the order in which the vertex copies
 * in the buffer number their bones, and this agreement lets one draw show several instances.
 * `SkinVertex` blends the bone matrices for a single vertex instead.
 */
#include "library/model/draw/MeshLists.h"

#include "library/model/VertexBuffers.h"

#include <algorithm>

namespace ReRuv {
namespace {

// Collects the matrices of one draw, up to the number that shaders can take.
class MatrixStage {
public:
    // Matrices beyond the limit are dropped, which keeps the write inside the array.
    void Add(const CompactMat4F& matrix) {
        if (count < matrices.size()) matrices[count++] = matrix;
    }
    // The span points into the stage, so it must be used before the next `Add` overwrites it.
    std::span<const CompactMat4F> Take() { return {matrices.data(), std::exchange(count, 0)}; }

private:
    std::array<CompactMat4F, MaxListBones> matrices;
    size_t count = 0;
};

void StageInstance(MatrixStage& stage, const ModelFrame& frame, const ModelTriangleListBase& list,
                   std::span<const CompactMat4F> bones, const CompactMat4F& frameMatrix) {
    if (list.kind == VertexKind::Rigid) return stage.Add(frameMatrix);
    // Two lookups: the list's bone gives a skin bone of the frame, and that gives the matrix. If
    // `usedBones` holds 4 and `skinBones[4]` is 12, `bones[12]` is staged.
    for (const int bone : list.usedBones) stage.Add(bones[size_t(frame.base->skinBones[size_t(bone)])]);
}

CompactMat4F BlendBones(const ModelFrame& frame, const ModelTriangleListBase& list, size_t vertex) {
    const bool isFree = list.kind == VertexKind::FreeSkin;
    // Weights of free skins name the frame's bones directly, others a position in `usedBones`.
    const auto matrixOf = [&](int bone) -> const CompactMat4F& {
        return *frame.skinBones[size_t(isFree ? bone : list.usedBones[size_t(bone)])];
    };
    const std::span<const BoneWeight> weights = list.WeightsOf(vertex);
    CompactMat4F sum;
    for (const BoneWeight& share : weights) {
        // A negative bone ends the weights early.
        if (share.bone < 0) break;
        if (share.weight == 0) continue;
        const CompactMat4F& matrix = matrixOf(share.bone);
        // A full first weight needs no blending, and the remaining weights are ignored.
        if (share.weight == 1 && &share == &weights.front()) return matrix;
        for (size_t row = 0; row < 3; ++row)
            for (size_t column = 0; column < 4; ++column)
                sum.m[row][column] += share.weight * matrix.m[row][column];
    }
    return sum;
}

} // namespace

int BoneSetsOf(const ModelMesh& mesh, const ModelTriangleListBase& list) {
    if (list.kind == VertexKind::Rigid) return mesh.frame->model->base->packDraw;
    return list.kind == VertexKind::FreeSkin ? 0 : int(list.kind);
}

void ForEachMatrixBatch(const ModelMesh& mesh, const ModelTriangleListBase& list, const MatrixBatch& draw) {
    const ModelFrame& frame = *mesh.frame;
    const ModelHandleData& model = *frame.model;
    const ModelBaseHandleData& base = *model.base;
    MatrixStage stage;
    if (!base.packDraw) {
        StageInstance(stage, frame, list, model.boneMatrices, frame.localToWorld);
        return draw(stage.Take(), 1);
    }

    const size_t blockSize = base.MatricesPerInstance();
    // Only complete blocks count: 40 matrices in blocks of 12 allow 3 instances.
    const int count = std::min(model.packInstanceCount, int(model.packMatrices.size() / blockSize));
    for (int instance = 0, staged = 0; instance < count; ++instance) {
        // A block holds the matrices of the skin bones, then one for each frame. With 10 skin
        // bones, frame 3 is at 13.
        const auto block = std::span(model.packMatrices).subspan(size_t(instance) * blockSize, blockSize);
        StageInstance(stage, frame, list, block, block[size_t(base.skinBoneCount) + frame.number]);
        // Draws when the copies in the buffer are used up or the instances end: 10 instances with
        // 4 copies make draws of 4, 4 and 2.
        if (++staged >= CopiesInBuffer(base, list) || instance + 1 == count)
            draw(stage.Take(), std::exchange(staged, 0));
    }
}

ListVertices VerticesOf(const ModelTriangleList& list) {
    const BufferPlace& place = list.base->place;
    // The model's own buffer holds just this list and so starts at vertex 0, but it shares the
    // stride.
    if (list.ownVertices) return {list.ownVertices, 0, place.buffer->stride};
    return {place.buffer->vertices, place.firstVertex, place.buffer->stride};
}

// `instances` mustn't exceed the copies in the buffer, or the range would run into other indices.
void DrawFromBuffers(D3D9::Renderer& renderer, const ModelTriangleList& list, MeshPass pass, int instances) {
    const BufferPlace& place = list.base->place;
    const ListVertices vertices = VerticesOf(list);
    renderer.cache.BindStreamSource(vertices.buffer, vertices.stride);
    renderer.cache.BindIndexBuffer(place.buffer->indices);
    const D3D9::CachedState& bound = renderer.cache.State();
    renderer.device->DrawBuffers(
        Platform::Primitive::Triangles,
        {.vertices = bound.streamBuffer.get(),
         .stride = bound.streamStride,
         .indices = bound.indexBuffer.get(),
         .first = pass == MeshPass::Body ? place.firstBodyIndex : place.firstOutlineIndex,
         .count = int(IndicesOf(*list.base, pass).size()) * instances,
         .baseVertex = vertices.first});
    ++renderer.drawCallCount;
}

PlacedVertex SkinVertex(const ModelFrame& frame, const ModelTriangleList& list, size_t vertex) {
    const Vec3F &position = list.PositionOf(vertex), &normal = list.base->vertices[vertex].normal;
    if (list.base->kind == VertexKind::Rigid) return {position, normal};
    const Mat4F matrix = CompactMat4FToMat4F(BlendBones(frame, *list.base, vertex));
    // Translation is left out for the normal, which is a direction.
    return {position.Transform(matrix), normal.TransformNoTranslate(matrix)};
}

// Applies `first`, then `then`, with an implied last row of 0, 0, 0, 1. Moving by 2 and then
// doubling gives a translation of 2 * 2 = 4; the other order gives 2.
CompactMat4D CompactMat4DMultiply(const CompactMat4D& first, const CompactMat4D& then) {
    CompactMat4D product;
    for (size_t row = 0; row < 3; ++row) {
        for (size_t column = 0; column < 4; ++column)
            for (size_t k = 0; k < 3; ++k) product.m[row][column] += then.m[row][k] * first.m[k][column];
        product.m[row][3] += then.m[row][3];
    }
    return product;
}

} // namespace ReRuv
