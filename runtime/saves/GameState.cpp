#include "runtime/saves/GameState.h"

#include "runtime/base/GameGlobals.h"
#include "runtime/base/GameRandom.h"
#include "runtime/data/DatabaseFiles.h"
#include "runtime/data/SaveStream.h"
#include "runtime/data/VariableSection.h"
#include "runtime/map/MapSave.h"

namespace Tarnel {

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
    return {.map = live.map,
            .state = live.state,
            .variables = live.variables,
            .randomSeed = GameRandomSeed(),
            .player = live.player,
            .pictures = live.pictures,
            .changeableDatabase = live.changeableDatabase,
            .replay = live.replay};
}

} // namespace Tarnel
