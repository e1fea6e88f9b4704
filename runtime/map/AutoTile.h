// Auto-tiles: tiles whose four quarters follow their neighbours. A shape code has one digit for each quarter
// (upper left, upper right, lower left, lower right): 0 corner, 1 side, 2 upper or lower edge, 3 inner
// corner, 4 full.
#pragma once

#include <array>

namespace Tarnel {

struct MapState;

// The shape code that fits the neighbours of the auto-tile at (x, y) of a layer. Places outside the map count
// as the same auto-tile.
int AutoTileShape(const MapState& map, int layer, int x, int y);

// The digits of a shape code, in the order above. Digits above 4 count as 4.
std::array<int, 4> AutoTileDigits(int shape);

// What scripts read of an auto-tile: for `kind` 0 to 3 a digit of its shape code, for 4 the whole code, for 5
// its slot. -1 when `tile` is no auto-tile. With `half`, x and y count half tiles.
int AutoTilePieceAt(int kind, int tile, int x, int y, int layer, bool half);

} // namespace Tarnel
