// How characters move and what they show while they do.
#include "runtime/base/Session.h"
#include "tests/runtime/map/MapGame.h"

using namespace Tarnel;
using namespace Authoring;
using namespace TestSupport;

namespace {

// A wall in the middle of a 5 x 5 map.
MapData WalledMap() {
    MapData map{.header = {.width = 5, .height = 5}, .layers = FilledLayers(5, 5, Floor)};
    // Layers run column by column, so this is x * height + y for tile (2, 2), which covers the
    // cells 4 and 5 both ways.
    map.layers[0][2 * 5 + 2] = Wall;
    return map;
}

MapData OpenMap(std::vector<MapEvent> events = {}) {
    MapData map{.header = {.width = 30, .height = 30}, .layers = FilledLayers(30, 30, Floor)};
    map.events = std::move(events);
    return map;
}

MapEvent Person(int x, int y, MoveKind moveKind, std::vector<MoveRouteCommand> steps = {}) {
    MapEvent event{.id = 0, .x = x, .y = y};
    event.pages[0].graphicFile = "Person.png";
    event.pages[0].route.moveKind = moveKind;
    event.pages[0].route.commands = std::move(steps);
    return event;
}

// Holds a key and gives the pixels by which some frames of the walk go further than others. The view and the
// followers go along, and nobody may seem to stand in between.
int64_t UnevennessOfWalk(MapGame& run, int frames) {
    const Game_Player& player = run.game.player;
    const auto places = [&] {
        // Positions are kept in quarter pixels; the shift rounds them down to the pixels that one
        // sees. First and last follower stand for the whole row.
        return std::array{player.QuarterX() >> 2, int64_t(run.game.map.viewX) >> 2,
                          player.followers[0].QuarterX() >> 2, player.followers[4].QuarterX() >> 2};
    };
    int64_t unevenness = 0;
    std::array<int64_t, 4> shortest, longest{}, before = places();
    // The first frame sets both bounds, so the result is 0 until some frame goes further or less
    // far than another. This needs a walk to the right that does not cross the seam of a looping
    // map, where the position would jump.
    shortest.fill(INT32_MAX);
    for (int frame = 0; frame < frames; ++frame) {
        // Calls in a row keep the key down, so measuring frame by frame does not interrupt the
        // walk.
        run.Run(1, 6);
        const auto now = places();
        for (size_t i = 0; i < now.size(); ++i) {
            shortest[i] = std::min(shortest[i], now[i] - before[i]);
            longest[i] = std::max(longest[i], now[i] - before[i]);
            unevenness = std::max(unevenness, longest[i] - shortest[i]);
        }
        before = now;
        EXPECT_TRUE(player.walks && player.followers[0].walks) << "in frame " << frame;
    }
    return unevenness;
}

} // namespace

TEST(Movement, IsEvenAtEveryTileSizeSpeedAndFrameRate) {
    MapGame run(OpenMap(), 10, 10, MapLoopBoth);
    GameGlobals& game = run.game;
    // All walks share one game. The transfer and the gathering bring everybody back to one cell,
    // so that no walk inherits distances from the one before.
    const auto walk = [&](int cellsPerStep, int chipSize, int speed, int frameFactor) {
        game.basicData.settingBytes[HalfTileByte] = cellsPerStep == 1;
        game.values.chipSize = chipSize;
        game.values.frameFactor = frameFactor;
        game.player.moveSpeed = uint8_t(speed);
        game.player.TransferTo(20, 20);
        game.player.GatherFollowers();
        // A half tile is 2 * chipSize quarter pixels, and a frame covers frameFactor << speed of
        // them; the division rounds up. With tiles of 40 pixels, speed 5 and factor 1 that is 80
        // at 32 a frame, so three frames.
        const int way = frameFactor << speed, framesPerStep = (2 * chipSize * cellsPerStep + way - 1) / way;
        // The last follower keeps ten cells behind the player, so even with half steps twelve of
        // them set him going.
        run.Run(1 + 12 * framesPerStep, 6); // until all are on their way
        // One pixel must be allowed, because 80 quarter pixels in three frames are 6 2/3 pixels a
        // frame: some frames show 6 and others 7.
        EXPECT_LE(UnevennessOfWalk(run, 3 * framesPerStep), 1);
        // In 1 + 15 * framesPerStep frames fifteen steps end and the sixteenth begins, and x
        // changes as a step begins. One more frame per step would leave him a step short. The
        // farthest cell is 52 of 60, still before the seam.
        EXPECT_EQ(game.player.x, 20 + 16 * cellsPerStep) << "no step may take longer than its speed demands";
    };
    for (const int cellsPerStep : {1, 2})
        for (const int chipSize : {16, 32, 40, 48})
            for (const int speed : {2, 3, 4, 5, 6})
                for (const int frameFactor : {1, 2}) {
                    SCOPED_TRACE(testing::Message()
                                 << cellsPerStep << " cells of " << chipSize / 2 << " pixels, speed " << speed
                                 << ", factor " << frameFactor);
                    walk(cellsPerStep, chipSize, speed, frameFactor);
                }
}

