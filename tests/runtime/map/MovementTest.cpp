// Moves that don't go from tile to tile: by pixels, by jumps, and by script commands that name a place.
#include "runtime/base/Session.h"
#include "tests/runtime/map/MapGame.h"

using namespace Tarnel;
using namespace Authoring;
using namespace TestSupport;

namespace {

// A wall in the middle of a 5 x 5 map.
MapData WalledMap() {
    MapData map{.header = {.width = 5, .height = 5}, .layers = FilledLayers(5, 5, Floor)};
    map.layers[0][2 * 5 + 2] = Wall;
    return map;
}

} // namespace

TEST(Movement, ByPixelsStopsAtTheFirstClosedCell) {
    MapGame run(WalledMap());
    Game_Player& player = run.game.player;
    const struct {
        MapCell from;
        int dx, dy;
        MapCell to;
        int offsetX, offsetY;
    } cases[] = {
        {{0, 0}, 10, 0, {0, 0}, 10, 0},       {{0, 0}, 37, 5, {2, 0}, 5, 5},
        {{0, 4}, 1000, 0, {2, 4}, 0, 0},      {{0, 0}, -3, 0, {0, 0}, 0, 0},
        {{4, 0}, -20, 0, {3, 0}, -4, 0},      {{4, 6}, 0, -40, {4, 5}, 0, 0},
        {{0, 0}, INT32_MAX, 0, {8, 0}, 0, 0},
    };
    for (const auto& c : cases) {
        player.ClampToMap(c.from.x, c.from.y, true);
        player.MoveByPixels(c.dx, c.dy);
        EXPECT_EQ(std::pair(player.x, player.y), std::pair(c.to.x, c.to.y)) << c.dx << " " << c.dy;
        EXPECT_EQ(std::pair(player.offsetX, player.offsetY), std::pair(c.offsetX, c.offsetY))
            << c.dx << " " << c.dy;
    }
}

TEST(Movement, JumpsOverWallsButNotOutOfTheMap) {
    MapGame run(WalledMap(), 0, 2);
    Game_Player& player = run.game.player;
    const int ground = player.ScreenY(false);
    player.ForceMoveRoute({.commands = {{RouteJump, {8, 0}}, {RouteJump, {1, 0}}}});
    run.Run(1);
    EXPECT_EQ(player.x, 8);
    run.Run(JumpFrames / 2);
    EXPECT_NEAR(player.QuarterX() / 4, 2 * 32, 1) << "half of the jump must be half of the way";
    EXPECT_EQ(player.ScreenY(false), ground - 32);
    EXPECT_EQ(player.SortY(), ground);
    run.Run(JumpFrames);
    EXPECT_EQ(player.x, 8);
    EXPECT_FALSE(player.forcedRunning || player.UpdateIsMoving());
}

TEST(Movement, ToAPlaceOutsideIsReportedAndEndsInside) {
    MapGame run(WalledMap());
    run.game.player.ClampToMap(7, -2, false);
    EXPECT_EQ(std::pair(run.game.player.x, run.game.player.y), std::pair(8, 0));
    ASSERT_EQ(run.reports.size(), 1u);
    EXPECT_NE(run.reports[0].find("[4,4]"), std::string::npos) << run.reports[0];
}

TEST(Movement, ByInputSlidesAlongWallsAndHeedsWhatScriptsSwitchOff) {
    MapGame run(WalledMap(), 0, 2);
    const Game_Player& player = run.game.player;
    const auto cell = [&] { return std::pair(player.x, player.y); };
    run.game.basicData.settingBytes[MoveDirectionsByte] = 8;
    run.Run(1, 9);
    EXPECT_EQ(cell(), std::pair(1, 3));
    run.game.player.TransferTo(2, 4);
    run.Run(1, 3);
    EXPECT_EQ(cell(), std::pair(2, 5)) << "the wall must block the way to the right";
    EXPECT_EQ(player.direction, 2);

    run.Run(7);
    run.game.input.basicEnabled[DownInput] = false;
    run.Run(2, 1);
    EXPECT_EQ(cell(), std::pair(1, 5));
    run.Run(7);
    run.game.windows.windowsBusy = true;
    run.Run(10, 6);
    EXPECT_EQ(cell(), std::pair(1, 5)) << "the player must not walk while a message is open";
    run.game.state.moveDuringEvent = 1;
    run.Run(1, 6);
    EXPECT_EQ(cell(), std::pair(2, 5));
    run.Run(8);
    run.game.session.plans.transfer.pending = true;
    run.Run(1, 4);
    EXPECT_EQ(cell(), std::pair(2, 5));
}
