/*
 * Paints the map images from formulas instead of stored pictures. Each colour function answers for
 * a place inside one cell, measured from 0 to 1, and PaintCell samples it for the pixels of a cell
 * in a larger sheet. Because of that the same art comes out at any chip size. PaintMapImages
 * builds the sheets one after the other and hands them to WritePicture.
 */
#include "authoring/MapArt.h"

#include "authoring/PictureFiles.h"

#include <cmath>
#include <functional>

namespace Authoring {

namespace {

// The colour at a place in one cell; `x` and `y` go from 0 to 1.
using Paint = std::function<uint32_t(double x, double y)>;

constexpr uint32_t Clear = 0;

// Samples at pixel centres, so `x` and `y` stay strictly between 0 and 1: a cell two pixels wide
// asks at 0.25 and 0.75. The cell must lie inside the picture, as the index isn't checked.
void PaintCell(Picture& picture, int left, int top, int width, int height, const Paint& paint) {
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            picture.pixels[size_t(top + y) * picture.width + left + x] =
                paint((x + 0.5) / width, (y + 0.5) / height);
}

// The pixels start at 0, which is the same as Clear.
Picture Empty(int width, int height) {
    return {width, height, std::vector<uint32_t>(size_t(width) * height)};
}

bool InOval(double x, double y, double middleX, double middleY, double radiusX, double radiusY) {
    const double dx = (x - middleX) / radiusX, dy = (y - middleY) / radiusY;
    return dx * dx + dy * dy < 1;
}

// Tiles without a case are fully transparent, as is the space around Trunk and Tree. The oval of
// Tree would reach down to 1.15, so the lower edge of the cell cuts it off.
uint32_t TileColour(int tile, double x, double y) {
    const bool isLightSquare = (x < 0.5) == (y < 0.5);
    switch (tile) {
    case Floor: return isLightSquare ? 0xFF5C9E4A : 0xFF549542;
    case Wall:
        return y < 0.15 || std::fmod(x * 2 + (y < 0.6), 1.0) < 0.12 || std::abs(y - 0.6) < 0.06 ? 0xFF555566
                                                                                                : 0xFF8888A0;
    case OneWayUp: return y > 0.75 ? 0xFF6B4A2A : 0xFF66A852;
    case Flowers:
        return InOval(x, y, 0.3, 0.3, 0.15, 0.15) || InOval(x, y, 0.7, 0.7, 0.15, 0.15) ? 0xFFF0D040
                                                                                        : 0xFF5C9E4A;
    case Trunk: return x > 0.35 && x < 0.65 ? 0xFF70482A : Clear;
    case Tree: return InOval(x, y, 0.5, 0.6, 0.5, 0.55) ? 0xFF2A6A30 : Clear;
    case Roof: return y > 0.1 ? 0xFFB04030 : 0xFF702018;
    default: return Clear;
    }
}

// The pictures of an auto-tile have a shore wherever another tile begins.
uint32_t WaterColour(int digit, int frame, double x, double y) {
    // Digit 0 has a shore all around, 1 at left and right, 2 above and below, 3 in the corners
    // only, and 4 none.
    const bool atSide = x < 0.2 || x > 0.8, atEdge = y < 0.2 || y > 0.8;
    const bool isShore = digit == 0   ? atSide || atEdge
                         : digit == 1 ? atSide
                         : digit == 2 ? atEdge
                                      : digit == 3 && atSide && atEdge;
    if (isShore) return 0xFFD8C080;
    // Four slanted lines per cell. The sum grows by whole numbers across a cell, by 1 in x and 4
    // in y, so the lines meet at the borders of neighbouring cells. Frame 1 shifts them by half
    // their spacing, an eighth of the cell.
    return std::fmod(y * 4 + x + frame * 0.5, 1.0) < 0.15 ? 0xFF90C0F0 : 0xFF3070C0;
}

// A head over a body; the eyes show where it looks, and a foot is lifted while it walks.
uint32_t PersonColour(int row, int column, bool walks, uint32_t coat, double x, double y) {
    constexpr double EyeX[] = {0.5, 0.35, 0.65, 0.5}; // down, left, right, up
    // The tests run from front to back: the eye must come before the head and the head before the
    // coat, or it would be painted over. Row 3 looks away, so it gets no eye and a head in the
    // colour of hair.
    if (row != 3 && InOval(x, y, EyeX[row], 0.32, 0.08, 0.05)) return 0xFF202020;
    if (InOval(x, y, 0.5, 0.28, 0.3, 0.22)) return row == 3 ? 0xFF604020 : 0xFFF0C8A0;
    if (x > 0.25 && x < 0.75 && y > 0.45 && y < 0.85) return coat;
    const bool leftFoot = x > 0.28 && x<0.45, rightFoot = x> 0.55 && x < 0.72;
    // Column 0 lifts the left foot, column 2 the right one, and column 1 keeps both down. With 48
    // pixels of height, a foot that ends at 0.92 stops four pixels above the others.
    const double leftEnd = walks && column == 0 ? 0.92 : 1, rightEnd = walks && column == 2 ? 0.92 : 1;
    return (leftFoot && y > 0.8 && y < leftEnd) || (rightFoot && y > 0.8 && y < rightEnd) ? 0xFF303048
                                                                                          : Clear;
}

// One row for each direction and one column for each step. A figure is half as tall again as a
// tile: chip size 32 gives cells of 32 x 48.
void PaintPerson(const std::string& path, int chipSize, int columns, uint32_t coat) {
    const int height = chipSize * 3 / 2;
    Picture sheet = Empty(columns * chipSize, 4 * height);
    for (int row = 0; row < 4; ++row)
        for (int column = 0; column < columns; ++column) {
            // A sheet of three columns holds walking steps only. With six, columns 0 to 2 stand
            // still and 3 to 5 walk, and `column % 3` picks the step in both.
            const bool walks = columns == 3 || column >= 3;
            PaintCell(sheet, column * chipSize, row * height, chipSize, height,
                      [&](double x, double y) { return PersonColour(row, column % 3, walks, coat, x, y); });
        }
    WritePicture(path, sheet);
}

} // namespace

// The file names are put right behind `dataFolder`, so it must end with a separator.
void PaintMapImages(const std::string& dataFolder, int chipSize) {
    Picture tiles = Empty(8 * chipSize, 2 * chipSize);
    for (int tile = 0; tile < TestTileCount; ++tile)
        PaintCell(tiles, tile % 8 * chipSize, tile / 8 * chipSize, chipSize, chipSize,
                  [&](double x, double y) { return TileColour(tile, x, y); });
    WritePicture(dataFolder + "Tiles.png", tiles);

    // Digits go down and frames go across, one cell each.
    Picture water = Empty(2 * chipSize, 5 * chipSize);
    for (int digit = 0; digit < 5; ++digit)
        for (int frame = 0; frame < 2; ++frame)
            PaintCell(water, frame * chipSize, digit * chipSize, chipSize, chipSize,
                      [&](double x, double y) { return WaterColour(digit, frame, x, y); });
    WritePicture(dataFolder + "Water.png", water);

    PaintPerson(dataFolder + "HeroTX.png", chipSize, 6, 0xFFC03030);
    PaintPerson(dataFolder + "Person.png", chipSize, 3, 0xFF3060C0);

    Picture sky = Empty(320, 240), mist = Empty(320, 240);
    // Opaque, and brighter towards the bottom. The darker blue covers the first tenth of each
    // eighth of the width, so a line four pixels wide stands every 40 pixels and makes scrolling
    // visible.
    PaintCell(sky, 0, 0, 320, 240, [](double x, double y) {
        return 0xFF000000 | uint32_t(60 + 120 * y) << 16 | uint32_t(100 + 100 * y) << 8 |
               (x * 8 - int(x * 8) < 0.1 ? 160u : 230u);
    });
    // White everywhere, with only the alpha changing: 127, about half, inside the oval and 0
    // outside.
    PaintCell(mist, 0, 0, 320, 240, [](double x, double y) {
        return uint32_t(127 * InOval(x, y, 0.5, 0.5, 0.4, 0.3)) << 24 | 0xFFFFFF;
    });
    WritePicture(dataFolder + "Sky.png", sky);
    WritePicture(dataFolder + "Mist.png", mist);
}

} // namespace Authoring
