// Auto-tiles: tiles whose four quarters follow their neighbours. A shape code has one digit for each quarter
// (upper left, upper right, lower left, lower right): 0 corner, 1 side, 2 upper or lower edge, 3 inner
// corner, 4 full.
#pragma once

#include <array>

namespace Tarnel {

struct MapState;

// The shape that the auto-tile on a tile of a layer should have. What lies outside the map counts as the
// same.
int AutoTileShape(const MapState& map, int layer, int x, int y);

// The digits of a shape code, in the order above. What is no such digit counts as full.
std::array<int, 4> AutoTileDigits(int shape);

// For scripts: kinds 0 to 3 a digit, 4 the shape code, 5 the slot of a cell; -1 when `tile` is no auto-tile.
// With `half`, x and y count half tiles.
int AutoTilePieceAt(int kind, int tile, int x, int y, int layer, bool half);

} // namespace Tarnel
