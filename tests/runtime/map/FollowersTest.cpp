/*
 * Checks how the people behind the player keep to his path. Two tests drive a whole MapGame: held
 * directions make the player walk, and FollowerCells then reads back where the followers stand, in
 * half tiles and from the first to the last. The remaining test calls NextFollowerCell directly
 * with a history made by hand. Since half a tile takes eight frames, the frame counts decide which
 * cells are expected.
 */
#include "runtime/map/FollowerChain.h"
#include "tests/runtime/map/MapGame.h"

using namespace Tarnel;
using namespace Authoring;
using namespace TestSupport;

namespace {

using Cells = std::vector<std::pair<int, int>>;

Cells FollowerCells(const Game_Player& player) {
    Cells cells;
    for (const Game_Character& follower : player.followers) cells.emplace_back(follower.x, follower.y);
    return cells;
}

} // namespace

TEST(Followers, WalkWhereThePlayerWalked) {
    MapGame run({.header = {.width = 20, .height = 10}, .layers = FilledLayers(20, 10, Floor)});
    const Game_Player& player = run.game.player;
    run.Run(12 * 8, 6); // half a tile takes eight frames
    run.Run(3 * 8, 2);
    run.Run(1);
    EXPECT_EQ(std::pair(player.x, player.y), std::pair(12, 3));
    EXPECT_FALSE(player.UpdateIsMoving());
    // Followers keep two cells apart, counted along the walked path and not through the air: back
    // from (12, 3) the path is (12, 2), (12, 1), (12, 0), (11, 0), so the first stands on (12, 1)
    // and the second already round the corner.
    EXPECT_EQ(FollowerCells(player), (Cells{{12, 1}, {11, 0}, {9, 0}, {7, 0}, {5, 0}}));
    for (const Game_Character& follower : player.followers) EXPECT_FALSE(follower.UpdateIsMoving());

    run.game.player.GatherFollowers();
    EXPECT_EQ(FollowerCells(player), Cells(5, {12, 3}));
    run.Run(8, 6);
    run.Run(1);
    EXPECT_EQ(FollowerCells(player), Cells(5, {12, 3})) << "half a step is too short to move a follower";
}

// As in a scene in which one steps aside to speak.
TEST(Followers, StayWhereARouteLedThemUntilThePlayerWalks) {
    MapGame run({.header = {.width = 20, .height = 10}, .layers = FilledLayers(20, 10, Floor)}, 5, 5);
    Game_Player& player = run.game.player;
    run.Run(6 * 8, 6);
    run.Run(8);
    constexpr uint8_t Left = 1, Up = 3;
    for (const uint8_t step : {Up, Left}) { // away from the row, and back along it
        const auto [x, y] = FollowerCells(player)[0];
        player.followers[0].ForceMoveRoute({.commands = {{step}, {step}}});
        player.ForceMoveRoute({.commands = {{RouteJump, {0, 0}}}}); // a start of surprise is no walk
        run.Run(100);
        EXPECT_EQ(FollowerCells(player)[0], step == Up ? std::pair(x, y - 2) : std::pair(x - 2, y));
        // A single half step of the player, first from 16 to 17, calls the follower back from
        // where his route left him, here to (15, 10).
        run.Run(8, 6);
        run.Run(50);
        EXPECT_EQ(FollowerCells(player)[0], std::pair(player.x - 2, 10));
    }
}

TEST(Followers, GoStraightWhenTheyLostTheWay) {
    const std::vector<MapCell> history = {{5, 0}, {4, 0}, {3, 0}, {2, 0}};
    EXPECT_EQ(NextFollowerCell(history, 2, {2, 0}), (MapCell{3, 0}));
    EXPECT_EQ(NextFollowerCell(history, 2, {3, 0}), std::nullopt);
    // A cell that is not in the history has no successor there, so the goal itself is the answer:
    // entry 2, with the newest as entry 0. A gap of 50 exceeds the four entries and falls back to
    // the oldest.
    EXPECT_EQ(NextFollowerCell(history, 2, {9, 9}), (MapCell{3, 0}));
    EXPECT_EQ(NextFollowerCell(history, 50, {9, 9}), (MapCell{2, 0}));
    EXPECT_EQ(NextFollowerCell({}, 2, {9, 9}), std::nullopt);
}
