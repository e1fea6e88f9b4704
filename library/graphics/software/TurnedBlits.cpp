// Draws rotated images, rotated tiles, and images given by four corners.
#include "library/core/Math.h"
#include "library/graphics/DrawGeometry.h"
#include "library/graphics/software/RowPainter.h"
#include "library/graphics/software/SoftwareDraw.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace ReRuv {
namespace {

struct Point64 {
    int64_t x = 0, y = 0;
};

// The pixels around the points, with a margin for rounding.
IntRect ReachOf(std::span<const Point64, 4> points) {
    const auto [left, right] = std::ranges::minmax(points, {}, &Point64::x);
    const auto [top, bottom] = std::ranges::minmax(points, {}, &Point64::y);
    return {ClampToInt(left.x / One - 2), ClampToInt(top.y / One - 2), ClampToInt(right.x / One + 4),
            ClampToInt(bottom.y / One + 4)};
}

struct Direction { // cosine and sine of an angle, in fixed point
    int64_t cosine = 0, sine = 0;
};
Direction DirectionOf(float angle) {
    float sine, cosine;
    FloatSinCos(angle, sine, cosine);
    return {DoubleToInt64(cosine * float(One)), DoubleToInt64(sine * float(One))};
}

// Where the corners of the source land: top left, top right, bottom left, bottom right. Keep the order of
// these single-precision steps: another one would change which pixels are drawn.
std::array<Point64, 4> LandedCorners(const SoftwareImage& from, IntPoint center, Direction turned,
                                     float scaleX, float scaleY) {
    const float halfWidth = float(from.width) * scaleX * 0.5f,
                halfHeight = float(from.height) * scaleY * 0.5f;
    const float cosine = float(turned.cosine), sine = float(turned.sine);
    const int64_t x = center.x * One, y = center.y * One;
    const int64_t diagonalX = DoubleToInt64(cosine * halfWidth - sine * halfHeight);
    const int64_t diagonalY = DoubleToInt64(cosine * halfHeight + sine * halfWidth);
    const int64_t otherX = DoubleToInt64(sine * halfHeight + cosine * halfWidth);
    const int64_t otherY = DoubleToInt64(cosine * halfHeight - sine * halfWidth);
    return {Point64{x - diagonalX, y - diagonalY}, Point64{x + otherX, y - otherY},
            Point64{x - otherX, y + otherY}, Point64{x + diagonalX, y + diagonalY}};
}

// How far a source with an odd side lies beside its landed corners: these have its middle on the center, but
// the draw puts the upper left corner of the middle pixel there.
Point64 ShiftOfOddSides(const SoftwareImage& from, Direction turned, float scaleX, float scaleY) {
    const double x = from.width % 2 * 0.5 * scaleX, y = from.height % 2 * 0.5 * scaleY;
    return {DoubleToInt64(turned.cosine * x - turned.sine * y),
            DoubleToInt64(turned.sine * x + turned.cosine * y)};
}

} // namespace

void MemImgRotateBlit(SoftwareTarget to, const SoftwareImage& from, int centerX, int centerY, float angle,
                      float scaleX, float scaleY, bool transparent, bool turnX, bool turnY,
                      const SoftwareImage* blendGraph) {
    if (!std::isfinite(angle) || !std::isnormal(scaleX) || !std::isnormal(scaleY)) return;
    const Direction turned = DirectionOf(angle);
    auto corners = LandedCorners(from, {centerX, centerY}, turned, scaleX, scaleY);
    if (turnX || turnY) {
        std::array<IntPoint, 4> mirrored;
        for (size_t i = 0; i < 4; ++i) {
            const Point64& corner = corners[i ^ size_t(turnX) ^ size_t(turnY) * 2];
            mirrored[i] = {ClampToInt(corner.x / One), ClampToInt(corner.y / One)};
        }
        return MemImgQuad(to, from, mirrored, transparent, blendGraph);
    }

    const RowPainter painter(to, from, transparent, blendGraph, DrawKind::Scaled);
    if (painter.DrawsNothing()) return;
    const Point64 shift = ShiftOfOddSides(from, turned, scaleX, scaleY);
    if (std::max(std::abs(shift.x), std::abs(shift.y)) > 2 * One) // else the margin is enough
        for (Point64& corner : corners) corner = {corner.x + shift.x, corner.y + shift.y};
    const IntRect box = ClipRect(ReachOf(corners), painter.Area());
    if (box.IsEmpty()) return;

    const Direction back = DirectionOf(-angle);
    const auto sourcePoint = [&](int64_t x, int64_t y) {
        const int64_t dx = x - centerX, dy = y - centerY;
        return Point64{
            DoubleToInt64(float(dx * back.cosine - dy * back.sine) / scaleX) + (from.width / 2) * One,
            DoubleToInt64(float(dx * back.sine + dy * back.cosine) / scaleY) + (from.height / 2) * One};
    };
    const Point64 first = sourcePoint(box.left, box.top), below = sourcePoint(box.left, box.bottom);
    const int64_t downU = (below.x - first.x) / box.Height(), downV = (below.y - first.y) / box.Height();
    SourceLine line{first.x, first.y, DoubleToInt64(float(turned.cosine) / scaleX),
                    DoubleToInt64(float(back.sine) / scaleY)};
    for (int y = box.top; y < box.bottom; ++y) {
        painter.PaintLine(box.left, y, box.Width(), line);
        line.u += downU;
        line.v += downV;
    }
}

// Each target pixel shows the source at the pixel's middle, so there are no gaps or overlaps between tiles.
void MemImgTileBlit(SoftwareTarget to, const SoftwareImage& from, PointF corner, double rate, double angle,
                    bool transparent, const SoftwareImage* blendGraph) {
    const RowPainter painter(to, from, transparent, blendGraph,
                             angle == 0 ? DrawKind::Plain : DrawKind::Scaled);
    if (painter.DrawsNothing() || from.width < 1 || from.height < 1) return;
    const IntRect& area = painter.Area();
    const double cosine = std::cos(angle) / rate, sine = std::sin(angle) / rate;
    const auto fractions = [](double pixels) { return DoubleToInt64(std::round(pixels * One)); };
    for (int y = area.top; y < area.bottom; ++y) {
        const double dx = area.left + 0.5 - corner.x, dy = y + 0.5 - corner.y;
        painter.PaintWrappedLine(area.left, y, area.Width(),
                                 {fractions(dx * cosine + dy * sine), fractions(dy * cosine - dx * sine),
                                  fractions(cosine), fractions(-sine)});
    }
}

// Draws two triangles that share the diagonal from top right to bottom left. Both draw its pixels, which
// shows when blending.
void MemImgQuad(SoftwareTarget to, const SoftwareImage& from, std::span<const IntPoint, 4> corners,
                bool transparent, const SoftwareImage* blendGraph) {
    std::array<Point64, 4> points;
    std::ranges::transform(corners, points.begin(), [](IntPoint p) { return Point64{p.x * One, p.y * One}; });
    if (ClipRect(ReachOf(points), to.state.area).IsEmpty()) return;

    const std::array vertices = {SoftwareVertex{corners[0].x, corners[0].y, 0, 0},
                                 SoftwareVertex{corners[1].x, corners[1].y, from.width, 0},
                                 SoftwareVertex{corners[2].x, corners[2].y, 0, from.height},
                                 SoftwareVertex{corners[3].x, corners[3].y, from.width, from.height}};
    const std::span all(vertices);
    MemImgTriangle(to, &from, all.first<3>(), transparent, blendGraph, 0);
    MemImgTriangle(to, &from, all.last<3>(), transparent, blendGraph, 0);
}

} // namespace ReRuv
