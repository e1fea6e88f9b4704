// The bytes of a model's vertices on the card. One writer serves both back ends: a layout says which fields
// there are, where they lie and in which order colours stand.
#pragma once

#include "library/model/ModelRecords.h"

namespace ReRuv {

// A free skin has the layout of a rigid list. Those of the older back end are `D3D9::ModelDeclaration`.
const Platform::VertexLayout& Model_D3D11_VertexLayout(bool bump, VertexKind kind);
int Model_D3D11_GetVertexSize(bool bump, VertexKind kind);

// Writes the vertices of a list `stride` bytes apart, with the normals of its frame and with `positions` in
// place of its own unless that is empty. A set of UV that the mesh lacks repeats the first. A bone is written
// as the first of its matrix's three registers; each copy in a pack has the matrices behind those of the
// last.
void Model_WriteVertices(std::span<std::byte> out, const Platform::VertexLayout& layout, int stride,
                         const ModelTriangleListBase& list, std::span<const Vec3F> positions = {},
                         int copies = 1);

// Scratch memory of at least that size, which only grows; empty when there is no memory.
std::span<std::byte> Model_ReserveWorkBuffer(size_t size);
void Model_EndBackEnd(); // frees it

} // namespace ReRuv
