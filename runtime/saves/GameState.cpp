/*
 * Copies the running game into a plain record and passes such records to and from the stream of a
 * save file. `CopyLiveGame` gives what saving writes, and `NewGameState` gives the defaults that
 * loading starts from. `WriteSections` and `ReadSections` then go through the same seven sections.
 */
#include "runtime/saves/GameState.h"

#include "runtime/base/GameGlobals.h"
#include "runtime/base/GameRandom.h"
#include "runtime/data/DatabaseFiles.h"
#include "runtime/data/SaveStream.h"
#include "runtime/data/VariableSection.h"
#include "runtime/map/EventTriggers.h"
#include "runtime/map/MapSave.h"

namespace Tarnel {

// At this level only its position tells which section is which. A change to the order here needs
// the same change in `ReadSections`, and existing saves would no longer fit.
void WriteSections(SaveWriter& writer, const GameState& game) {
    WriteMapState(writer, game.map);
    game.state.Save(writer);
    SaveVariableStore(writer, game.variables, game.randomSeed);
    WritePlayer(writer, game.player);
    game.pictures.Save(writer);
    SaveChangeableDatabase(writer, game.changeableDatabase);
    game.replay.WriteBlock(writer);
}

void ReadSections(SaveReader& reader, GameState& game) {
    ReadMapState(reader, game.map);
    game.state.Load(reader);
    LoadVariableStore(reader, game.variables, game.randomSeed);
    ReadPlayer(reader, game.player);
    game.pictures.Load(reader);
    LoadChangeableDatabase(reader, game.changeableDatabase);
    game.replay.ReadFromSave(reader);
}

GameState NewGameState() {
    GameState game;
    game.state.ResetScreenDefaults();
    game.variables.Reset();
    return game;
}

GameState CopyLiveGame() {
    const GameGlobals& live = Game();
    GameState game{.map = live.map,
                   .state = live.state,
                   .variables = live.variables,
                   .randomSeed = GameRandomSeed(),
                   .player = live.player,
                   .pictures = live.pictures,
                   .changeableDatabase = live.changeableDatabase,
                   .replay = live.replay};
    // Saves don't keep how the player came to his place. What he is just stepping onto starts after loading.
    if (const Game_Event* event = EventOfArrival())
        game.map.events[size_t(event - live.map.events.data())].startRequest = 1;
    // The request was set in the copy, at the index that the event has in the live map, so saving
    // starts nothing in the running game.
    return game;
}

} // namespace Tarnel
