// Draws of a caller's own corners, as only a graphics card does them: -1 in software. Positions count like
// those of every other draw, so a picture that begins at a pixel's corner meets the pixels of the target.
#pragma once

#include <array>
#include <cstdint>
#include <span>

namespace ReRuv {

// u and v run from 0 to 1 over the texture behind the graph; see `QueryGraphTextureSize`.
struct Vertex2D {
    float x = 0, y = 0, z = 0, rhw = 1;
    uint32_t color = 0xFFFFFFFF; // 0xAARRGGBB
    float u = 0, v = 0;
};

struct GraphQuad {
    struct Corner {
        float x = 0, y = 0, u = 0, v = 0;
    };
    std::array<Corner, 4> corners; // top left, top right, bottom left, bottom right
};

// Many parts of one graph in one go. -1 for a graph that lies in several textures.
int DrawGraphQuadList(std::span<const GraphQuad> quads, int graph, bool transparent);

enum PrimitiveKind { PointList = 1, LineList, LineStrip, TriangleList, TriangleStrip, TriangleFan };

// With a graph of -1 only the colours of the vertices. Bright colour and blend parameter scale them.
int DrawPrimitive2D(std::span<const Vertex2D> vertices, int primitive, int graph, bool transparent);

} // namespace ReRuv