// Short walks, as of people who patrol and of a player who taps the key: each step shows a raised foot from
// its first frame to its last, and the next step the other one.
TEST(Movement, BeginsWithTheNextPictureAtOnce) {
    for (const int patterns : {3, 5}) {
        // The picture of somebody who stands: 1 of 0 to 2, or 2 of 0 to 4.
        const int middle = patterns / 2;
        MapEvent patrol = Person(5, 5, MoveOwnRoute, {{0}});
        patrol.pages[0].pattern = uint8_t(middle);
        MapGame run(OpenMap({patrol}), 10, 10);
        run.game.basicData.settingBytes[PatternCountByte] = uint8_t(patterns);
        const Game_Player& player = run.game.player;
        const auto shown = [&](const Game_Character& character) {
            std::vector<int> pictures;
            for (int tap = 0; tap < 3; ++tap) {
                // Steps go along one axis here, so the sum of both coordinates changes whenever
                // the character moves.
                int64_t place = character.QuarterX() + character.QuarterY();
                for (int frame = 0; frame < 40; ++frame) {
                    run.Run(1, frame == 0 ? 6 : 0);
                    const bool moved = character.QuarterX() + character.QuarterY() != place;
                    place = character.QuarterX() + character.QuarterY();
                    // While the character moves, any picture passes this check and is judged by
                    // the list below; while he stands, only the middle one passes.
                    const int picture = moved ? character.pattern : middle;
                    EXPECT_EQ(character.pattern, picture) << "a character that stands must show the middle";
                    // A picture that stays for a whole step is noted once. If the middle one
                    // slipped in during a step, it would lengthen the list and fail the
                    // comparison.
                    if (moved && (pictures.empty() || pictures.back() != picture))
                        pictures.push_back(picture);
                }
            }
            return pictures;
        };
        run.Run(1);
        // The player comes first for a reason: his three taps stretch the row, so that the
        // follower two cells behind him then moves with each tap.
        for (const Game_Character* character : std::initializer_list<const Game_Character*>{
                 &player, &player.followers[0], &run.game.map.events[0]}) {
            const std::vector<int> pictures = shown(*character);
            ASSERT_FALSE(pictures.empty());
            const int foot = pictures[0];
            EXPECT_EQ(std::abs(foot - middle), 1);
            // The order is foot, other foot, foot: 0, 2, 0 or 2, 0, 2 with three pictures, and 1,
            // 3, 1 or 3, 1, 3 with five. Which foot begins is left open.
            EXPECT_EQ(pictures, (std::vector{foot, 2 * middle - foot, foot})) << character->id;
        }
    }
}

TEST(Movement, OfAChaserGoesRoundATree) {
    MapData map = OpenMap({Person(2, 5, MoveTowardPlayer)});
    // Tile (6, 5), in the chaser's own row between his start at (2, 5) and the player at (12, 7).
    map.layers[0][6 * 30 + 5] = Wall;
    MapGame run(std::move(map), 12, 7);
    const Game_Event& chaser = run.game.map.events[0];
    run.Run(2000);
    EXPECT_LE(std::abs(chaser.x - run.game.player.x), 2);
    EXPECT_LE(std::abs(chaser.y - run.game.player.y), 2);
}

// What a script's end may put back is the direction of the page that it began on.
TEST(Movement, KeepsTheDirectionOfANewPage) {
    MapEvent chest = Person(5, 5, MoveNone);
    EventPage open = chest.pages[0];
    open.direction = 8;
    open.conditions.operators[0] = 0x21; // equal
    open.conditions.addresses[0] = 2000000;
    open.conditions.values[0] = 1;
    chest.pages.push_back(open);
    MapGame run(OpenMap({chest}), 4, 5);
    Game_Event& event = run.game.map.events[0];
    event.FaceForEventStart();
    // The player stands to the left of the chest, so it turns to 4, and goes back to 2 afterwards.
    EXPECT_EQ(event.direction, 4);
    event.RestoreFacing();
    EXPECT_EQ(event.direction, 2);
    event.FaceForEventStart();
    run.game.variables.SetIntVariable(2000000, 1);
    // The variable alone changes nothing yet; the request has the next frame choose the page
    // again. This happens between turning and restoring, so the remembered 2 belongs to the old
    // page and must not replace the 8 of the new one.
    run.game.map.refreshRequest = 1;
    run.Run(1);
    event.RestoreFacing();
    EXPECT_EQ(event.direction, 8);
}

TEST(Movement, OfTheViewBackToThePlayerTakesTheShorterWay) {
    MapGame run(OpenMap(), 29, 29, MapLoopBoth);
    Game_Map& map = run.game.map;
    for (const int locked : {0, 1}) {
        run.game.player.TransferTo(58, 58);
        // Lets the view catch up with the player before its place is noted, which is why the lock
        // is set only afterwards and released at the end of each round.
        run.Run(1);
        const int x = map.viewX;
        run.game.state.viewLocked = locked;
        // Set directly and not by a transfer, so that the view stays behind: 58 to 2 is four cells
        // over the seam, but 56 the other way.
        run.game.player.x = 2; // over the seam
        map.ScrollToPlayer(3);
        int frames = 0;
        while (map.IsScrolling() && frames < 1000) run.Run(1), ++frames;
        // Four cells of 64 quarter pixels at 8 a frame are 32 frames; the longer way would take
        // 448. The limit in the loop keeps a view that never arrives from hanging the test.
        EXPECT_EQ(frames, 4 * 64 / 8) << locked;
        // Four cells on from x would lie past the seam, so the 60 cells of the map are taken off
        // again: 4 - 60 = -56.
        EXPECT_EQ(map.viewX, x - 56 * 64) << "the view must end where it always shows the player";
        run.game.state.viewLocked = 0;
    }
}

