/*
 * Answers reads and writes of variable addresses with the values of the running game. Each call
 * looks at the kind of the address first: system variables and system strings go on to the
 * numbered functions, and any other kind is taken as a character that CharacterOf looks up on the
 * current map. When no character is found, a read gives a default and a write is dropped.
 */
#include "runtime/variables/LiveValues.h"

#include "runtime/base/GameGlobals.h"
#include "runtime/map/GameMap.h"
#include "runtime/presentation/state/SystemState.h"
#include "runtime/variables/SystemStrings.h"
#include "runtime/variables/SystemVariables.h"

#include <algorithm>

namespace Tarnel {

namespace {

using enum AddressKind;

// An event's owner is its id on the map. Party members are found under negative ids that count
// down from -2, so owner 0 becomes -2 and owner 1 becomes -3.
Game_Character* CharacterOf(const VariableAddress& place) {
    return Game().map.FindCharacter(place.kind == EventValue ? place.owner : -2 - place.owner);
}

int32_t ReadCharacter(const Game_Character& character, CharacterSlot slot) {
    using enum CharacterSlot;
    switch (slot) {
    // Positions are held in half tiles, and a tile read drops the half: x = 7 reads as tile 3.
    // Writing tile 3 sets x to 6.
    case TileX: return character.x / 2;
    case TileY: return character.y / 2;
    case CellX: return character.x;
    case CellY: return character.y;
    case Height: return character.height;
    case Shadow: return character.Shadow();
    case Direction: return character.direction;
    case OffsetX: return character.offsetX;
    case OffsetY: return character.offsetY;
    default: return 0;
    }
}

// Characters without diagonal pictures turn to the nearest direction that they have.
int16_t DirectionFor(const Game_Character& character, int32_t direction) {
    // Without diagonals, 7 and 9 become 8 for the player and followers but 2 for an event, while
    // 1, 3 and 5 become 2 for all. With diagonals only 5 changes, to 2. Values outside 1 to 9 are
    // clamped first, so 0 counts as 1.
    direction = std::clamp(direction, 1, 9);
    if (character.HasDiagonals()) return direction == 5 ? 2 : static_cast<int16_t>(direction);
    if (direction % 2 == 0) return static_cast<int16_t>(direction);
    const bool isEvent = !character.IsPlayer() && !character.IsFollower();
    return direction >= 7 && !isEvent ? 8 : 2;
}

void WriteShadow(Game_Character& character, int32_t shadow) {
    character.SetShadow(shadow);
    SystemState& state = Game().state;
    if (character.IsPlayer()) state.partyShadow = static_cast<int16_t>(shadow);
    // Follower ids start at -3, so id -3 gives entry 0 and id -5 entry 2. An entry that the list
    // doesn't have yet is skipped; the list isn't grown here.
    const size_t follower = -3 - character.id;
    if (character.IsFollower() && follower < state.followerShadows.size())
        state.followerShadows[follower] = shadow;
}

void WriteCharacter(Game_Character& character, CharacterSlot slot, int32_t value) {
    using enum CharacterSlot;
    switch (slot) {
    case TileX: character.x = value * 2; break;
    case TileY: character.y = value * 2; break;
    case CellX: character.x = value; break;
    case CellY: character.y = value; break;
    case Height: character.height = value; break;
    case Shadow: WriteShadow(character, value); break;
    case Direction: character.direction = DirectionFor(character, value); break;
    // MoveByPixels gets a distance, not a target: going from offset 5 to 12 passes 7.
    case OffsetX: character.MoveByPixels(value - character.offsetX, 0); break;
    case OffsetY: character.MoveByPixels(0, value - character.offsetY); break;
    default: break;
    }
}

} // namespace

int32_t LiveValues::CurrentMap() const { return Game().map.mapId; }

int32_t LiveValues::ReadValue(const VariableAddress& place, const SystemState& state) {
    // Only system variables use the state that was passed in; characters come from the running
    // game whichever state that is.
    if (place.kind == SystemVariable) return ReadSystemVariable(state, place.slot);
    if (const Game_Character* character = CharacterOf(place))
        return ReadCharacter(*character, CharacterSlot(place.slot));
    // A missing party member reads as -1, a missing event as 0.
    return place.kind == PartyValue ? -1 : 0;
}

void LiveValues::WriteValue(const VariableAddress& place, SystemState& state, int32_t value) {
    if (place.kind == SystemVariable) return WriteSystemVariable(state, place.slot, value);
    if (Game_Character* character = CharacterOf(place))
        WriteCharacter(*character, CharacterSlot(place.slot), value);
}

std::optional<std::string> LiveValues::ReadText(const VariableAddress& place) {
    if (place.kind == SystemString) return ReadSystemString(place.slot);
    const Game_Character* character = CharacterOf(place);
    if (character && place.IsGraphic()) return character->graphicFile;
    return std::nullopt;
}

void LiveValues::WriteText(const VariableAddress& place, std::string_view text) {
    if (place.kind == SystemString) return WriteSystemString(place.slot, text);
    Game_Character* character = CharacterOf(place);
    if (character && place.IsGraphic()) character->SetGraphicFile(text);
}

} // namespace Tarnel
