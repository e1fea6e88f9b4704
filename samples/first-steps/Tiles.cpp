#include "samples/first-steps/Tiles.h"

#include "runtime/map/AutoTile.h"
#include "runtime/map/GameMap.h"
#include "runtime/map/MapDefinitions.h"

#include <algorithm>
#include <cmath>

namespace FirstSteps {

using namespace Tarnel;

namespace {

constexpr int Size = TileArt::Size;
constexpr float Turn = 6.2831853f;

// ---- Ground that goes on over the edges of its tile ----

float Grain(Point p, float cells, int seed) {
    return SoftNoise(p.x * cells / Size, p.y * cells / Size, seed, int(cells));
}

Colour Grass(Point p) {
    const float shade = 0.6f * Grain(p, 4, 1) + 0.4f * Grain(p, 16, 2);
    return Mix(Rgb(0x74B258), Rgb(0x8CC766), shade);
}
Colour SandColour(Point p) {
    const float shade = 0.6f * Grain(p, 4, 3) + 0.4f * Grain(p, 16, 4);
    return Mix(Rgb(0xEBCF95), Rgb(0xF8E4B4), shade);
}
Colour PathColour(Point p) {
    const float shade = 0.5f * Grain(p, 4, 5) + 0.5f * Grain(p, 16, 6);
    return Mix(Rgb(0xC9A878), Rgb(0xDDC197), shade);
}

// How far a point of an auto-tile's picture is from where its ground ends.
float EdgeDistance(int digit, Point p) {
    const float x = std::min(p.x, Size - p.x), y = std::min(p.y, Size - p.y);
    constexpr float Round = 11;
    switch (digit) {
    case 0: return x < Round && y < Round ? Round - std::hypot(Round - x, Round - y) : std::min(x, y);
    case 1: return x;
    case 2: return y;
    case 3: return std::hypot(x, y);
    default: return 99;
    }
}
float Wobble(Point p) {
    return 0.9f * std::sin(Turn * (2 * p.x - p.y) / Size) + 0.6f * std::sin(Turn * (3 * p.y + p.x) / Size);
}

// Small marks that don't touch the edges of a tile.
void Blades(Canvas& tile, int seed, int count, Colour colour) {
    for (int i = 0; i < count; ++i) {
        const float x = 5 + 22 * Noise(i, 1, seed), y = 7 + 19 * Noise(i, 2, seed);
        tile.Fill(Stroke({{x - 1.8f, y - 2.4f}, {x, y}}, 1), colour);
        tile.Fill(Stroke({{x + 1.8f, y - 3.2f}, {x, y}}, 1), colour);
    }
}

void Flower(Canvas& tile, float x, float y, Colour petals, Colour heart = Rgb(0xF6D04D)) {
    tile.Fill(Oval(x + 0.6f, y + 2.6f, 2.8f, 1.2f), Rgb(0x4E8A4B, 0.6f));
    for (const Point p : {Point{-1.5f, 0}, {1.5f, 0}, {0, -1.5f}, {0, 1.5f}}) tile.Fill(Circle(x + p.x, y + p.y, 1.35f), petals);
    tile.Fill(Circle(x, y, 1), heart);
}

// ---- Things ----

void Solid(Canvas& canvas, const Shape& shape, Colour colour, Colour dark, float shade = 3, float softness = 0.8f) {
    canvas.Fill(shape, colour);
    canvas.Shade(shape, dark, shade, softness);
    canvas.Outline(shape, Ink, 1);
}

Canvas Tree(Colour light, Colour base, Colour dark, int seed) {
    Canvas tree(2 * Size, 3 * Size);
    tree.Shadow(Oval(33, 87, 21, 6), 3, 0.38f);
    Solid(tree, Blob({{27, 60}, {37, 60}, {37, 78}, {42, 87}, {32, 85}, {22, 87}, {27, 78}}), Rgb(0x9A6A48), Rgb(0x6A4238));
    const Shape crown = Blob({{32, 5}, {47, 9}, {56, 22}, {61, 38}, {55, 54}, {43, 64}, {32, 61}, {20, 65}, {8, 55}, {3, 39},
                              {8, 22}, {17, 9}});
    tree.Fill(crown, base);
    tree.Shade(crown, dark, 11, 2.5f);
    for (int i = 0; i < 46; ++i) { // tufts of leaves, light ones toward the light
        const float x = 6 + 52 * Noise(i, 1, seed), y = 8 + 52 * Noise(i, 2, seed);
        const Shape tuft = Blob({{x - 5, y}, {x, y - 4}, {x + 5, y}, {x + 2.5f, y + 1}, {x, y + 2}, {x - 2.5f, y + 1}});
        const float lit = 1 - (x + 1.3f * y) / 140;
        tree.Fill(tuft & crown, Faint(Mix(dark, light, lit * 1.25f), 0.75f));
    }
    tree.Light(crown, Faint(light, 0.8f), 2.5f, 0.8f);
    tree.Outline(crown, Rgb(0x2C4A3F), 1.1f);
    return tree;
}

Canvas Pine() {
    Canvas tree(2 * Size, 3 * Size);
    tree.Shadow(Oval(33, 88, 17, 5), 3, 0.38f);
    Solid(tree, Box(28, 74, 36, 89, 2), Rgb(0x8C5E44), Rgb(0x5E3A34), 2.5f);
    for (int layer = 0; layer < 4; ++layer) {
        const float y = 62.0f - 16 * float(layer), half = 23 - 4.2f * float(layer);
        const Shape skirt = Blob({{32, y - 26}, {32 + half * 0.55f, y}, {32 + half, y + 15}, {32 + half * 0.45f, y + 13}, {32, y + 18},
                                  {32 - half * 0.45f, y + 13}, {32 - half, y + 15}, {32 - half * 0.55f, y}});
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
    const Shape leaves = Circle(10, 19, 8) | Circle(21, 18, 9) | Circle(16, 14, 8) | Circle(15, 22, 7.4f);
    bush.Fill(leaves, Rgb(0x58A05A));
    bush.Shade(leaves, Rgb(0x37755A), 5, 1.5f);
    bush.Light(leaves, Rgb(0x9AD07A, 0.9f), 2, 0.8f);
    for (const Point p : {Point{10, 16}, {20, 14}, {16, 21}}) bush.Fill(Circle(p.x, p.y, 1.7f), Rgb(0xE5575A));
    bush.Outline(leaves, Rgb(0x2C4A3F), 1);
    return bush;
}

Canvas Rock() {
    Canvas rock(Size, Size);
    rock.Shadow(Oval(18, 27, 13, 4), 2, 0.38f);
    const Shape stone = Blob({{5, 24}, {6, 15}, {12, 8}, {21, 8}, {27, 15}, {28, 24}, {22, 28}, {10, 28}});
    Solid(rock, stone, Rgb(0xB4B1C2), Rgb(0x7C7894), 6, 2);
    rock.Light(stone, Rgb(0xE6E4EE), 2.4f, 0.8f);
    rock.Fill(Stroke({{14, 14}, {17, 18}, {16, 22}}, 1), Rgb(0x6F6B88));
    return rock;
}

void Window(Canvas& house, float x, float y, bool flowers) {
    Solid(house, Box(x, y, x + 18, y + 17, 2), Rgb(0x8A5B42), Rgb(0x6A4238), 1);
    house.Fill(Box(x + 2.5f, y + 2.5f, x + 15.5f, y + 14.5f, 1), Down(y, Rgb(0x6FA8C9), y + 15, Rgb(0xBFE3EA)));
    house.Fill(Polygon({{x + 4, y + 13}, {x + 10, y + 3}, {x + 13, y + 3}, {x + 7, y + 13}}), Rgb(0xFFFFFF, 0.45f));
    house.Fill(Box(x + 8.2f, y + 2, x + 9.8f, y + 15), Rgb(0x8A5B42));
    house.Fill(Box(x + 2, y + 7.7f, x + 16, y + 9.3f), Rgb(0x8A5B42));
    if (!flowers) return;
    Solid(house, Box(x - 2, y + 16, x + 20, y + 22, 1.5f), Rgb(0xB87850), Rgb(0x8A5240), 1.4f);
    for (int i = 0; i < 5; ++i) {
        house.Fill(Circle(x + 1 + 4 * float(i), y + 15.5f, 2.6f), Rgb(0x4F9458));
        house.Fill(Circle(x + 1 + 4 * float(i), y + 14.2f, 1.8f), i % 2 ? Rgb(0xF4C542) : Rgb(0xE95F6B));
    }
}

void Roof(Canvas& house, const Shape& roof, Colour colour, float top, float bottom, float left, float right) {
    const Colour dark = Mix(colour, Rgb(0x4A2448), 0.42f), light = Mix(colour, Rgb(0xFFE6B8), 0.4f);
    house.Fill(roof, Down(top, Mix(colour, light, 0.4f), bottom, colour));
    int row = 0;
    for (float y = top + 4; y < bottom; y += 9, ++row)
        for (float x = left - 12 + (row % 2 ? 6.0f : 0); x < right + 12; x += 12) {
            const Shape shingle = Box(x, y - 12, x + 12, y + 5, 5.4f);
            const float tint = Noise(int(x), row, 9);
            house.Fill(shingle & roof, Mix(colour, light, 0.1f + 0.42f * tint * (1 - (y - top) / (bottom - top) * 0.5f)));
            house.Outline(shingle & roof, Faint(dark, 0.6f), 0.9f);
        }
    house.Shade(roof, Faint(dark, 0.55f), 5, 2.5f);
    house.Outline(roof, Ink, 1.2f);
}

// Five tiles wide and high; the door stands in the middle of the lowest row.
Canvas House(Colour roofColour, Colour wallColour, bool isShop) {
    Canvas house(5 * Size, 5 * Size);
    constexpr float Ground = 158, Eaves = 92;
    house.Shadow(Box(10, 140, 156, 159, 4), 4, 0.4f);
    const Shape wall = Box(12, 80, 148, Ground, 1);
    house.Fill(wall, Down(Eaves, Mix(wallColour, Rgb(0x8C6A8C), 0.45f), Eaves + 22, wallColour));
    house.Shade(wall, Rgb(0xB8968C, 0.6f), 6, 3);
    for (int i = 0; i < 26; ++i) { // rough plaster
        const float x = 16 + 124 * Noise(i, 3, 5), y = 100 + 50 * Noise(i, 4, 5);
        house.Fill(Box(x, y, x + 5, y + 1.2f, 0.6f), Rgb(0xB79A84, 0.35f));
    }
    house.Fill(Box(12, 148, 148, Ground), Rgb(0x9C93A6));
    for (int i = 0; i < 12; ++i) Solid(house, Box(12 + 11.4f * float(i), 148, 23 + 11.4f * float(i), Ground, 2), Rgb(0xAEA6B8), Rgb(0x857C97), 2);
    for (const float x : {12.0f, 143.0f}) Solid(house, Box(x, 84, x + 6, Ground), Rgb(0x9C6B4C), Rgb(0x70463C), 1.6f);
    house.Outline(wall, Ink, 1.1f);

    // The door, a tile wide.
    Solid(house, Box(65, 112, 95, Ground, 3), Rgb(0x7B4C3A), Rgb(0x5A3432), 1);
    house.Fill(Box(67.5f, 114.5f, 92.5f, Ground, 2), Rgb(0x4A2E33));
    Window(house, 26, 112, !isShop);
    Window(house, 116, 112, !isShop);

    if (!isShop) { // a chimney behind the ridge
        Solid(house, Box(112, 6, 128, 40), Rgb(0xB98A7A), Rgb(0x86605F), 4);
        Solid(house, Box(109, 3, 131, 10, 1), Rgb(0x9A8EA0), Rgb(0x746A86), 2);
    }
    const Shape roof = Blob({{26, 14}, {80, 13}, {134, 14}, {146, 50}, {158, 94}, {120, 96}, {80, 96}, {40, 96}, {2, 94}, {14, 50}});
    Roof(house, roof, roofColour, 13, 96, 2, 158);
    Solid(house, Box(22, 10, 138, 17, 3), Mix(roofColour, Rgb(0x4A2448), 0.3f), Mix(roofColour, Rgb(0x4A2448), 0.55f), 2);
    if (isShop) {
        for (int i = 0; i < 8; ++i) { // an awning
            const float x = 20 + 15 * float(i);
            const Shape stripe = Box(x, 97, x + 15, 112, 0) | Oval(x + 7.5f, 112, 7.5f, 4);
            Solid(house, stripe, i % 2 ? Rgb(0xF7EFE0) : Rgb(0xE2634A), i % 2 ? Rgb(0xCDBDC4) : Rgb(0xA93F45), 3, 1.5f);
        }
        Solid(house, Box(58, 62, 102, 86, 3), Rgb(0xC99B66), Rgb(0x94683F), 2);
        Solid(house, Blob({{71, 74}, {75, 67}, {80, 66}, {85, 67}, {89, 74}, {86, 81}, {74, 81}}), Rgb(0xF2C14E), Rgb(0xC58A34), 3); // a purse
        house.Fill(Box(75, 68, 85, 70, 1), Rgb(0x8A5240));
    } else {
        const Shape attic = Blob({{66, 72}, {80, 42}, {94, 72}, {94, 86}, {66, 86}});
        Solid(house, attic, wallColour, Mix(wallColour, Rgb(0x8C6A8C), 0.5f), 4);
        Solid(house, Circle(80, 70, 7.4f), Rgb(0x8A5B42), Rgb(0x6A4238), 1);
        house.Fill(Circle(80, 70, 5), Down(65, Rgb(0x6FA8C9), 75, Rgb(0xBFE3EA)));
        house.Fill(Box(79.3f, 65, 80.7f, 75) | Box(75, 69.3f, 85, 70.7f), Rgb(0x8A5B42));
    }
    return house;
}

Canvas Lighthouse() {
    Canvas tower(4 * Size, 9 * Size);
    tower.Shadow(Oval(70, 276, 58, 12), 5, 0.45f);
    const Shape rock = Blob({{8, 272}, {14, 254}, {36, 246}, {64, 250}, {94, 246}, {116, 256}, {122, 274}, {96, 284}, {62, 286}, {28, 284}});
    Solid(tower, rock, Rgb(0xB4B1C2), Rgb(0x7C7894), 8, 3);
    const Shape body = Polygon({{42, 84}, {86, 84}, {100, 262}, {28, 262}});
    tower.Fill(body, Rgb(0xFBF4E6));
    for (int band = 0; band < 3; ++band) {
        const float y = 112 + 52 * float(band);
        tower.Fill(Box(20, y, 110, y + 26) & body, Rgb(0xD9533F));
    }
    tower.Shade(body, Rgb(0x6A4A78, 0.42f), 16, 9);
    tower.Light(body, Rgb(0xFFFFFF, 0.5f), 4, 2);
    tower.Outline(body, Ink, 1.3f);
    for (const Point p : {Point{59, 146}, {62, 196}}) {
        Solid(tower, Box(p.x, p.y, p.x + 10, p.y + 16, 5), Rgb(0x7A88A8), Rgb(0x4D5678), 2);
        tower.Fill(Box(p.x + 2.5f, p.y + 2.5f, p.x + 7.5f, p.y + 14, 2.5f), Rgb(0x3A3F60));
    }
    Solid(tower, Box(49, 224, 79, 264, 13), Rgb(0x8A5B42), Rgb(0x5A3432), 2);
    tower.Fill(Box(52, 227, 76, 264, 11), Rgb(0x4A2E33));
    // The lamp room; the light itself is a picture of its own.
    Solid(tower, Box(30, 76, 98, 88, 3), Rgb(0x54597C), Rgb(0x363A5C), 3);
    for (int i = 0; i < 9; ++i) tower.Fill(Box(33 + 7.4f * float(i), 64, 34.6f + 7.4f * float(i), 77), Rgb(0x363A5C));
    tower.Fill(Box(31, 62, 97, 65, 1), Rgb(0x54597C));
    const Shape glass = Box(44, 38, 84, 76, 3);
    tower.Fill(glass, Down(38, Rgb(0x49638A), 76, Rgb(0x8FB6CC)));
    tower.Fill(Polygon({{50, 74}, {62, 40}, {70, 40}, {58, 74}}), Rgb(0xFFFFFF, 0.3f));
    for (const float x : {56.0f, 70.0f}) tower.Fill(Box(x, 38, x + 2, 76), Rgb(0x363A5C));
    tower.Outline(glass, Ink, 1.4f);
    const Shape cap = Blob({{36, 40}, {46, 26}, {60, 14}, {64, 8}, {68, 14}, {82, 26}, {92, 40}, {64, 43}});
    Solid(tower, cap, Rgb(0xD9533F), Rgb(0x97343F), 9, 3);
    tower.Light(cap, Rgb(0xFFB08A), 3, 1);
    Solid(tower, Circle(64, 8, 4), Rgb(0xF2D26A), Rgb(0xB98A34), 2);
    return tower;
}

Canvas Well() {
    Canvas well(2 * Size, 2 * Size + Size / 2);
    well.Shadow(Oval(34, 68, 28, 8), 3, 0.4f);
    for (const float x : {10.0f, 49.0f}) Solid(well, Box(x, 22, x + 5, 58), Rgb(0x9C6B4C), Rgb(0x70463C), 1.6f);
    Solid(well, Oval(32, 54, 27, 11), Rgb(0xB9B4C6), Rgb(0x7C7894), 4);
    well.Fill(Oval(32, 53, 21, 7.4f), Rgb(0x2F3F66));
    well.Fill(Oval(30, 55, 14, 3.4f), Rgb(0x5E8FB8));
    const Shape wall = Blob({{5, 54}, {14, 61}, {32, 65}, {50, 61}, {59, 54}, {58, 69}, {44, 76}, {32, 77.5f}, {20, 76}, {6, 69}});
    Solid(well, wall, Rgb(0xB9B4C6), Rgb(0x7C7894), 5, 2);
    for (int i = 0; i < 6; ++i) well.Fill(Stroke({{12 + 8 * float(i), 62 + float(i % 2) * 5}, {17 + 8 * float(i), 63 + float(i % 2) * 5}}, 1.2f), Rgb(0x857F9C));
    well.Fill(Box(31, 24, 33, 50), Rgb(0xD8C49A));
    Roof(well, Blob({{8, 20}, {32, 3}, {56, 20}, {62, 28}, {32, 30}, {2, 28}}), Rgb(0x5E8FA8), 4, 30, 2, 62);
    return well;
}

Canvas Sign() {
    Canvas sign(Size, Size);
    sign.Shadow(Oval(17, 28, 9, 3), 2, 0.35f);
    Solid(sign, Box(14, 14, 18, 29), Rgb(0x9C6B4C), Rgb(0x70463C), 1.4f);
    Solid(sign, Box(3, 4, 29, 18, 2), Rgb(0xD0A06A), Rgb(0x9A6C45), 2.4f);
    for (const float y : {8.0f, 11.5f}) sign.Fill(Box(7, y, y < 9 ? 25 : 20, y + 1.4f), Rgb(0x7A5038));
    return sign;
}

Canvas Barrel() {
    Canvas barrel(Size, Size);
    barrel.Shadow(Oval(18, 27, 11, 4), 2, 0.38f);
    const Shape body = Blob({{8, 9}, {16, 7}, {24, 9}, {26, 18}, {24, 27}, {16, 29}, {8, 27}, {6, 18}});
    Solid(barrel, body, Rgb(0xB97F4F), Rgb(0x7E4F3C), 6, 2);
    for (const float y : {13.0f, 23.0f}) barrel.Fill(Stroke({{6.6f, y}, {16, y + 2}, {25.4f, y}}, 1.8f), Rgb(0x6A6880));
    Solid(barrel, Oval(16, 9, 8, 3), Rgb(0xD39A66), Rgb(0xA8703F), 1.5f);
    return barrel;
}

Canvas Crate() {
    Canvas crate(Size, Size);
    crate.Shadow(Box(5, 22, 30, 29, 3), 2, 0.38f);
    const Shape box = Box(4, 6, 28, 28, 1.5f);
    Solid(crate, box, Rgb(0xCB9860), Rgb(0x93653F), 3, 1);
    for (const float y : {13.0f, 20.0f}) crate.Fill(Box(5, y, 27, y + 1), Rgb(0x8A5B3E));
    Solid(crate, Stroke({{7, 25}, {25, 9}}, 4) & Box(5, 7, 27, 27), Rgb(0xDCAE76), Rgb(0xA87748), 1);
    return crate;
}

Canvas Fence() {
    Canvas fence(Size, Size);
    fence.Shadow(Box(0, 24, 32, 28), 2, 0.3f);
    for (const float y : {12.0f, 19.0f}) {
        fence.Fill(Box(-2, y, 34, y + 4), Rgb(0xE9DCC4));
        fence.Fill(Box(-2, y + 2.8f, 34, y + 4), Rgb(0xB5A0A0));
        for (const float edge : {y - 0.5f, y + 4}) fence.Fill(Box(-2, edge, 34, edge + 0.9f), Ink);
    }
    for (const float x : {4.0f, 20.0f}) {
        const Shape post = Polygon({{x, 9}, {x + 4, 4.5f}, {x + 8, 9}, {x + 8, 28}, {x, 28}});
        Solid(fence, post, Rgb(0xF5EAD6), Rgb(0xBBA6A8), 2.4f, 1);
    }
    return fence;
}

Canvas Boat() {
    Canvas boat(3 * Size, 2 * Size);
    const Shape hull = Blob({{4, 26}, {24, 33}, {60, 33}, {92, 22}, {84, 44}, {62, 53}, {30, 53}, {12, 46}});
    boat.Fill(Oval(48, 50, 42, 8), Rgb(0x2E6E90, 0.5f));
    boat.Fill(Blob({{4, 26}, {30, 22}, {66, 22}, {92, 22}, {66, 33}, {28, 34}}), Rgb(0x6E4536));
    for (const float x : {28.0f, 56.0f}) Solid(boat, Box(x, 24, x + 9, 32, 1), Rgb(0xD0A06A), Rgb(0x9A6C45), 1.4f);
    Solid(boat, hull, Rgb(0x4F9FB8), Rgb(0x2F6480), 6, 2);
    boat.Fill(Stroke({{6, 31}, {26, 38}, {62, 38}, {89, 28}}, 2.6f), Rgb(0xF7EFE0));
    boat.Outline(hull, Ink, 1.2f);
    boat.Fill(Stroke({{14, 51}, {34, 57}, {64, 56}, {84, 48}}, 1.6f), Rgb(0xFFFFFF, 0.6f));
    return boat;
}

Canvas LampPost() {
    Canvas lamp(Size, 2 * Size);
    lamp.Shadow(Oval(17, 60, 8, 3), 2, 0.38f);
    Solid(lamp, Box(14, 20, 18, 60, 1), Rgb(0x54597C), Rgb(0x363A5C), 1.6f);
    Solid(lamp, Box(11, 56, 21, 61, 2), Rgb(0x54597C), Rgb(0x363A5C), 1.6f);
    Solid(lamp, Polygon({{9, 7}, {23, 7}, {20, 22}, {12, 22}}), Rgb(0xFCE9A8), Rgb(0xD9AE5A), 3);
    Solid(lamp, Polygon({{16, 1}, {25, 8}, {7, 8}}), Rgb(0x54597C), Rgb(0x363A5C), 3);
    return lamp;
}

Canvas Planks() {
    Canvas planks(Size, Size);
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
    foot.Fill(Box(-1, 0, 33, 8), Rgb(0x2A5876, 0.55f));
    foot.Fill(Box(-1, 0, 33, 4), Rgb(0x7E5240));
    for (const float x : {2.0f, 24.0f}) {
        Solid(foot, Box(x, 0, x + 6, 17, 1), Rgb(0x9C6B4C), Rgb(0x5E3C38), 2.4f);
        foot.Fill(Oval(x + 3, 17, 5.4f, 1.6f), Rgb(0xFFFFFF, 0.55f));
    }
    return foot;
}

} // namespace

// ---- The sheet ----

TileArt::TileArt() {
    AddGround();
    AddNature();
    AddBuildings();
    AddFurniture();
}

void TileArt::Add(const std::string& name, Canvas picture, std::vector<std::string> ways) {
    const int columns = (picture.width + Size - 1) / Size, rows = (picture.height + Size - 1) / Size;
    const int tile = nextRow * BaseTileColumns;
    flags.resize(size_t(tile + rows * BaseTileColumns), TileSeeBelowBit);
    for (int y = 0; y < rows; ++y)
        for (int x = 0; x < columns; ++x) {
            const char way = ways[size_t(y)][size_t(x)];
            flags[size_t(tile + y * BaseTileColumns + x)] = way == '#'   ? TileClosed
                                                            : way == '.' ? 0
                                                            : way == '^' ? TileAboveBit | TileSeeBelowBit
                                                                         : TileSeeBelowBit;
        }
    things.emplace(name, Placed{{std::move(picture), std::move(ways)}, tile});
    nextRow += rows;
}

void TileArt::AddSlot(Slot slot, const std::string& file, bool closed, int frames,
                      const std::function<Colour(Point, float edge, int frame)>& paint) {
    Canvas picture(frames * Size, 5 * Size);
    for (int y = 0; y < picture.height; ++y)
        for (int x = 0; x < picture.width; ++x) {
            const Point p = {float(x % Size) + 0.5f, float(y % Size) + 0.5f};
            picture.Dot(x, y, paint(p, EdgeDistance(y / Size, p), x / Size));
        }
    slots.emplace(slot, std::move(picture));
    set.fileNames[slot] = "Tiles/" + file + ".png";
    set.tileFlags[slot] = closed ? TileClosed : 0;
}

void TileArt::AddGround() {
    // Seven looks of the same grass.
    for (int look = 0; look < 7; ++look) {
        Canvas grass(Size, Size);
        grass.Fill(Box(-1, -1, 33, 33), [](Point p) { return Grass(p); });
        if (look > 0) Blades(grass, look, look < 4 ? 4 : 2, Rgb(0x5A9A4C, 0.8f));
        if (look > 1) Blades(grass, look + 20, 2, Rgb(0xB4DE84, 0.9f));
        if (look == 4)
            for (const Point p : {Point{9, 10}, {22, 14}, {13, 23}}) Flower(grass, p.x, p.y, Rgb(0xFFFFFF));
        if (look == 5)
            for (const Point p : {Point{10, 13}, {23, 9}, {21, 23}}) Flower(grass, p.x, p.y, Rgb(0xF4C542), Rgb(0xD9783A));
        if (look == 6)
            for (const Point p : {Point{9, 21}, {16, 10}, {24, 20}}) Flower(grass, p.x, p.y, Rgb(0xE77FA8));
        Add("grass" + std::to_string(look), std::move(grass), {"."});
    }

    AddSlot(Sand, "Sand", false, 1, [](Point p, float edge, int) {
        const float inside = edge - 3.5f - Wobble(p);
        if (inside < -1.6f) return Grass(p);
        if (inside < 0) return Mix(Grass(p), Rgb(0x5C8F4C), 0.55f);
        return Mix(Rgb(0xD8B67C), SandColour(p), inside / 3);
    });
    AddSlot(Path, "Path", false, 1, [](Point p, float edge, int) {
        const float inside = edge - 3 - Wobble(p);
        const Colour ground = Mix(Rgb(0xA98658), PathColour(p), inside / 3.5f);
        return inside < 0 ? Rgb(0x5C8F4C, std::clamp(1 + inside / 1.6f, 0.0f, 1.0f) * 0.6f) : ground;
    });
    constexpr int Waves = 4; // pictures
    AddSlot(Sea, "Sea", true, Waves, [](Point p, float edge, int frame) {
        const float time = Turn * float(frame) / Waves;
        const float inside = edge - 5 - Wobble(p) - 1.2f * std::sin(time);
        if (inside < -2.2f) return Rgb(0, 0);
        if (inside < 0) return Rgb(0xC9A873, 0.75f); // wet sand
        if (inside < 2) return Rgb(0xFFFFFF);
        const float ripple = std::sin(Turn * (2 * p.y + 0.8f * std::sin(Turn * p.x / Size) * 6) / Size + time) +
                             0.6f * std::sin(Turn * (p.x * 2 + p.y) / Size - time);
        const Colour water = Mix(Rgb(0x8CDCD6), Rgb(0x4FB3CB), (inside - 2) / 9);
        if (inside < 4.6f + 0.8f * std::sin(time + 1)) return Mix(Rgb(0xFFFFFF), water, 0.45f);
        return ripple > 1.25f ? Mix(water, Rgb(0xE8FBF8), 0.55f) : Mix(water, Rgb(0x3F9FBE), 0.12f * (1 - ripple));
    });
    AddSlot(DeepSea, "DeepSea", true, Waves, [](Point p, float edge, int frame) {
        const float time = Turn * float(frame) / Waves;
        const float inside = edge - 3 - Wobble(p);
        const float ripple = std::sin(Turn * (2 * p.y + 0.7f * std::sin(Turn * p.x / Size) * 6) / Size + time) +
                             0.6f * std::sin(Turn * (p.x * 2 + p.y) / Size - time);
        const Colour water = ripple > 1.3f ? Rgb(0x7FC8D8) : Mix(Rgb(0x3A8DB4), Rgb(0x2F7DA8), 0.5f * (1 - ripple));
        return Faint(water, std::clamp(inside / 9, 0.0f, 1.0f));
    });
}

void TileArt::AddNature() {
    Add("tree", Tree(Rgb(0xA8D672), Rgb(0x5FA856), Rgb(0x35725A), 11), {"^^", "^^", "##"});
    Add("autumn tree", Tree(Rgb(0xFAD673), Rgb(0xE8984A), Rgb(0xA8524A), 23), {"^^", "^^", "##"});
    Add("pine", Pine(), {"^^", "^^", "##"});
    Add("bush", Bush(), {"#"});
    Add("rock", Rock(), {"#"});
}

void TileArt::AddBuildings() {
    const std::vector<std::string> ways = {"^^^^^", "#####", "#####", "#####", "##.##"};
    Add("house", House(Rgb(0xD9604A), Rgb(0xFAEFD8), false), ways);
    Add("shop", House(Rgb(0x5A8FB0), Rgb(0xF6E6C8), true), ways);
    Add("lighthouse", Lighthouse(), {"^^^^", "^^^^", "^^^^", "^^^^", "^^^^", "^##^", "####", "####", "#.##"});
    Add("well", Well(), {"^^", "##", "##"});
    Add("sign", Sign(), {"#"});
    Add("barrel", Barrel(), {"#"});
    Add("crate", Crate(), {"#"});
    Add("fence", Fence(), {"#"});
    Add("lamp", LampPost(), {"^", "#"});
    Add("boat", Boat(), {"###", "###"});
    Add("planks", Planks(), {"."});
    Add("pier foot", PierFoot(), {"#"});
}

void TileArt::AddFurniture() {}

const Thing& TileArt::Find(std::string_view name) const { return things.find(name)->second.thing; }
int TileArt::Tile(std::string_view name) const { return things.find(name)->second.tile; }

TileSet TileArt::Set() const {
    TileSet finished = set;
    finished.name = "First steps";
    finished.fileNames[0] = "Tiles/Things.png";
    finished.tileFlags.resize(AutoTileSlots);
    finished.tileFlags.insert(finished.tileFlags.end(), flags.begin(), flags.end());
    finished.tileTags.resize(finished.tileFlags.size());
    return finished;
}

bool TileArt::Save(const std::string& folder) const {
    Canvas sheet(BaseTileColumns * Size, nextRow * Size);
    for (const auto& [name, placed] : things) sheet.Put(placed.thing.picture, 0, placed.tile / BaseTileColumns * Size);
    bool saved = sheet.Save(folder + "Tiles/Things.png");
    for (const auto& [slot, picture] : slots) saved &= picture.Save(folder + set.fileNames[size_t(slot)]);
    return saved;
}

// ---- Maps ----

MapData DrawMap(const TileArt& art, const MapDrawing& drawing) {
    MapState map;
    map.width = int(drawing.ground[0].size()), map.height = int(drawing.ground.size());
    for (std::vector<int32_t>& layer : map.layers) layer.assign(size_t(map.width * map.height), NoTile);

    const auto autoTile = [](int slot) { return (slot + 1) * AutoTileUnit; };
    for (int x = 0; x < map.width; ++x)
        for (int y = 0; y < map.height; ++y) {
            int32_t &first = map.Cell(0, x, y), &second = map.Cell(1, x, y), &third = map.Cell(2, x, y);
            const int chance = int(100 * Noise(x, y, 77));
            const int look = chance < 45 ? 0 : chance < 94 ? 1 + chance % 3 : 4 + chance % 3;
            first = art.Tile("grass" + std::to_string(look));
            switch (drawing.ground[size_t(y)][size_t(x)]) {
            case ',': first = art.Tile("grass" + std::to_string(4 + chance % 3)); break;
            case '-': second = autoTile(TileArt::Path); break;
            case 's': first = autoTile(TileArt::Sand); break;
            case '~': first = autoTile(TileArt::Sand), second = autoTile(TileArt::Sea); break;
            case 'w':
                first = autoTile(TileArt::Sand), second = autoTile(TileArt::Sea), third = autoTile(TileArt::DeepSea);
                break;
            case '=':
                first = autoTile(TileArt::Sand), second = autoTile(TileArt::Sea), third = art.Tile("planks");
                break;
            default: break;
            }
        }

    for (int y = 0; y < int(drawing.things.size()); ++y)
        for (int x = 0; x < int(drawing.things[size_t(y)].size()); ++x) {
            const auto name = drawing.names.find(drawing.things[size_t(y)][size_t(x)]);
            if (name == drawing.names.end()) continue;
            const Thing& thing = art.Find(name->second);
            const int rows = int(thing.ways.size()), columns = int(thing.ways[0].size()), tile = art.Tile(name->second);
            for (int row = 0; row < rows; ++row)
                for (int column = 0; column < columns; ++column) {
                    const int mapX = x + column, mapY = y - rows + 1 + row;
                    if (mapX >= map.width || mapY < 0) continue;
                    int32_t& lower = map.Cell(1, mapX, mapY);
                    int32_t& cell = lower == NoTile ? lower : map.Cell(2, mapX, mapY);
                    cell = tile + row * BaseTileColumns + column;
                }
        }

    for (int layer = 0; layer < 3; ++layer)
        for (int x = 0; x < map.width; ++x)
            for (int y = 0; y < map.height; ++y)
                if (int32_t& cell = map.Cell(layer, x, y); cell >= 2 * AutoTileUnit)
                    cell = cell / AutoTileUnit * AutoTileUnit + AutoTileShape(map, layer, x, y);

    MapData data{.header = {.width = map.width, .height = map.height}};
    data.layers = map.layers;
    return data;
}

} // namespace FirstSteps
