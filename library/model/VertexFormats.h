// Writes a model's vertices in the form that the card needs, for both back ends. The layout defines which
// fields there are, their offsets and the byte order of colours.
#pragma once

#include "library/model/ModelRecords.h"

namespace ReRuv {

// The layouts of the newer back end; those of the older one are `D3D9::ModelDeclaration`. Free skins have the
// same layout as rigid lists.
const Platform::VertexLayout& Model_D3D11_VertexLayout(bool bump, VertexKind kind);
int Model_D3D11_GetVertexSize(bool bump, VertexKind kind);

// Writes the vertices of a list, `stride` bytes apart, with the normals of its frame. `positions` replaces
// the list's own positions unless it is empty. UV sets that the mesh lacks repeat the first one. A bone is
// written as the number of the first of its matrix's three registers; the matrices of each copy follow those
// of the copy before.
void Model_WriteVertices(std::span<std::byte> out, const Platform::VertexLayout& layout, int stride,
                         const ModelTriangleListBase& list, std::span<const Vec3F> positions = {},
                         int copies = 1);

// Returns scratch memory of at least that size, which the next call reuses. Empty when there is no memory.
std::span<std::byte> Model_ReserveWorkBuffer(size_t size);
void Model_EndBackEnd(); // frees the scratch memory

} // namespace ReRuv
