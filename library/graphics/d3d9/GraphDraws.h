// Drawing graphs. Places count as the front end's do, from the corners of pixels; the half pixel by which the
// card counts otherwise is taken off in here. Only `DrawGraphTileVertices` takes vertices as the card does.
#pragma once

#include "library/graphics/DrawGeometry.h"
#include "library/graphics/GraphicsBackend.h"
#include "library/graphics/d3d9/VertexBatch.h"

namespace ReRuv::D3D9 {

void DrawGraphAt(Renderer& renderer, const GraphDraw& draw, PointF topLeft);
void DrawGraphStretched(Renderer& renderer, const GraphDraw& draw, PointF first, PointF second);

// About the middle of the graph, whatever the pivot says. Unless it is `fast`, or sampling is smooth, it is
// moved by up to half a pixel so that its pixels meet those of the target.
void DrawGraphRotated(Renderer& renderer, const GraphDraw& draw, const Turn& turn);

// What is no parallelogram is cut into a grid, so that no fold shows; with a blend graph into two triangles.
void DrawGraphQuad(Renderer& renderer, const GraphDraw& draw, const Corners& corners);

// False for a graph that lies in several textures.
bool DrawGraphQuadList(Renderer& renderer, const GraphDraw& draw, std::span<const GraphQuad> quads);

struct TileVertexOptions {
    unsigned extraFlags = 0;
    int tileIndex = 0;          // which of the drawn part's textures is bound
    bool use3DSettings = false; // fog, and the depth settings for 3-D
    bool uvFromGraph = false;   // each six vertices, a quad as the batch has it, show the whole first tile
    bool turnX = false, turnY = false;
};
// At once, never with the blend graph. Without a graph in the colours of the vertices.
void DrawGraphTileVertices(Renderer& renderer, std::span<BatchVertex2DTextured> vertices, Primitive primitive,
                           const GraphDraw* draw, const TileVertexOptions& options = {});

// A caller's vertices, scaled by the bright colour and the blend parameter.
void DrawUserVertices2D(Renderer& renderer, std::span<const Vertex2D> vertices, Primitive primitive,
                        const GraphDraw* draw);

} // namespace ReRuv::D3D9
