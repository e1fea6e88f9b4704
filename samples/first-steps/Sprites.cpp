/*
 * Paints the pictures of things on the maps in code, from filled shapes on canvases of fixed size.
 * Small helpers for a star, a halo and a character sheet are shared by the painters, and `Sprites`
 * pairs each finished canvas with its file name. What is painted later covers what came before, so
 * shadows and halos come first and fine marks last. Coordinates are pixels, with y growing
 * downwards.
 */
#include "samples/first-steps/Sprites.h"

#include <cmath>

namespace FirstSteps {
namespace {

// Both states share the shadow, the front and the lock, so the two pictures fit over each other
// when one replaces the other.
Canvas Chest(bool open) {
    Canvas chest(32, 40);
    chest.Shadow(Box(4, 29, 30, 38, 3), 2, 0.4f);
    constexpr Colour Wood = Rgb(0xB9744A), Dark = Rgb(0x74433C), Gold = Rgb(0xF4C958),
                     DarkGold = Rgb(0xB07A38);
    if (open) {
        chest.Solid(Box(3, 6, 29, 20, 5), Wood, Dark, 3);
        // The dark inside reaches down to 24, below the front's upper edge at 22, so no gap shows
        // between them. The coins go on before the front too, which hides their lower parts.
        chest.Fill(Box(5, 12, 27, 24), Rgb(0x3C2A38));
        for (const Point p : {Point{10, 22}, {15, 20}, {21, 21}, {18, 23}})
            chest.Solid(Oval(p.x, p.y, 3.2f, 2.2f), Gold, DarkGold, 1);
    } else {
        chest.Solid(Box(3, 12, 29, 28, 7), Wood, Dark, 3);
        for (const float x : {7.0f, 22.0f}) chest.Solid(Box(x, 12.5f, x + 3.4f, 27), Gold, DarkGold, 1);
    }
    chest.Solid(Box(3, 22, 29, 37, 2), Wood, Dark, 3);
    for (const float x : {7.0f, 22.0f}) chest.Solid(Box(x, 22, x + 3.4f, 36.5f), Gold, DarkGold, 1);
    chest.Solid(Box(12.5f, 20.5f, 19.5f, 28.5f, 1.5f), Gold, DarkGold, 2);
    chest.Fill(Circle(16, 24, 1.3f) | Box(15.4f, 24, 16.6f, 27), Ink);
    return chest;
}

// Ten corners stand 36 degrees apart, beginning at -90 degrees, so the first tip points up. Even
// corners are tips and odd ones notches: with radius 14 the notches lie 7.28 from the middle. The
// outline is then grown by 7 percent of the radius.
void StarShape(Canvas& canvas, float x, float y, float radius, Colour colour, Colour dark) {
    std::vector<Point> corners;
    for (int i = 0; i < 10; ++i) {
        const float turn = float(i) * 0.6283185f - 1.5707963f, reach = i % 2 ? radius * 0.52f : radius;
        corners.push_back({x + reach * std::cos(turn), y + reach * std::sin(turn)});
    }
    canvas.Solid(Grown(Polygon(corners), radius * 0.07f), colour, dark, radius * 0.25f);
}

// The light fades with the square of the way left to the rim: halfway out the share is 0.5 and a
// quarter of `alpha` remains. The lower limit of 0 matters for points just past the rim, whose
// negative share would become positive when squared.
void Halo(Canvas& canvas, float x, float y, float radius, Colour colour, float alpha) {
    canvas.Fill(Circle(x, y, radius), [=](Point p) {
        const float share = std::max(0.0f, 1 - std::hypot(p.x - x, p.y - y) / radius);
        return Faint(colour, alpha * share * share);
    });
}

enum Sign { Moon, Wave, Sun };

Canvas SongStone(Sign sign, bool lit) {
    Canvas stone(48, 64);
    stone.Shadow(Oval(26, 58, 17, 5), 3, 0.42f);
    // Indexed by `Sign`, so the order must match the enum: Moon, Wave, Sun.
    constexpr Colour Lights[] = {Rgb(0xC9B8FF), Rgb(0x86E8F0), Rgb(0xFFDD74)};
    if (lit) Halo(stone, 24, 32, 24, Lights[sign], 1);
    const Shape body = Blob({{11, 58}, {10, 34}, {14, 14}, {24, 7}, {34, 14}, {38, 34}, {37, 58}, {24, 61}});
    stone.Solid(body, Rgb(0xA9A6BC), Rgb(0x6E6A88), 6, 2);
    stone.Light(body, Rgb(0xDEDCEA), 2.4f, 1);
    stone.Fill(Stroke({{15, 50}, {19, 46}, {18, 41}}, 1), Rgb(0x6E6A88));
    const Colour mark = lit ? Lights[sign] : Rgb(0x5C587A);
    // A lit mark gets a white rim, 1.2 wider than the mark. It is filled first, or it would hide
    // the mark.
    const auto carve = [&](const Shape& shape) {
        if (lit) stone.Fill(Grown(shape, 1.2f), Rgb(0xFFFFFF, 0.7f));
        stone.Fill(shape, mark);
    };
    // A second circle, shifted to the right and up, is cut from the first and leaves a crescent.
    if (sign == Moon) carve(Circle(23.5f, 30, 8) - Circle(27.5f, 28, 7));
    if (sign == Wave)
        for (const float y : {24.5f, 30.5f, 36.5f})
            carve(Stroke({{15.5f, y + 1}, {19.5f, y - 1.6f}, {24, y + 1}, {28.5f, y - 1.6f}, {32.5f, y + 1}},
                         2.4f));
    if (sign == Sun) {
        carve(Circle(24, 30, 4.8f));
        // Eight rays, 45 degrees apart, from 7.3 to 10.3 away from the middle.
        for (int i = 0; i < 8; ++i) {
            const float dx = std::cos(float(i) * 0.7853982f), dy = std::sin(float(i) * 0.7853982f);
            carve(Stroke({{24 + 7.3f * dx, 30 + 7.3f * dy}, {24 + 10.3f * dx, 30 + 10.3f * dy}}, 2));
        }
    }
    return stone;
}

// The canvas is as wide as the halo, so radius 56 gives 112 by 112 pixels.
Canvas Glow(float radius, Colour colour) {
    Canvas glow(int(2 * radius), int(2 * radius));
    Halo(glow, radius, radius, radius, colour, 0.75f);
    return glow;
}

// Steps of light that lead up into the sky.
Canvas Stair() {
    Canvas stair(64, 176);
    // From the lowest step to the highest, y goes from 164 to 9, the half width from 26 to 13 and
    // the alpha from 0.95 to 0.25. The lowest glow ends at 164 + 12 = 176, just at the canvas's
    // edge, so a larger step needs a larger canvas.
    for (int i = 0; i < 11; ++i) {
        const float y = 164 - 15.5f * float(i), half = 26 - 1.3f * float(i), alpha = 0.95f - 0.07f * float(i);
        stair.Fill(Box(32 - half - 4, y - 4, 32 + half + 4, y + 12, 7), Rgb(0xFFF0B0, 0.22f * alpha));
        stair.Fill(Box(32 - half, y, 32 + half, y + 7, 3),
                   Down(y, Rgb(0xFFFFFF, alpha), y + 7, Rgb(0xFFD98A, alpha)));
        stair.Fill(Box(32 - half + 2, y + 7, 32 + half - 2, y + 9.5f, 1), Rgb(0xE8A050, 0.6f * alpha));
    }
    return stair;
}

// A character sheet whose four rows are the same.
Canvas Sheet(int cellWidth, int cellHeight, const std::function<void(Canvas&, int step)>& paint) {
    // Each of the three steps is painted once and put into eight cells: columns `step` and `step +
    // 3` of four rows.
    Canvas sheet(6 * cellWidth, 4 * cellHeight);
    for (int step = 0; step < 3; ++step) {
        Canvas cell(cellWidth, cellHeight);
        paint(cell, step);
        for (int row = 0; row < 4; ++row)
            for (const int column : {step, step + 3}) sheet.Put(cell, column * cellWidth, row * cellHeight);
    }
    return sheet;
}

// As the star rises from 26 to 23 its shadow shrinks from 9 to 7 and its halo brightens, which
// makes it seem to float.
void FallenStar(Canvas& cell, int step) {
    const float y = 26 - 1.5f * float(step);
    cell.Shadow(Oval(24, 45, 9.0f - float(step), 2.6f), 2, 0.35f);
    Halo(cell, 24, y, 22, Rgb(0xFFE68A), 0.75f + 0.12f * float(step));
    StarShape(cell, 24, y, 14, Rgb(0xFFE278), Rgb(0xE9973C));
    for (const float x : {20.4f, 27.6f}) cell.Fill(Oval(x, y + 0.6f, 1.3f, 2), Ink);
    cell.Fill(Stroke({{22.4f, y + 4}, {24, y + 5}, {25.6f, y + 4}}, 1), Rgb(0x9A4B35));
    for (const float x : {17.8f, 30.2f}) cell.Fill(Oval(x, y + 3.6f, 1.6f, 1), Rgb(0xF58A60, 0.8f));
}

// `lift` is -5, 0 and 5. Since y grows downwards, the wings are up in step 0 and down in step 2.
// `side` mirrors the wing, and the body painted afterwards covers both roots.
void Gull(Canvas& cell, int step) {
    const float lift = 5.0f * float(step - 1);
    for (const float side : {-1.0f, 1.0f})
        cell.Solid(Blob({{20, 18},
                         {20 + side * 8, 14 + lift * 0.6f},
                         {20 + side * 18, 15 + lift},
                         {20 + side * 9, 19 + lift * 0.5f},
                         {20 + side * 2, 22}}),
                   Rgb(0xFFFFFF), Rgb(0xB9BFD8), 2);
    cell.Solid(Oval(20, 20, 3.6f, 6), Rgb(0xFFFFFF), Rgb(0xB9BFD8), 2);
    cell.Solid(Circle(20, 26.5f, 2.8f), Rgb(0xFFFFFF), Rgb(0xC9CEE2), 1);
    cell.Fill(Polygon({{18.8f, 28.4f}, {21.2f, 28.4f}, {20, 31.4f}}), Rgb(0xF2A03C));
}

} // namespace

Canvas LargeStar() {
    Canvas star(160, 160);
    Halo(star, 80, 80, 80, Rgb(0xFFE68A), 0.9f);
    StarShape(star, 80, 80, 44, Rgb(0xFFE278), Rgb(0xE9973C));
    return star;
}

std::vector<std::pair<std::string, Canvas>> Sprites() {
    return {
        {"Chest$", Chest(false)},
        {"ChestOpen$", Chest(true)},
        {"Moon$", SongStone(Moon, false)},
        {"MoonLit$", SongStone(Moon, true)},
        {"Wave$", SongStone(Wave, false)},
        {"WaveLit$", SongStone(Wave, true)},
        {"Sun$", SongStone(Sun, false)},
        {"SunLit$", SongStone(Sun, true)},
        {"LampGlow$", Glow(56, Rgb(0xFFC870))},
        {"Stair$", Stair()},
        {"StarTX", Sheet(48, 52, FallenStar)},
        {"GullTX", Sheet(40, 36, Gull)},
    };
}

} // namespace FirstSteps
