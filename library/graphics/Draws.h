// Everything that can be drawn. It lands in the current draw target, inside the draw area, through the
// current draw settings and the mask. Pixel (x, y) covers the square from there to (x + 1, y + 1); right and
// bottom edges are not drawn. With `transparent`, transparent pixels of the image are left out; without it
// they are drawn in their colour. Calls return 0, or -1 for a handle that is gone or an impossible size.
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

// Draw a part of the graph. Where the part reaches past the image, nothing is drawn, and the rest stays in
// place.
int DrawGraphRegion(int x, int y, int sourceX, int sourceY, int width, int height, int graph,
                    bool transparent, bool turnX, bool turnY);
int DrawGraphRegionStretched(int x1, int y1, int x2, int y2, int sourceX, int sourceY, int width, int height,
                             int graph, bool transparent);

int DrawGraphRegionF(float x, float y, int sourceX, int sourceY, int width, int height, int graph,
                     bool transparent, bool turnX, bool turnY);
int DrawGraphRegionStretchedF(float x1, float y1, float x2, float y2, int sourceX, int sourceY, int width,
                              int height, int graph, bool transparent);
// Angles are radians, clockwise. The first call puts the middle of the graph at (x, y), the second the given
// point of the graph.
int DrawGraphRotated(int x, int y, double rate, double angle, int graph, bool transparent, bool turnX = false,
                     bool turnY = false);
int DrawGraphRotatedAboutPoint(int x, int y, int pointX, int pointY, double rateX, double rateY, double angle,
                               int graph, bool transparent, bool turnX = false, bool turnY = false);

// The same, but a graphics card may place them a fraction of a pixel less exactly.
int DrawGraphRotatedFast(int x, int y, float rate, float angle, int graph, bool transparent,
                         bool turnX = false, bool turnY = false);
int DrawGraphRotatedAboutPointFast(int x, int y, int pointX, int pointY, double rateX, double rateY,
                                   double angle, int graph, bool transparent, bool turnX = false,
                                   bool turnY = false);
int DrawGraphQuad(PointF topLeft, PointF topRight, PointF bottomLeft, PointF bottomRight, int graph,
                  bool transparent);

// Fills the rectangle with copies of the graph. One copy has its corner at (x1 + offsetX, y1 + offsetY), and
// the whole pattern is turned about that point.
int DrawGraphTiled(int x1, int y1, int x2, int y2, int offsetX, int offsetY, double rate, double angle,
                   int graph, bool transparent);

// Draws the pixels whose byte in the blend graph is above `border` (0 all, 255 none). `range` is the width of
// the soft transition.
int DrawBlendedGraphAt(int x, int y, int graph, bool transparent, int blendGraph, int border, int range);

int DrawBaseImageThroughTemporaryGraph(int x, int y, const BaseImage& image);

// Shapes. Colours are those of GetScreenColorValue (ScreenColor.h).
int DrawBoxPrimitive(int x1, int y1, int x2, int y2, uint32_t color, bool filled);
int DrawLinePrimitive(int x1, int y1, int x2, int y2, uint32_t color, int thickness = 1);
int DrawTrianglePrimitive(int x1, int y1, int x2, int y2, int x3, int y3, uint32_t color, bool filled);
int DrawOvalPrimitive(int x, int y, int radiusX, int radiusY, uint32_t color, bool filled, int thickness = 1);
int DrawCirclePrimitive(int x, int y, int radius, uint32_t color, bool filled, int thickness = 1);

} // namespace ReRuv
