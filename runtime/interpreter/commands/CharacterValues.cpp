/*
 * Looks up one number about a character on the map, such as its place, facing, page or graphic.
 * CharacterValue finds the map event behind the character, if there is one, and picks the answer
 * by `kind`, with helpers for values that depend on the screen, on motion or on the active page.
 * No character gives -1, an unknown kind 0.
 */
#include "runtime/base/GameGlobals.h"
#include "runtime/data/BasicData.h"
#include "runtime/data/MapFile.h"
#include "runtime/interpreter/commands/VariablePlus.h"
#include "runtime/map/CharacterMovement.h"
#include "runtime/map/CharacterSprite.h"
#include "runtime/map/GameMap.h"
#include "runtime/map/MapDefinitions.h"
#include "runtime/map/TileGrid.h"

#include <algorithm>

namespace Tarnel {
namespace {

// CharacterValue receives these as plain numbers, so their order is fixed: one inserted in the
// middle would shift all that follow.
enum Kind {
    TileX,
    TileY,
    HalfTileX,
    HalfTileY,
    Height,
    Facing,
    OnScreenX,
    OnScreenY,
    Shadow,
    GroundTag,
    Id,
    IsOnScreen,
    PageNumber,
    StartTrigger,
    PageByte1,
    PageByte2,
    ShownPattern,
    IsMoving,
    ChipColumns,
    ChipRows,
    ChipCells,
    CellWidth,
    CellHeight
};

// Wraps a place around the edges of a looping map. On other maps every place is inside already.
int Wrap(int64_t value, int size) { return size > 0 ? Wrapped(value, size) : 0; }

// Compares unscaled pixels. With a 640 by 480 screen, scale 2 and tiles of 16, x must lie between
// -16 and 336 and y between -16 and 272, limits excluded; the lower edge has one tile more.
bool StandsOnScreen(const Game_Character& character) {
    const GameValues& values = Game().values;
    const Game_Map& map = Game().map;
    const int tile = values.chipSize, scale = std::max(values.screenScale, 1);
    // A map without width would mean a division by zero. The remainder keeps its sign, so places
    // left of the screen stay negative.
    const int x = map.width > 0 ? character.ScreenX(true) % (map.width * tile) : 0;
    const int y = map.height > 0 ? character.ScreenY(true) % (map.height * tile) : 0;
    return -tile < x && x < values.screenWidth / scale + tile && -tile < y &&
           y < values.screenHeight / scale + 2 * tile;
}

bool Moves(const Game_Character& character) {
    if (character.IsPlayer()) return character.IsInMotion() || character.jumpLeft > 0;
    return character.UpdateIsMoving();
}

// Values that only map events with an active page have.
int32_t PageValue(const Game_Event* event, int kind) {
    const EventPage* page = event ? event->ActivePage() : nullptr;
    switch (kind) {
    // Pages count from 0 inside and from 1 in the answer.
    case PageNumber: return event ? event->activePage + 1 : 0;
    case StartTrigger:
        if (!event) return 0;
        // An event without an active page answers -1 from data version 230 on and 0 before.
        return page ? event->TriggerKind() : Game().basicData.DataVersion() >= 230 ? -1 : 0;
    default: {
        const size_t place = kind == PageByte1 ? 1 : 2;
        // Either byte is given only if the page has at least three; otherwise the answer is 0.
        return page && page->extraBytes.size() >= 3 ? page->extraBytes[place] : 0;
    }
    }
}

} // namespace

int32_t CharacterValue(Game_Character* character, int kind) {
    if (!character) return -1;
    const Game_Map& map = Game().map;
    const Game_Event* event = character->id >= 0 ? map.FindEvent(character->id) : nullptr;
    // Characters for which no map event is found count as shown, events only while they have an
    // active page.
    const bool shown = !event || event->ActivePage();
    switch (kind) {
    // Positions are kept in half tiles: x 7 is tile 3, and HalfTileX gives the 7 itself, wrapped
    // at twice the map's width.
    case TileX: return Wrap(character->x / 2, map.width);
    case TileY: return Wrap(character->y / 2, map.height);
    case HalfTileX: return Wrap(character->x, map.width * 2);
    case HalfTileY: return Wrap(character->y, map.height * 2);
    case Height: return character->height;
    case Facing: return character->direction;
    case OnScreenX: return character->ScreenX(map.loopX);
    case OnScreenY: return character->ScreenY(map.loopY);
    case Shadow: return character->extraBytes.empty() ? -1 : character->extraBytes[0];
    case GroundTag: return character->TileTag();
    case Id: return character->id;
    case IsOnScreen: return StandsOnScreen(*character);
    case PageNumber:
    case StartTrigger:
    case PageByte1:
    case PageByte2: return PageValue(event, kind);
    case ShownPattern:
        return shown ? SheetColumn(character->layout, PatternCount(), character->pattern,
                                   character->IsInMotion())
                     : 0;
    case IsMoving: return shown && Moves(*character);
    case ChipColumns: return ChipOf(*character).columns;
    case ChipRows: return ChipOf(*character).rows;
    case ChipCells: return ChipOf(*character).cells;
    case CellWidth: return ChipOf(*character).cellWidth;
    case CellHeight: return ChipOf(*character).cellHeight;
    default: return 0;
    }
}

} // namespace Tarnel
