// Shapes of one colour, and a caller's own vertices. Lines and rounds are cut into boxes of pixels here, by
// the steps of the software renderer: which pixels a card gives to a line is up to its driver.
#pragma once

#include "library/graphics/DrawGeometry.h"
#include "library/graphics/GraphicsBackend.h"
#include "library/graphics/d3d9/VertexBatch.h"

namespace ReRuv::D3D9 {

// Prepares the card, for the shapes that are drawn right away. Colours are 0x__RRGGBB.
class ShapePainter {
public:
    ShapePainter(Renderer& renderer, uint32_t color);

    void FilledBox(const IntRect& box) const;
    void BoxFrame(const IntRect& box) const; // inside the box, each pixel once
    void Line(IntPoint from, IntPoint to) const;
    void Triangle(std::array<IntPoint, 3> points, bool filled) const;
    void Quadrangle(const Corners& points, bool filled) const; // in order around it
    void Round(const Oval& oval) const;

    // While the blend mode is `BlendSubtract` on a card that cannot subtract.
    static void InvertDrawArea(Renderer& renderer);

private:
    BatchVertex2DColor At(double x, double y) const;
    void Box(double left, double top, double right, double bottom) const;

    Renderer& renderer;
    uint32_t color;
};

// Tries the offsets of a round's rows until a test circle comes back as it should. False when none does.
bool CalibrateCircleOffset(Renderer& renderer);

// Both channel by channel, as 0xAARRGGBB.
uint32_t ModulateColor(uint32_t first, uint32_t second);

} // namespace ReRuv::D3D9
