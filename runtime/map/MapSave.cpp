/*
 * Writes the map and the player as a plain sequence of fields and reads them back in the same
 * order. The `Exchange` templates fix that order for both directions; the rest must be changed in
 * writer and reader together. Running jumps, scrolls and erases are stored as finished, and tile
 * flags as differences from the tile set. The readers reset their target first and bring many
 * values into range. A wrong mark, count or size makes the reader fail, and the target can then be
 * partly filled.
 */
#include "runtime/map/MapSave.h"

#include "runtime/base/GameGlobals.h"
#include "runtime/data/SaveFields.h"
#include "runtime/data/TileSets.h"
#include "runtime/map/GameMap.h"
#include "runtime/map/GamePlayer.h"
#include "runtime/map/MapDefinitions.h"
#include "runtime/presentation/state/SystemState.h"

#include <utility>

namespace Tarnel {

namespace {

constexpr int32_t MapMark = 0x3150414D;    // "MAP1"
constexpr int32_t PlayerMark = 0x31594C50; // "PLY1"

// Serves as the cap in `WriteCharacter` and as the limit for the count in `ReadCharacter`, so both
// must use the same number.
constexpr int MaximumOverlays = 5;

// The smallest stored sizes, to compare counts with the bytes that are left.
constexpr size_t SmallestText = 5, SmallestCharacter = 90, SmallestEvent = SmallestCharacter + 9;

// These values are part of the save format: changing one gives existing saves another meaning.
enum StateBit : uint8_t { SteppingBit = 1, MaskedBit = 2, RouteBit = 4, ResolvedBit = 8 };

// Holds a character's switches as two bytes, so that `ExchangeHead` can pass them on like other
// fields. `Unpack` reverses the constructor.
struct PackedBits {
    uint8_t options = 0, states = 0;

