#include "runtime/saves/GameState.h"

#include "runtime/base/GameGlobals.h"
#include "runtime/base/GameRandom.h"
#include "runtime/data/DatabaseFiles.h"
#include "runtime/data/SaveStream.h"
#include "runtime/data/VariableSection.h"
#include "runtime/map/MapSave.h"

namespace Tarnel {

namespace {

struct SaveSection {
    void (*write)(SaveWriter& writer, const GameState& state);
    void (*read)(SaveReader& reader, GameState& state);
};

// The parts that a save consists of, in the order of the file.
std::span<const SaveSection> SaveSections() {
    using Writer = SaveWriter;
    using Reader = SaveReader;
    using Game = GameState;
    static constexpr SaveSection sections[] = {
        {[](Writer& writer, const Game& game) { WriteMapState(writer, game.map); },
         [](Reader& reader, Game& game) { ReadMapState(reader, game.map); }},
        {[](Writer& writer, const Game& game) { game.state.Save(writer); },
         [](Reader& reader, Game& game) { game.state.Load(reader); }},
        {[](Writer& writer, const Game& game) { SaveVariableStore(writer, game.variables, game.randomSeed); },
         [](Reader& reader, Game& game) { LoadVariableStore(reader, game.variables, game.randomSeed); }},
        {[](Writer& writer, const Game& game) { WritePlayer(writer, game.player); },
         [](Reader& reader, Game& game) { ReadPlayer(reader, game.player); }},
        {[](Writer& writer, const Game& game) { game.pictures.Save(writer); },
         [](Reader& reader, Game& game) { game.pictures.Load(reader); }},
        {[](Writer& writer, const Game& game) { SaveChangeableDatabase(writer, game.changeableDatabase); },
         [](Reader& reader, Game& game) { LoadChangeableDatabase(reader, game.changeableDatabase); }},
        {[](Writer& writer, const Game& game) { game.replay.WriteBlock(writer); },
         [](Reader& reader, Game& game) { game.replay.ReadFromSave(reader); }},
    };
    return sections;
}

} // namespace

void WriteSections(SaveWriter& writer, const GameState& game) {
    for (const SaveSection& section : SaveSections()) section.write(writer, game);
}

void ReadSections(SaveReader& reader, GameState& game) {
    for (const SaveSection& section : SaveSections()) section.read(reader, game);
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
