/*
 * Works out where and how a picture appears in the present frame. The target and the start of the
 * running transition are built as two ends, effects are added to both, and the values between them
 * come from `Picture::Shown`. From these follow the rectangle, the corners and the centre, which
 * then pass through three steps in a fixed order: the scrolling of the map, the zoom about a point
 * and the offset. `ShownRectangle` stops before effects and map, so that corners taken from it
 * don't contain them for good.
 */
#include "runtime/presentation/pictures/PicturePlace.h"

#include "library/core/Math.h"

#include <cmath>
#include <numbers>

namespace Tarnel {

namespace {

constexpr double Radians = std::numbers::pi / 1800; // in a tenth of a degree

enum class Side { Near, Middle, Far }; // where along the picture its position lies

constexpr Side Across(int anchor) {
    switch (anchor) {
    case AnchorCentre:
    case AnchorUpperCentre:
    case AnchorLowerCentre: return Side::Middle;
    case AnchorUpperRight:
    case AnchorLowerRight: return Side::Far;
    default: return Side::Near;
    }
}

constexpr Side Down(int anchor) {
    switch (anchor) {
    case AnchorCentre: return Side::Middle;
    case AnchorLowerLeft:
    case AnchorLowerRight:
    case AnchorLowerCentre: return Side::Far;
    default: return Side::Near;
    }
}

template <class Length>
constexpr Length PartOf(Side side, Length length) {
    // An int is halved towards zero, so 101 gives 50; a double gives 50.5.
    return side == Side::Near ? 0 : side == Side::Middle ? length / 2 : length;
}

// Rounds down, so that pictures move evenly across the edge of the screen.
int Pixel(double value) {
    // Plain truncation would take both 0.5 and -0.5 to 0. With the bias, -0.5 becomes 9999.5, then
    // 9999, then -1. This holds down to -10000.
    constexpr int Bias = 10000;
    return int(int64_t(ReRuv::TruncateToInt(value + Bias)) - Bias);
}

// One end of the running transition, with what effects add.
struct End {
    int x, y, angle, opacity;
    double zoomX, zoomY, width, height; // size before the zoom
    Side across, down;
    std::array<PicturePoint, 4> corners;

    double Width() const { return width * zoomX / 100; }
    double Height() const { return height * zoomY / 100; }
    double Left() const { return x - PartOf(across, Width()); }
    double Top() const { return y - PartOf(down, Height()); }
};

struct Ends {
    End target, start;
    const Picture& picture;

