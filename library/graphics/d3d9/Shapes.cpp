/*
 * Turns shapes into coloured quads and triangles in the renderer's vertex batch. Constructing a
 * painter fixes the final colour and prepares the card; frames, lines and thick rings then pass
 * through FilledBox, while the rows of other round shapes go straight to Box with an adjustable
 * left edge. The calibration at the end finds that edge by drawing a circle and reading it back.
 */
#include "library/graphics/d3d9/Shapes.h"

#include "library/graphics/RingRows.h"
#include "library/graphics/RowRuns.h"
#include "library/graphics/d3d9/GraphTextures.h"
#include "library/graphics/d3d9/PixelAccess.h"
#include "library/graphics/d3d9/Renderer.h"

#include <utility>

namespace ReRuv::D3D9 {
namespace {

constexpr uint32_t White = 0xFFFFFFFF, Opaque = 0xFF000000;

// Positive when the three points run clockwise.
double Winding(PointF a, PointF b, PointF c) { return (b.x - a.x) * (c.y - a.y) - (c.x - a.x) * (b.y - a.y); }

PointF PointOf(IntPoint point) { return {double(point.x), double(point.y)}; }

// Reads pixels 5 to 26 of row 16. The circle should cover 6 to 26, so the first pixel must still
// be clear and the last one drawn. Clearing first removes what the previous offset drew.
bool DrawsTestCircle(Renderer& renderer, const Surface& target) {
    constexpr int Middle = 16, Radius = 10;
    ClearDrawTarget(renderer, target, renderer.targets.Area(), 0);
    ShapePainter(renderer, White).Round({Middle, Middle, Radius, Radius, 1, true, true});
    BaseImage row;
    const IntRect across{Middle - Radius - 1, Middle, Middle + Radius + 1, Middle + 1};
    if (MakeBaseImageARGB8(across.Width(), 1, row) != 0 || !ReadPixels(renderer, target, across, row))
        return false;
    return *row.At(0, 0) == 0 && *row.At(row.width - 1, 0) != 0;
}

} // namespace

// The division rounds down: 0x80 times 0x80 gives 16384 / 255 = 64, or 0x40. A channel of 255
// leaves the other colour's channel as it is.
uint32_t ModulateColor(uint32_t first, uint32_t second) {
    uint32_t product = 0;
    for (const int shift : {0, 8, 16, 24})
        product |= (first >> shift & 255) * (second >> shift & 255) / 255 << shift;
    return product;
}

// The colour's own top byte is overwritten with 255, so the alpha of the result is exactly that of
// `diffuseColor`. Later changes to `diffuseColor` don't reach this painter.
ShapePainter::ShapePainter(Renderer& renderer, uint32_t color)
    : renderer(renderer), color(ModulateColor(color | Opaque, renderer.diffuseColor)) {
    renderer.preparation.BindTexture(nullptr);
    renderer.preparation.BindBlendTexture(nullptr);
    renderer.preparation.Prepare(WithVertexColor);
}

BatchVertex2DColor ShapePainter::At(double x, double y) const {
    return {float(x), float(y), renderer.pipeline.drawZ, 1, color};
}

// The edges must lie between the middles of pixels, where all drivers agree which pixels to fill.
void ShapePainter::Box(double left, double top, double right, double bottom) const {
    renderer.batch.AppendQuad(At(left, top), At(right, top), At(left, bottom), At(right, bottom));
}

void ShapePainter::FilledBox(const IntRect& box) const {
    const IntRect cut = ClipRect(box, renderer.targets.Area());
    if (cut.IsEmpty()) return;
    // Pixel middles lie on whole numbers, so columns 2 to 4 (left 2, right 5) become the edges 1.5
    // and 4.5.
    Box(float(cut.left) - HalfPixel, float(cut.top) - HalfPixel, float(cut.right) - HalfPixel,
        float(cut.bottom) - HalfPixel);
}

// The strips share no corner, since a blended pixel drawn twice would come out wrong. A box of 4
// by 3 takes 4 + 2 + 2 + 2 = 10 pixels.
void ShapePainter::BoxFrame(const IntRect& box) const {
    const auto [left, top, right, bottom] = box;
    FilledBox({left, top, right, top + 1});
    FilledBox({right - 1, top + 1, right, bottom});
    FilledBox({left, top + 1, left + 1, bottom});
    FilledBox({left + 1, bottom - 1, right - 1, bottom});
}

void ShapePainter::Line(IntPoint from, IntPoint to) const {
    WalkLine(from, to, renderer.targets.Area(), [&](int x, int y, int count) {
        FilledBox({x, y, x + count, y + 1});
    });
}

void ShapePainter::Triangle(std::array<IntPoint, 3> points, bool filled) const {
    if (!filled) {
        for (size_t i = 0; i < points.size(); ++i) Line(points[i], points[(i + 1) % points.size()]);
        return;
    }
    const double winding = Winding(PointOf(points[0]), PointOf(points[1]), PointOf(points[2]));
    const int cullMode = renderer.pipeline.cullMode;
    // Swapping two corners reverses the direction, so culling can't drop the triangle. For mode 1,
    // (0,0), (0,4), (4,0) has winding -16 and becomes (0,0), (4,0), (0,4) with 16.
    if ((cullMode == 1 && winding <= 0) || (cullMode == 2 && winding >= 0)) std::swap(points[1], points[2]);
    BatchVertex2DColor* vertex =
        renderer.batch.Append<BatchVertex2DColor>(Primitive::Triangles, points.size());
    for (const IntPoint& point : points) *vertex++ = At(point.x, point.y);
}

void ShapePainter::Quadrangle(const Corners& points, bool filled) const {
    auto [first, second, third, fourth] = points;
    if (!filled) {
        const auto pixel = [](PointF point) { return IntPoint{PixelEdge(point.x), PixelEdge(point.y)}; };
        for (size_t i = 0; i < points.size(); ++i)
            Line(pixel(points[i]), pixel(points[(i + 1) % points.size()]));
        return;
    }
    const double winding = Winding(first, second, fourth);
    // Makes the corners run clockwise; swapping opposite corners keeps the outline. When the first
    // three tested lie on one line, the half at the third corner decides. The swap changes copies,
    // not `points`.
    if (winding < 0 || (winding == 0 && Winding(third, fourth, second) <= 0)) std::swap(second, fourth);
    renderer.batch.AppendQuad(At(first.x, first.y), At(second.x, second.y), At(fourth.x, fourth.y),
                              At(third.x, third.y));
}

void ShapePainter::Round(const Oval& oval) const {
    const IntRect& area = renderer.targets.Area();
    if (!oval.filled && oval.thickness > 1) {
        for (const IntRect& span : BuildRingRows(oval, area)) FilledBox(span);
        return;
    }
    WalkRound(oval, area, [&](int x, int y, int count) {
        // Only the left edge follows the calibrated offset. A run of 21 pixels from x = 6 ends at
        // 26.5, and starts at 5.5, 5.9 or 6 depending on the offset.
        Box(float(x) + renderer.spanStartOffset, float(y) - HalfPixel, float(x + count) - HalfPixel,
            float(y) + HalfPixel);
    });
}

void ShapePainter::InvertDrawArea(Renderer& renderer) {
    // The painter multiplies its colour by `diffuseColor` when constructed, so white has to be in
    // place before that. Restoring it afterwards doesn't alter the painter's colour.
    const uint32_t diffuseColor = std::exchange(renderer.diffuseColor, White);
    ShapePainter(renderer, White).FilledBox(renderer.targets.Area());
    renderer.diffuseColor = diffuseColor;
}

// Uses a target of its own, because the screen may be too small and would show the test.
bool CalibrateCircleOffset(Renderer& renderer) {
    constexpr int Side = 32;
    GraphOriginalImage image{"calibration", {Side, Side}, {.renderTarget = true}};
    image.device = CreateTextures(renderer.device, image);
    if (!image.device) return false;
    renderer.targets.SetDrawScreen({&image});
    renderer.targets.SetDrawArea({0, 0, Side, Side});
    bool isRight = false;
    for (const float offset : {-HalfPixel, -0.1f, 0.0f}) {
        renderer.spanStartOffset = offset;
        if ((isRight = DrawsTestCircle(renderer, {&image}))) break;
    }
    // `image` is local, so it must stop being the draw screen before the function returns.
    renderer.targets.SetDrawScreen({});
    return isRight;
}

} // namespace ReRuv::D3D9
