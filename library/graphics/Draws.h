// Everything that can be drawn. It lands in the current draw target, inside the draw area, through the
// current draw settings and the mask. Pixel (x, y) covers the square from there to (x + 1, y + 1); right and
// bottom edges are not drawn. "transparent" leaves holes where the image has them; without it holes are drawn
// as colour. 0, or -1 for a handle that is gone and for sizes that make no sense.
#pragma once

#include "library/core/GraphicsTypes.h"

#include <cstdint>

namespace ReRuv {

struct BaseImage;

int DrawGraphAt(int x, int y, int graph, bool transparent);
int DrawGraphAtF(float x, float y, int graph, bool transparent);

// Corners in reverse order mirror the image.
int DrawGraphStretched(int x1, int y1, int x2, int y2, int graph, bool transparent);
int DrawGraphStretchedF(float x1, float y1, float x2, float y2, int graph, bool transparent);

// A part of the graph. What lies beyond the image draws nothing and keeps its room.
int DrawGraphRegion(int x, int y, int sourceX, int sourceY, int width, int height, int graph,
                    bool transparent, bool turnX, bool turnY);
int DrawGraphRegionStretched(int x1, int y1, int x2, int y2, int sourceX, int sourceY, int width, int height,
                             int graph, bool transparent);

int DrawGraphRegionF(float x, float y, int sourceX, int sourceY, int width, int height, int graph,
                     bool transparent, bool turnX, bool turnY);
int DrawGraphRegionStretchedF(float x1, float y1, float x2, float y2, int sourceX, int sourceY, int width,
                              int height, int graph, bool transparent);
// Angles are radians, clockwise. The first puts the middle of the graph at (x, y), the others a point of it.
int DrawGraphRotated(int x, int y, double rate, double angle, int graph, bool transparent, bool turnX = false,
                     bool turnY = false);
int DrawGraphRotatedAboutPoint(int x, int y, int pointX, int pointY, double rateX, double rateY, double angle,
                               int graph, bool transparent, bool turnX = false, bool turnY = false);

// A graphics card may place these a fraction of a pixel less exactly.
int DrawGraphRotatedFast(int x, int y, float rate, float angle, int graph, bool transparent,
                         bool turnX = false, bool turnY = false);
int DrawGraphRotatedAboutPointFast(int x, int y, int pointX, int pointY, double rateX, double rateY,
                                   double angle, int graph, bool transparent, bool turnX = false,
                                   bool turnY = false);
int DrawGraphQuad(PointF topLeft, PointF topRight, PointF bottomLeft, PointF bottomRight, int graph,
                  bool transparent);

// Fills the rectangle with repeats. One begins at (x1 + offsetX, y1 + offsetY); all turn about that point.
int DrawGraphTiled(int x1, int y1, int x2, int y2, int offsetX, int offsetY, double rate, double angle,
                   int graph, bool transparent);

// Shows the pixels whose byte in the blend graph is above the border (0 all, 255 none), with a soft edge.
int DrawBlendedGraphAt(int x, int y, int graph, bool transparent, int blendGraph, int border, int range);

int DrawBaseImageThroughTemporaryGraph(int x, int y, const BaseImage& image);

// Shapes. Colours are those of GetScreenColorValue (ScreenColor.h).
int DrawBoxPrimitive(int x1, int y1, int x2, int y2, uint32_t color, bool filled);
int DrawLinePrimitive(int x1, int y1, int x2, int y2, uint32_t color, int thickness = 1);
int DrawTrianglePrimitive(int x1, int y1, int x2, int y2, int x3, int y3, uint32_t color, bool filled);
int DrawOvalPrimitive(int x, int y, int radiusX, int radiusY, uint32_t color, bool filled, int thickness = 1);
int DrawCirclePrimitive(int x, int y, int radius, uint32_t color, bool filled, int thickness = 1);

} // namespace ReRuv
