/*
 * Paints the trees, buildings and smaller objects of the open air and lists them by name with
 * marks for walking. Most functions make a canvas, put the shadow down first and then build the
 * object from back to front, so moving a line changes what hides what. Window and Roof instead
 * paint onto a canvas they are given and must be called once the parts behind them are there.
 * Outdoors runs them all and pairs each picture with its rows of marks, which have to match the
 * canvas in tiles.
 */
#include "samples/first-steps/Scenery.h"

namespace FirstSteps {
namespace {

// Sizes the canvases; the coordinates themselves are written for a tile of 32, so a house five
// tiles wide is drawn on 160 pixels.
constexpr int Size = TileSize;

// The three colours make a green or an autumn tree from the same shapes, and the seed scatters the
// leaves differently so that the two don't look like copies.
Canvas Tree(Colour light, Colour base, Colour dark, int seed) {
    Canvas tree(2 * Size, 3 * Size);
    tree.Shadow(Oval(33, 87, 21, 6), 3, 0.38f);
    // The trunk starts at 60, above the lower rim of the crown, which is painted over it and hides
    // the joint.
    tree.Solid(Blob({{27, 60}, {37, 60}, {37, 78}, {42, 87}, {32, 85}, {22, 87}, {27, 78}}), Rgb(0x9A6A48),
               Rgb(0x6A4238));
    const Shape crown = Blob({{32, 5},
                              {47, 9},
                              {56, 22},
                              {61, 38},
                              {55, 54},
                              {43, 64},
                              {32, 61},
                              {20, 65},
                              {8, 55},
                              {3, 39},
                              {8, 22},
                              {17, 9}});
    tree.Fill(crown, base);
    tree.Shade(crown, dark, 11, 2.5f);
    for (int i = 0; i < 46; ++i) { // tufts of leaves, light ones toward the light
        // With noise from 0 to 1 the tufts lie between 6 and 58 across and 8 and 60 down. The two
        // middle arguments differ so that x and y vary independently.
        const float x = 6 + 52 * Noise(i, 1, seed), y = 8 + 52 * Noise(i, 2, seed);
        const Shape tuft =
            Blob({{x - 5, y}, {x, y - 4}, {x + 5, y}, {x + 2.5f, y + 1}, {x, y + 2}, {x - 2.5f, y + 1}});
        // Falls from the upper left to the lower right: about 0.88 at (6, 8) and 0.03 at (58, 60).
        // Height counts for more than the side because of the 1.3.
        const float lit = 1 - (x + 1.3f * y) / 140;
        // The corners of the scattered area lie outside the crown, so each tuft is cut to it.
        tree.Fill(tuft & crown, Faint(Mix(dark, light, lit * 1.25f), 0.75f));
    }
    tree.Light(crown, Faint(light, 0.8f), 2.5f, 0.8f);
    // Comes after the tufts, which would otherwise blot out parts of the line.
    tree.Outline(crown, Rgb(0x2C4A3F), 1.1f);
    return tree;
}

Canvas Pine() {
    Canvas tree(2 * Size, 3 * Size);
    tree.Shadow(Oval(33, 88, 17, 5), 3, 0.38f);
    tree.Solid(Box(28, 74, 36, 89, 2), Rgb(0x8C5E44), Rgb(0x5E3A34), 2.5f);
    for (int layer = 0; layer < 4; ++layer) {
        // The layers go from the bottom up, each 16 pixels higher and 4.2 narrower on each side:
        // the first has y = 62 and half = 23, the last y = 14 and half = 10.4.
        const float y = 62.0f - 16 * float(layer), half = 23 - 4.2f * float(layer);
        const Shape skirt = Blob({{32, y - 26},
                                  {32 + half * 0.55f, y},
                                  {32 + half, y + 15},
                                  {32 + half * 0.45f, y + 13},
                                  {32, y + 18},
                                  {32 - half * 0.45f, y + 13},
                                  {32 - half, y + 15},
                                  {32 - half * 0.55f, y}});
        // Each skirt is finished, outline included, before the next one, so that the upper skirt
        // lies over the lower one's top. The lowest hides the top of the trunk.
        tree.Fill(skirt, Rgb(0x3F8862));
        tree.Shade(skirt, Rgb(0x2A5F56), 7, 2);
        tree.Light(skirt, Rgb(0x74B878, 0.9f), 2.2f, 0.8f);
        tree.Outline(skirt, Rgb(0x23443F), 1);
    }
    return tree;
}

Canvas Bush() {
    Canvas bush(Size, Size);
    bush.Shadow(Oval(17, 27, 13, 4), 2, 0.35f);
    // Joined into one shape first, so that shade, light and outline follow the common rim and no
    // circle shows inside the bush.
    const Shape leaves = Circle(10, 19, 8) | Circle(21, 18, 9) | Circle(16, 14, 8) | Circle(15, 22, 7.4f);
    bush.Fill(leaves, Rgb(0x58A05A));
    bush.Shade(leaves, Rgb(0x37755A), 5, 1.5f);
    bush.Light(leaves, Rgb(0x9AD07A, 0.9f), 2, 0.8f);
    // The first element names its type because the bare braces after it can't tell the loop what
    // they are.
    for (const Point p : {Point{10, 16}, {20, 14}, {16, 21}})
        bush.Fill(Circle(p.x, p.y, 1.7f), Rgb(0xE5575A));
    bush.Outline(leaves, Rgb(0x2C4A3F), 1);
    return bush;
}

Canvas Rock() {
    Canvas rock(Size, Size);
    rock.Shadow(Oval(18, 27, 13, 4), 2, 0.38f);
    const Shape stone = Blob({{5, 24}, {6, 15}, {12, 8}, {21, 8}, {27, 15}, {28, 24}, {22, 28}, {10, 28}});
    rock.Solid(stone, Rgb(0xB4B1C2), Rgb(0x7C7894), 6, 2);
    rock.Light(stone, Rgb(0xE6E4EE), 2.4f, 0.8f);
    rock.Fill(Stroke({{14, 14}, {17, 18}, {16, 22}}, 1), Rgb(0x6F6B88));
    return rock;
}

// Paints a window whose frame is 18 by 17 pixels with its upper left corner at (x, y). With
// flowers it also takes 2 pixels more on each side and reaches down to y + 22, so that much wall
// has to be free.
void Window(Canvas& house, float x, float y, bool flowers) {
    house.Solid(Box(x, y, x + 18, y + 17, 2), Rgb(0x8A5B42), Rgb(0x6A4238), 1);
    house.Fill(Box(x + 2.5f, y + 2.5f, x + 15.5f, y + 14.5f, 1),
               Down(y, Rgb(0x6FA8C9), y + 15, Rgb(0xBFE3EA)));
    house.Fill(Polygon({{x + 4, y + 13}, {x + 10, y + 3}, {x + 13, y + 3}, {x + 7, y + 13}}),
               Rgb(0xFFFFFF, 0.45f));
    // Both bars follow the glare, so the reflection seems to lie on the panes behind them.
    house.Fill(Box(x + 8.2f, y + 2, x + 9.8f, y + 15), Rgb(0x8A5B42));
    house.Fill(Box(x + 2, y + 7.7f, x + 16, y + 9.3f), Rgb(0x8A5B42));
    if (!flowers) return;
    house.Solid(Box(x - 2, y + 16, x + 20, y + 22, 1.5f), Rgb(0xB87850), Rgb(0x8A5240), 1.4f);
    for (int i = 0; i < 5; ++i) {
        // Five tufts, 4 pixels apart from x + 1 to x + 17. They come after the box, so the leaves
        // hang over its upper edge, and each blossom sits a little higher than its leaves.
        house.Fill(Circle(x + 1 + 4 * float(i), y + 15.5f, 2.6f), Rgb(0x4F9458));
        house.Fill(Circle(x + 1 + 4 * float(i), y + 14.2f, 1.8f), i % 2 ? Rgb(0xF4C542) : Rgb(0xE95F6B));
    }
}

// Covers any roof shape with shingles, for the houses as well as the well. The four numbers are
// the extent of the shape: the rows are laid between them and cut to the shape, so numbers too
// small leave parts without shingles. The bottom must differ from the top, as their difference is
// a divisor.
void Roof(Canvas& house, const Shape& roof, Colour colour, float top, float bottom, float left, float right) {
    const Colour dark = Mix(colour, Rgb(0x4A2448), 0.42f), light = Mix(colour, Rgb(0xFFE6B8), 0.4f);
    // This ground stays visible where no shingle reaches. On a house the last row, at y = 89, ends
    // at 94, while the roof goes down to 96.
    house.Fill(roof, Down(top, Mix(colour, light, 0.4f), bottom, colour));
    int row = 0;
    // The rows are 9 pixels apart but a shingle is 17 high, so each row covers the lowest 8 of the
    // one before. Odd rows are shifted by half a shingle; starting 12 to the left keeps the edge
    // covered even then.
    for (float y = top + 4; y < bottom; y += 9, ++row)
        for (float x = left - 12 + (row % 2 ? 6.0f : 0); x < right + 12; x += 12) {
            const Shape shingle = Box(x, y - 12, x + 12, y + 5, 5.4f);
            const float tint = Noise(int(x), row, 9);
            // The noise makes each shingle a little different, and its effect shrinks to half
            // toward the bottom: at most 0.52 of the light tone at the top and 0.31 at the lower
            // edge.
            house.Fill(shingle & roof,
                       Mix(colour, light, 0.1f + 0.42f * tint * (1 - (y - top) / (bottom - top) * 0.5f)));
            house.Outline(shingle & roof, Faint(dark, 0.6f), 0.9f);
        }
    // Shade and outline are laid over the finished shingles, so the roof reads as one body rather
    // than as many pieces.
    house.Shade(roof, Faint(dark, 0.55f), 5, 2.5f);
    house.Outline(roof, Ink, 1.2f);
}

// Five tiles wide and high; the door stands in the middle of the lowest row.
Canvas House(Colour roofColour, Colour wallColour, bool isShop) {
    Canvas house(5 * Size, 5 * Size);
    constexpr float Ground = 158, Eaves = 92;
    house.Shadow(Box(10, 140, 156, 159, 4), 4, 0.4f);
    // The wall begins at 80, well under the roof, whose lower edge lies at about 96 and is painted
    // over it.
    const Shape wall = Box(12, 80, 148, Ground, 1);
    // Darker right below the eaves, as if in the roof's shadow, and back to the plain wall colour
    // 22 pixels further down.
    house.Fill(wall, Down(Eaves, Mix(wallColour, Rgb(0x8C6A8C), 0.45f), Eaves + 22, wallColour));
    house.Shade(wall, Rgb(0xB8968C, 0.6f), 6, 3);
    for (int i = 0; i < 26; ++i) { // rough plaster
        const float x = 16 + 124 * Noise(i, 3, 5), y = 100 + 50 * Noise(i, 4, 5);
        house.Fill(Box(x, y, x + 5, y + 1.2f, 0.6f), Rgb(0xB79A84, 0.35f));
    }
    house.Fill(Box(12, 148, 148, Ground), Rgb(0x9C93A6));
    for (int i = 0; i < 12; ++i)
        house.Solid(Box(12 + 11.4f * float(i), 148, 23 + 11.4f * float(i), Ground, 2), Rgb(0xAEA6B8),
                    Rgb(0x857C97), 2);
    for (const float x : {12.0f, 143.0f})
        house.Solid(Box(x, 84, x + 6, Ground), Rgb(0x9C6B4C), Rgb(0x70463C), 1.6f);
    house.Outline(wall, Ink, 1.1f);

    // The door, a tile wide.
    house.Solid(Box(65, 112, 95, Ground, 3), Rgb(0x7B4C3A), Rgb(0x5A3432), 1);
    house.Fill(Box(67.5f, 114.5f, 92.5f, Ground, 2), Rgb(0x4A2E33));
    // The shop goes without flower boxes.
    Window(house, 26, 112, !isShop);
    Window(house, 116, 112, !isShop);

    if (!isShop) { // a chimney behind the ridge
        // Painted before the roof, which then hides its foot; only the part above the ridge
        // remains in sight.
        house.Solid(Box(112, 6, 128, 40), Rgb(0xB98A7A), Rgb(0x86605F), 4);
        house.Solid(Box(109, 3, 131, 10, 1), Rgb(0x9A8EA0), Rgb(0x746A86), 2);
    }
    const Shape roof = Blob({{26, 14},
                             {80, 13},
                             {134, 14},
                             {146, 50},
                             {158, 94},
                             {120, 96},
                             {80, 96},
                             {40, 96},
                             {2, 94},
                             {14, 50}});
    // The numbers repeat the extent of the shape above and have to change with it.
    Roof(house, roof, roofColour, 13, 96, 2, 158);
    house.Solid(Box(22, 10, 138, 17, 3), Mix(roofColour, Rgb(0x4A2448), 0.3f),
                Mix(roofColour, Rgb(0x4A2448), 0.55f), 2);
    if (isShop) {
        // Eight stripes of 15 pixels run from 20 to 140, starting just under the roof. They are
        // painted after the windows and the door, so the rounded ends hang in front of them.
        for (int i = 0; i < 8; ++i) { // an awning
            const float x = 20 + 15 * float(i);
            const Shape stripe = Box(x, 97, x + 15, 112, 0) | Oval(x + 7.5f, 112, 7.5f, 4);
            house.Solid(stripe, i % 2 ? Rgb(0xF7EFE0) : Rgb(0xE2634A), i % 2 ? Rgb(0xCDBDC4) : Rgb(0xA93F45),
                        3, 1.5f);
        }
        house.Solid(Box(58, 62, 102, 86, 3), Rgb(0xC99B66), Rgb(0x94683F), 2);
        house.Solid(Blob({{71, 74}, {75, 67}, {80, 66}, {85, 67}, {89, 74}, {86, 81}, {74, 81}}),
                    Rgb(0xF2C14E), Rgb(0xC58A34), 3); // a purse
        house.Fill(Box(75, 68, 85, 70, 1), Rgb(0x8A5240));
    } else {
        // The gable stands out from the roof and so comes after it. It takes the colour of the
        // wall to look like part of the same house.
        const Shape attic = Blob({{66, 72}, {80, 42}, {94, 72}, {94, 86}, {66, 86}});
        house.Solid(attic, wallColour, Mix(wallColour, Rgb(0x8C6A8C), 0.5f), 4);
        house.Solid(Circle(80, 70, 7.4f), Rgb(0x8A5B42), Rgb(0x6A4238), 1);
        house.Fill(Circle(80, 70, 5), Down(65, Rgb(0x6FA8C9), 75, Rgb(0xBFE3EA)));
        house.Fill(Box(79.3f, 65, 80.7f, 75) | Box(75, 69.3f, 85, 70.7f), Rgb(0x8A5B42));
    }
    return house;
}

// The tower stands on a rock and narrows from 72 pixels at its foot to 44 below the lamp room.
Canvas Lighthouse() {
    Canvas tower(4 * Size, 9 * Size);
    tower.Shadow(Oval(70, 276, 58, 12), 5, 0.45f);
    const Shape rock = Blob({{8, 272},
                             {14, 254},
                             {36, 246},
                             {64, 250},
                             {94, 246},
                             {116, 256},
                             {122, 274},
                             {96, 284},
                             {62, 286},
                             {28, 284}});
    tower.Solid(rock, Rgb(0xB4B1C2), Rgb(0x7C7894), 8, 3);
    const Shape body = Polygon({{42, 84}, {86, 84}, {100, 262}, {28, 262}});
    tower.Fill(body, Rgb(0xFBF4E6));
    for (int band = 0; band < 3; ++band) {
        const float y = 112 + 52 * float(band);
        // The bands are plain boxes wider than the tower; cutting them with the body gives them
        // its slanting sides. They start at 112, 164 and 216, and the shade that follows darkens
        // red and white alike.
        tower.Fill(Box(20, y, 110, y + 26) & body, Rgb(0xD9533F));
    }
    tower.Shade(body, Rgb(0x6A4A78, 0.42f), 16, 9);
    tower.Light(body, Rgb(0xFFFFFF, 0.5f), 4, 2);
    tower.Outline(body, Ink, 1.3f);
    // The windows sit in the white between the bands: 146 to 162 and 196 to 212, while the bands
    // end at 138 and 190.
    for (const Point p : {Point{59, 146}, {62, 196}}) {
        tower.Solid(Box(p.x, p.y, p.x + 10, p.y + 16, 5), Rgb(0x7A88A8), Rgb(0x4D5678), 2);
        tower.Fill(Box(p.x + 2.5f, p.y + 2.5f, p.x + 7.5f, p.y + 14, 2.5f), Rgb(0x3A3F60));
    }
    tower.Solid(Box(49, 224, 79, 264, 13), Rgb(0x8A5B42), Rgb(0x5A3432), 2);
    tower.Fill(Box(52, 227, 76, 264, 11), Rgb(0x4A2E33));
    // The lamp room; the light itself is a picture of its own.
    tower.Solid(Box(30, 76, 98, 88, 3), Rgb(0x54597C), Rgb(0x363A5C), 3);
    // Nine railing posts from 33 to about 94. The glass is painted afterwards and hides those
    // behind it.
    for (int i = 0; i < 9; ++i)
        tower.Fill(Box(33 + 7.4f * float(i), 64, 34.6f + 7.4f * float(i), 77), Rgb(0x363A5C));
    tower.Fill(Box(31, 62, 97, 65, 1), Rgb(0x54597C));
    const Shape glass = Box(44, 38, 84, 76, 3);
    tower.Fill(glass, Down(38, Rgb(0x49638A), 76, Rgb(0x8FB6CC)));
    tower.Fill(Polygon({{50, 74}, {62, 40}, {70, 40}, {58, 74}}), Rgb(0xFFFFFF, 0.3f));
    for (const float x : {56.0f, 70.0f}) tower.Fill(Box(x, 38, x + 2, 76), Rgb(0x363A5C));
    tower.Outline(glass, Ink, 1.4f);
    const Shape cap = Blob({{36, 40}, {46, 26}, {60, 14}, {64, 8}, {68, 14}, {82, 26}, {92, 40}, {64, 43}});
    // Covers the upper edge of the glass, and the ball that follows covers the tip of the cap.
    tower.Solid(cap, Rgb(0xD9533F), Rgb(0x97343F), 9, 3);
    tower.Light(cap, Rgb(0xFFB08A), 3, 1);
    tower.Solid(Circle(64, 8, 4), Rgb(0xF2D26A), Rgb(0xB98A34), 2);
    return tower;
}

Canvas Well() {
    // Two and a half tiles high, which is why its marks have three rows.
    Canvas well(2 * Size, 2 * Size + Size / 2);
    well.Shadow(Oval(34, 68, 28, 8), 3, 0.4f);
    // The posts come before the stone ring, so that their feet disappear behind it.
    for (const float x : {10.0f, 49.0f})
        well.Solid(Box(x, 22, x + 5, 58), Rgb(0x9C6B4C), Rgb(0x70463C), 1.6f);
    well.Solid(Oval(32, 54, 27, 11), Rgb(0xB9B4C6), Rgb(0x7C7894), 4);
    // From back to front: the rim, its dark inside, the water, and then the front wall, which
    // covers the near side of the rim.
    well.Fill(Oval(32, 53, 21, 7.4f), Rgb(0x2F3F66));
    well.Fill(Oval(30, 55, 14, 3.4f), Rgb(0x5E8FB8));
    const Shape wall = Blob({{5, 54},
                             {14, 61},
                             {32, 65},
                             {50, 61},
                             {59, 54},
                             {58, 69},
                             {44, 76},
                             {32, 77.5f},
                             {20, 76},
                             {6, 69}});
    well.Solid(wall, Rgb(0xB9B4C6), Rgb(0x7C7894), 5, 2);
    // Joints in two rows: odd ones lie 5 pixels lower, so i = 1 runs from (20, 67) to (25, 68).
    for (int i = 0; i < 6; ++i)
        well.Fill(
            Stroke({{12 + 8 * float(i), 62 + float(i % 2) * 5}, {17 + 8 * float(i), 63 + float(i % 2) * 5}},
                   1.2f),
            Rgb(0x857F9C));
    // The rope hangs over the water and has to precede the roof, which hides its upper end.
    well.Fill(Box(31, 24, 33, 50), Rgb(0xD8C49A));
    Roof(well, Blob({{8, 20}, {32, 3}, {56, 20}, {62, 28}, {32, 30}, {2, 28}}), Rgb(0x5E8FA8), 4, 30, 2, 62);
    return well;
}

Canvas Sign() {
    Canvas sign(Size, Size);
    sign.Shadow(Oval(17, 28, 9, 3), 2, 0.35f);
    sign.Solid(Box(14, 14, 18, 29), Rgb(0x9C6B4C), Rgb(0x70463C), 1.4f);
    sign.Solid(Box(3, 4, 29, 18, 2), Rgb(0xD0A06A), Rgb(0x9A6C45), 2.4f);
    // Two lines that stand for writing; the test makes the first 18 pixels long and the second 13,
    // like the end of a sentence.
    for (const float y : {8.0f, 11.5f}) sign.Fill(Box(7, y, y < 9 ? 25 : 20, y + 1.4f), Rgb(0x7A5038));
    return sign;
}

Canvas Barrel() {
    Canvas barrel(Size, Size);
    barrel.Shadow(Oval(18, 27, 11, 4), 2, 0.38f);
    const Shape body = Blob({{8, 9}, {16, 7}, {24, 9}, {26, 18}, {24, 27}, {16, 29}, {8, 27}, {6, 18}});
    barrel.Solid(body, Rgb(0xB97F4F), Rgb(0x7E4F3C), 6, 2);
    // The hoops sag by 2 pixels in the middle, which makes the barrel look round.
    for (const float y : {13.0f, 23.0f})
        barrel.Fill(Stroke({{6.6f, y}, {16, y + 2}, {25.4f, y}}, 1.8f), Rgb(0x6A6880));
    barrel.Solid(Oval(16, 9, 8, 3), Rgb(0xD39A66), Rgb(0xA8703F), 1.5f);
    return barrel;
}

Canvas Crate() {
    Canvas crate(Size, Size);
    crate.Shadow(Box(5, 22, 30, 29, 3), 2, 0.38f);
    const Shape box = Box(4, 6, 28, 28, 1.5f);
    crate.Solid(box, Rgb(0xCB9860), Rgb(0x93653F), 3, 1);
    for (const float y : {13.0f, 20.0f}) crate.Fill(Box(5, y, 27, y + 1), Rgb(0x8A5B3E));
    // The brace is cut to the crate, as the ends of a stroke this thick could stick out.
    crate.Solid(Stroke({{7, 25}, {25, 9}}, 4) & Box(5, 7, 27, 27), Rgb(0xDCAE76), Rgb(0xA87748), 1);
    return crate;
}

Canvas Fence() {
    Canvas fence(Size, Size);
    fence.Shadow(Box(0, 24, 32, 28), 2, 0.3f);
    for (const float y : {12.0f, 19.0f}) {
        // The rails run past both sides of the tile, so fences side by side join up. The posts are
        // 16 pixels apart, and that spacing also holds across the border: 20 is followed by 36,
        // which is 4 in the next tile.
        fence.Fill(Box(-2, y, 34, y + 4), Rgb(0xE9DCC4));
        fence.Fill(Box(-2, y + 2.8f, 34, y + 4), Rgb(0xB5A0A0));
        for (const float edge : {y - 0.5f, y + 4}) fence.Fill(Box(-2, edge, 34, edge + 0.9f), Ink);
    }
    for (const float x : {4.0f, 20.0f}) {
        const Shape post = Polygon({{x, 9}, {x + 4, 4.5f}, {x + 8, 9}, {x + 8, 28}, {x, 28}});
        fence.Solid(post, Rgb(0xF5EAD6), Rgb(0xBBA6A8), 2.4f, 1);
    }
    return fence;
}

Canvas Boat() {
    Canvas boat(3 * Size, 2 * Size);
    const Shape hull = Blob({{4, 26}, {24, 33}, {60, 33}, {92, 22}, {84, 44}, {62, 53}, {30, 53}, {12, 46}});
    // A dark patch on the water takes the place of the usual shadow.
    boat.Fill(Oval(48, 50, 42, 8), Rgb(0x2E6E90, 0.5f));
    boat.Fill(Blob({{4, 26}, {30, 22}, {66, 22}, {92, 22}, {66, 33}, {28, 34}}), Rgb(0x6E4536));
    for (const float x : {28.0f, 56.0f})
        boat.Solid(Box(x, 24, x + 9, 32, 1), Rgb(0xD0A06A), Rgb(0x9A6C45), 1.4f);
    // The near side of the hull is painted over the inside and the lower edge of the benches, so
    // they seem to lie within the boat.
    boat.Solid(hull, Rgb(0x4F9FB8), Rgb(0x2F6480), 6, 2);
    boat.Fill(Stroke({{6, 31}, {26, 38}, {62, 38}, {89, 28}}, 2.6f), Rgb(0xF7EFE0));
    // Drawn after the white stripe, so that its ends don't break the line.
    boat.Outline(hull, Ink, 1.2f);
    boat.Fill(Stroke({{14, 51}, {34, 57}, {64, 56}, {84, 48}}, 1.6f), Rgb(0xFFFFFF, 0.6f));
    return boat;
}

Canvas LampPost() {
    Canvas lamp(Size, 2 * Size);
    lamp.Shadow(Oval(17, 60, 8, 3), 2, 0.38f);
    lamp.Solid(Box(14, 20, 18, 60, 1), Rgb(0x54597C), Rgb(0x363A5C), 1.6f);
    lamp.Solid(Box(11, 56, 21, 61, 2), Rgb(0x54597C), Rgb(0x363A5C), 1.6f);
    // The lantern covers the top of the post, and the cap after it covers the lantern's upper
    // edge.
    lamp.Solid(Polygon({{9, 7}, {23, 7}, {20, 22}, {12, 22}}), Rgb(0xFCE9A8), Rgb(0xD9AE5A), 3);
    lamp.Solid(Polygon({{16, 1}, {25, 8}, {7, 8}}), Rgb(0x54597C), Rgb(0x363A5C), 3);
    return lamp;
}

Canvas Planks() {
    Canvas planks(Size, Size);
    // Four planks of 8 pixels fill the tile exactly, and they run past its sides, so a pier can be
    // laid from many of them. Each has its own tone, a light upper edge and a dark gap below.
    for (int i = 0; i < 4; ++i) {
        const float y = 8 * float(i);
        planks.Fill(Box(-1, y, 33, y + 8), Mix(Rgb(0xC4925F), Rgb(0xD8AB77), Noise(i, 0, 3)));
        planks.Fill(Box(-1, y + 6.6f, 33, y + 8), Rgb(0x7E5240));
        planks.Fill(Box(-1, y, 33, y + 0.9f), Rgb(0xEBC894, 0.8f));
        for (const float x : {4.0f, 28.0f}) planks.Fill(Circle(x, y + 3.6f, 0.9f), Rgb(0x6A4238));
    }
    return planks;
}

// What one sees of the pier's side above the water.
Canvas PierFoot() {
    Canvas foot(Size, Size);
    // The board painted next covers the upper half, so this shadow shows from 4 to 8.
    foot.Fill(Box(-1, 0, 33, 8), Rgb(0x2A5876, 0.55f));
    foot.Fill(Box(-1, 0, 33, 4), Rgb(0x7E5240));
    for (const float x : {2.0f, 24.0f}) {
        foot.Solid(Box(x, 0, x + 6, 17, 1), Rgb(0x9C6B4C), Rgb(0x5E3C38), 2.4f);
        // Foam where the post enters the water, centred on its lower end at 17.
        foot.Fill(Oval(x + 3, 17, 5.4f, 1.6f), Rgb(0xFFFFFF, 0.55f));
    }
    return foot;
}

} // namespace

std::vector<Thing> Outdoors() {
    // Shared by house and shop, since House puts the door in the same place for both.
    const std::vector<std::string> houseWays = {"^^^^^", "#####", "#####", "#####", "##.##"};
    std::vector<Thing> things;
    // Takes its arguments by value and moves them on, so that the large pictures needn't be copied
    // into the list where they can be moved.
    const auto add = [&](std::string name, Canvas picture, std::vector<std::string> ways) {
        things.push_back({std::move(name), std::move(picture), std::move(ways)});
    };
    // One string for each row of tiles from the top, one character for each tile: a tree is two
    // wide and three high.
    add("tree", Tree(Rgb(0xA8D672), Rgb(0x5FA856), Rgb(0x35725A), 11), {"^^", "^^", "##"});
    add("autumn tree", Tree(Rgb(0xFAD673), Rgb(0xE8984A), Rgb(0xA8524A), 23), {"^^", "^^", "##"});
    add("pine", Pine(), {"^^", "^^", "##"});
    add("well", Well(), {"^^", "##", "##"});
    add("house", House(Rgb(0xD9604A), Rgb(0xFAEFD8), false), houseWays);
    add("shop", House(Rgb(0x5A8FB0), Rgb(0xF6E6C8), true), houseWays);
    // Nine rows of four for a canvas of 4 by 9 tiles; the last row leaves one tile open.
    add("lighthouse", Lighthouse(), {"^^^^", "^^^^", "^^^^", "^^^^", "^^^^", "^##^", "####", "####", "#.##"});
    add("boat", Boat(), {"###", "###"});
    add("lamp", LampPost(), {"^", "#"});
    add("bush", Bush(), {"#"});
    add("rock", Rock(), {"#"});
    add("sign", Sign(), {"#"});
    add("barrel", Barrel(), {"#"});
    add("crate", Crate(), {"#"});
    add("fence", Fence(), {"#"});
    add("planks", Planks(), {"."});
    add("pier foot", PierFoot(), {"#"});
    return things;
}

} // namespace FirstSteps
