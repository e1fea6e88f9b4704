// What both back ends share for drawing the triangle lists of a mesh: the choice of lists, their matrices,
// and skinning by the processor.
#pragma once

#include "library/graphics/d3d9/Renderer.h"
#include "library/model/ModelRecords.h"

#include <functional>

namespace ReRuv {

enum class MeshPass { Body, Outline };

inline std::span<const uint16_t> IndicesOf(const ModelTriangleListBase& list, MeshPass pass) {
    return pass == MeshPass::Body ? list.bodyIndices : list.outlineIndices;
}

// Visits the list with that index, or all for a negative index, but leaves out lists without triangles in
// this pass.
template <class Visit>
void ForEachDrawnList(ModelMesh& mesh, int listIndex, MeshPass pass, const Visit& visit) {
    for (int number = 0; ModelTriangleList & list : mesh.lists) {
        const bool isChosen = number++ == listIndex || listIndex < 0;
        if (isChosen && list.base->kind <= VertexKind::FreeSkin && !IndicesOf(*list.base, pass).empty())
            visit(list);
    }
}

// Buffers

// How many sets of four bones the vertices have in the buffer. With `packDraw` a rigid list has one set,
// whose first bone is the frame of the instance.
int BoneSetsOf(const ModelMesh& mesh, const ModelTriangleListBase& list);

// Calls `draw` once for each draw that the list needs, with the matrices for the shader: that of the frame,
// or those of the list's bones. With `packDraw`, each draw gets the matrices of several instances. Not for
// free skins.
using MatrixBatch = std::function<void(std::span<const CompactMat4F> matrices, int instances)>;
void ForEachMatrixBatch(const ModelMesh& mesh, const ModelTriangleListBase& list, const MatrixBatch& draw);

// The buffer with the vertices of a list, which may be the model's own. The list must have a place in a
// buffer.
struct ListVertices {
    Platform::SharedBuffer buffer;
    int first = 0, stride = 0;
};
ListVertices VerticesOf(const ModelTriangleList& list);

void DrawFromBuffers(D3D9::Renderer& renderer, const ModelTriangleList& list, MeshPass pass, int instances);

// Skinning by the processor

struct PlacedVertex {
    Vec3F position, normal; // the normal isn't normalised
};
// Returns a skinned vertex in world coordinates; for a rigid list, the vertex in coordinates of its frame.
PlacedVertex SkinVertex(const ModelFrame& frame, const ModelTriangleList& list, size_t vertex);

// True only for the first call during a draw of the mesh, because body and outline share the skinned
// vertices.
inline bool TakeSkinningTurn(ModelTriangleListBase& list) {
    return !std::exchange(list.drawData.skinnedForThisDraw, true);
}

CompactMat4D CompactMat4DMultiply(const CompactMat4D& first, const CompactMat4D& then);

} // namespace ReRuv
