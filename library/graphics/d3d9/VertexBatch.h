// Vertices that wait to be sent together. They go to the card when their array is full, when another kind of
// vertex or primitive comes, and before any state changes.
#pragma once

#include "library/graphics/d3d9/VertexDeclarations.h"

#include <span>
#include <type_traits>

namespace ReRuv::D3D9 {

using Platform::Primitive;
struct Renderer;

class VertexBatch {
public:
    explicit VertexBatch(Renderer& renderer) : renderer(renderer) {}

    // Room for vertices that the caller writes at once, under the state that is set now.
    template <class Vertex>
    Vertex* Append(Primitive type, size_t count) {
        auto& [code, vertices] = ArrayOf<Vertex>();
        if (format != code || primitive != type || pending + count >= vertices.size()) {
            Flush();
            format = code;
            primitive = type;
        }
        pending += count;
        return &vertices[pending - count];
    }

    // Corners from top left, top right, bottom left to bottom right, as two triangles.
    template <class Vertex>
    void AppendQuad(const Vertex& first, const Vertex& second, const Vertex& third, const Vertex& fourth) {
        Vertex* vertices = Append<Vertex>(Primitive::Triangles, 6);
        vertices[0] = first;
        vertices[1] = vertices[5] = second;
        vertices[2] = vertices[4] = third;
        vertices[3] = fourth;
    }

    void Flush() {
        if (pending) Send();
    }
    void Discard() { pending = 0; }

    // Past the batch, which is sent first. Too few vertices for one primitive draw nothing.
    template <class Vertex>
    void DrawNow(VertexFormatCode code, Primitive type, std::span<const Vertex> vertices) {
        Flush();
        Draw(code, type, std::as_bytes(vertices));
    }

    // Rows of textured vertices, as strips. False for fewer than 2 rows or columns, or more than 65,536 in
    // all.
    bool IndexedGrid(std::span<const BatchVertex2DTextured> vertices, int columns, int rows);

    bool suppressDraw = false; // what waits is thrown away in place of being sent

private:
    template <class Vertex, size_t Capacity>
    struct Array {
        VertexFormatCode code;
        std::array<Vertex, Capacity> vertices{};
    };

    template <class Vertex>
    auto& ArrayOf() {
        if constexpr (std::is_same_v<Vertex, BatchVertex2DColor>)
            return colored;
        else if constexpr (std::is_same_v<Vertex, BatchVertex2DTextured>)
            return textured;
        else
            return blended;
    }

    void Send();
    void Draw(VertexFormatCode code, Primitive type, std::span<const std::byte> vertices);

    Renderer& renderer;
    VertexFormatCode format = Textured2D;
    Primitive primitive = Primitive::Triangles;
    size_t pending = 0;
    Array<BatchVertex2DColor, 3225> colored{Colored2D};
    Array<BatchVertex2DTextured, 2340> textured{Textured2D};
    Array<BatchVertex2DBlend, 1638> blended{Blended2D};
};

int PrimitiveCount(Primitive type, int vertices);

} // namespace ReRuv::D3D9
