/*
 * Turns the neighbours of an auto-tile into a four-digit shape code, and takes stored codes apart
 * again. A map cell holds both parts in one number: divided by AutoTileUnit it tells the slot, and
 * its last four digits are the code.
 */
#include "runtime/map/AutoTile.h"

#include "runtime/base/GameGlobals.h"
#include "runtime/map/TileGrid.h"

#include <algorithm>

namespace Tarnel {

namespace {

int QuarterDigit(bool vertical, bool horizontal, bool diagonal) {
    if (vertical && horizontal) return diagonal ? 4 : 3;
    return vertical ? 1 : horizontal ? 2 : 0;
}

} // namespace

int AutoTileShape(const MapState& map, int layer, int x, int y) {
    const int slot = map.Cell(layer, x, y) / AutoTileUnit;
    const auto isSame = [&](int dx, int dy) {
        const int nx = x + dx, ny = y + dy;
        if (nx < 0 || ny < 0 || nx >= map.width || ny >= map.height) return true;
        return map.Cell(layer, nx, ny) / AutoTileUnit == slot;
    };
    // A quarter depends on the two sides and the diagonal that touch it. If just the upper left
    // diagonal differs, the code is 3444.
    const auto digit = [&](int dx, int dy) {
        return QuarterDigit(isSame(0, dy), isSame(dx, 0), isSame(dx, dy));
    };
    return digit(-1, -1) * 1000 + digit(1, -1) * 100 + digit(-1, 1) * 10 + digit(1, 1);
}

std::array<int, 4> AutoTileDigits(int shape) {
    const auto digit = [&](int unit) { return std::min(shape / unit % 10, 4); };
    return {digit(1000), digit(100), digit(10), digit(1)};
}

int AutoTilePieceAt(int kind, int tile, int x, int y, int layer, bool half) {
    const MapState& map = Game().map;
    // Whole tiles are doubled first, so that both units pass the same bounds check and wrap.
    const int halfX = half ? x : 2 * x, halfY = half ? y : 2 * y;
    if (tile < 1 || tile >= AutoTileSlots || layer < 0 || layer > 2 || !IsCellInside(map, halfX, halfY))
        return -1;
    const MapCell cell = WrapCell(map, {halfX, halfY});
    const int32_t value = map.Cell(layer, cell.x / 2, cell.y / 2);
    // One unit is subtracted for the slot, so smaller values have none to report.
    if (value < 2 * AutoTileUnit) return -1;
    constexpr std::array<int, 4> Units = {1000, 100, 10, 1};
    const int shape = value % 10000;
    if (kind >= 0 && kind < 4) return shape / Units[kind] % 10;
    if (kind == 4) return shape;
    return kind == 5 ? value / AutoTileUnit - 1 : -1;
}

} // namespace Tarnel
