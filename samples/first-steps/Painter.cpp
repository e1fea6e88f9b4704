/*
 * Turns shapes into smooth pixels. A shape is a distance function with a box around it; Fill,
 * Outline, Shade and Shadow turn that distance into how much of a pixel is covered. Cover walks
 * the pixels of the box, asks for the share at each one and hands it with the colour to Blend,
 * which writes the pixel. Moving or joining shapes wraps their functions in a new one and adjusts
 * the box, so distances are worked out only during painting. Colours come in plain, are stored
 * premultiplied, and are divided by alpha again in Put and Finished.
 */
#include "samples/first-steps/Painter.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace FirstSteps {
namespace {

constexpr Point TowardLight = {-0.62f, -0.78f};

float Smooth(float t) {
    t = std::clamp(t, 0.0f, 1.0f);
    return t * t * (3 - 2 * t);
}

// Sets the box from scratch, whatever it held before.
void Widen(Shape& shape, const std::vector<Point>& points, float margin) {
    constexpr float Far = std::numeric_limits<float>::max();
    shape.least = {Far, Far}, shape.most = {-Far, -Far};
    for (const Point& p : points) {
        shape.least = {std::min(shape.least.x, p.x - margin), std::min(shape.least.y, p.y - margin)};
        shape.most = {std::max(shape.most.x, p.x + margin), std::max(shape.most.y, p.y + margin)};
    }
}

// t is the nearest place between a (0) and b (1). The clamp makes places beyond an end measure to
// that end, and equal ends leave t at 0 instead of dividing by 0.
float DistanceToLine(Point p, Point a, Point b) {
    const float bx = b.x - a.x, by = b.y - a.y, px = p.x - a.x, py = p.y - a.y;
    const float length = bx * bx + by * by;
    const float t = length > 0 ? std::clamp((px * bx + py * by) / length, 0.0f, 1.0f) : 0;
    return std::hypot(px - t * bx, py - t * by);
}

// Returns points on a smooth line through the given ones.
std::vector<Point> Curve(const std::vector<Point>& points, bool closed) {
    constexpr int Steps = 7;
    const int count = int(points.size());
    // A closed line wraps round, so -1 is the last point. An open one repeats its end points.
    const auto at = [&](int i) {
        return closed ? points[size_t((i + count) % count)] : points[size_t(std::clamp(i, 0, count - 1))];
    };
    std::vector<Point> line;
    for (int i = 0; i < (closed ? count : count - 1); ++i) {
        const Point a = at(i - 1), b = at(i), c = at(i + 1), d = at(i + 2);
        for (int step = 0; step < Steps; ++step) {
            const float t = float(step) / Steps, t2 = t * t, t3 = t2 * t;
            const auto blend = [&](float p0, float p1, float p2, float p3) {
                // A Catmull-Rom blend: t = 0 gives p1 and t near 1 approaches p2, so the line
                // passes through each given point.
                return 0.5f * (2 * p1 + (p2 - p0) * t + (2 * p0 - 5 * p1 + 4 * p2 - p3) * t2 +
                               (3 * p1 - p0 - 3 * p2 + p3) * t3);
            };
            line.push_back({blend(a.x, b.x, c.x, d.x), blend(a.y, b.y, c.y, d.y)});
        }
    }
    // Each piece stops short of t = 1, where the next one starts. The last point of an open line
    // has no next piece, so three points give 2 * 7 + 1 = 15.
    if (!closed) line.push_back(points.back());
    return line;
}

Shape Moved(Shape shape, float x, float y) {
    return {[inner = shape.distance, x, y](Point p) {
                return inner({p.x - x, p.y - y});
            },
            {shape.least.x + x, shape.least.y + y},
            {shape.most.x + x, shape.most.y + y}};
}

} // namespace

Colour Mix(Colour from, Colour to, float share) {
    share = std::clamp(share, 0.0f, 1.0f);
    const auto mix = [share](float a, float b) { return a + (b - a) * share; };
    return {mix(from.r, to.r), mix(from.g, to.g), mix(from.b, to.b), mix(from.a, to.a)};
}

Paint Down(float top, Colour from, float bottom, Colour to) {
    return [=](Point p) { return Mix(from, to, (p.y - top) / (bottom - top)); };
}

Shape Circle(float x, float y, float radius) { return Oval(x, y, radius, radius); }