    PackedBits() = default;
    explicit PackedBits(const Game_Character& character) {
        // The place in `CharacterOptions` is the bit number, so the order of that list belongs to
        // the save format too. Options 0 and 2 give 1 + 4 = 5. The byte has room for eight.
        for (size_t i = 0; i < CharacterOptions.size(); ++i)
            options |= (character.*CharacterOptions[i] != 0) << i;
        states = uint8_t((character.stepping ? SteppingBit : 0) | (character.masked ? MaskedBit : 0) |
                         (character.forcedRunning ? RouteBit : 0) |
                         (character.operandsResolved ? ResolvedBit : 0));
    }
    void Unpack(Game_Character& character) const {
        for (size_t i = 0; i < CharacterOptions.size(); ++i)
            character.*CharacterOptions[i] = options >> i & 1;
        character.stepping = states & SteppingBit ? 1 : 0;
        character.masked = states & MaskedBit ? 1 : 0;
        character.forcedRunning = states & RouteBit ? 1 : 0;
        character.operandsResolved = states & ResolvedBit ? 1 : 0;
    }
};

// Reads or writes a character's fields up to its graphic file. `ExchangeEffects` does the last ones, behind
// the lists.
template <class Fields, class Character, class Bits>
void ExchangeHead(Fields& fields, Character& c, Bits& bits) {
    fields(0, c.id, c.x, c.y, c.offsetX, c.offsetY, c.height, c.stepLeftX, c.stepLeftY);
    fields(0, c.direction, c.rememberedDirection, c.opacity);
    fields(0, c.pattern, c.basePattern, c.displayMode, c.moveKind, c.animationSpeed, c.moveSpeed,
           c.moveFrequency);
    // The bits have to come before the lists, because `ReadCharacter` learns from them whether a
    // forced route follows.
    fields(0, bits.options, bits.states, c.fixedCell);
    fields.Text32(0, c.graphicFile);
}

template <class Fields, class Character>
void ExchangeEffects(Fields& fields, Character& c) {
    fields(0, c.swing.amplitudeX, c.swing.amplitudeY, c.swing.count, c.swing.period);
    fields(0, c.cycle.colour, c.cycle.mode, c.cycle.period);
}

void WriteCharacter(SaveWriter& writer, const Game_Character& character) {
    // The changes for the save go into a copy, so that the live character finishes its jump
    // undisturbed.
    Game_Character saved = character;
    if (saved.jumpLeft > 0) saved.stepLeftX = saved.stepLeftY = 0; // saved as landed
    const PackedBits bits(saved);
    WrittenFields fields(writer);
    ExchangeHead(fields, saved, bits);
    const size_t overlays = std::min<size_t>(saved.overlayFiles.size(), MaximumOverlays);
    writer.U8(uint8_t(overlays));
    for (size_t i = 0; i < overlays; ++i) writer.Text32(saved.overlayFiles[i]);
    // The count is stored in one byte, so whatever follows the first 255 bytes is left out.
    const size_t byteCount = std::min<size_t>(saved.extraBytes.size(), UINT8_MAX);
    writer.U8(uint8_t(byteCount));
    writer.Bytes({saved.extraBytes.data(), byteCount});
    writer.I32(saved.ownStep);
    writer.I32(saved.routeWait);
    // The reader decides by the same bit whether step and route follow. If the two conditions
    // differed, everything behind would be read from the wrong place.
    if (saved.forcedRunning) {
        writer.I32(saved.forcedStep);
        WriteMoveRoute(writer, saved.forcedRoute);
    }
    ExchangeEffects(fields, saved);
}

// Brings values from a damaged save back into their limits.
void Limit(Game_Character& c) {
    c.direction = std::clamp<int16_t>(c.direction, 1, 9);
    // Out of range becomes -1, not the nearest direction: 12 gives -1 where `direction` would give
    // 9.
    if (c.rememberedDirection < 1 || c.rememberedDirection > 9) c.rememberedDirection = -1;
    c.opacity = std::clamp<int16_t>(c.opacity, 0, 255);
    c.pattern = std::min<uint8_t>(c.pattern, 4);
    c.basePattern = std::min<uint8_t>(c.basePattern, 4);
    c.moveKind = std::min<uint8_t>(c.moveKind, MoveTowardPlayer);
    c.animationSpeed = LimitedSpeed(c.animationSpeed);
    c.moveSpeed = LimitedSpeed(c.moveSpeed);
    c.moveFrequency = LimitedSpeed(c.moveFrequency);
    // The steps are checked only at the lower end. `RunOwnRoute` starts over when the place lies
    // behind the end of its route, and `RunForcedRoute` takes such a place as the end.
    c.ownStep = std::max(0, c.ownStep);
    c.forcedStep = std::max(0, c.forcedStep);
}

void ReadCharacter(SaveReader& reader, Game_Character& character) {
    // Resets only the character part, even of an event, so the fields that `ReadMapState` has just
    // read into the event stay.
    character = {};
    PackedBits bits;
    ReadFields fields(reader);
    ExchangeHead(fields, character, bits);
    // Has to come before the test of `forcedRunning` below.
    bits.Unpack(character);
    // Hands over a copy, so that the setter doesn't get a reference to the field it works on.
    character.SetGraphicFile(std::string(character.graphicFile));
    const int overlays = reader.CheckCount(reader.U8(), SmallestText, MaximumOverlays);
    for (int i = 0; i < overlays; ++i) character.overlayFiles.push_back(reader.Text32());
    // The span doesn't own its bytes, so they are copied into the character.
    const std::span<const uint8_t> bytes = reader.Bytes(reader.U8());
    character.extraBytes.assign(bytes.begin(), bytes.end());
    character.ownStep = reader.I32();
    character.routeWait = reader.I32();
    if (character.forcedRunning) {
        character.forcedStep = reader.I32();
        ReadMoveRoute(reader, character.forcedRoute);
    }
    ExchangeEffects(fields, character);
    Limit(character);
}

template <class Fields, class Map>
void ExchangeView(Fields& fields, Map& map) {
    fields(0, map.viewX, map.viewY, map.viewOffsetX, map.viewOffsetY);
    // A zoom under way is stored by its target alone, and a shake without its `time`, so its swing
    // starts anew after loading.
    fields(0, map.zoom.x, map.zoom.y, map.zoom.percent);
    for (auto& shake : map.shakes) fields(0, shake.strength, shake.speed, shake.left);
    fields(0, map.tileSet);
}

// A running scroll is saved as finished.
void FinishScroll(MapState& map, bool locked) {
    // Does at once what `ShiftView` would do over the rest of the way. With 80 left, a view at 400
    // goes to 480, and the offset grows by 80 as well unless the view is locked.
    map.viewX += map.scrollLeftX;
    map.viewY += map.scrollLeftY;
    if (locked) return;
    map.viewOffsetX += map.scrollLeftX;
    map.viewOffsetY += map.scrollLeftY;
}

void WriteFlagChanges(SaveWriter& writer, const MapState& map) {
    // Holds pairs of index and flags. If only tile 12 has changed, to 7, this is {12, 7} and the
    // count written is 1.
    std::vector<int32_t> changes;
    for (size_t i = 0; i < map.tileFlags.size(); ++i)
        if (i >= map.baseTileFlags.size() || map.tileFlags[i] != map.baseTileFlags[i])
            changes.insert(changes.end(), {int32_t(i), map.tileFlags[i]});
    writer.I32(int32_t(changes.size() / 2));
    writer.Ints(changes);
}

void ReadFlagChanges(SaveReader& reader, MapState& map) {
    const std::vector<TileSet>& tileSets = Game().tileSets.tileSets;
    // Needs `tileSet`, which `ExchangeView` has to read first. With a number outside the list both
    // flag lists stay empty, and the changes below find no place.
    if (map.tileSet >= 0 && size_t(map.tileSet) < tileSets.size())
        map.tileFlags = map.baseTileFlags = tileSets[map.tileSet].tileFlags;
    for (int left = reader.Count(2 * sizeof(int32_t)); left > 0; --left) {
        const int32_t index = reader.I32(), flags = reader.I32();
        // A pair is consumed even if its index fits nothing, so that the next one is read from the
        // right place.
        if (index >= 0 && size_t(index) < map.tileFlags.size()) map.tileFlags[index] = flags;
    }
}

// Whether the save gets the tiles. Games may leave them out, but only for the live map, which has a file: a
// state that came from a save is written back as it was.
bool KeepsLayers(const MapState& map) {
    if (map.file && Game().state.savesOmitTiles) return false;
    // Layers of another size aren't written, because `ReadLayers` takes exactly width times height
    // values for each one.
    const size_t cells = size_t(map.width) * map.height;
    return std::ranges::all_of(map.layers, [&](const auto& layer) { return layer.size() == cells; });
}

void WriteLayers(SaveWriter& writer, const MapState& map) {
    const bool withLayers = KeepsLayers(map);
    writer.I32(map.width);
    writer.I32(map.height);
    writer.U8(withLayers);
    if (!withLayers) return;
    for (const std::vector<int32_t>& layer : map.layers) writer.Ints(layer);
}

void ReadLayers(SaveReader& reader, MapState& map) {
    map.width = reader.I32();
    map.height = reader.I32();
    const bool withLayers = reader.U8() != 0;
    // Multiplied in 64 bits: 70,000 by 70,000 cells are 4,900,000,000, too many for an `int32_t`.
    const int64_t cells = int64_t(map.width) * map.height;
    if (map.width < 0 || map.height < 0 || cells > INT32_MAX) return reader.Fail();
    if (!withLayers) return;
    // One cell takes a number in each layer. The check against the bytes left comes before the
    // resizing, so that a damaged size doesn't claim a huge amount of memory.
    const int32_t count = reader.CheckCount(int32_t(cells), map.layers.size() * sizeof(int32_t));
    for (std::vector<int32_t>& layer : map.layers) {
        layer.resize(count);
        reader.Ints(layer);
    }
}

} // namespace

void WriteMapState(SaveWriter& writer, const MapState& map) {
    writer.I32(MapMark);
    writer.I32(map.mapId);
    // Without a map the section ends here, and `ReadMapState` stops at the same place.
    if (map.mapId < 0) return;
    MapState view; // a copy of what `ExchangeView` writes, for `FinishScroll` to change
    view.viewX = map.viewX, view.viewY = map.viewY;
    view.viewOffsetX = map.viewOffsetX, view.viewOffsetY = map.viewOffsetY;
    view.scrollLeftX = map.scrollLeftX, view.scrollLeftY = map.scrollLeftY;
    view.zoom = map.zoom;
    view.shakes = map.shakes;
    view.tileSet = map.tileSet;
    // The lock comes from the live system state, not from `map`.
    FinishScroll(view, Game().state.viewLocked != 0);
    WrittenFields fields(writer);
    ExchangeView(fields, std::as_const(view));

    WriteFlagChanges(writer, map);
    WriteLayers(writer, map);
    writer.I32(int32_t(map.events.size()));
    for (const Game_Event& event : map.events) {
        writer.I32(event.activePage);
        writer.I32(std::min(event.eraseLeft, 0)); // a running erase as finished
        writer.U8(event.startRequest);
        WriteCharacter(writer, event);
    }
}

bool ReadMapState(SaveReader& reader, MapState& map) {
    map = {};
    if (reader.I32() != MapMark) reader.Fail();
    map.mapId = reader.I32();
    // After a failure the number becomes -1, so that the state doesn't pass for a map.
    if (!reader.ok()) map.mapId = -1;
    // A negative number that was read without failure is a valid section without a map and gives
    // true.
    if (map.mapId < 0) return reader.ok();

    ReadFields fields(reader);
    ExchangeView(fields, map);
    map.zoom.percent = std::max(1, map.zoom.percent);
    ReadFlagChanges(reader, map);
    ReadLayers(reader, map);
    // The smallest event is the smallest character and 9 bytes: two numbers of 4 bytes and the
    // start request.
    const int eventCount = reader.Count(SmallestEvent);
    for (int i = 0; i < eventCount && reader.ok(); ++i) {
        Game_Event& event = map.events.emplace_back();
        event.activePage = std::max(-1, reader.I32());
        // -1 means no erase, and 0 one that is over. From 0 up, `UpdateEventRoute` no longer lets
        // the event move by itself.
        event.eraseLeft = std::clamp(reader.I32(), -1, 0);
        event.startRequest = reader.U8() != 0;
        ReadCharacter(reader, event);
    }
    return reader.ok();
}

void WritePlayer(SaveWriter& writer, const Game_Player& player) {
    writer.I32(PlayerMark);
    WriteCharacter(writer, player);
    writer.U8(player.followerStepMode);
    const size_t steps = std::min(player.stepHistory.size(), StepHistorySize);
    writer.I32(int32_t(steps));
    for (size_t i = 0; i < steps; ++i) {
        writer.I32(player.stepHistory[i].x);
        writer.I32(player.stepHistory[i].y);
    }
    writer.U8(uint8_t(player.followers.size()));
    for (const Game_Character& follower : player.followers) WriteCharacter(writer, follower);
}

bool ReadPlayer(SaveReader& reader, Game_Player& player) {
    player = {};
    if (reader.I32() != PlayerMark) reader.Fail();
    if (!reader.ok()) return false;
    ReadCharacter(reader, player);
    player.followerStepMode = reader.U8();
    player.stepHistory.resize(reader.Count(2 * sizeof(int32_t), int32_t(StepHistorySize)));
    for (MapCell& cell : player.stepHistory) {
        cell.x = reader.I32();
        cell.y = reader.I32();
    }
    // The reset above has given the player its number of followers. The loop reads into these
    // entries, so the save must hold just as many.
    if (reader.U8() != player.followers.size()) reader.Fail();
    for (Game_Character& follower : player.followers) ReadCharacter(reader, follower);
    // The ids are set anew, whatever the save held: -2 for the player, then -3, -4 and so on for
    // the followers. `AddressFor` computes a member's place in the party from them.
    player.id = -2;
    for (size_t i = 0; i < player.followers.size(); ++i) player.followers[i].id = -3 - int(i);
    return reader.ok();
}

bool IsOwnMapSection(const SaveReader& reader) {
    SaveReader ahead = reader;
    return ahead.I32() == MapMark;
}

} // namespace Tarnel
