#include "tests/support/GameRun.h"
#include "runtime/map/GameMap.h"
#include "runtime/map/GamePlayer.h"
#include "runtime/shell/GameGlobals.h"
#include "runtime/shell/KeyCodes.h"
#include "tests/support/GameWriter.h"

#include <gtest/gtest.h>

using namespace Tarnel;
using TestSupport::GameRecord;
using TestSupport::GameRun;

namespace {

TestSupport::GameWriter SmallGame() {
    TestSupport::GameWriter game;
    game.StartAt(game.AddMap("Town", {.header = {.width = 30, .height = 20}}), 4, 5);
    return game;
}

} // namespace

TEST(Player, StartsOnTheMapOfTheGame) {
    GameRun run(SmallGame());
    int map = -1;
    MapCell place;
    run.At(30, [&] { map = Game().map.mapId, place = {Game().player.x, Game().player.y}; });
    const GameRecord played = run.Play(60);
    EXPECT_EQ(played.frames, 60);
    EXPECT_EQ(map, 0);
    EXPECT_EQ(place, (MapCell{8, 10}));
    EXPECT_TRUE(played.dialogs.empty());
    EXPECT_TRUE(played.errors.empty());
}

TEST(Player, SaysWhatIsWrongWithAGameAndEnds) {
    GameRun run(SmallGame());
    run.arguments = {"-f", "Elsewhere"};
    const GameRecord played = run.Play(60);
    EXPECT_EQ(played.frames, 0);
    ASSERT_EQ(played.dialogs.size(), 1u);
    EXPECT_NE(played.dialogs[0].find("Elsewhere"), std::string::npos);
}
