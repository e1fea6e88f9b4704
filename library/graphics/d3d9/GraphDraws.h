// Draws graphs. As in the front end, whole numbers are the corners of pixels; the half pixel by which the
// card's coordinates differ is subtracted here. Only `DrawGraphTileVertices` takes the card's own
// coordinates.
#pragma once

#include "library/graphics/DrawGeometry.h"
#include "library/graphics/GraphicsBackend.h"
#include "library/graphics/d3d9/VertexBatch.h"

namespace ReRuv::D3D9 {

void DrawGraphAt(Renderer& renderer, const GraphDraw& draw, PointF topLeft);
void DrawGraphStretched(Renderer& renderer, const GraphDraw& draw, PointF first, PointF second);

// Turns the graph about its middle and ignores the pivot. Unless the turn is `fast` or sampling is smooth,
// the graph is moved by up to half a pixel to align its pixels with those of the target.
void DrawGraphRotated(Renderer& renderer, const GraphDraw& draw, const Turn& turn);

// A quadrangle that isn't a parallelogram is drawn as a fine grid, because two triangles would show a fold.
// With a blend graph it is drawn as two triangles all the same.
void DrawGraphQuad(Renderer& renderer, const GraphDraw& draw, const Corners& corners);

// False for a graph that is split over several textures.
bool DrawGraphQuadList(Renderer& renderer, const GraphDraw& draw, std::span<const GraphQuad> quads);

struct TileVertexOptions {
    unsigned extraFlags = 0;
    int tileIndex = 0;          // selects a texture when the drawn part lies in several
    bool use3DSettings = false; // applies fog and the depth settings for 3-D
    bool uvFromGraph = false;   // every six vertices are a quad that shows the whole first texture
    bool turnX = false, turnY = false;
};
// Draws at once, without batching, and never uses the blend graph. Without a graph, the vertices are drawn in
// their own colours.
void DrawGraphTileVertices(Renderer& renderer, std::span<BatchVertex2DTextured> vertices, Primitive primitive,
                           const GraphDraw* draw, const TileVertexOptions& options = {});

// Draws the caller's vertices, with their colours scaled by the bright colour and the blend parameter.
void DrawUserVertices2D(Renderer& renderer, std::span<const Vertex2D> vertices, Primitive primitive,
                        const GraphDraw* draw);

} // namespace ReRuv::D3D9
