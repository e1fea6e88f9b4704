/*
 * Checks the arithmetic that picks a part of an image: the cell of a character sheet for a
 * direction and step, and the shape of an auto tile for its neighbours. Both are plain functions,
 * so no game or screen is needed.
 */
#include "runtime/map/AutoTile.h"
#include "runtime/map/CharacterSprite.h"
#include "runtime/map/GameMap.h"

#include <gtest/gtest.h>

using namespace Tarnel;

TEST(CharacterSheet, ShowsTheCellOfLayoutDirectionAndMotion) {
    // Rows go down, left, right, up. With 5 patterns, direction 6 is row 2, so pattern 0 is cell 2
    // * 5 + 0 = 10. Diagonals double the columns: direction 9, pattern 2 is 3 * 6 + 3 + 2 = 23.
    const struct {
        int layout, patterns;
        bool diagonals;
        int direction, pattern;
        bool inMotion;
        int cell;
    } cases[] = {
        {0, 3, false, 2, 1, false, 1}, {0, 3, false, 8, 2, true, 11}, {0, 5, false, 6, 0, true, 10},
        {0, 3, false, 7, 0, false, 9}, {0, 3, false, 3, 0, false, 0}, {1, 3, false, 4, 2, false, 4},
        {1, 3, false, 4, 2, true, 7},  {2, 3, false, 4, 1, false, 7}, {2, 3, false, 4, 1, true, 10},
        {0, 3, true, 4, 1, false, 7},  {0, 3, true, 1, 1, false, 4},  {0, 3, true, 9, 2, false, 23},
        {-1, 3, false, 2, 2, true, 0},
    };
    for (const auto& c : cases) {
        const int column = SheetColumn(c.layout, c.patterns, c.pattern, c.inMotion);
        EXPECT_EQ(SheetCell(c.layout, c.patterns, c.diagonals, c.direction, column), c.cell)
            << "layout " << c.layout << " direction " << c.direction << " pattern " << c.pattern;
    }
}

TEST(AutoTile, TakesItsShapeFromItsNeighbours) {
    MapState map;
    map.width = map.height = 5;
    constexpr int32_t Slot = 6 * AutoTileUnit;
    const auto fill = [&](int left, int top, int size) {
        map.layers[0].assign(25, 7);
        for (int x = left; x < left + size; ++x)
            for (int y = top; y < top + size; ++y) map.Cell(0, x, y) = Slot + 1234; // old shapes don't count
    };
    fill(2, 2, 1);
    EXPECT_EQ(AutoTileShape(map, 0, 2, 2), 0);
    fill(0, 0, 1);
    // One digit per quarter: upper left, upper right, lower left, lower right. 0 means no like
    // neighbour, 1 above or below, 2 beside, 3 both, 4 the diagonal as well. Beyond the edge
    // counts as alike, hence 4, 1, 2, 0.
    EXPECT_EQ(AutoTileShape(map, 0, 0, 0), 4120);
    fill(1, 1, 3);
    EXPECT_EQ(AutoTileShape(map, 0, 2, 2), 4444);
    EXPECT_EQ(AutoTileShape(map, 0, 1, 1), 214);
    EXPECT_EQ(AutoTileShape(map, 0, 2, 1), 2244);
    map.Cell(0, 1, 1) = 7;
    EXPECT_EQ(AutoTileShape(map, 0, 2, 2), 3444);
    // Digits above 4 are lowered to 4, as the 9 is here.
    EXPECT_EQ(AutoTileDigits(3912), (std::array{3, 4, 1, 2}));
}
