/*
 * Merges characters and upper tile rows into one list, drawn from first to last. The screen is cut
 * into sub-rows a few pixels high: a character in sight takes the sub-row of its feet, a tile row
 * that of its lower edge. Sorting by layer and then by sub-row gives the order. A wide view adds
 * an offset, so that visible rows above the top count from 0.
 */
#include "runtime/shell/DrawOrder.h"

#include <algorithm>

namespace Tarnel {
namespace {

// The tile row to draw after the characters of a sub-row.
int TileRowBehind(int subRow, int subRows, int offset, int stepHeight, const MapSight& sight) {
    // With 32-pixel chips in 8 sub-rows and `cameraY` at 40, sub-row 6 is screen pixel 24 and map
    // pixel 64, the lower edge of tile row 1: 6 / 8 + (40 - 4) / 32 = 1.
    const int row = (subRow - offset) / subRows;
    int tileRow = row + (sight.cameraY - stepHeight) / sight.chipSize;
    // Division rounds towards zero, so (0 - 4) / 32 gives 0 where -1 is needed.
    if (sight.cameraY >= 0 && sight.cameraY < stepHeight)
        --tileRow;
    else if (subRow < offset)
        tileRow = row + sight.cameraY / sight.chipSize - 1;
    if (tileRow < 0 && sight.loops && sight.mapHeight > 0)
        tileRow = (tileRow % sight.mapHeight + sight.mapHeight) % sight.mapHeight;
    return tileRow < 0 ? NoTileRow : tileRow;
}

} // namespace

std::vector<DrawItem> OrderDraws(std::span<const DrawnCharacter> characters, const MapSight& sight) {
    // A tile row is sorted in steps of a few pixels.
    const int subRows = sight.chipSize == 48 ? 12 : 8;
    const int stepHeight = std::max(1, sight.chipSize / subRows);
    const int screenRows = sight.screenHeight / sight.chipSize, zoom = std::max(1, sight.zoom);

    int sortedRows = (sight.mapHeight + 1) * subRows;
    if (sight.mapHeight <= screenRows) sortedRows += 2 * subRows;
    if (sight.loops) sortedRows = std::max(sortedRows, (sight.rowsDown + 3) * subRows);
    int rowsInSight = screenRows + 2, walkedRows = screenRows + 30, offset = 0;
    if (sight.wide) {
        const int zoomedRows = sight.screenHeight * 100 / zoom / sight.chipSize;
        offset = std::max(1, -sight.topRow) * subRows;
        rowsInSight = std::max(rowsInSight, zoomedRows + 200 / zoom);
        walkedRows = std::max(walkedRows, zoomedRows + 3000 / zoom);
    }
    const int rows = std::min(offset + 1 + sortedRows, walkedRows * subRows);

    struct Place {
        DrawLayer layer;
        int row;
        DrawItem item;
    };
    std::vector<Place> places;
    places.reserve(characters.size() + size_t(rows / subRows) + 1);
    for (const DrawnCharacter& character : characters) {
        int row = character.sortY / stepHeight;
        // Below the last row of a looping map stand its people again, and the tallest are seen from far
        // below.
        row = sight.loops ? std::min(row, sortedRows - 1) : row % sortedRows;
        // The player is exempt from this limit, however far below the screen.
        const int lastRow = subRows * (character.imageHeight / sight.chipSize + rowsInSight);
        const bool inSight = row <= lastRow || character.item.kind == DrawKind::Player;
        if (row + offset >= 0 && row + offset < rows && inSight)
            places.push_back({character.layer, row + offset, character.item});
    }
    // First sub-row on a tile edge: `cameraY` 40 with steps of 4 pixels gives (8 - 10 % 8) % 8 =
    // 6.
    const int phase = (subRows - sight.cameraY / stepHeight % subRows) % subRows;
    for (int row = phase; row < rows; row += subRows)
        places.push_back({DrawLayer::Among,
                          row,
                          {DrawKind::UpperTiles, TileRowBehind(row, subRows, offset, stepHeight, sight)}});

    // Must be stable: characters were added before the tiles, so at an equal sub-row the tiles
    // cover them, and later characters cover earlier ones.
    std::stable_sort(places.begin(), places.end(), [](const Place& a, const Place& b) {
        return a.layer != b.layer ? a.layer < b.layer : a.row < b.row;
    });
    std::vector<DrawItem> order;
    order.reserve(places.size());
    for (const Place& place : places) order.push_back(place.item);
    return order;
}

} // namespace Tarnel
