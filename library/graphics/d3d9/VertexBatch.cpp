/*
 * Sends vertices to the device, either as the collected batch, as a single list or as an indexed
 * grid. Each way sets the vertex layout first and counts its draw calls. Batched vertices must go
 * out before anything drawn directly, which is why the grid flushes first. `suppressDraw` affects
 * only the batch.
 */
#include "library/graphics/d3d9/VertexBatch.h"

#include "library/graphics/d3d9/Renderer.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace ReRuv::D3D9 {
namespace {

constexpr size_t IndicesPerSend = 1000;
constexpr int64_t MostGridVertices = 65536;

} // namespace

// Left-over vertices don't count: 7 vertices make 2 separate triangles, or 5 in a strip.
int PrimitiveCount(Primitive type, int vertices) {
    switch (type) {
    case Primitive::Points: return vertices;
    case Primitive::Lines: return vertices / 2;
    case Primitive::LineStrip: return std::max(vertices - 1, 0);
    case Primitive::Triangles: return vertices / 3;
    case Primitive::TriangleStrip:
    case Primitive::TriangleFan: return std::max(vertices - 2, 0);
    }
    return 0;
}

void VertexBatch::Send() {
    // Resetting the count before drawing means that a Flush reached from inside Draw would find
    // nothing to send.
    const size_t count = std::exchange(pending, 0);
    if (!suppressDraw)
        Draw(format, primitive, {storage, count * size_t(DeclarationByFormatCode(format).size)});
}

void VertexBatch::Draw(VertexFormatCode code, Primitive type, std::span<const std::byte> vertices) {
    const VertexLayout& layout = DeclarationByFormatCode(code);
    if (PrimitiveCount(type, int(vertices.size()) / layout.size) < 1) return;
    renderer.cache.SetVertexFVF(layout);
    renderer.device->Draw(type, vertices, layout.size);
    ++renderer.drawCallCount;
}

// Repeats the last index of one strip and the first of the next, which joins them by triangles without area.
bool VertexBatch::IndexedGrid(std::span<const BatchVertex2DTextured> vertices, int columns, int rows) {
    const int64_t count = int64_t(columns) * rows;
    // The limit lets 16-bit indices reach the last vertex, 65535. A refused grid leaves the batch
    // untouched.
    if (columns < 2 || rows < 2 || count > MostGridVertices || count > std::ssize(vertices)) return false;
    renderer.Flush();
    renderer.cache.SetVertexFVF(DeclarationByFormatCode(Textured2D));

    std::vector<uint16_t> indices;
    const auto send = [&] {
        renderer.device->DrawIndexed(Primitive::TriangleStrip, std::as_bytes(vertices), sizeof(vertices[0]),
                                     std::as_bytes(std::span(indices)), Platform::IndexSize::Bits16);
        ++renderer.drawCallCount;
        indices.clear();
    };
    for (int row = 0; row + 1 < rows; ++row) {
        const int upper = row * columns, lower = upper + columns;
        // With 10 columns the first row adds 20 indices and later ones 22, so 45 rows (988
        // indices) go out together. A row too long for the limit is still sent whole.
        if (!indices.empty() && indices.size() + 2 * size_t(columns + 1) > IndicesPerSend) send();
        // With 3 columns, row 0 gives 3 0 4 1 5 2, then 2 6 join it to 6 3 7 4 8 5. Adding two
        // indices keeps the count even, and so the winding of the next row.
        if (!indices.empty()) indices.insert(indices.end(), {indices.back(), uint16_t(lower)});
        for (int column = 0; column < columns; ++column)
            indices.insert(indices.end(), {uint16_t(lower + column), uint16_t(upper + column)});
    }
    send();
    return true;
}

} // namespace ReRuv::D3D9