    template <class Field>
    auto Now(Field End::*field) const {
        return picture.Shown(target.*field, start.*field);
    }
    // Works out the value at each end first, because an edge depends on anchor, size and zoom
    // together, and the anchors of the two ends may differ.
    double Now(double (End::*value)() const) const {
        return picture.Shown((target.*value)(), (start.*value)());
    }
    template <class Change>
    void Both(Change&& change) {
        change(target), change(start);
    }
};

std::array<PicturePoint, 4> WholeCorners(const std::array<double, 4>& x, const std::array<double, 4>& y) {
    std::array<PicturePoint, 4> corners;
    for (size_t i = 0; i < 4; ++i) corners[i] = {ReRuv::TruncateToInt(x[i]), ReRuv::TruncateToInt(y[i])};
    return corners;
}

Ends EndsOf(const Picture& p) {
    const End target{.x = ReRuv::TruncateToInt(p.x),
                     .y = ReRuv::TruncateToInt(p.y),
                     .angle = p.angle,
                     .opacity = p.opacity,
                     .zoomX = p.zoomX,
                     .zoomY = p.zoomY,
                     .width = double(p.isSized ? p.columns : p.cellWidth),
                     .height = double(p.isSized ? p.rows : p.cellHeight),
                     .across = Across(p.anchor),
                     .down = Down(p.anchor),
                     .corners = WholeCorners(p.cornerX, p.cornerY)};
    // The anchor and the cell size may have changed since the start, so it has its own. A sized
    // picture takes its new size at once.
    const End start{.x = ReRuv::TruncateToInt(p.startX),
                    .y = ReRuv::TruncateToInt(p.startY),
                    .angle = p.startAngle,
                    .opacity = p.startOpacity,
                    .zoomX = p.startZoomX,
                    .zoomY = p.startZoomY,
                    .width = p.isSized ? target.width : p.previousCellWidth,
                    .height = p.isSized ? target.height : p.previousCellHeight,
                    .across = Across(p.previousAnchor),
                    .down = Down(p.previousAnchor),
                    .corners = WholeCorners(p.startCornerX, p.startCornerY)};
    return {target, start, p};
}

PicturePoint Turn(double x, double y, double angle) {
    const double sine = std::sin(angle), cosine = std::cos(angle);
    return {ReRuv::TruncateToInt(x * cosine - y * sine), ReRuv::TruncateToInt(x * sine + y * cosine)};
}

// Effects count the same at both ends, so they show in full at once and the transition goes on
// beneath them.
void AddEffects(Ends& ends, const PictureEffects& effects) {
    const double growX = effects.zoom.Now(0) / 100.0, growY = effects.zoom.Now(1) / 100.0;
    ends.Both([&](End& end) { end.zoomX *= growX, end.zoomY *= growY; });

    const SizePulse& pulse = effects.pulse;
    if (pulse.period > 0 && pulse.timer >= 0) {
        // Rises from 0 to `period` and falls back until twice that. With a period of 20 and an
        // amplitude of 50, timer 10 adds 25 points of zoom, 20 adds 50, 30 adds 25 and 40 nothing.
        const int64_t share = pulse.period - std::abs(int64_t(pulse.timer) - pulse.period);
        ends.Both([&](End& end) {
            end.zoomX += double(pulse.amplitudeX * share / pulse.period);
            end.zoomY += double(pulse.amplitudeY * share / pulse.period);
        });
    }

    ends.Both([&](End& end) { end.angle += effects.angle.Now(0), end.opacity += effects.opacity.Now(0); });

    const int x = effects.turnedOffset.Now(0), y = effects.turnedOffset.Now(1);
    if (x == 0 && y == 0) return;
    // The offset turns and grows with the picture, so it needs zoom and angle with their effects
    // already in. An `x` of 50 at zoom 200 and angle 900 (a quarter turn) moves the picture 100
    // down.
    const PicturePoint way = Turn(x * ends.Now(&End::zoomX) / 100, y * ends.Now(&End::zoomY) / 100,
                                  ends.Now(&End::angle) * Radians);
    ends.Both([&](End& end) {
        end.x += way.x, end.y += way.y;
        // Pictures drawn by corners don't use `x` and `y`, so the corners move too.
        for (PicturePoint& corner : end.corners) corner.x += way.x, corner.y += way.y;
    });
}

// How far the swing and the offset effect move the picture.
PicturePoint Offset(const PictureEffects& effects) {
    PicturePoint offset{effects.offset.Now(0), effects.offset.Now(1)};
    const PictureSwing& swing = effects.swing;
    if (swing.count <= 0 || swing.halfPeriod < 1) return offset;
    // The swing goes out and back in one count, and the side changes with the next. With a half
    // period of 10 and an amplitude of 40, timer 5 gives 20, 10 gives 40 and 15 gives 20; an even
    // count makes these negative.
    const int sign = swing.count % 2 ? 1 : -1;
    auto way = [&](int64_t amplitude) {
        const int64_t done = swing.timer, half = swing.halfPeriod;
        return int(sign *
                   (done < half ? done * amplitude / half : amplitude - (done - half) * amplitude / half));
    };
    offset.x += way(swing.amplitudeX);
    offset.y += way(swing.amplitudeY);
    return offset;
}

struct Edges {
    int low, high;
};

// The edges of a sized picture in one direction. The edge that the anchor names lies exactly at the position.
Edges SizedEdges(Side side, int position, double nearEdge, double length, double rounding) {
    switch (side) {
    case Side::Near: return {position, Pixel(position + length + rounding)};
    case Side::Middle: return {Pixel(nearEdge), Pixel(nearEdge + length)};
    case Side::Far: break;
    }
    return {Pixel(position - length), position};
}

PictureRectangle SizedRectangle(const Ends& ends) {
    const int anchor = ends.picture.anchor;
    auto [left, right] =
        SizedEdges(Across(anchor), ends.Now(&End::x), ends.Now(&End::Left), ends.Now(&End::Width), 0.5);
    auto [top, bottom] = SizedEdges(Down(anchor), ends.Now(&End::y), ends.Now(&End::Top),
                                    ends.Now(&End::Height), anchor == AnchorUpperLeft ? 0.5 : 0);
    // A negative width or height puts the edges in reverse order. Shapes keep that, windows get
    // theirs sorted.
    const bool isWindow = ends.picture.shapeKind == NoShape; // never mirrored
    if (isWindow && left > right) std::swap(left, right);
    if (isWindow && top > bottom) std::swap(top, bottom);
    return {left, top, right, bottom};
}

PictureRectangle Rectangle(const Ends& ends, double rounding) {
    if (ends.picture.isSized) return SizedRectangle(ends);
    const double left = ends.Now(&End::Left), top = ends.Now(&End::Top);
    // The lower edge goes through float, which takes a tiny error out of the sum: 119.99999999
    // becomes 120 and isn't cut to 119.
    return {Pixel(left), Pixel(top), Pixel(left + ends.Now(&End::zoomX) * ends.target.width / 100 + rounding),
            Pixel(float(top + ends.Now(&End::zoomY) * ends.target.height / 100 + rounding))};
}

std::array<PicturePoint, 4> Corners(const Ends& ends, double angle) {
    const double zoomX = ends.Now(&End::zoomX) / 100, zoomY = ends.Now(&End::zoomY) / 100;
    std::array<PicturePoint, 4> corners;
    // The turn and the zoom go about the mean of the four corners. The zoom comes after the turn,
    // so different zooms stretch along the axes of the screen. With two corners at x 0 and two at
    // 100, no turn and zoom 200, they come to -50 and 150.
    int64_t sumX = 0, sumY = 0;
    for (int i = 0; i < 4; ++i) {
        const PicturePoint &target = ends.target.corners[i], &start = ends.start.corners[i];
        corners[i] = {ends.picture.Shown(target.x, start.x), ends.picture.Shown(target.y, start.y)};
        sumX += corners[i].x, sumY += corners[i].y;
    }
    const int centreX = int(sumX / 4), centreY = int(sumY / 4);
    const double sine = std::sin(angle), cosine = std::cos(angle);
    for (PicturePoint& corner : corners) {
        const double x = corner.x - centreX, y = corner.y - centreY;
        corner = {Pixel(centreX + (x * cosine - y * sine) * zoomX),
                  Pixel(centreY + (x * sine + y * cosine) * zoomY)};
    }
    return corners;
}

template <class Change>
void ForEachPoint(PicturePlace& place, Change&& change) {
    auto& [left, top, right, bottom] = place.rectangle;
    change(left, top);
    change(right, bottom);
    change(place.centre.x, place.centre.y);
    for (PicturePoint& corner : place.corners) change(corner.x, corner.y);
}

// How far a picture moves to the copy of a looping map that is nearest to the screen.
int Wrap(int edge, int screen, int map) {
    // Below 0 only when the map is smaller than the screen: a screen of 320 and a map of 200 give
    // -60.
    const int limit = std::min(0, -(screen - map) / 2);
    int wrap = 0;
    // At most two steps. On a map of 1000 and a screen of 320, an edge at -1800 moves by 2000 to
    // 200. One at -300 goes to 700, beyond the screen, and the second step takes it back.
    for (int twice = 0; twice < 2; ++twice) {
        if (edge + wrap < limit)
            wrap += map;
        else if (edge + wrap > screen)
            wrap -= map;
    }
    return wrap;
}

void FollowMap(PicturePlace& place, const PictureView& view, bool fourCorner) {
    ForEachPoint(place, [&](int& x, int& y) { x -= view.mapX, y -= view.mapY; });
    PicturePoint edge{place.rectangle.left, place.rectangle.top};
    if (fourCorner) {
        // The rectangle doesn't tell where bent corners lie, so their mean decides.
        edge = {};
        for (const PicturePoint& corner : place.corners) edge.x += corner.x, edge.y += corner.y;
        edge.x /= 4, edge.y /= 4;
    }
    if (view.mapLoopsX) place.wrap.x = Wrap(edge.x, view.screenWidth, view.mapWidth);
    if (view.mapLoopsY) place.wrap.y = Wrap(edge.y, view.screenHeight, view.mapHeight);
    ForEachPoint(place, [&](int& x, int& y) { x += place.wrap.x, y += place.wrap.y; });
}

} // namespace

PicturePoint AnchorOffset(int anchor, int width, int height) {
    return {PartOf(Across(anchor), width), PartOf(Down(anchor), height)};
}

PictureRectangle ShownRectangle(const Picture& picture, double rounding) {
    return Rectangle(EndsOf(picture), rounding);
}

PicturePlace PlacePicture(const Picture& picture, const PictureView& view) {
    Ends ends = EndsOf(picture);
    AddEffects(ends, picture.effects);

    PicturePlace place;
    const int angle = ends.Now(&End::angle);
    const bool moving = picture.framesLeft > 0;
    // A full turn of 3600 counts as unturned, except while the angle is still changing.
    place.turned = angle % 3600 != 0 || (moving && ends.target.angle != ends.start.angle);
    place.angle = angle * Radians;
    // While erasing, the opacity effect is added to the start alone, so it fades to 0 with the
    // rest.
    place.opacity = picture.erasing ? picture.Shown(0, picture.eraseOpacity + picture.effects.opacity.Now(0))
                                    : ends.Now(&End::opacity);
    place.rectangle = Rectangle(ends, 0);
    if (picture.fourCorner) place.corners = Corners(ends, place.angle);

    auto centre = [&](double near, double far) { return near + far / 2; };
    place.centre = {Pixel(picture.Shown(centre(ends.target.Left(), ends.target.Width()),
                                        centre(ends.start.Left(), ends.start.Width()))),
                    Pixel(picture.Shown(centre(ends.target.Top(), ends.target.Height()),
                                        centre(ends.start.Top(), ends.start.Height())))};

    if (picture.scrollLinked) FollowMap(place, view, picture.fourCorner);

    const EasedValues<3>& point = picture.effects.zoomPoint;
    const int percent = point.Now(2);
    const PicturePoint offset = Offset(picture.effects);
    auto zoomed = [&](int place, int from) {
        // Stretches the distance from the point: with the point at 160 and 200 percent, 200 comes
        // to 240.
        return percent == 100 ? place : place + int((int64_t(place) - from) * (percent - 100) / 100);
    };
    ForEachPoint(place, [&](int& x, int& y) {
        // The offset is added last, so the zoom doesn't enlarge it.
        x = zoomed(x, point.Now(0)) + offset.x;
        y = zoomed(y, point.Now(1)) + offset.y;
    });

    // One zoom for both directions: the horizontal one, unless it is 100, then the vertical one.
    // 100 by 150 gives 150, 200 by 150 gives 200.
    auto evenZoom = [](const End& end) { return end.zoomX == 100 ? end.zoomY : end.zoomX; };
    place.zoomX = ends.Now(&End::zoomX) * percent / 100;
    place.zoomY = ends.Now(&End::zoomY) * percent / 100;
    place.evenZoom = picture.Shown(evenZoom(ends.target), evenZoom(ends.start)) * percent / 100;
    return place;
}

} // namespace Tarnel