Shape Oval(float x, float y, float radiusX, float radiusY) {
    const auto distance = [=](Point p) {
        const float dx = (p.x - x) / radiusX, dy = (p.y - y) / radiusY;
        const float reach = std::hypot(dx, dy), slope = std::hypot(dx / radiusX, dy / radiusY);
        // Exact for a circle: with radius 4 and a point 6 from the middle, reach is 1.5 and slope
        // 0.375, so 1.5 * 0.5 / 0.375 = 2. For unequal radii it is an estimate that is 0 on the
        // edge. At the middle slope is 0 and can't be a divisor.
        return slope > 1e-6f ? reach * (reach - 1) / slope : -std::min(radiusX, radiusY);
    };
    return {distance, {x - radiusX, y - radiusY}, {x + radiusX, y + radiusY}};
}

Shape Box(float left, float top, float right, float bottom, float round) {
    const Point middle = {(left + right) / 2, (top + bottom) / 2};
    // The inner box is smaller by `round`, which the distance takes off again, so the sides stay
    // put and the corners turn round. For a box from 0 to 10 with round 2, half is 3; at (5, 0) dy
    // is 2, and 2 - 2 = 0 is the edge.
    const Point half = {(right - left) / 2 - round, (bottom - top) / 2 - round};
    const auto distance = [=](Point p) {
        const float dx = std::abs(p.x - middle.x) - half.x, dy = std::abs(p.y - middle.y) - half.y;
        return std::hypot(std::max(dx, 0.0f), std::max(dy, 0.0f)) + std::min(std::max(dx, dy), 0.0f) - round;
    };
    return {distance, {left, top}, {right, bottom}};
}

Shape Polygon(std::vector<Point> corners) {
    Shape shape;
    // Has to come before the corners are moved into the function.
    Widen(shape, corners, 0);
    shape.distance = [corners = std::move(corners)](Point p) {
        float nearest = std::numeric_limits<float>::max();
        bool inside = false;
        for (size_t i = 0, before = corners.size() - 1; i < corners.size(); before = i++) {
            const Point a = corners[before], b = corners[i];
            nearest = std::min(nearest, DistanceToLine(p, a, b));
            // Each edge to the right of p flips inside and outside. Comparing the heights first
            // leaves out level edges, which would divide by 0, and keeps a corner that two edges
            // share from counting twice on the way through.
            if ((a.y > p.y) != (b.y > p.y) && p.x < (b.x - a.x) * (p.y - a.y) / (b.y - a.y) + a.x)
                inside = !inside;
        }
        return inside ? -nearest : nearest;
    };
    return shape;
}

Shape Blob(std::vector<Point> points) { return Polygon(Curve(points, true)); }

Shape Stroke(std::vector<Point> points, float width) {
    std::vector<Point> line = points.size() > 2 ? Curve(points, false) : std::move(points);
    Shape shape;
    Widen(shape, line, width / 2);
    shape.distance = [line = std::move(line), width](Point p) {
        float nearest = std::numeric_limits<float>::max();
        for (size_t i = 1; i < line.size(); ++i)
            nearest = std::min(nearest, DistanceToLine(p, line[i - 1], line[i]));
        return nearest - width / 2;
    };
    return shape;
}

Shape operator|(Shape a, Shape b) {
    const Point least = {std::min(a.least.x, b.least.x), std::min(a.least.y, b.least.y)};
    const Point most = {std::max(a.most.x, b.most.x), std::max(a.most.y, b.most.y)};
    return {[a = a.distance, b = b.distance](Point p) { return std::min(a(p), b(p)); }, least, most};
}
Shape operator&(Shape a, Shape b) {
    // A point must be inside both, so the larger distance counts. The result can't reach past `a`,
    // so its box is enough.
    return {[a = a.distance, b = b.distance](Point p) { return std::max(a(p), b(p)); }, a.least, a.most};
}
Shape operator-(Shape a, Shape b) {
    return {[a = a.distance, b = b.distance](Point p) { return std::max(a(p), -b(p)); }, a.least, a.most};
}

Shape Grown(Shape shape, float width) {
    return {[inner = shape.distance, width](Point p) { return inner(p) - width; },
            {shape.least.x - width, shape.least.y - width},
            {shape.most.x + width, shape.most.y + width}};
}
Shape Mirrored(Shape shape, float middle) {
    return {[inner = shape.distance, middle](Point p) {
                // The sides of the box swap as well: around 16, a box from 4 to 10 becomes 22 to
                // 28.
                return inner({2 * middle - p.x, p.y});
            },
            {2 * middle - shape.most.x, shape.least.y},
            {2 * middle - shape.least.x, shape.most.y}};
}

float Noise(int x, int y, int seed) {
    uint32_t n = uint32_t(x) * 374761393u + uint32_t(y) * 668265263u + uint32_t(seed) * 2246822519u;
    n = (n ^ n >> 13) * 1274126177u;
    return float((n ^ n >> 16) & 0xFFFF) / 65535;
}

