// Where one can walk, by the tiles alone, and who meets whom. Places are cells of half a tile. A character's
// square covers 2 x 2 of them; its feet, the part that has to fit, stand on the lower two.
#pragma once

#include "runtime/map/GameMap.h"

namespace Tarnel {

// Brings a value into 0 to size - 1, as positions on a looping map.
constexpr int Wrapped(int64_t value, int size) { return int((value % size + size) % size); }

// The index into flags and tags that a map cell's value stands for; -1 when there can be no such tile.
constexpr int TileIndexOf(int32_t value) {
    if (value < 0) return -1;
    if (value < AutoTileUnit) return value + AutoTileSlots;
    int slot = value / AutoTileUnit - 1;
    return slot < AutoTileSlots ? slot : -1;
}

// Cells of half a tile; looping maps wrap them into the map.
bool IsCellInside(const MapState& map, int x, int y);
inline MapCell WrapCell(const MapState& map, MapCell cell) {
    if (map.loopX && map.width > 0) cell.x = Wrapped(cell.x, 2 * map.width);
    if (map.loopY && map.height > 0) cell.y = Wrapped(cell.y, 2 * map.height);
    return cell;
}
// The `TileFlag`s of the uppermost tile there that decides where one can walk, and its closed sides.
int WayFlags(const MapState& map, int x, int y);
int WayBits(const MapState& map, int x, int y);

// The neighbour cell in a direction of the numeric keypad.
MapCell CellToward(MapCell cell, int direction);

// Whether a character that stands at (x, y) can go on by half a tile. A diagonal step needs both ways round
// the corner to be free.
bool HalfStepFree(const MapState& map, int x, int y, int direction);

// How far it is from one cell to another, across and down, by the shorter way round on looping maps.
std::array<int64_t, 2> WayBetween(const MapState& map, MapCell from, MapCell to);

// Whether two characters share a tile: their feet are on the same row of tiles and overlap across.
bool ShareTile(const MapState& map, MapCell a, MapCell b);

} // namespace Tarnel
