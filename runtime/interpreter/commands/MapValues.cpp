/*
 * Answers a script's question about one place on the map, such as its tag, event, passability,
 * tile or flags. MapPlaceValue brings whole and half tile positions to half tiles, then uses the
 * ranges of Kind to pick a helper and the layer or piece it needs. Tile indices go back through
 * AdaptChipIndexToScript so that games with older data see their own numbering. A position outside
 * the map may show a warning, but the value is still read.
 */
#include "library/text/FormatText.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/data/BasicData.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/interpreter/ScriptState.h"
#include "runtime/interpreter/commands/MapTiles.h"
#include "runtime/interpreter/commands/VariablePlus.h"
#include "runtime/map/AutoTile.h"
#include "runtime/map/GameMap.h"
#include "runtime/map/MapDefinitions.h"

#include <algorithm>

namespace Tarnel {
namespace {

enum Kind {
    TagThere,
    EventThere,
    IsClosed,
    IsClosedOrTaken,
    UppermostTile,
    LayerTile,          // to 7, by layer
    LayerTag = 8,       // to 10
    AutoTilePiece = 11, // to 16
    LayerFlags = 17,    // to 19
    AfterLast = 20
};

constexpr int AutoTilePieceKinds = 6;

// A place in half tiles. A whole tile is given by its upper left half tile.
struct Place {
    int x, y;
    bool half;

    int TileIndex(int layer) const { return Game().map.TileIndexAt(x, y, layer); }
};

int TagOf(int tileIndex) {
    const auto& tags = Game().map.tileTags;
    return tileIndex >= 0 && size_t(tileIndex) < tags.size() ? tags[tileIndex] : 0;
}

// For half tiles with data up to version 202, the first tag that isn't 0 counts, searching from
// the top layer down. Otherwise the map decides.
int TagAt(const Place& place) {
    if (!place.half || Game().basicData.DataVersion() > 202) return Game().map.TileTagAt(place.x, place.y);
    for (int layer = 2; layer >= 0; --layer)
        if (const int tag = TagOf(place.TileIndex(layer))) return tag;
    return 0;
}

// Events stand on half tiles. For a whole tile both sides are halved, so an event at x = 7 matches
// a place at x = 6. The first match in list order wins, and -1 means none.
int EventAt(const Place& place) {
    for (const Game_Event& event : Game().map.events) {
        const bool there = place.half ? event.x == place.x && event.y == place.y
                                      : event.x / 2 == place.x / 2 && event.y / 2 == place.y / 2;
        if (there && event.eraseLeft == -1) return event.id;
    }
    return -1;
}

bool IsOpen(const Place& place) {
    const Game_Map& map = Game().map;
    if (place.half) return map.IsCellPassable(place.x, place.y);
    const bool halfSteps = Game().basicData.Byte(HalfTileByte) != 0;
    // With half steps on, the half tile above must be passable too.
    return map.IsPassable(place.x, place.y, 0) && (!halfSteps || map.IsPassable(place.x, place.y - 1, 0));
}

// Layer 0 is the fallback and its index isn't tested, so callers must cope with one outside the
// range.
int TopLayer(const Place& place, int lowestIndex, int highestIndex) {
    for (int layer = 2; layer > 0; --layer) {
        const int index = place.TileIndex(layer);
        if (index >= lowestIndex && index <= highestIndex) return layer;
    }
    return 0;
}

int TagInLayer(const Place& place, int layer) {
    if (place.half) return TagOf(place.TileIndex(layer));
    const Game_Map& map = Game().map;
    // Looks only at the two lower half tiles of a whole tile and takes the larger tag.
    return std::max(TagOf(map.TileIndexAt(place.x, place.y + 1, layer)),
                    TagOf(map.TileIndexAt(place.x + 1, place.y + 1, layer)));
}

int AutoTileValue(const Place& place, int kind) {
    const int layer = TopLayer(place, 1, AutoTileSlots - 1);
    const int tile = place.TileIndex(layer);
    const int piece = AutoTilePieceAt(kind, tile, place.half ? place.x : place.x / 2,
                                      place.half ? place.y : place.y / 2, layer, place.half);
    // The last kind yields a tile index, so it alone needs converting for scripts.
    return kind == AutoTilePieceKinds - 1 ? AdaptChipIndexToScript(piece) : piece;
}

// The flags of a tile, such as its closed sides, packed into one number for scripts.
int FlagsInLayer(const Place& place, int layer) {
    const auto& flags = Game().map.tileFlags;
    const int index = place.TileIndex(layer);
    // -1 tells a missing tile from one whose flags are all 0.
    if (index < 0 || size_t(index) >= flags.size()) return -1;
    const int32_t bits = flags[index];
    // Bit 4 goes to bit 0, bits 8 and 9 to bits 1 and 2, and bits 6 and 7 to bits 3 and 4. For
    // example, 0x150 gives 1 + 2 + 8 = 11.
    return (bits >> 4 & 1) | (bits >> 8 & 3) << 1 | (bits >> 6 & 3) << 3;
}

void WarnOutside(int32_t x, int32_t y, int width, int height) {
    bool& warned = Scripts().warnedOfPlaceOutside;
    const GameValues& values = Game().values;
    if (warned || !values.testPlayFlag || values.positionErrorStop || Game().basicData.DataVersion() < 230)
        return;
    if (x >= 0 && x < width && y >= 0 && y < height) return;
    warned = true;
    ShowRuntimeError(GetMessageText("【変数操作+】ﾃｽﾄﾌﾟﾚｲ専用ｴﾗｰ：指定した「位置」は画面外です "
                                    "(動作は可、このｴﾗｰは1度だけ表示されます)"),
                     ReRuv::FormatText(GetMessageText("指定した位置 X %d Y %d  （マップ限界 X %d  Y %d）"), x,
                                       y, width, height),
                     ExecutionPointText());
}

} // namespace

int32_t MapPlaceValue(int kind, int32_t x, int32_t y, bool half) {
    const int factor = half ? 2 : 1;
    WarnOutside(x, y, Game().map.width * factor, Game().map.height * factor);
    // The whole tile (3, 4) becomes the half tile (6, 8); half tile positions stay as given. The
    // warning above needs the script's own units, so it comes before this.
    const Place place = {x * (2 / factor), y * (2 / factor), half};
    // The distance from the start of a range is the layer or piece: kind 18 asks for the flags of
    // layer 1.
    if (kind >= LayerFlags && kind < AfterLast) return FlagsInLayer(place, kind - LayerFlags);
    if (kind >= AutoTilePiece && kind < LayerFlags) return AutoTileValue(place, kind - AutoTilePiece);
    if (kind >= LayerTag && kind < AutoTilePiece) return TagInLayer(place, kind - LayerTag);
    if (kind >= LayerTile && kind < LayerTag)
        return AdaptChipIndexToScript(place.TileIndex(kind - LayerTile));
    switch (kind) {
    case TagThere: return TagAt(place);
    case EventThere: return EventAt(place);
    case IsClosed: return !IsOpen(place);
    case IsClosedOrTaken: return !IsOpen(place) || !Game().map.IsCellFreeOfEvents(place.x, place.y);
    case UppermostTile: return AdaptChipIndexToScript(place.TileIndex(TopLayer(place, 1, INT32_MAX)));
    default: return 0;
    }
}

} // namespace Tarnel
