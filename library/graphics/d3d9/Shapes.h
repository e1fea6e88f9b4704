// Draws shapes of one colour. Lines, circles and ovals are cut into boxes of whole pixels, by the same steps
// as in the software renderer, because each driver has its own rules for the pixels of a line.
#pragma once

#include "library/graphics/DrawGeometry.h"
#include "library/graphics/GraphicsBackend.h"
#include "library/graphics/d3d9/VertexBatch.h"

namespace ReRuv::D3D9 {

// The constructor prepares the card, so draw the shapes right away. The colour is 0x__RRGGBB.
class ShapePainter {
public:
    ShapePainter(Renderer& renderer, uint32_t color);

    void FilledBox(const IntRect& box) const;
    void BoxFrame(const IntRect& box) const; // inside the box, each pixel once
    void Line(IntPoint from, IntPoint to) const;
    void Triangle(std::array<IntPoint, 3> points, bool filled) const;
    void Quadrangle(const Corners& points, bool filled) const; // in order around it
    void Round(const Oval& oval) const;

    // Only for the blend mode `BlendSubtract` on a card that can't subtract.
    static void InvertDrawArea(Renderer& renderer);

private:
    BatchVertex2DColor At(double x, double y) const;
    void Box(double left, double top, double right, double bottom) const;

    Renderer& renderer;
    uint32_t color;
};

// Tries values for `Renderer::spanStartOffset` until a test circle comes out right. False when none works.
bool CalibrateCircleOffset(Renderer& renderer);

// Multiplies two colours channel by channel. All are 0xAARRGGBB.
uint32_t ModulateColor(uint32_t first, uint32_t second);

} // namespace ReRuv::D3D9