// Whole cells of 16 pixels go into x and y, the rest into the offset: 37 to the right is two cells
// and 5 pixels, and -20 is one cell back and -4. A blocked way ends on the last open cell without
// a rest, even if the distance would reach beyond the wall.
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
        // With true the numbers are cells. The placement also has to clear the offset left by the
        // case before.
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
    // The first jump crosses the wall to the last column. The second would leave the map, and must
    // end the route without moving him.
    player.ForceMoveRoute({.commands = {{RouteJump, {8, 0}}, {RouteJump, {1, 0}}}});
    run.Run(1);
    EXPECT_EQ(player.x, 8);
    run.Run(JumpFrames / 2);
    // Eight cells are 128 pixels, so the middle of the jump lies at 64. His cell is the landing
    // place from the first frame on; only the drawn position travels.
    EXPECT_NEAR(player.QuarterX() / 4, 2 * 32, 1) << "half of the jump must be half of the way";
    EXPECT_EQ(player.ScreenY(false), ground - 32);
    // The height changes where he is drawn but not how he is sorted, so in mid-air he keeps his
    // place before or behind others.
    EXPECT_EQ(player.SortY(), ground);
    run.Run(JumpFrames);
    EXPECT_EQ(player.x, 8);
    EXPECT_FALSE(player.forcedRunning || player.UpdateIsMoving());
}

TEST(Movement, ToAPlaceOutsideIsReportedAndEndsInside) {
    MapGame run(WalledMap());
    // With false the numbers are tiles: 7 is beyond the last tile, 4, and ends on cell 8. The
    // report names that last tile.
    run.game.player.ClampToMap(7, -2, false);
    EXPECT_EQ(std::pair(run.game.player.x, run.game.player.y), std::pair(8, 0));
    ASSERT_EQ(run.reports.size(), 1u);
    EXPECT_NE(run.reports[0].find("[4,4]"), std::string::npos) << run.reports[0];
}

// Scripts remember where the player stood, and bring him back after a fight.
TEST(Movement, ToAnyPlaceThatOneCanWalkToIsExact) {
    // Walking can lead to cells that look like they are outside: half a tile above the top row,
    // or, on a looping map of ten cells, onto cell 9, where the player stands across the seam. A
    // transfer to such a cell must neither shift nor report it.
    const struct {
        int loop, direction;
        MapCell from, to;
    } cases[] = {{MapLoopNone, 8, {8, 0}, {8, -1}},
                 {MapLoopBoth, 6, {8, 0}, {9, 0}},
                 {MapLoopBoth, 2, {8, 8}, {8, 9}}};
    for (const auto& c : cases) {
        MapGame run(WalledMap(), 0, 0, c.loop);
        Game_Player& player = run.game.player;
        player.TransferTo(c.from.x, c.from.y);
        run.Run(1, c.direction);
        // One frame is enough, as the new cell is entered when the step begins. The detour to (2,
        // 2) makes sure that the return really moves him.
        const MapCell cell{player.x, player.y};
        player.TransferTo(2, 2);
        player.TransferTo(cell.x, cell.y);
        EXPECT_EQ(std::pair(player.x, player.y), std::pair(c.to.x, c.to.y));
        EXPECT_TRUE(run.reports.empty());
    }
}

TEST(Movement, ByInputSlidesAlongWallsAndHeedsWhatScriptsSwitchOff) {
    MapGame run(WalledMap(), 0, 2);
    const Game_Player& player = run.game.player;
    const auto cell = [&] { return std::pair(player.x, player.y); };
    run.game.basicData.settingBytes[MoveDirectionsByte] = 8;
    run.Run(1, 9);
    EXPECT_EQ(cell(), std::pair(1, 3));
    run.game.player.TransferTo(2, 4);
    // Only the open half of the diagonal remains, so he goes down from (2, 4) and also faces down.
    run.Run(1, 3);
    EXPECT_EQ(cell(), std::pair(2, 5)) << "the wall must block the way to the right";
    EXPECT_EQ(player.direction, 2);

    // The remaining seven of the step's eight frames; before that no new direction would be taken.
    run.Run(7);
    // With down switched off, 1 means just left: from (2, 5) to (1, 5).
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
    // A transfer that is waiting holds the player, even though moveDuringEvent still lets him walk
    // during messages.
    run.game.session.plans.transfer.pending = true;
    run.Run(1, 4);
    EXPECT_EQ(cell(), std::pair(2, 5));
}
