// The draws of the software renderer. Each call draws an image or a colour into an image, inside the draw
// area and with the blend mode and bright colour of the target's state. It changes nothing when the formats
// differ, when the target has a palette or alpha, or when the blend mode is unknown.
#pragma once

#include "library/core/GraphicsTypes.h"
#include "library/graphics/software/DrawState.h"

#include <cstdint>
#include <span>

namespace ReRuv {

// Images. "transparent" leaves out pixels of the transparent colour or with alpha 0. The blend graph, which
// may be null, weighs each source pixel.
void MemImgBlit(SoftwareTarget to, const SoftwareImage& from, int x, int y, bool transparent,
                const SoftwareImage* blendGraph);
void MemImgStretchBlit(SoftwareTarget to, const SoftwareImage& from, int x1, int y1, int x2, int y2,
                       bool transparent,
                       const SoftwareImage* blendGraph); // reversed corners mirror the image
void MemImgRotateBlit(SoftwareTarget to, const SoftwareImage& from, int centerX, int centerY, float angle,
                      float scaleX, float scaleY, bool transparent, bool turnX, bool turnY,
                      const SoftwareImage* blendGraph);
void MemImgQuad(SoftwareTarget to, const SoftwareImage& from, std::span<const IntPoint, 4> corners,
                bool transparent,
                const SoftwareImage* blendGraph); // top left, top right, bottom left, bottom right

// Fills the draw area with copies of the image, scaled and rotated about `corner`, the upper left corner of
// one copy.
void MemImgTileBlit(SoftwareTarget to, const SoftwareImage& from, PointF corner, double rate, double angle,
                    bool transparent, const SoftwareImage* blendGraph);

struct SoftwareVertex {
    int x = 0, y = 0, u = 0, v = 0; // target pixel, source pixel
};
void MemImgTriangle(SoftwareTarget to, const SoftwareImage* from, std::span<const SoftwareVertex, 3> vertices,
                    bool transparent, const SoftwareImage* blendGraph,
                    uint32_t color); // `color` is only used without an image

// One colour, a raw pixel of the target's format.
struct SoftwareLine {
    int x1 = 0, y1 = 0, x2 = 0, y2 = 0;
    uint32_t color = 0;
};
// Corners in any order; null: the whole image.
void MemImgFillBox(SoftwareTarget to, const IntRect* box, uint32_t color);
void MemImgLine(SoftwareTarget to, int x1, int y1, int x2, int y2, uint32_t color); // the end is not drawn
void MemImgLineList(SoftwareTarget to, std::span<const SoftwareLine> lines);

// The points are in order around the shape. A pixel belongs to it when its upper left corner does.
void MemImgFillQuadrangle(SoftwareTarget to, std::span<const PointF, 4> points, uint32_t color);
// A shift draws the right half one column further left, the lower half one row higher.
void MemImgCircle(SoftwareTarget to, int centerX, int centerY, int radius, uint32_t color, bool filled,
                  bool shiftX = false, bool shiftY = false);
void MemImgOval(SoftwareTarget to, int centerX, int centerY, int radiusX, int radiusY, uint32_t color,
                bool filled, bool shiftX = false, bool shiftY = false);

} // namespace ReRuv
