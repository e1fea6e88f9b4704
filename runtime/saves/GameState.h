// Everything that a save holds, as plain data: no scripts, images, windows or open files. The running game
// uses the same kinds of records, which `Game()` owns.
#pragma once

#include "runtime/data/Database.h"
#include "runtime/data/VariableStore.h"
#include "runtime/input/ReplayRecorder.h"
#include "runtime/map/GameMap.h"
#include "runtime/map/GamePlayer.h"
#include "runtime/presentation/pictures/PictureList.h"
#include "runtime/presentation/state/SystemState.h"

namespace Tarnel {

struct GameState {
    MapState map;
    SystemState state;
    VariableStore variables;
    uint32_t randomSeed = 0;
    Game_Player player;
    PictureList pictures;
    Database changeableDatabase;
    ReplayRecorder replay;
};

GameState NewGameState(); // as at the beginning of a game
GameState CopyLiveGame(); // the running game as it would be saved now

// All sections, in the order of the file.
void WriteSections(SaveWriter& writer, const GameState& game);
void ReadSections(SaveReader& reader, GameState& game);

} // namespace Tarnel
