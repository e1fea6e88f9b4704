/*
 * Paints the walls and furniture of a room and hands them over as a list of named pictures, each
 * with marks that tell where one can walk. A picture function makes a fresh canvas, paints it from
 * back to front and returns it, so the order of the calls inside it decides what covers what. The
 * functions share nothing but the tile size and three wood tones and don't depend on each other's
 * order. Indoors calls them while it builds the list, and there the rows of marks have to fit the
 * size of each canvas in tiles.
 */
#include "samples/first-steps/Scenery.h"

namespace FirstSteps {
namespace {

// Canvases are sized by this, but the coordinates below are plain numbers for a tile of 32, like
// the door mat's box from 0 to 32. Another tile size would need them redrawn.
constexpr int Size = TileSize;
constexpr Colour Wood = Rgb(0xC08A5A), DarkWood = Rgb(0x855744), PaleWood = Rgb(0xDDAE7A);

// A wall, two tiles high, that can be continued on both sides.
Canvas Wall() {
    Canvas wall(Size, 2 * Size);
    // The boxes run from -2 to 34, past both sides of the tile, so that their ends stay out of the
    // picture and neighbouring walls join without a seam.
    wall.Fill(Box(-2, 0, 34, 64), Down(6, Rgb(0xE7D3B0), 40, Rgb(0xF7E9CC)));
    // The stripes at 4 to 12 and 20 to 28 repeat every 16 pixels; the next tile begins with one at
    // 36, so the pattern goes on evenly. The panelling covers their lower ends.
    for (const float x : {0.0f, 16.0f}) wall.Fill(Box(x + 4, 8, x + 12, 64), Rgb(0xEBCFA8, 0.55f));
    for (const float x : {8.0f, 24.0f})
        for (const float y : {18.0f, 34.0f}) wall.Fill(Circle(x, y, 1.6f), Rgb(0xD98A78, 0.6f));
    wall.Fill(Box(-2, 0, 34, 8), Down(0, Rgb(0x6A4238), 8, Rgb(0x8A5B42)));
    wall.Fill(Box(-2, 8, 34, 11), Rgb(0x4A2E33, 0.35f));
    wall.Fill(Box(-2, 46, 34, 64), Wood);
    for (const float x : {0.0f, 8.0f, 16.0f, 24.0f}) wall.Fill(Box(x, 49, x + 1.2f, 61), DarkWood);
    wall.Fill(Box(-2, 46, 34, 49), PaleWood);
    wall.Fill(Box(-2, 61, 34, 64), DarkWood);
    return wall;
}

Canvas IndoorWindow() {
    Canvas window(2 * Size, 2 * Size);
    window.Solid(Box(8, 12, 56, 44, 2), Rgb(0x8A5B42), Rgb(0x6A4238), 1);
    window.Fill(Box(11, 15, 53, 41), Down(15, Rgb(0x7CC4E4), 41, Rgb(0xD8F2EE)));
    window.Fill(Blob({{11, 36}, {20, 32}, {30, 35}, {42, 31}, {53, 35}, {53, 41}, {11, 41}}), Rgb(0x6FB36A));
    window.Fill(Polygon({{18, 41}, {32, 15}, {39, 15}, {25, 41}}), Rgb(0xFFFFFF, 0.35f));
    // The bars come after the view and the glare to lie in front of them, and reach one pixel over
    // the pane on each side so that no gap shows at the frame.
    window.Fill(Box(31, 14, 33, 42) | Box(10, 27, 54, 29), Rgb(0x8A5B42));
    for (const float side : {-1.0f, 1.0f}) {
        // The curtains hang around x = 8 and x = 56, and their hems swing outward: from -1 to 6 on
        // the left and from 57 to 64 on the right.
        const float x = 32 + side * 24;
        window.Solid(Blob({{x - 6, 9},
                           {x + 6, 9},
                           {x + 4 + side * 3, 30},
                           {x + side * 5 + 3, 48},
                           {x + side * 5 - 4, 48},
                           {x - 4, 30}}),
                     Rgb(0xE77F78), Rgb(0xA94E62), 2.4f);
    }
    // The rod is painted last because it hides the upper ends of the curtains.
    window.Solid(Box(2, 7, 62, 10.5f, 1.5f), PaleWood, DarkWood, 1);
    return window;
}

Canvas Bed() {
    Canvas bed(2 * Size, 3 * Size);
    bed.Shadow(Box(6, 20, 62, 92, 4), 3, 0.35f);
    bed.Solid(Box(4, 6, 60, 34, 5), Wood, DarkWood, 3);
    bed.Solid(Box(6, 20, 58, 88, 4), Rgb(0xFBF6EA), Rgb(0xCFC3D2), 3);
    bed.Solid(Box(13, 22, 51, 40, 7), Rgb(0xFFFFFF), Rgb(0xC9C4DC), 4, 1.5f);
    const Shape quilt = Box(5, 44, 59, 89, 4);
    bed.Solid(quilt, Rgb(0x5FA3B8), Rgb(0x3C6F90), 4, 1.5f);
    // Three rows of four diamonds: i = 5 is column 1 of row 1, at x = 26 and y = 69. As a row has
    // an even number of them, the two colours form columns, not a chequerboard.
    for (int i = 0; i < 12; ++i) {
        const float x = 13 + 13 * float(i % 4), y = 57 + 12 * float(i / 4);
        bed.Fill(Polygon({{x, y - 4}, {x + 4, y}, {x, y + 4}, {x - 4, y}}),
                 i % 2 ? Rgb(0xF6D98A) : Rgb(0xE98A78));
    }
    bed.Solid(Box(5, 44, 59, 51, 3), Rgb(0xF7EFE0), Rgb(0xCDBDC4), 2);
    bed.Solid(Box(4, 86, 60, 95, 3), Wood, DarkWood, 2);
    return bed;
}

Canvas Table() {
    Canvas table(3 * Size, 2 * Size);
    table.Shadow(Box(8, 30, 92, 62, 4), 3, 0.35f);
    for (const float x : {8.0f, 80.0f}) table.Solid(Box(x, 40, x + 8, 61, 1), DarkWood, Rgb(0x5E3C38), 2);
    // Only the strip from 41 to 48 of this box stays visible under the paler one that follows; it
    // makes the front edge of the table top. Both hide the upper ends of the legs.
    table.Solid(Box(4, 10, 92, 48, 5), Wood, DarkWood, 4);
    table.Solid(Box(4, 10, 92, 41, 5), PaleWood, Rgb(0xB98258), 2);
    for (const float y : {18.0f, 26.0f, 34.0f}) table.Fill(Box(9, y, 87, y + 1), Rgb(0xB98258, 0.8f));
    table.Solid(Oval(30, 26, 11, 7), Rgb(0xFFFFFF), Rgb(0xC4BCD4), 2); // soup
    table.Fill(Oval(30, 25.5f, 8, 4.6f), Rgb(0xE98A4A));
    table.Solid(Blob({{56, 27}, {60, 19}, {70, 18}, {76, 25}, {72, 32}, {60, 33}}), Rgb(0xD89A56),
                Rgb(0x9A6038), 4); // bread
    for (const float x : {62.0f, 67.0f}) table.Fill(Stroke({{x, 21}, {x + 3, 25}}, 1.4f), Rgb(0xF6D9A0));
    return table;
}

Canvas Stool() {
    Canvas stool(Size, Size);
    stool.Shadow(Oval(17, 26, 10, 4), 2, 0.35f);
    for (const float x : {8.0f, 20.0f}) stool.Solid(Box(x, 18, x + 4, 28), DarkWood, Rgb(0x5E3C38), 1);
    stool.Solid(Oval(16, 16, 11, 6.5f), Rgb(0xE77F78), Rgb(0xA94E62), 3);
    return stool;
}

Canvas Shelf() {
    Canvas shelf(2 * Size, 2 * Size + 16);
    shelf.Shadow(Box(6, 66, 62, 80, 3), 3, 0.35f);
    shelf.Solid(Box(3, 4, 61, 77, 2), Wood, DarkWood, 2);
    constexpr Colour Spines[] = {Rgb(0xD9604A), Rgb(0x5A8FB0), Rgb(0xE9B04A),
                                 Rgb(0x6FAE6A), Rgb(0x8C6BA8), Rgb(0xF0E4CC)};
    for (int row = 0; row < 3; ++row) {
        // The three compartments start at 8, 30 and 52 and are 20 high, which leaves boards of 2
        // pixels between them.
        const float top = 8 + 22 * float(row);
        shelf.Fill(Box(6, top, 58, top + 20), Rgb(0x5A3A38));
        float x = 7;
        // The loop ends by the place reached, not by a number of books, so it relies on the width
        // never falling to zero. Noise from 0 to 1 gives widths of 4 to 7 and heights of 13 to 18,
        // which fit under the next board.
        for (int i = 0; x < 52; ++i) {
            const float width = 4 + 3 * Noise(i, row, 4), height = 13 + 5 * Noise(i, row, 5);
            // A low value leaves a gap; x still moves on below, so the gap is as wide as the book
            // would have been.
            if (Noise(i, row, 6) > 0.18f) {
                // The factor 5.99 keeps the index within the six colours: even a noise of 1 gives
                // 5.
                shelf.Solid(Box(x, top + 20 - height, x + width, top + 20, 0.8f),
                            Spines[int(Noise(i, row, 7) * 5.99f)], Rgb(0x4A3050), 0.8f);
                shelf.Fill(Box(x + 1.2f, top + 24 - height, x + width - 1.2f, top + 25 - height),
                           Rgb(0xFFF0C8, 0.8f));
            }
            x += width;
        }
    }
    return shelf;
}

Canvas Stove() {
    Canvas stove(2 * Size, 3 * Size);
    stove.Shadow(Box(8, 80, 62, 94, 3), 3, 0.4f);
    stove.Solid(Box(25, 0, 39, 42, 1), Rgb(0x7A7890), Rgb(0x4D4B68), 4);
    stove.Solid(Box(4, 36, 60, 92, 5), Rgb(0xB98A7A), Rgb(0x7E5660), 5);
    // Nine tiles in three rows: i = 4 lies at 23.6 to 40.6 across and 56 to 71 down. The fire
    // opening is painted over the middle ones later.
    for (int i = 0; i < 9; ++i)
        stove.Outline(Box(6 + 17.6f * float(i % 3), 40 + 16 * float(i / 3), 23 + 17.6f * float(i % 3),
                          55 + 16 * float(i / 3), 2),
                      Rgb(0x7E5660, 0.5f));
    stove.Solid(Box(3, 33, 61, 42, 2), Rgb(0x5C5A78), Rgb(0x3C3A58), 2);
    stove.Solid(Box(17, 56, 47, 90, 13), Rgb(0x3C2A38), Rgb(0x2A1B2C), 1);
    // Three flames on one base line at y = 88, with tips 25, 16.5 and 8.5 pixels above it. The
    // largest has to come first or it would hide the others. The first pair is spelled out because
    // the bare braces after it take their type from it.
    for (const auto& [size, colour] :
         {std::pair{1.0f, Rgb(0xE8663A)}, {0.66f, Rgb(0xF8B04A)}, {0.34f, Rgb(0xFFF0A8)}})
        stove.Fill(Blob({{32 - 10 * size, 88},
                         {32 - 9 * size, 88 - 10 * size},
                         {32 - 4 * size, 88 - 15 * size},
                         {32, 88 - 25 * size},
                         {32 + 5 * size, 88 - 14 * size},
                         {32 + 10 * size, 88 - 9 * size},
                         {32 + 9 * size, 88}}),
                   colour);
    stove.Solid(Oval(32, 32, 13, 8), Rgb(0x8A90A8), Rgb(0x585E80), 4); // a pot
    stove.Fill(Oval(32, 29, 10, 4), Rgb(0xE9B04A));
    return stove;
}

Canvas Plant() {
    Canvas plant(Size, Size + 16);
    plant.Shadow(Oval(18, 43, 9, 3), 2, 0.35f);
    for (const float turn : {-1.0f, -0.5f, 0.0f, 0.5f, 1.0f}) {
        // The square bends the outer leaves down: their tips lie at y = 18, the middle one at 10.
        // All of them start at (16, 32), which the pot covers afterwards.
        const float x = 16 + 12 * turn, y = 10 + 8 * turn * turn;
        plant.Solid(Blob({{16, 32}, {(16 + x) / 2 - 3, 20}, {x, y}, {(16 + x) / 2 + 3, 22}}), Rgb(0x63AB62),
                    Rgb(0x38785C), 2);
    }
    plant.Solid(Polygon({{7, 29}, {25, 29}, {22, 44}, {10, 44}}), Rgb(0xD98258), Rgb(0x98504A), 3);
    return plant;
}

Canvas DoorMat() {
    Canvas mat(Size, Size);
    mat.Fill(Box(0, 0, 32, 32), Down(0, Rgb(0xC99B66), 32, Rgb(0xFFF3C8)));
    mat.Solid(Box(2, 5, 30, 25, 2), Rgb(0x7FA86A), Rgb(0x4F7858), 2);
    mat.Outline(Box(5, 8, 27, 22, 1), Rgb(0xE8E2B0), 1.4f);
    return mat;
}

Canvas Painting() {
    // As tall as the wall, though only 15 to 38 is painted, so that the frame hangs above the
    // panelling, which starts at 46.
    Canvas painting(Size, 2 * Size);
    painting.Solid(Box(2, 15, 30, 38, 1), Rgb(0xE0B050), Rgb(0x9C6A38), 1.4f);
    painting.Fill(Box(5, 18, 27, 35), Down(18, Rgb(0xF7B58A), 30, Rgb(0xF6E2B8)));
    painting.Fill(Box(5, 29, 27, 35), Rgb(0x4F9FB8));
    painting.Fill(Polygon({{17, 29}, {18, 21}, {21, 21}, {22, 29}}), Rgb(0xFFFFFF));
    painting.Fill(Polygon({{17, 21}, {19.5f, 18.4f}, {22, 21}}), Rgb(0xD9533F));
    return painting;
}

} // namespace

// Each string is a row of tiles from the top, each character one tile, and '#' blocks the way. A
// canvas that ends in half a tile still needs a full row: the shelf is 80 pixels high and has
// three. The braced list copies its elements into the vector, so a Thing must be copyable.
std::vector<Thing> Indoors() {
    return {
        {"wall", Wall(), {"#", "#"}},
        {"window", IndoorWindow(), {"##", "##"}},
        {"painting", Painting(), {"#", "#"}},
        {"plant", Plant(), {"^", "#"}},
        {"table", Table(), {"###", "###"}},
        {"bed", Bed(), {"##", "##", "##"}},
        {"stove", Stove(), {"##", "##", "##"}},
        {"shelf", Shelf(), {"##", "##", "##"}},
        {"stool", Stool(), {"."}},
        {"mat", DoorMat(), {"."}},
        {"void", Canvas(Size, Size), {"#"}}, // nobody walks where nothing is
    };
}

} // namespace FirstSteps
