// Paints the game's pictures. A shape is the distance of each point to its edge, so edges are smooth,
// outlines and soft shadows cost nothing extra, and a picture can be painted at any size.
//
//     Canvas leaf(32, 32);
//     const Shape edge = Blob({{16, 2}, {28, 16}, {16, 30}, {4, 16}});
//     leaf.Fill(edge, Rgb(0x5FA04E));
//     leaf.Shade(edge, Rgb(0x2F6B4A), 3);
//     leaf.Outline(edge, Ink, 1);
#pragma once

#include "authoring/PictureFiles.h"

#include <functional>
#include <vector>

namespace FirstSteps {

struct Point {
    float x = 0, y = 0;
};

struct Colour { // 0 to 1 each
    float r = 0, g = 0, b = 0, a = 1;
};
constexpr Colour Rgb(uint32_t hex, float alpha = 1) {
    return {float(hex >> 16 & 255) / 255, float(hex >> 8 & 255) / 255, float(hex & 255) / 255, alpha};
}
Colour Mix(Colour from, Colour to, float share);
constexpr Colour Faint(Colour colour, float alpha) { return {colour.r, colour.g, colour.b, alpha}; }
constexpr Colour Ink = Rgb(0x33233B); // the colour of all outlines

using Paint = std::function<Colour(Point)>;
Paint Down(float top, Colour from, float bottom, Colour to);

struct Shape {
    std::function<float(Point)> distance; // below 0 inside
    Point least, most;                    // corners of a box around the whole shape
};
Shape Circle(float x, float y, float radius);
Shape Oval(float x, float y, float radiusX, float radiusY);
Shape Box(float left, float top, float right, float bottom, float round = 0);
Shape Polygon(std::vector<Point> corners);
Shape Blob(std::vector<Point> points);                // a smooth closed line through them
Shape Stroke(std::vector<Point> points, float width); // a smooth open line through them
Shape operator|(Shape a, Shape b);
Shape operator&(Shape a, Shape b);
Shape operator-(Shape a, Shape b);
Shape Grown(Shape shape, float width);
Shape Mirrored(Shape shape, float middle); // left and right change places

// Noise from 0 to 1 for a place and a seed, the same on every machine.
float Noise(int x, int y, int seed = 0);
float SoftNoise(float x, float y, int seed = 0, int period = 1 << 20); // repeats after `period`

class Canvas {
public:
    Canvas(int width, int height, float scale = 1); // `scale`: pixels for one unit of the shapes

    void Fill(const Shape& shape, const Paint& paint);
    void Fill(const Shape& shape, Colour colour);
    // Fills the shape and adds a shaded side and an outline.
    void Solid(const Shape& shape, Colour colour, Colour dark, float shade = 3, float softness = 0.8f);
    void Outline(const Shape& shape, Colour colour, float width = 1); // on the inner side of the edge
    // Darkens the side away from the light, which comes from the upper left in every picture.
    void Shade(const Shape& shape, Colour colour, float width, float softness = 0.5f);
    void Light(const Shape& shape, Colour colour, float width, float softness = 0.5f);
    void Shadow(const Shape& shape, float softness, float alpha, float x = 0, float y = 0);
    void Dot(int x, int y, Colour colour); // one pixel
    void Put(const Canvas& other, int x, int y, float alpha = 1);

    Canvas Part(int x, int y, int width, int height) const;
    Canvas Resized(int width, int height) const; // averages pixels
    Authoring::Picture Finished() const;
    bool Save(const std::string& path) const;

    const int width, height;
    Point origin; // where the shapes' (0, 0) lies, in pixels

private:
    void Blend(int x, int y, Colour colour, float share);
    template <class Share>
    void Cover(const Shape& shape, float margin, const Share& share, const Paint& paint);

    float scale;
    std::vector<Colour> pixels; // premultiplied by alpha
};

} // namespace FirstSteps
