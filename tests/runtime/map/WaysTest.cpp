/*
 * Checks where somebody can walk, on small maps drawn with letters. Grid turns the letters into
 * tiles and flags, and WalkUntilRefused takes half steps until HalfStepFree says no. Positions
 * count half tiles, and a walker covers two by two of them.
 */
#include "runtime/map/MapDefinitions.h"
#include "runtime/map/TileGrid.h"

#include <gtest/gtest.h>

using namespace Tarnel;

namespace {

enum Tile { Grass, Wall, Ledge, Water, Bridge };

MapState Grid(const std::vector<std::string>& rows) {
    MapState map;
    map.width = int(rows[0].size());
    map.height = int(rows.size());
    // New flags are zero, which leaves grass open on all sides.
    map.tileFlags.resize(AutoTileSlots + 5);
    map.tileFlags[AutoTileSlots + Wall] = map.tileFlags[AutoTileSlots + Water] = TileClosed;
    map.tileFlags[AutoTileSlots + Ledge] = TileClosedDown;
    map.tileFlags[AutoTileSlots + Bridge] = 0;
    for (auto& layer : map.layers) layer.assign(size_t(map.width) * map.height, AutoTileUnit);
    for (int y = 0; y < map.height; ++y)
        for (int x = 0; x < map.width; ++x) switch (rows[y][x]) {
            case '.': map.Cell(0, x, y) = Grass; break;
            case '#': map.Cell(0, x, y) = Wall; break;
            case '_': map.Cell(0, x, y) = Ledge; break;
            case '~': map.Cell(0, x, y) = Water; break;
            // The bridge lies in the layer above the water, and its open flags must win over the
            // closed ones below.
            case '=': map.Cell(0, x, y) = Water, map.Cell(1, x, y) = Bridge; break;
            }
    return map;
}

// The limit of 100 steps ends the walk on a looping map, where the way may never be refused.
MapCell WalkUntilRefused(const MapState& map, MapCell cell, int direction) {
    for (int steps = 0; steps < 100 && HalfStepFree(map, cell.x, cell.y, direction); ++steps)
        cell = WrapCell(map, CellToward(cell, direction));
    return cell;
}

} // namespace

TEST(Ways, EndAtWallsLedgesWaterAndTheEdge) {
    const MapState wall = Grid({".....", ".....", "..#..", ".....", "....."});
    const MapState ledge = Grid({".....", ".....", ".._..", ".....", "....."});
    const MapState river = Grid({"..~..", "..=..", "..~.."});
    // Tile 2 covers the halves 4 and 5. Going right, the walker stops at 2, where he covers 2 and
    // 3, as one more half step would touch the wall. Going up, he may reach 5 and cover the wall's
    // lower half.
    const struct {
        const char* what;
        const MapState& map;
        MapCell from;
        int direction;
        MapCell to;
    } cases[] = {
        {"up to a wall, covering its foot", wall, {4, 6}, 8, {4, 5}},
        {"down onto a wall", wall, {4, 2}, 2, {4, 2}},
        {"right to a wall", wall, {0, 4}, 6, {2, 4}},
        {"left to a wall", wall, {8, 4}, 4, {6, 4}},
        {"past half a wall", wall, {3, 6}, 8, {3, 5}},
        {"across a wall's corner", wall, {2, 4}, 3, {2, 4}},
        {"half a tile over the upper edge", wall, {0, 4}, 8, {0, -1}},
        {"to the lower right corner", wall, {6, 6}, 3, {8, 8}},
        {"down over a ledge", ledge, {4, 0}, 2, {4, 4}},
        {"up over a ledge", ledge, {4, 8}, 8, {4, 5}},
        {"over a bridge", river, {0, 2}, 6, {8, 2}},
        {"into water", river, {0, 0}, 6, {2, 0}},
    };
    for (const auto& c : cases) {
        const MapCell reached = WalkUntilRefused(c.map, c.from, c.direction);
        EXPECT_EQ(std::pair(reached.x, reached.y), std::pair(c.to.x, c.to.y)) << c.what;
    }
}

TEST(Ways, GoOnOverTheEdgeOfALoopingMap) {
    MapState map = Grid({"...", "#..", "..."});
    map.loopX = 1;
    EXPECT_TRUE(HalfStepFree(map, 4, 0, 6));
    // Three tiles are the halves 0 to 5, so this step leads from 5 back to 0.
    EXPECT_TRUE(HalfStepFree(map, 5, 0, 6));
    // At 5 the walker would cover the halves 5 and 0, and the wall begins at 0.
    EXPECT_FALSE(HalfStepFree(map, 4, 2, 6)) << "a wall beyond the edge of the map must block the way";
    EXPECT_TRUE(ShareTile(map, {5, 0}, {0, 0}));
    EXPECT_FALSE(ShareTile(map, {4, 0}, {0, 0}));
    // Without the loop, 4 is the last place where the walker still fits on the map.
    map.loopX = 0;
    EXPECT_FALSE(HalfStepFree(map, 4, 0, 6));
}
