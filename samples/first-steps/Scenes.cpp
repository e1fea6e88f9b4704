/*
 * Paints the large pictures: one coast in two moods, with or without lettering, and the sky, mist,
 * shadows and beam that are pictures of their own. Coast hands a Mood to the painters of sky,
 * clouds, water, land and houses, which work from back to front because each covers what lies
 * under it. Friends and then Lettering go on top of that. Veil and StarrySky take their patterns
 * from Drift, whose noise fits together at opposite edges.
 */
#include "samples/first-steps/Scenes.h"

#include "samples/first-steps/People.h"

#include <cmath>
#include <map>

namespace FirstSteps {
namespace {

// The size of the scenes and of the noise pictures. The land, the figures and the lights are
// placed with plain numbers made for 640 x 480, so a change here moves the sky and the water but
// leaves those where they are.
constexpr int Width = 640, Height = 480;
constexpr float Horizon = 292;

// The colours of one time of day. The sky runs through high, middle and low; low also tints the
// far water and the land, and landDark is mixed into walls, roofs and the tower to dim them. The
// factor stars scales the opacity of the stars. Dawn and Night fill the fields by position, so
// their order matters.
struct Mood {
    Colour high, middle, low, sea, seaLight, land, landDark, cloud;
    float stars;
    bool lit; // it is night: windows are lit, and the lamp of the lighthouse is dark
};
constexpr Mood Dawn = {Rgb(0x39427E), Rgb(0xA77BB0), Rgb(0xFFC59A), Rgb(0x5A6FA8), Rgb(0xFFD9A8),
                       Rgb(0x5D7A72), Rgb(0x33445E), Rgb(0xFFD3C0), 0.6f,          false};
constexpr Mood Night = {Rgb(0x0E1540), Rgb(0x27366F), Rgb(0x51629E),
                        Rgb(0x1E2F66), Rgb(0x9FB6E8), Rgb(0x2E4460),
                        Rgb(0x18223F), Rgb(0x5B6AA6), 1,
                        true};

void Sky(Canvas& canvas, const Mood& mood) {
    canvas.Fill(Box(-2, -2, Width + 2, Horizon + 2), [&](Point p) {
        const float y = p.y / Horizon;
        // Two gradients meet in the middle colour at 0.55 of the way down, about 161 pixels from
        // the top. Each part is scaled to run from 0 to 1, so there is no seam.
        return y < 0.55f ? Mix(mood.high, mood.middle, y / 0.55f)
                         : Mix(mood.middle, mood.low, (y - 0.55f) / 0.45f);
    });
    for (int i = 0; i < 150; ++i) {
        // Multiplying two noise values crowds the stars near the top: two values of 0.5 give a
        // height of 57.5 and not 115.
        const float x = Width * Noise(i, 1, 3), y = 230 * Noise(i, 2, 3) * Noise(i, 5, 3),
                    size = 0.5f + 1.1f * Noise(i, 3, 3);
        // Stars grow fainter on the way down and would vanish at 240, above the horizon at 292.
        // One at height 120 has half the strength that it would have at the top.
        const float alpha = mood.stars * (0.35f + 0.65f * Noise(i, 4, 3)) * (1 - y / 240);
        canvas.Fill(Circle(x, y, size), Rgb(0xFFF6DC, alpha));
        if (size > 1.35f) { // the bright ones have rays
            canvas.Fill(Oval(x, y, 5, 0.55f), Rgb(0xFFF6DC, alpha * 0.7f));
            canvas.Fill(Oval(x, y, 0.55f, 5), Rgb(0xFFF6DC, alpha * 0.7f));
        }
    }
}

// Adds a glow that fades with the square of the distance: halfway out, a quarter of alpha is left.
// It is cut off below lowest, which keeps the light of the sun from spilling over the water.
void Halo(Canvas& canvas, Point middle, float radius, Colour colour, float alpha, float lowest = Height) {
    canvas.Fill(Circle(middle.x, middle.y, radius) & Box(0, 0, Width, lowest), [=](Point p) {
        const float share = std::max(0.0f, 1 - std::hypot(p.x - middle.x, p.y - middle.y) / radius);
        return Faint(colour, alpha * share * share);
    });
}

void Cloud(Canvas& canvas, float x, float y, float size, Colour colour, int seed) {
    Shape cloud = Oval(x, y, size * 1.7f, size * 0.34f);
    for (int i = 0; i < 7; ++i) {
        // The seven puffs sit at places from -1 to 1. The term 1 - place * place makes the middle
        // ones largest: without the noise, 0.56 of size in the middle against 0.3 at the ends.
        const float place = float(i) / 6 * 2 - 1;
        const float puff = size * (0.3f + 0.26f * (1 - place * place) + 0.12f * Noise(i, seed, 8));
        cloud = cloud | Circle(x + place * size * 1.25f, y - puff * 0.55f, puff);
    }
    // Cutting the joined shape a little below y gives the cloud a flat underside, whatever the
    // size of its puffs.
    const Shape cut = cloud & Box(0, 0, Width, y + size * 0.22f);
    canvas.Fill(cut,
                [=](Point p) { return Faint(Mix(colour, Rgb(0xFFFFFF), (y - p.y) / size * 0.7f), 0.8f); });
    canvas.Shade(cut, Faint(Mix(colour, Rgb(0x5A4A90), 0.4f), 0.5f), size * 0.22f, size * 0.08f);
}

void Water(Canvas& canvas, const Mood& mood, float lightX) {
    canvas.Fill(Box(-2, Horizon, Width + 2, Height + 2),
                Down(Horizon, Mix(mood.sea, mood.low, 0.55f), Horizon + 130, mood.sea));
    for (int i = 0; i < 260; ++i) { // glints, closer together far away and under the light
        // Squaring the depth gathers the glints near the horizon. A depth of 0.5 gives y = 332.5,
        // so near is 0.27 and the path of light is 70.5 wide to either side; near also makes
        // glints longer and thicker towards the viewer.
        const float depth = Noise(i, 1, 12), y = Horizon + 3 + 150 * depth * depth;
        const float near = (y - Horizon) / 150, spread = 30 + 150 * near;
        const bool isPath = i % 3 != 0;
        // Two of three glints belong to the path. The sum of two noise values less 1 lies around 0
        // more often than far from it, so they gather under the light and thin out sideways. The
        // others are strewn over the whole width and are fainter.
        const float x =
            isPath ? lightX + spread * (Noise(i, 2, 12) + Noise(i, 3, 12) - 1) : Width * Noise(i, 4, 12);
        const float length = 3 + 20 * near * (0.4f + Noise(i, 6, 12));
        canvas.Fill(Oval(x, y, length, 0.5f + 1.1f * near), Faint(mood.seaLight, isPath ? 0.75f : 0.28f));
    }
}

// The point x, y is the lower left corner of the wall, and all other measures but the rounding of
// the windows are shares of size. The roof stands out by 0.14 of it on both sides. At night walls
// and roof take far more of the dark land colour, while the windows keep their full yellow.
void Cottage(Canvas& canvas, float x, float y, float size, Colour roof, const Mood& mood) {
    const Colour wall = Mix(Rgb(0xF6E6C8), mood.landDark, mood.lit ? 0.62f : 0.25f);
    canvas.Solid(Box(x, y - size * 0.6f, x + size, y), wall, Mix(wall, mood.landDark, 0.5f), size * 0.12f);
    canvas.Solid(Polygon({{x - size * 0.14f, y - size * 0.52f},
                          {x + size * 0.24f, y - size * 1.08f},
                          {x + size * 0.76f, y - size * 1.08f},
                          {x + size * 1.14f, y - size * 0.52f}}),
                 Mix(roof, mood.landDark, mood.lit ? 0.55f : 0.2f), Mix(roof, mood.landDark, 0.75f),
                 size * 0.14f);
    for (const float place : {0.2f, 0.62f}) {
        const Shape window =
            Box(x + size * place, y - size * 0.4f, x + size * (place + 0.2f), y - size * 0.16f, 1);
        canvas.Fill(window, mood.lit ? Rgb(0xFFD878) : Rgb(0xFFE9B0));
    }
}

void FarLighthouse(Canvas& canvas, const Mood& mood) {
    // The whole tower hangs on LampPlace, the middle of the glass, so a light laid over the
    // picture at that point meets the lamp. Move the tower by changing LampPlace and not the
    // numbers here.
    const float x = LampPlace.x, y = LampPlace.y;
    const float dusk = mood.lit ? 0.45f : 0.12f;
    const Shape body = Polygon({{x - 13, y + 12}, {x + 13, y + 12}, {x + 20, y + 116}, {x - 20, y + 116}});
    canvas.Fill(body, Mix(Rgb(0xFFF6E6), mood.landDark, dusk));
    // The stripes are boxes wider than the tower. Intersecting them with the body gives them its
    // slanting sides.
    for (const float top : {26.0f, 60.0f, 94.0f})
        canvas.Fill(Box(x - 30, y + top, x + 30, y + top + 17) & body,
                    Mix(Rgb(0xD9533F), mood.landDark, dusk));
    canvas.Shade(body, Faint(mood.landDark, 0.5f), 9, 5);
    canvas.Outline(body, Ink, 1.1f);
    canvas.Solid(Box(x - 19, y + 8, x + 19, y + 14, 1.5f), Rgb(0x54597C), Rgb(0x363A5C), 2);
    const Shape glass = Box(x - 10, y - 10, x + 10, y + 9, 1);
    canvas.Fill(glass, mood.lit ? Rgb(0x39497C) : Rgb(0x6F8FB4));
    for (const float side : {-3.5f, 3.5f})
        canvas.Fill(Box(x + side - 0.7f, y - 10, x + side + 0.7f, y + 9), Rgb(0x363A5C));
    canvas.Outline(glass, Ink, 1);
    canvas.Solid(Polygon({{x - 14, y - 9}, {x, y - 26}, {x + 14, y - 9}}),
                 Mix(Rgb(0xD9533F), mood.landDark, dusk), Mix(Rgb(0xD9533F), mood.landDark, 0.6f), 4);
}

void Coast(Canvas& canvas, const Mood& mood) {
    Sky(canvas, mood);
    // The sun stands at 272 with a radius of 30 and would reach down to 302. Its disc and halo are
    // therefore cut at the horizon, 292, and it looks half risen.
    const Point light = mood.lit ? Point{118, 86} : Point{250, 272};
    if (mood.lit) { // the moon
        Halo(canvas, light, 110, Rgb(0xDCE6FF), 0.6f);
        canvas.Fill(Circle(light.x, light.y, 23), Rgb(0xFFF8E0));
        for (const auto& [x, y, size] :
             {std::array{-7.0f, -5.0f, 5.0f}, {6.0f, 4.0f, 4.0f}, {-2.0f, 11.0f, 3.0f}, {9.0f, -8.0f, 2.4f}})
            canvas.Fill(Circle(light.x + x, light.y + y, size), Rgb(0xE6DDC8));
    } else {
        Halo(canvas, light, 230, Rgb(0xFFE9B0), 0.95f, Horizon);
        canvas.Fill(Circle(light.x, light.y, 30) & Box(0, 0, Width, Horizon), Rgb(0xFFF6D4));
    }
    Cloud(canvas, 92, 214, 40, mood.cloud, 1);
    Cloud(canvas, 250, 176, 28, mood.cloud, 2);
    Cloud(canvas, 585, 196, 44, mood.cloud, 3);
    // The water needs the x of the sun or moon, so that the path of glints lies right below it. It
    // comes before the land, which covers the glints that fall there.
    Water(canvas, mood, light.x);

    // The headland with the village.
    const Shape land = Blob({{300, 312},
                             {336, 290},
                             {382, 276},
                             {430, 266},
                             {478, 264},
                             {540, 250},
                             {600, 246},
                             {660, 240},
                             {670, 330},
                             {560, 336},
                             {460, 330},
                             {360, 326}});
    canvas.Fill(land, Down(245, Mix(mood.land, mood.low, 0.25f), 330, mood.landDark));
    canvas.Light(land, Faint(mood.seaLight, 0.55f), 3, 1.4f);
    canvas.Outline(land, Ink, 1.2f);
    // A row of round treetops behind the houses, 13 pixels apart, with some noise in height and
    // size. They are painted before the lighthouse and the cottages, which stand in front of them.
    for (int i = 0; i < 9; ++i)
        canvas.Solid(
            Circle(530 + 13.0f * float(i), 246 - float(i) + 5 * Noise(i, 2, 6), 10 + 4 * Noise(i, 1, 6)),
            Mix(mood.land, Rgb(0x2E6A50), 0.5f), mood.landDark, 4);
    FarLighthouse(canvas, mood);
    Cottage(canvas, 508, 280, 30, Rgb(0xD9604A), mood);
    Cottage(canvas, 552, 290, 34, Rgb(0x5A8FB0), mood);
    Cottage(canvas, 598, 282, 28, Rgb(0xE9A04A), mood);

    // The hill from which two friends and a cat look over the bay.
    const Shape hill = Blob({{-30, 404},
                             {60, 376},
                             {150, 372},
                             {250, 396},
                             {360, 432},
                             {500, 452},
                             {670, 458},
                             {680, 520},
                             {-30, 520}});
    const Colour near = Mix(mood.land, Rgb(0x3F7A58), 0.45f);
    canvas.Fill(hill, Down(375, Mix(near, mood.low, 0.15f), 480, Mix(near, mood.landDark, 0.6f)));
    canvas.Light(hill, Faint(mood.seaLight, 0.5f), 2.6f, 1.2f);
    for (int i = 0; i < 240; ++i) {
        const float x = Width * Noise(i, 1, 21), y = 384 + 94 * Noise(i, 2, 21),
                    lean = 2 * Noise(i, 3, 21) - 1;
        // The distance is negative inside a shape, so this keeps only blades that are rooted more
        // than 4 pixels within the hill. The flowers below depend on it too: a number that is
        // skipped here gets neither.
        if (hill.distance({x, y}) > -4) continue;
        canvas.Fill(Stroke({{x, y}, {x + lean, y - 4}, {x + 3 * lean, y - 8}}, 1.1f),
                    Faint(Mix(near, i % 2 ? mood.low : mood.landDark, 0.4f), 0.75f));
        if (i % 9 == 0)
            canvas.Fill(Circle(x, y, 1.7f),
                        Mix(i % 2 ? Rgb(0xFFFFFF) : Rgb(0xFFD166), mood.landDark, mood.lit ? 0.4f : 0.1f));
    }
}

void Friends(Canvas& canvas) {
    constexpr float Scale = 2.1f;
    // Places a figure by its upper left corner. The shadow is painted first, around the feet and a
    // little to the right, so that the figure covers part of it. Figures that come later lie over
    // earlier ones.
    const auto stand = [&](const Canvas& figure, int x, int y) {
        canvas.Shadow(Oval(float(x + figure.width / 2 + 6), float(y + figure.height - 4), 24, 5), 4, 0.4f);
        canvas.Put(figure, x, y);
    };
    stand(Standing(People[Hero], Back, Scale), 98, 290);
    stand(Standing(People[Mina], Back, Scale), 158, 296);
    stand(Cat(Back, 1, Scale), 222, 340);
}

// The lettering.

using Letter = std::vector<std::vector<Point>>; // strokes; y is 0 at a capital's top, 1 at the base line

// Points are shares of the letter size, across as well as down; only the p goes below the base
// line, to 1.36. The dot of the i is a stroke of almost no length, which gets its size from the
// width of the pen. Only the letters of the title are here, and a new one also needs an entry in
// Advance.
const std::map<char, Letter> Letters = {
    {'F', {{{0.1f, 0.02f}, {0.1f, 1}}, {{0.1f, 0.02f}, {0.58f, 0}}, {{0.1f, 0.47f}, {0.48f, 0.45f}}}},
    {'i', {{{0.1f, 0.42f}, {0.1f, 1}}, {{0.1f, 0.14f}, {0.1f, 0.15f}}}},
    {'r', {{{0.1f, 0.42f}, {0.1f, 1}}, {{0.1f, 0.66f}, {0.2f, 0.47f}, {0.4f, 0.42f}}}},
    {'s',
     {{{0.44f, 0.49f},
       {0.26f, 0.41f},
       {0.09f, 0.52f},
       {0.26f, 0.69f},
       {0.44f, 0.84f},
       {0.27f, 1},
       {0.06f, 0.93f}}}},
    {'t', {{{0.2f, 0.14f}, {0.2f, 0.84f}, {0.28f, 0.99f}, {0.44f, 0.97f}}, {{0.03f, 0.42f}, {0.42f, 0.42f}}}},
    {'S',
     {{{0.6f, 0.12f},
       {0.34f, 0},
       {0.09f, 0.2f},
       {0.32f, 0.46f},
       {0.62f, 0.73f},
       {0.35f, 1.01f},
       {0.05f, 0.89f}}}},
    {'e',
     {{{0.1f, 0.71f},
       {0.49f, 0.67f},
       {0.43f, 0.47f},
       {0.27f, 0.41f},
       {0.09f, 0.56f},
       {0.1f, 0.85f},
       {0.28f, 1},
       {0.5f, 0.91f}}}},
    {'p',
     {{{0.1f, 0.42f}, {0.1f, 1.36f}},
      {{0.1f, 0.53f}, {0.29f, 0.41f}, {0.5f, 0.56f}, {0.49f, 0.85f}, {0.28f, 1}, {0.1f, 0.92f}}}},
};
// How far the pen moves on after a character, as a share of the size. Each character of a text
// must be listed, the space included, because Lettering looks it up with at, which throws for an
// unknown one.
const std::map<char, float> Advance = {{'F', 0.66f}, {'i', 0.3f},  {'r', 0.48f}, {'s', 0.58f}, {'t', 0.54f},
                                       {'S', 0.78f}, {'e', 0.64f}, {'p', 0.66f}, {' ', 0.34f}};

// Builds the shapes of all letters first and then paints them in layers: shadows, dark rims, white
// rims, faces. Done letter by letter, the wide rim of one would cover the face of its neighbour.
void Lettering(Canvas& canvas, const std::string& text, float x, float y, float size) {
    std::vector<Shape> letters;
    int number = 0;
    for (const char c : text) {
        if (const auto letter = Letters.find(c); letter != Letters.end()) {
            // Letters stand high and low in turn, like steps.
            const float rise = (number % 2 ? 0.03f : -0.03f) * size;
            Shape shape;
            for (const std::vector<Point>& line : letter->second) {
                std::vector<Point> placed;
                for (const Point p : line) placed.push_back({x + p.x * size, y + p.y * size + rise});
                const Shape stroke = Stroke(placed, 0.15f * size);
                // A new Shape has no distance function yet and cannot be joined with anything, so
                // the first stroke is taken as it is and the later ones are added to it.
                shape = shape.distance ? shape | stroke : stroke;
            }
            letters.push_back(std::move(shape));
        }
        x += Advance.at(c) * size;
        // Spaces count as well. The F with number 0 is raised by 0.03 of the size, 2.3 pixels at
        // size 77, the i is lowered by as much, and the S with number 6 is raised again.
        ++number;
    }
    for (const Shape& letter : letters) canvas.Shadow(Grown(letter, 5), 6, 0.55f, 2, 4);
    for (const Shape& letter : letters) canvas.Fill(Grown(letter, 5), Rgb(0x3A2A55));
    for (const Shape& letter : letters) canvas.Fill(Grown(letter, 2.2f), Rgb(0xFFFFFF));
    for (const Shape& letter : letters) {
        canvas.Fill(letter, Down(y, Rgb(0xFFE08A), y + size, Rgb(0xF2804A)));
        canvas.Shade(letter, Rgb(0xC9504A, 0.75f), 2.6f, 1);
    }
}

} // namespace

Canvas TitleScene() {
    Canvas scene(Width, Height);
    Coast(scene, Dawn);
    Friends(scene);
    Lettering(scene, "First Steps", 34, 28, 77);
    return scene;
}

Canvas NightScene() {
    Canvas scene(Width, Height);
    Coast(scene, Night);
    Friends(scene);
    return scene;
}

Canvas Beam() {
    constexpr int Side = 900;
    constexpr float Middle = Side / 2.0f;
    Canvas beam(Side, Side);
    for (int y = 0; y < Side; ++y)
        for (int x = 0; x < Side; ++x) {
            // Measured from the middle of each pixel. As the side is even, the centre lies between
            // four pixels and the beam comes out symmetrical.
            const float dx = float(x) + 0.5f - Middle, dy = float(y) + 0.5f - Middle,
                        reach = std::hypot(dx, dy);
            const float turn = std::abs(std::atan2(dy, std::abs(dx))); // one beam to each side
            // A beam fades to nothing at 0.3 radians, about 17 degrees, from the horizontal, and
            // at 450 pixels from the middle. The corners stay empty, so the edges of the square
            // cannot be seen while it turns. On the axis at half the reach, the opacity is 0.55 *
            // sqrt(0.5) = 0.39.
            const float across = std::max(0.0f, 1 - turn / 0.3f), along = std::max(0.0f, 1 - reach / Middle);
            const float glow = std::max(0.0f, 1 - reach / 46);
            const float alpha =
                std::min(1.0f, 0.55f * across * across * std::sqrt(along) + 0.9f * glow * glow);
            if (alpha > 0.002f) beam.Dot(x, y, Rgb(0xFFF0B4, alpha));
        }
    return beam;
}

namespace {

// Noise that continues seamlessly over the edges of the picture.
float Drift(int x, int y, int cells, int seed) {
    // Each layer lays a whole number of cells over the picture and gives SoftNoise that same
    // number as its period; this is what makes the edges meet, so cells must stay whole. With 4
    // cells the layers have cells 160, 80 and 40 pixels wide. The weights add up to 1.
    const auto layer = [&](int more) {
        const float u = float(x) / Width * float(cells * more), v = float(y) / Height * float(cells * more);
        return SoftNoise(u, v, seed + more, cells * more);
    };
    return 0.55f * layer(1) + 0.3f * layer(2) + 0.15f * layer(4);
}

// Turns noise into patches with soft borders. Values up to from leave the pixel empty and the rest
// is stretched to begin at 0. The curve rises fast and then levels off: for the mist, noise of
// 0.68 gives a share of 0.5 and an opacity of 0.55 * 0.73 = 0.4.
Canvas Veil(int cells, int seed, Colour colour, float from, float most) {
    Canvas veil(Width, Height);
    for (int y = 0; y < Height; ++y)
        for (int x = 0; x < Width; ++x) {
            const float share = std::max(0.0f, Drift(x, y, cells, seed) - from) / (1 - from);
            if (share > 0) veil.Dot(x, y, Faint(colour, most * (1 - std::exp(-2.6f * share))));
        }
    return veil;
}

} // namespace

Canvas StarrySky() {
    Canvas sky(Width, Height);
    for (int y = 0; y < Height; ++y)
        for (int x = 0; x < Width; ++x) {
            // A second noise with its own seed lays a violet band over the blue. It shows only
            // where the value is above 0.5, and grows from there without a step.
            const float milk = Drift(x, y, 4, 51);
            sky.Dot(x, y,
                    Mix(Mix(Rgb(0x141B4D), Rgb(0x2B2F78), Drift(x, y, 2, 52)), Rgb(0x7A6CC0),
                        std::max(0.0f, milk - 0.5f) * 1.3f));
        }
    for (int i = 0; i < 260; ++i) {
        // The stars keep 8 pixels away from the edges. Their rays are 6 long, so none is cut off
        // where the picture is repeated.
        const float x = 8 + (Width - 16) * Noise(i, 1, 53), y = 8 + (Height - 16) * Noise(i, 2, 53),
                    size = 0.5f + 1.4f * Noise(i, 3, 53) * Noise(i, 4, 53);
        const Colour tint = i % 5 == 0 ? Rgb(0xFFD9B0) : i % 5 == 1 ? Rgb(0xBFD4FF) : Rgb(0xFFFBEA);
        sky.Fill(Circle(x, y, size), Faint(tint, 0.5f + 0.5f * Noise(i, 5, 53)));
        if (size > 1.15f) sky.Fill(Oval(x, y, 6, 0.6f) | Oval(x, y, 0.6f, 6), Faint(tint, 0.7f));
    }
    return sky;
}
Canvas Mist() { return Veil(4, 61, Rgb(0xE6E9FF), 0.36f, 0.55f); }
Canvas CloudShadows() { return Veil(3, 71, Rgb(0x1E2A5A), 0.45f, 0.3f); }

} // namespace FirstSteps
