// The triangle lists of a mesh, as far as both back ends agree: which are drawn, under which matrices, and
// how the processor skins them.
#pragma once

#include "library/graphics/d3d9/Renderer.h"
#include "library/model/ModelRecords.h"

#include <functional>

namespace ReRuv {

enum class MeshPass { Body, Outline };

inline std::span<const uint16_t> IndicesOf(const ModelTriangleListBase& list, MeshPass pass) {
    return pass == MeshPass::Body ? list.bodyIndices : list.outlineIndices;
}

// The one of that number, or with a negative one all; but none that has no triangles in this pass.
template <class Visit>
void ForEachDrawnList(ModelMesh& mesh, int listIndex, MeshPass pass, const Visit& visit) {
    for (int number = 0; ModelTriangleList & list : mesh.lists) {
        const bool isChosen = number++ == listIndex || listIndex < 0;
        if (isChosen && list.base->kind <= VertexKind::FreeSkin && !IndicesOf(*list.base, pass).empty())
            visit(list);
    }
}

// Buffers

// How many sets of four bones its vertices have there. In a pack a rigid list has one bone, its instance.
int BoneSetsOf(const ModelMesh& mesh, const ModelTriangleListBase& list);

// Calls once for each draw with the matrices that its shader needs: of the frame, or of the list's bones; in
// a pack those of as many instances as one draw takes. Not for free skins.
using MatrixBatch = std::function<void(std::span<const CompactMat4F> matrices, int instances)>;
void ForEachMatrixBatch(const ModelMesh& mesh, const ModelTriangleListBase& list, const MatrixBatch& draw);

// Where the vertices lie that this model draws. The list has a place in a buffer.
struct ListVertices {
    Platform::SharedBuffer buffer;
    int first = 0, stride = 0;
};
ListVertices VerticesOf(const ModelTriangleList& list);

void DrawFromBuffers(D3D9::Renderer& renderer, const ModelTriangleList& list, MeshPass pass, int instances);

// Skinning by the processor

struct PlacedVertex {
    Vec3F position, normal; // the normal is scaled as the bones are
};
// In the world; that of a rigid list stays in its frame.
PlacedVertex SkinVertex(const ModelFrame& frame, const ModelTriangleList& list, size_t vertex);

// True for the first who asks since the mesh's draw began: body and outline share one skinning.
inline bool TakeSkinningTurn(ModelTriangleListBase& list) {
    return !std::exchange(list.drawData.skinnedForThisDraw, true);
}

CompactMat4D CompactMat4DMultiply(const CompactMat4D& first, const CompactMat4D& then);

} // namespace ReRuv
