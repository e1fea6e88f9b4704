/*
 * Lets scripts change tile flags, switch the tile set and fill a rectangle of the map. Chip
 * numbers pass through ChipOperand, which brings constants and variables to one kind of tileset
 * index. A fill turns that index into a cell value, writes the area and then reshapes the
 * auto-tiles around it. Operands out of range leave the map as it is.
 */
#include "runtime/interpreter/commands/MapTiles.h"
#include "runtime/base/ChipNumber.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/data/BasicData.h"
#include "runtime/data/TileSets.h"
#include "runtime/interpreter/Commands.h"
#include "runtime/interpreter/Interpreter.h"
#include "runtime/interpreter/Operands.h"
#include "runtime/map/AutoTile.h"
#include "runtime/map/GameMap.h"
#include "runtime/presentation/state/SystemState.h"

#include <algorithm>

namespace Tarnel {
namespace {

constexpr int32_t AllChips = -1'000'000;
constexpr int32_t FullShape = 4444;

bool HasOldChipIndices() { return Game().basicData.DataVersion() < 230 || Game().basicData.isUtf8 != 1; }

// Constants are chip numbers of the editor, variables hold tileset indices.
int32_t ChipOperand(const Game_Interpreter& self, int32_t operand) {
    const int32_t value = ReadIntOperand(self, operand);
    return operand < FirstAddress ? ConvertChipNumber(value) : AdaptChipIndexFromScript(value);
}

// Auto-tiles are stored as slot plus one times the unit, with the shape in the remainder, and
// other tiles as their index less AutoTileSlots. Chip 0 thus becomes AutoTileUnit + 4444.
int32_t CellOf(int32_t chip) {
    return chip < AutoTileSlots ? (chip + 1) * AutoTileUnit + FullShape : chip - AutoTileSlots;
}

struct TileArea {
    int left, top, right, bottom; // `right` and `bottom` are inside
};

// Auto-tiles on the edge of the area and around it follow their new neighbours.
void ReshapeAround(Game_Map& map, int layer, const TileArea& area) {
    for (int x = std::max(area.left - 1, 0); x <= std::min(area.right + 1, map.width - 1); ++x) {
        for (int y = std::max(area.top - 1, 0); y <= std::min(area.bottom + 1, map.height - 1); ++y) {
            // Cells strictly inside have only neighbours of the same fill, so their full shape
            // already fits.
            if (x > area.left && x < area.right && y > area.top && y < area.bottom) continue;
            int32_t& cell = map.Cell(layer, x, y);
            const int32_t slot = cell / AutoTileUnit;
            // Slot 1 is chip 0, which has no shape to adapt.
            if (slot >= 2) cell = slot * AutoTileUnit + AutoTileShape(map, layer, x, y);
        }
    }
}

} // namespace

// With older data 15 stays 15, while 16 becomes 32, the first index after the auto-tile slots.
int32_t AdaptChipIndexFromScript(int32_t index) {
    return HasOldChipIndices() && index >= 16 ? index + 16 : index;
}

int32_t AdaptChipIndexToScript(int32_t index) {
    if (!HasOldChipIndices() || index < 16) return index;
    return index < AutoTileSlots ? -1 : index - 16;
}

bool CmdChangeChipSetting(Game_Interpreter& self, const EventCommand& command) {
    Game_Map& map = Game().map;
    Game().values.tileTablesChanged = true;
    if (command.arg(1) == AllChips) {
        map.tileFlags = map.baseTileFlags;
        return true;
    }
    // Added in 64 bits so that the extra 1 can't overflow before the range check.
    const int64_t index = int64_t(ChipOperand(self, command.arg(1))) + (Game().state.tileDrawMode == 1);
    if (index >= 0 && index < std::ssize(map.tileFlags)) map.tileFlags[index] = command.arg(2);
    return true;
}

bool CmdChangeTileSet(Game_Interpreter& self, const EventCommand& command) {
    const int32_t number = ReadIntOperand(self, command.arg(1));
    if (number < 0 || number >= std::ssize(Game().tileSets.tileSets)) return true;
    Game().map.ApplyTileSet(number);
    Game().values.tileTablesChanged = true;
    return true;
}

bool CmdFillMapChips(Game_Interpreter& self, const EventCommand& command) {
    Game_Map& map = Game().map;
    const auto value = [&](int n) { return ReadIntOperand(self, command.arg(n)); };
    const int32_t layer = value(1) - 1, x = value(2), y = value(3), width = value(4), height = value(5);
    const int32_t chip = ChipOperand(self, command.arg(6));
    if (layer < 0 || layer > 2 || chip < 0 || chip >= std::ssize(map.tileFlags)) return true;
    if (x < 0 || x >= map.width || y < 0 || y >= map.height || width < 1 || height < 1) return true;

    // Cuts the area at the map's edge: x = 18 and width 5 on a map 20 wide end at column 19.
    const TileArea area = {x, y, x + std::min(width, map.width - x) - 1,
                           y + std::min(height, map.height - y) - 1};
    for (int column = area.left; column <= area.right; ++column)
        for (int row = area.top; row <= area.bottom; ++row) map.Cell(layer, column, row) = CellOf(chip);
    // Shapes depend on neighbouring cells, so the whole area must be filled first.
    ReshapeAround(map, layer, area);
    return true;
}

} // namespace Tarnel
