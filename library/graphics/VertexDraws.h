// Draws of the caller's own vertices, for graphics cards only: the calls return -1 in software. As in all
// other draws, whole numbers are the corners of pixels.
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

// Draws many parts of one graph in one call. -1 for a graph that is split over several textures.
int DrawGraphQuadList(std::span<const GraphQuad> quads, int graph, bool transparent);

enum PrimitiveKind { PointList = 1, LineList, LineStrip, TriangleList, TriangleStrip, TriangleFan };

// A graph of -1 draws only the colours of the vertices. Bright colour and blend parameter scale the colours.
int DrawPrimitive2D(std::span<const Vertex2D> vertices, int primitive, int graph, bool transparent);

} // namespace ReRuv
