/*
 * Works out from the tile flags whether a character can take a half-tile step, and compares places
 * on maps that may loop. A step is split into straight moves of the feet, then into crossings from
 * one cell to the next, each of which reads the closed sides of the two tiles. Cells are passed on
 * unwrapped, since the lookup of a tile wraps them itself. Nothing is stored here, so each answer
 * follows the map's present layers and flags.
 */
#include "runtime/map/TileGrid.h"

#include "runtime/map/MapDefinitions.h"
#include "runtime/map/MapView.h"

namespace Tarnel {

namespace {

int OppositeBit(int way) {
    switch (way) {
    case TileClosedDown: return TileClosedUp;
    case TileClosedUp: return TileClosedDown;
    case TileClosedLeft: return TileClosedRight;
    default: return TileClosedLeft;
    }
}

// Whether one can go from a cell to its neighbour, across the side `way` of the first one's tile.
bool CellStepFree(const MapState& map, MapCell from, MapCell to, int way) {
    if (!IsCellInside(map, to.x, to.y)) return false;
    // The shift rounds down, so cells -1 and 0 count as different tiles on a looping map, where a
    // division would merge them.
    if (from.x >> 1 == to.x >> 1 && from.y >> 1 == to.y >> 1) return true; // inside one tile
    // A side closed on either tile blocks the crossing, so a wall needs to be marked on one of
    // them only.
    return !(WayBits(map, from.x, from.y) & way) && !(WayBits(map, to.x, to.y) & OppositeBit(way));
}

// Both feet go to another row of cells. No closed side may then lie between them.
bool RowStepFree(const MapState& map, MapCell leftFoot, int rows, int way) {
    // With the left foot at x = 1, the feet arrive in tile columns 0 and 1, and a closed side
    // between these stops the step. At x = 0 both arrive in one tile, and that last check passes.
    const MapCell rightFoot{leftFoot.x + 1, leftFoot.y};
    const MapCell left{leftFoot.x, leftFoot.y + rows}, right{rightFoot.x, rightFoot.y + rows};
    return CellStepFree(map, leftFoot, left, way) && CellStepFree(map, rightFoot, right, way) &&
           CellStepFree(map, left, right, TileClosedRight);
}

bool StraightHalfStepFree(const MapState& map, int x, int y, int direction) {
    // Sideways, only the leading foot is checked, because the other one moves into the cell that
    // this foot leaves.
    const int left = x, right = x + 1, feet = y + 1;
    switch (direction) {
    case 2: return RowStepFree(map, {left, feet}, 1, TileClosedDown);
    case 8: return RowStepFree(map, {left, feet}, -1, TileClosedUp);
    case 4: return CellStepFree(map, {left, feet}, {left - 1, feet}, TileClosedLeft);
    case 6: return CellStepFree(map, {right, feet}, {right + 1, feet}, TileClosedRight);
    }
    return false;
}

// 0 for tiles that the tile set doesn't know.
int TileFlagsOf(const MapState& map, int tileIndex) {
    return tileIndex >= 0 && size_t(tileIndex) < map.tileFlags.size() ? map.tileFlags[tileIndex] : 0;
}

} // namespace

int MapState::TileIndexAt(int x, int y, int layer) const {
    if (layer < 0 || layer > 2 || !IsCellInside(*this, x, y)) return -1;
    MapCell cell = WrapCell(*this, {x, y});
    return TileIndexOf(Cell(layer, cell.x / 2, cell.y / 2));
}

int MapState::TileTagAt(int x, int y) const {
    // The uppermost tag other than 0 wins, whether or not its tile decides the way.
    for (int layer = 2; layer >= 0; --layer) {
        int index = TileIndexAt(x, y, layer);
        if (index >= 0 && size_t(index) < tileTags.size() && tileTags[index] != 0) return tileTags[index];
    }
    return 0;
}

bool IsCellInside(const MapState& map, int x, int y) {
    if (map.width < 1 || map.height < 1) return false;
    // The test for negative values is needed because -1 / 2 is 0, which would pass as the first
    // tile.
    return (map.loopX || (x >= 0 && x / 2 < map.width)) && (map.loopY || (y >= 0 && y / 2 < map.height));
}

int WayFlags(const MapState& map, int x, int y) {
    for (int layer = 2; layer >= 0; --layer) {
        int index = map.TileIndexAt(x, y, layer);
        int flags = TileFlagsOf(map, index);
        // Index 0 marks an empty cell, so the search goes on below it, as it does below tiles with
        // the see-below bit. If no layer decides, no side is closed.
        if (index > 0 && !(flags & TileSeeBelowBit)) return flags;
    }
    return 0;
}

int WayBits(const MapState& map, int x, int y) { return WayFlags(map, x, y) & TileClosed; }

MapCell CellToward(MapCell cell, int direction) {
    static constexpr int StepX[10] = {0, -1, 0, 1, -1, 0, 1, -1, 0, 1};
    static constexpr int StepY[10] = {0, 1, 1, 1, 0, 0, 0, -1, -1, -1};
    // Directions outside 0 to 9 leave the cell where it is, as 0 and 5 do.
    int index = direction >= 0 && direction < 10 ? direction : 0;
    return {cell.x + StepX[index], cell.y + StepY[index]};
}

bool HalfStepFree(const MapState& map, int x, int y, int direction) {
    // Splits a diagonal: 7 gives 8 and 4, 3 gives 2 and 6.
    int vertical = direction <= 3 ? 2 : 8, horizontal = direction % 3 == 1 ? 4 : 6;
    if (direction == vertical || direction == 4 || direction == 6)
        return StraightHalfStepFree(map, x, y, direction);
    if (direction < 1 || direction > 9 || direction == 5) return false;
    MapCell aside = CellToward({x, y}, horizontal), along = CellToward({x, y}, vertical);
    return StraightHalfStepFree(map, x, y, vertical) &&
           StraightHalfStepFree(map, along.x, along.y, horizontal) &&
           StraightHalfStepFree(map, x, y, horizontal) &&
           StraightHalfStepFree(map, aside.x, aside.y, vertical);
}

std::array<int64_t, 2> WayBetween(const MapState& map, MapCell from, MapCell to) {
    // Widened before subtracting, so that distant cells can't overflow.
    const int64_t dx = int64_t(to.x) - from.x, dy = int64_t(to.y) - from.y;
    return {map.loopX ? ShortestWay(dx, 2 * map.width) : dx,
            map.loopY ? ShortestWay(dy, 2 * map.height) : dy};
}

bool ShareTile(const MapState& map, MapCell a, MapCell b) {
    // The feet are one cell below y: y = 3 and y = 4 both give row 2.
    const auto row = [](MapCell cell) { return (int64_t(cell.y) + 1) >> 1; };
    int64_t rows = row(a) - row(b);
    // At height 10, y = 19 puts the feet on row 10, which is row 0 again.
    if (map.loopY && map.height > 0) rows %= map.height;
    return rows == 0 && std::abs(WayBetween(map, a, b)[0]) < 2;
}

} // namespace Tarnel
