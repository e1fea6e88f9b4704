/*
 * Answers questions about a picture: whether the mouse lies over it, and what its values are as
 * shown at this moment. IsMouseOver has the drawn place brought up to date, then chooses one of
 * three hit tests by data version and kind of picture. QueryValue works from targets, starts and
 * map scroll instead, and reaches the mouse test and the movie helpers through its kinds.
 * Fractions are cut off, not rounded.
 */
#include "library/core/Math.h"
#include "library/graphics/GraphMovies.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/data/BasicData.h"
#include "runtime/input/InputState.h"
#include "runtime/presentation/pictures/PicturePlace.h"
#include "runtime/presentation/state/MapFrame.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <span>

namespace Tarnel {

namespace {

constexpr int ExactHitVersion = 230; // from this data version on turned pictures are hit where they are drawn

struct Point {
    double x = 0, y = 0;
};

// A point inside of a polygon sees its sides under angles that add up to a full turn.
bool IsInside(std::span<const Point> polygon, Point point) {
    constexpr double NearlyFullTurn = 2 * std::numbers::pi - 0.05;
    double sum = 0;
    for (size_t i = 0; i < polygon.size(); ++i) {
        const Point &a = polygon[i], &b = polygon[(i + 1) % polygon.size()];
        const double ax = a.x - point.x, ay = a.y - point.y, bx = b.x - point.x, by = b.y - point.y;
        // Lengths are cut to whole pixels, so a point less than one pixel from a corner gives 0
        // and counts as a hit. This also keeps the division below from meeting a zero.
        const double lengths = std::trunc(std::hypot(ax, ay)) * std::trunc(std::hypot(bx, by));
        if (lengths == 0) return true; // at one of the corners
        // The cut lengths can push the quotient past 1, where acos has no result: two sides of 1.9
        // in the same direction give 3.61 / 1.
        sum += std::acos(std::clamp((ax * bx + ay * by) / lengths, -1.0, 1.0));
    }
    return sum > NearlyFullTurn;
}

bool IsInsideCorners(const Picture& p, Point point) {
    // Each triangle leaves out another corner. Together they cover the whole area spanned by the
    // four points, even when the corners are crossed or one is pushed inward.
    constexpr size_t Triangles[4][3] = {{0, 3, 2}, {0, 1, 3}, {1, 3, 2}, {2, 0, 1}};
    const auto corner = [&p](size_t i) { return Point{p.drawnCornerX[i], p.drawnCornerY[i]}; };
    return std::ranges::any_of(Triangles, [&](const size_t(&triangle)[3]) {
        return IsInside(std::array{corner(triangle[0]), corner(triangle[1]), corner(triangle[2])}, point);
    });
}

bool IsInsideTurned(const Picture& p, double angle, Point point) {
    const double centreX = std::trunc((p.drawnLeft + p.drawnRight) * 0.5);
    const double centreY = std::trunc((p.drawnTop + p.drawnBottom) * 0.5);
    const double sine = std::sin(angle), cosine = std::cos(angle);
    std::array<Point, 4> corners{{{p.drawnLeft, p.drawnTop},
                                  {p.drawnRight, p.drawnTop},
                                  {p.drawnRight, p.drawnBottom},
                                  {p.drawnLeft, p.drawnBottom}}};
    for (Point& corner : corners) {
        const double x = corner.x - centreX, y = corner.y - centreY;
        // As y grows downward, a positive angle turns clockwise: at a quarter turn a corner 10 to
        // the right of the centre goes to 10 below it.
        corner = {centreX + cosine * x - sine * y, centreY + sine * x + cosine * y};
    }
    return IsInside(corners, point);
}

bool IsInsideBox(const Picture& p, Point point) {
    // Both ends count as hits after cutting: edges at 10.7 and 20.9 accept 10 to 20. The minmax
    // calls put the edges of mirrored pictures in order first.
    const auto isBetween = [](double place, std::pair<double, double> ends) {
        return place >= std::trunc(ends.first) && place <= std::trunc(ends.second);
    };
    const auto &x = p.drawnCornerX, &y = p.drawnCornerY;
    if (p.fourCorner)
        return isBetween(point.x, std::minmax({x[0], x[1], x[2], x[3]})) &&
               isBetween(point.y, std::minmax({y[0], y[1], y[2], y[3]}));
    return isBetween(point.x, std::minmax({p.drawnLeft, p.drawnRight})) &&
           isBetween(point.y, std::minmax({p.drawnTop, p.drawnBottom}));
}

// A frame time of 33333 and 90 frames give 2999. The product is formed in 64 bits, since long
// movies would overflow an int.
int MovieLength(int graph) {
    return int(std::max<int64_t>(ReRuv::GetGraphMovieFrameTime(graph), 1) *
               ReRuv::GetGraphMovieTotalFrames(graph) / 1000);
}

// A movie that has stopped just before its end reports the full length, so that a comparison with
// the length succeeds: of 3000, place 2980 becomes 3000, but 2970 stays.
int MoviePlace(const Picture& p) {
    constexpr int LastFrame = 24; // milliseconds
    const int length = MovieLength(p.graph), place = ReRuv::TellGraphMoviePosition(p.graph);
    return p.moviePlaying == 0 && length > 0 && length - place <= LastFrame ? length : place;
}

} // namespace

bool Picture::IsMouseOver() {
    if (removed) return false;
    UpdateDrawnPlace();
    const Point mouse{double(Game().input.mouseX), double(Game().input.mouseY)};
    // In tenths of a degree: 900 becomes a quarter turn below. At 0 the box test is enough.
    const int tenths = Shown(angle, startAngle) + effects.angle.Now(0);
    const bool isExact = !isSized && Game().basicData.DataVersion() >= ExactHitVersion;
    if (isExact && fourCorner) return IsInsideCorners(*this, mouse);
    if (isExact && tenths != 0) return IsInsideTurned(*this, tenths * std::numbers::pi / 1800, mouse);
    return IsInsideBox(*this, mouse);
}

int32_t Picture::QueryValue(int kind) {
    auto whole = [](double value) { return ReRuv::TruncateToInt(value); };
    const int mapX = scrollLinked ? Game().mapFrame.viewX / 4 : 0,
              mapY = scrollLinked ? Game().mapFrame.viewY / 4 : 0;

    auto place = [&](double target, double start, const std::array<double, 4>& corners,
                     const std::array<double, 4>& startCorners, int wrap, int map) {
        if (!fourCorner) return whole(Shown(target, start) - map + wrap);
        // The sum is cut after each corner: four times 10.6 gives 10, 20, 30, 40 and so 10.
        int sum = 0;
        for (int i = 0; i < 4; ++i) sum = whole(Shown(corners[i], startCorners[i]) + sum);
        return sum / 4 + wrap - map;
    };
    const int zoomNowX = whole(Shown(zoomX, startZoomX)), zoomNowY = whole(Shown(zoomY, startZoomY));

    switch (kind) {
    case QueryX: return place(x, startX, cornerX, startCornerX, effectOffsetX, mapX);
    case QueryY: return place(y, startY, cornerY, startCornerY, effectOffsetY, mapY);
    // A sized picture keeps its size in pixels in columns and rows: 120 columns at a target zoom
    // of 50 give 60. For others the cell size is given without zoom.
    case QueryWidth: return isSized ? whole(columns * zoomX / 100) : cellWidth;
    case QueryHeight: return isSized ? whole(rows * zoomY / 100) : cellHeight;
    case QueryPattern: return pattern;
    case QueryOpacity: return Shown(opacity, startOpacity);
    case QueryAngle: return Shown(angle, startAngle);
    // One number for two zooms: the horizontal one unless it is exactly 100, so 100 by 50 gives
    // 50.
    case QueryZoom: return Shown(zoomX, startZoomX) != 100 ? zoomNowX : zoomNowY;
    case QueryMouseOver: return IsMouseOver();
    case QueryShown: return !removed && (!erasing || framesLeft > 0);
    case QueryTextShown: return isText ? textBox.IsAlmostShown() : -1;
    case QueryZoomX: return zoomNowX;
    case QueryZoomY: return zoomNowY;
    case QueryMoviePlace: return MoviePlace(*this);
    case QueryMovieLength: return MovieLength(graph);
    }
    if (kind < QueryFirstCorner || kind >= QueryMoviePlace || !fourCorner) return -1;
    // Corner kinds come in pairs, two for each corner; odd kinds give x and even ones y. Unlike
    // QueryX and QueryY, they leave out the effect offset.
    const int i = (kind - QueryFirstCorner) / 2;
    return kind % 2 ? whole(Shown(cornerX[i], startCornerX[i]) - mapX)
                    : whole(Shown(cornerY[i], startCornerY[i]) - mapY);
}

} // namespace Tarnel
