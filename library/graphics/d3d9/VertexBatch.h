// Collects vertices to send them together. The batch goes to the card when it is full, when the kind of
// vertex or primitive changes, and before any state changes.
#pragma once

#include "library/graphics/d3d9/VertexDeclarations.h"

#include <span>

namespace ReRuv::D3D9 {

using Platform::Primitive;
struct Renderer;

class VertexBatch {
public:
    explicit VertexBatch(Renderer& renderer) : renderer(renderer) {}

    // Returns room for a few vertices, which the caller must write before any other call.
    template <class Vertex>
    Vertex* Append(Primitive type, size_t count) {
        constexpr Slot slot = SlotOf(Vertex());
        static_assert(slot.capacity * sizeof(Vertex) <= sizeof storage);
        if (format != slot.code || primitive != type || pending + count >= slot.capacity) {
            Flush();
            format = slot.code;
            primitive = type;
        }
        pending += count;
        return reinterpret_cast<Vertex*>(storage) + (pending - count);
    }

    // Corners from top left, top right, bottom left to bottom right, as two triangles.
    template <class Vertex>
    void AppendQuad(const Vertex& first, const Vertex& second, const Vertex& third, const Vertex& fourth) {
        Vertex* vertices = Append<Vertex>(Primitive::Triangles, 6);
        // All from the arguments: the processor would stall on reading back what it has just written.
        vertices[0] = first;
        vertices[1] = second;
        vertices[2] = third;
        vertices[3] = fourth;
        vertices[4] = third;
        vertices[5] = second;
    }

    void Flush() {
        if (pending) Send();
    }
    void Discard() { pending = 0; }
    bool IsInSpace() const { return format == Colored3D || format == Textured3D; }

    // Draws at once, after sending the batch. Too few vertices for one primitive draw nothing.
    template <class Vertex>
    void DrawNow(VertexFormatCode code, Primitive type, std::span<const Vertex> vertices) {
        Flush();
        Draw(code, type, std::as_bytes(vertices));
    }

    // Draws a grid of textured vertices, given row by row. False for fewer than 2 rows or columns, or more
    // than 65,536 vertices.
    bool IndexedGrid(std::span<const BatchVertex2DTextured> vertices, int columns, int rows);

    bool suppressDraw = false; // throws batched vertices away in place of drawing them

private:
    struct Slot {
        VertexFormatCode code;
        size_t capacity; // in vertices, of which one always stays unused
    };
    static constexpr Slot SlotOf(BatchVertex2DColor) { return {Colored2D, 3225}; }
    static constexpr Slot SlotOf(BatchVertex2DTextured) { return {Textured2D, 2340}; }
    static constexpr Slot SlotOf(BatchVertex2DBlend) { return {Blended2D, 1638}; }
    static constexpr Slot SlotOf(BatchVertex3DColor) { return {Colored3D, 4096}; }
    static constexpr Slot SlotOf(BatchVertex3DTextured) { return {Textured3D, 2730}; }

    void Send();
    void Draw(VertexFormatCode code, Primitive type, std::span<const std::byte> vertices);

    Renderer& renderer;
    VertexFormatCode format = Textured2D;
    Primitive primitive = Primitive::Triangles;
    size_t pending = 0;
    alignas(float) std::byte storage[65536]; // holds one kind of vertex at a time
};

int PrimitiveCount(Primitive type, int vertices);

} // namespace ReRuv::D3D9
