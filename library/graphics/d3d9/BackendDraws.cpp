// The draws of the back end.
#include "library/graphics/d3d9/Backend.h"
#include "library/graphics/d3d9/GraphDraws.h"
#include "library/graphics/d3d9/Shapes.h"

namespace ReRuv::D3D9 {

// Cards with blend operations subtract by themselves, so the emulation is only for those without.
bool Backend::EmulatesSubtract() const {
    return renderer.settings.blendMode == BlendSubtract && !renderer.device.caps.blendOperations;
}

// Subtracts by adding to an inverted picture. With 200 in the picture and 50 to subtract,
// inverting gives 55, adding gives 105, and inverting again gives 150. Only the call that finds a
// depth of 0 inverts; a nested one just counts.
void Backend::BeginSubtractBlendEmulation() {
    if (!EmulatesSubtract() || subtractDepth++ > 0) return;
    ShapePainter::InvertDrawArea(renderer);
    renderer.preparation.OverrideBlendMode(BlendAddForSubtract);
}

// The blend mode isn't asked again, so a pair that was begun is also closed if the settings
// changed in between. A call without a begin does nothing. The override is removed first, so both
// inversions run without it.
void Backend::EndSubtractBlendEmulation() {
    if (subtractDepth == 0 || --subtractDepth > 0) return;
    renderer.preparation.OverrideBlendMode({});
    ShapePainter::InvertDrawArea(renderer);
}

template <class Draw>
void Backend::Blended(const Draw& draw) {
    if (!EmulatesSubtract()) return draw();
    BeginSubtractBlendEmulation();
    draw();
    EndSubtractBlendEmulation();
}

void Backend::DrawAt(const GraphDraw& draw, PointF topLeft) {
    Blended([&] { DrawGraphAt(renderer, draw, topLeft); });
}

void Backend::DrawStretched(const GraphDraw& draw, PointF first, PointF second) {
    Blended([&] { DrawGraphStretched(renderer, draw, first, second); });
}

// When a graph reaches past its image, only a part of it is drawn. That part has another middle, so it is
// drawn by its corners.
void Backend::DrawTurned(const GraphDraw& draw, const Turn& turn) {
    const IntSize size{draw.source.Width(), draw.source.Height()};
    // The halves are whole numbers: a width of 5 has its middle at 2, and a pivot at 2.5 goes by
    // the corners.
    const PointF middle{double(size.width / 2), double(size.height / 2)};
    if (!turn.aboutMiddle || turn.pivot != middle) return DrawQuad(draw, TurnedCorners(turn, size));
    Blended([&] { DrawGraphRotated(renderer, draw, turn); });
}

void Backend::DrawQuad(const GraphDraw& draw, const Corners& corners) {
    Blended([&] { DrawGraphQuad(renderer, draw, corners); });
}

bool Backend::DrawQuadList(const GraphDraw& draw, std::span<const GraphQuad> quads) {
    // `Blended` returns nothing, so the result is carried out through the capture.
    bool isDrawn = false;
    Blended([&] { isDrawn = DrawGraphQuadList(renderer, draw, quads); });
    return isDrawn;
}

bool Backend::DrawVertices(const GraphDraw* draw, std::span<const Vertex2D> vertices, int primitive) {
    Blended([&] { DrawUserVertices2D(renderer, vertices, Primitive(primitive), draw); });
    return true;
}

void Backend::DrawBox(const IntRect& box, uint32_t color, bool filled) {
    // A box outside the draw area would still cost two inversions when subtraction is emulated.
    if (ClipRect(box, renderer.targets.Area()).IsEmpty()) return;
    Blended([&] {
        const ShapePainter painter(renderer, color);
        filled ? painter.FilledBox(box) : painter.BoxFrame(box);
    });
}

void Backend::DrawLine(IntPoint from, IntPoint to, uint32_t color) {
    // A line without length draws nothing, not even a point.
    if (from != to) Blended([&] { ShapePainter(renderer, color).Line(from, to); });
}

void Backend::DrawTriangle(const std::array<IntPoint, 3>& points, uint32_t color, bool filled) {
    Blended([&] { ShapePainter(renderer, color).Triangle(points, filled); });
}

void Backend::FillQuadrangle(const Corners& points, uint32_t color) {
    Blended([&] { ShapePainter(renderer, color).Quadrangle(points, true); });
}

void Backend::DrawOval(const Oval& oval, uint32_t color) {
    Blended([&] { ShapePainter(renderer, color).Round(oval); });
}

} // namespace ReRuv::D3D9