float SoftNoise(float x, float y, int seed, int period) {
    const int left = int(std::floor(x)), top = int(std::floor(y));
    const float u = Smooth(x - float(left)), v = Smooth(y - float(top));
    const auto row = [&](int dy) {
        const auto at = [&](int column) {
            // The second remainder brings negative places into range: with period 8, -1 stays -1
            // and then becomes 7. `period` must be above 0.
            return Noise((column % period + period) % period, ((top + dy) % period + period) % period, seed);
        };
        const float a = at(left), b = at(left + 1);
        return a + (b - a) * u;
    };
    return row(0) + (row(1) - row(0)) * v;
}

Canvas::Canvas(int width, int height, float scale)
    : width(width), height(height), scale(scale), pixels(size_t(width) * size_t(height), Colour{0, 0, 0, 0}) {
}

// Lays a plain colour over a premultiplied pixel. It doesn't check x and y, so Cover, Dot and Put
// keep them inside the canvas.
void Canvas::Blend(int x, int y, Colour colour, float share) {
    const float alpha = colour.a * share, rest = 1 - alpha;
    Colour& pixel = pixels[size_t(y) * size_t(width) + size_t(x)];
    pixel = {colour.r * alpha + pixel.r * rest, colour.g * alpha + pixel.g * rest,
             colour.b * alpha + pixel.b * rest, alpha + pixel.a * rest};
}

// Paints where a shape lies. `share` says how much of a pixel is covered, given its middle in shape units.
template <class Share>
void Canvas::Cover(const Shape& shape, float margin, const Share& share, const Paint& paint) {
    // Limits the area to the canvas. One spare pixel on each side leaves room for soft edges, and
    // the right and bottom ends are not included: a box from 4 to 10 at scale 1 visits columns 3
    // to 11.
    const auto pixel = [](float v, int end) { return std::clamp(int(std::floor(v)), 0, end); };
    const int left = pixel((shape.least.x - margin) * scale + origin.x - 1, width);
    const int right = pixel((shape.most.x + margin) * scale + origin.x + 2, width);
    const int top = pixel((shape.least.y - margin) * scale + origin.y - 1, height);
    const int bottom = pixel((shape.most.y + margin) * scale + origin.y + 2, height);
    for (int y = top; y < bottom; ++y)
        for (int x = left; x < right; ++x) {
            const Point p = {(float(x) + 0.5f - origin.x) / scale, (float(y) + 0.5f - origin.y) / scale};
            const float covered = std::clamp(share(p), 0.0f, 1.0f);
            if (covered > 0) Blend(x, y, paint(p), covered);
        }
}

void Canvas::Fill(const Shape& shape, const Paint& paint) {
    // The distance times scale is in pixels. Half a pixel inside is fully covered, the edge itself
    // half, and half a pixel outside not at all.
    Cover(
        shape, 0, [&](Point p) { return 0.5f - shape.distance(p) * scale; }, paint);
}
void Canvas::Fill(const Shape& shape, Colour colour) {
    Fill(shape, [colour](Point) { return colour; });
}

void Canvas::Solid(const Shape& shape, Colour colour, Colour dark, float shade, float softness) {
    // The outline comes last, so the shade can't tint it.
    Fill(shape, colour);
    Shade(shape, dark, shade, softness);
    Outline(shape, Ink);
}

void Canvas::Outline(const Shape& shape, Colour colour, float lineWidth) {
    // The line reaches a little over the edge, so that the shape's own colour doesn't show outside.
    constexpr float Over = 0.35f;
    const auto share = [&](Point p) {
        const float distance = shape.distance(p);
        // The first value ends the line outside the edge, the second inside, and the smaller one
        // counts. At scale 1 and width 1, distance 0 gives 0.85, -1 gives 0.325 and -2 nothing.
        // `Over` is in pixels, lineWidth in shape units.
        return std::min(0.5f + Over - distance * scale, 0.5f - Over / 2 + (distance + lineWidth) * scale);
    };
    Cover(shape, 0, share, [colour](Point) { return colour; });
}

void Canvas::Shade(const Shape& shape, Colour colour, float shadeWidth, float softness) {
    const auto share = [&](Point p) {
        const float inside = std::clamp(0.5f - shape.distance(p) * scale, 0.0f, 1.0f);
        if (inside <= 0) return 0.0f;
        // Looks at a place further from the light. If that is outside the shape, p is near the
        // dark edge and gets the colour. A width of 3 looks 1.86 right and 2.34 down; Light passes
        // a negative width to look the other way.
        const Point away = {p.x - TowardLight.x * shadeWidth, p.y - TowardLight.y * shadeWidth};
        // `inside` keeps the shade off the background. The lower limit of half a pixel keeps the
        // divisor above 0 when softness is 0.
        return inside * Smooth(shape.distance(away) / std::max(softness * 2, 0.5f / scale) + 0.5f);
    };
    Cover(shape, 0, share, [colour](Point) { return colour; });
}
void Canvas::Light(const Shape& shape, Colour colour, float lightWidth, float softness) {
    Shade(shape, colour, -lightWidth, softness);
}

void Canvas::Shadow(const Shape& shape, float softness, float alpha, float x, float y) {
    const Shape moved = Moved(shape, x, y);
    // Fades from full at `softness` inside the edge to nothing at `softness` outside, so Cover
    // needs that margin. `softness` must be above 0.
    const auto share = [&](Point p) { return Smooth(0.5f - moved.distance(p) / (softness * 2)); };
    Cover(moved, softness, share, [alpha](Point) { return Colour{0.1f, 0.07f, 0.2f, alpha}; });
}

void Canvas::Dot(int x, int y, Colour colour) {
    if (x >= 0 && y >= 0 && x < width && y < height) Blend(x, y, colour, 1);
}

void Canvas::Put(const Canvas& other, int left, int top, float alpha) {
    for (int y = std::max(0, -top); y < std::min(other.height, height - top); ++y)
        for (int x = std::max(0, -left); x < std::min(other.width, width - left); ++x) {
            const Colour source = other.pixels[size_t(y) * size_t(other.width) + size_t(x)];
            // Blend multiplies by alpha, so the stored colour is divided by it below. A clear
            // pixel would divide by 0.
            if (source.a <= 0) continue;
            Blend(left + x, top + y,
                  {source.r / source.a, source.g / source.a, source.b / source.a, source.a}, alpha);
        }
}

Canvas Canvas::Part(int left, int top, int partWidth, int partHeight) const {
    // The part takes over the scale but not the origin. Where it reaches past this canvas it stays
    // clear.
    Canvas part(partWidth, partHeight, scale);
    part.Put(*this, -left, -top);
    return part;
}

// Each new pixel is the mean of the area that it covers, so neighbouring tiles and steps don't blend.
Canvas Canvas::Resized(int newWidth, int newHeight) const {
    // Overlap of a new and an old pixel, in whole numbers on a line of size * fromSize. From 3
    // columns to 2, new column 0 covers 0 to 3; old columns 0 and 1 share 2 and 1 of that, so they
    // weigh 2/3 and 1/3.
    const auto shared = [](int pixel, int size, int from, int fromSize) {
        return std::min((pixel + 1) * fromSize, (from + 1) * size) - std::max(pixel * fromSize, from * size);
    };
    Canvas resized(newWidth, newHeight);
    for (int y = 0; y < newHeight; ++y)
        for (int x = 0; x < newWidth; ++x) {
            Colour& sum = resized.pixels[size_t(y) * size_t(newWidth) + size_t(x)];
            for (int fromY = y * height / newHeight; fromY * newHeight < (y + 1) * height; ++fromY)
                for (int fromX = x * width / newWidth; fromX * newWidth < (x + 1) * width; ++fromX) {
                    const Colour from = pixels[size_t(fromY) * size_t(width) + size_t(fromX)];
                    const float share = float(shared(x, newWidth, fromX, width)) / float(width) *
                                        float(shared(y, newHeight, fromY, height)) / float(height);
                    sum = {sum.r + from.r * share, sum.g + from.g * share, sum.b + from.b * share,
                           sum.a + from.a * share};
                }
        }
    return resized;
}

Authoring::Picture Canvas::Finished() const {
    Authoring::Picture picture{width, height, {}};
    const auto byte = [](float v) { return uint32_t(std::clamp(v, 0.0f, 1.0f) * 255 + 0.5f); };
    for (const Colour& pixel : pixels) {
        // The picture gets plain colours, so alpha is divided out. A clear pixel becomes 0
        // throughout.
        const float share = pixel.a > 0 ? 1 / pixel.a : 0;
        picture.pixels.push_back(byte(pixel.a) << 24 | byte(pixel.r * share) << 16 |
                                 byte(pixel.g * share) << 8 | byte(pixel.b * share));
    }
    return picture;
}

bool Canvas::Save(const std::string& path) const { return Authoring::WritePicture(path, Finished()); }

} // namespace FirstSteps
