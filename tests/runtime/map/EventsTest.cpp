// Pages, triggers and routes on one small map.
#include "runtime/interpreter/Interpreter.h"
#include "runtime/map/GameEvent.h"
#include "tests/runtime/map/MapGame.h"

using namespace Tarnel;
using namespace Authoring;
using namespace TestSupport;

namespace {

// Ordinary variables start at this address. Addresses from 1100000 mean the self variables of the
// event whose route is running, and 1000000 + 10 * id + n reaches those of a given event.
constexpr int32_t FirstVariable = 2000000;

// Makes a page that stands still when no steps are given and otherwise walks them as its own
// route. The test for empty steps has to come before they are moved into the route.
EventPage Page(uint8_t trigger, std::vector<MoveRouteCommand> steps = {}) {
    EventPage page;
    page.graphicFile = "Person.png";
    page.conditions.triggerKind = trigger;
    page.commands = Script({{.args = {101}, .texts = {"Hello"}}});
    page.route.moveKind = steps.empty() ? MoveNone : MoveOwnRoute;
    page.route.moveFrequency = 6; // no pauses
    page.route.commands = std::move(steps);
    return page;
}

// Takes the page by value and returns a changed copy that is active only while the variable equals
// the value. Only the first condition slot is used.
EventPage When(EventPage page, int32_t variable, int32_t value) {
    page.conditions.operators[0] = 0x21; // equal
    page.conditions.addresses[0] = variable;
    page.conditions.values[0] = value;
    return page;
}

MapData Map(std::vector<MapEvent> events, int width = 10, int height = 10) {
    MapData map{.header = {.width = width, .height = height}, .layers = FilledLayers(width, height, Floor)};
    map.events = std::move(events);
    return map;
}

MoveRoute Route(std::vector<MoveRouteCommand> steps) {
    MoveRoute route;
    route.commands = std::move(steps);
    return route;
}

// Characters are placed in half tiles, so an event on tile (5, 5) is at (10, 10).
std::pair<int, int> CellOf(const Game_Character& character) { return {character.x, character.y}; }

} // namespace

TEST(Events, ChooseTheLastPageWhoseConditionsHold) {
    // The king's first page has no condition and its second needs the value 1. At 1 both hold and
    // the later page must win; at 2 only the first is left, and the hidden event gets its page.
    EventPage second = When(Page(TriggerConfirm), FirstVariable, 1);
    second.graphicFile = "KingTX.png";
    second.direction = 6;
    EventPage only = When(Page(TriggerAutoRun), FirstVariable, 2);
    only.route.optionFlags = 0xC3; // offset by half a tile up and to the left
    MapGame run(Map(
        {{.id = 0, .x = 3, .y = 3, .pages = {Page(TriggerConfirm), second}}, {.id = 4, .pages = {only}}}));
    Game_Event& king = *run.game.map.FindEvent(0);
    Game_Event& hidden = *run.game.map.FindEvent(4);
    EXPECT_EQ(king.activePage, 0);
    EXPECT_EQ(king.layout, 0);
    EXPECT_EQ(hidden.activePage, -1);
    EXPECT_TRUE(hidden.passThrough && hidden.graphicFile.empty());
    // The offset counts even while no page is active: half a tile up and left of tile (0, 0) is
    // (-1, -1).
    EXPECT_EQ(CellOf(hidden), std::pair(-1, -1));

    run.game.variables.SetIntVariable(FirstVariable, 1);
    run.Run(1);
    EXPECT_EQ(king.activePage, 0) << "a page must not change before a refresh";
    // Set as if the player had bumped into the king long enough to be let through, so that the
    // change of page has something to clear.
    king.barredSteps = TriesBeforeYielding;
    run.game.map.refreshRequest = 1;
    run.Run(1);
    EXPECT_EQ(king.activePage, 1);
    EXPECT_EQ(king.barredSteps, 0) << "who stands guard now must not let the player pass";
    EXPECT_EQ(king.layout, 2);
    EXPECT_EQ(king.direction, 6);

    run.game.variables.SetIntVariable(FirstVariable, 2);
    run.game.map.refreshRequest = 1;
    run.Run(1);
    EXPECT_EQ(king.activePage, 0);
    EXPECT_TRUE(hidden.startRequest) << "an auto-run page must start by itself";
    // Erasing also takes back the start request. The variable then goes to 0 so that the page's
    // condition fails as well, and the refresh must still leave the page alone.
    hidden.EraseOverTime(0);
    run.game.variables.SetIntVariable(FirstVariable, 0);
    run.game.map.refreshRequest = 1;
    run.Run(1);
    EXPECT_EQ(hidden.activePage, 0) << "an erased event must keep its page";
    EXPECT_FALSE(hidden.startRequest);
    // An erased event must turn down direct requests too.
    hidden.RequestStart();
    EXPECT_FALSE(hidden.startRequest);
}

TEST(Events, StartByConfirmAndByTouch) {
    EventPage mat = Page(TriggerPlayerTouch);
    mat.route.optionFlags |= 1 << 3; // lets others pass through
    // The player starts on tile (4, 5), cell (8, 10), with event 1 to the right, event 2 further
    // to the left and event 3, which can be walked on, just below.
    MapGame run(Map({{.id = 1, .x = 5, .y = 5, .pages = {Page(TriggerConfirm)}},
                     {.id = 2, .x = 2, .y = 5, .pages = {Page(TriggerPlayerTouch)}},
                     {.id = 3, .x = 4, .y = 6, .pages = {mat}}}),
                4, 5);
    // Returns the ids of the events that want to start and clears their requests, so each check
    // sees only what happened since the one before.
    const auto takeStarted = [&] {
        std::vector<int> started;
        for (Game_Event& event : run.game.map.events)
            if (event.startRequest) started.push_back(event.id), event.ClearStartRequest();
        return started;
    };
    using Ids = std::vector<int>;
    run.PressConfirm();
    EXPECT_EQ(takeStarted(), Ids{}) << "the player looks away from every event";
    run.Run(1, 6);
    EXPECT_EQ(CellOf(run.game.player), std::pair(8, 10)) << "the event must block the way";
    run.PressConfirm();
    EXPECT_EQ(takeStarted(), Ids{1});

    // Two steps of eight frames lead from cell 8 to 6, right beside event 2 on cell 4, and the
    // last frame bumps into it.
    run.Run(17, 4);
    EXPECT_EQ(CellOf(run.game.player), std::pair(6, 10));
    EXPECT_EQ(takeStarted(), Ids{2}) << "bumping into the event must start it";

    run.game.player.TransferTo(8, 12);
    run.Run(2);
    EXPECT_EQ(takeStarted(), Ids{}) << "a transfer onto the event must not start it";
    run.game.player.TransferTo(8, 10);
    // One step leads to (8, 11), where the lower half of the player covers row 12, the row of
    // event 3. The frame without a key lets the step finish.
    run.Run(8, 2);
    run.Run(1);
    EXPECT_EQ(takeStarted(), Ids{3}) << "half a step down brings the feet onto the event's row";
    // This step ends exactly on the event, which the player was already touching, so nothing new
    // may start.
    run.Run(8, 2);
    run.Run(1);
    EXPECT_EQ(takeStarted(), Ids{}) << "the event must start only once";

    // The player faces event 1 from the cell where confirming started it before, so only the open
    // window can be what prevents it now.
    run.game.windows.windowsBusy = true;
    run.game.player.TransferTo(8, 10);
    run.game.player.direction = 6;
    run.PressConfirm();
    EXPECT_EQ(takeStarted(), Ids{}) << "no event must start while a message is open";
}

TEST(Events, WalkTheirRoutes) {
    // The page's route steps to the right and waits, until the map's edge stops it. A forced route follows.
    MapGame run(
        Map({{.id = 7, .x = 7, .y = 0, .pages = {Page(TriggerConfirm, {{1 + 1}, {RouteWait, {4}}})}}}));
    Game_Event& guard = *run.game.map.FindEvent(7);
    // The frames cover one step of eight, the wait of four and the start of the next step. A step
    // is one cell and counts from its start, so 14 has become 16.
    run.Run(1 + 8 + 4);
    EXPECT_EQ(CellOf(guard), std::pair(16, 0));
    run.Run(100);
    // The map is 20 cells wide and the event takes up two, so 18 is the last cell it can reach.
    EXPECT_EQ(CellOf(guard), std::pair(18, 0));
    EXPECT_EQ(guard.ownStep, 0) << "a blocked step must be tried again";

    // The 3 is copied by the route and also used as its waiting time. The other value plus 5 would
    // pass 2,000,000,000, where the sum has to stop.
    run.game.variables.SetIntVariable(FirstVariable + 1, 3);
    run.game.variables.SetIntVariable(FirstVariable + 2, 1'999'999'999);
    run.game.basicData.settingWords[15] = 229; // in this version operands are read when their step runs
    guard.ForceMoveRoute(Route({{2},           // refused at the edge, and skipped
                                {RouteSetVariable, {FirstVariable, FirstVariable + 1}},
                                {RouteAddVariable, {1100000 + 2, FirstVariable + 2}},
                                {RouteAddVariable, {1100000 + 2, 5}},
                                {RouteWait, {FirstVariable + 1}},
                                {RouteFace + 3}}));
    // One frame does the refused step and all three variable steps, and then begins the wait of 3
    // frames. The turn follows when that is over.
    run.Run(1);
    EXPECT_EQ(run.game.variables.GetIntVariable(FirstVariable), 3);
    // Self variable 2 of event 7 has the address 1000000 + 70 + 2, the same variable that the
    // route reached through 1100000 + 2.
    EXPECT_EQ(run.game.variables.GetIntVariable(1000000 + 7 * 10 + 2), 2'000'000'000)
        << "the value must stop at its limit";
    EXPECT_TRUE(guard.forcedRunning);
    run.Run(3);
    EXPECT_FALSE(guard.forcedRunning);
    EXPECT_EQ(guard.direction, 8);
    EXPECT_TRUE(run.reports.empty());

    // Both steps name a self variable, one to write and one to read, so each gives a report. The
    // route must go on and end all the same.
    run.game.player.ForceMoveRoute(Route({{RouteSetVariable, {1100000, 1}}, {RouteWait, {1600000}}}));
    run.Run(1);
    EXPECT_EQ(run.reports.size(), 2u) << "the player's route must not use self variables of events";
    EXPECT_FALSE(run.game.player.forcedRunning);

    guard.ForceMoveRoute(Route(std::vector<MoveRouteCommand>(60000, {RouteTurnLeft})));
    run.Run(1);
    EXPECT_FALSE(guard.forcedRunning) << "steps that take no time must all run in one frame";
}

TEST(Events, TakeEveryStepOfARoute) {
    // Cells are in half tiles, and so is the jump: 3 to the right and 1 up from (10, 10) is (13,
    // 9). Stepping back or with a fixed direction moves the event without turning it.
    const struct {
        std::vector<MoveRouteCommand> steps;
        std::pair<int, int> cell;
        int direction;
    } cases[] = {
        // The event stands on (10, 10) and looks down. The player is to its left.
        {{{RouteStepForward}}, {10, 11}, 2},
        {{{RouteStepBack}}, {10, 9}, 2},
        {{{RouteStepToward}}, {9, 10}, 4},
        {{{RouteStepAway}}, {11, 10}, 6},
        {{{RouteTurnRight}}, {10, 10}, 4},
        {{{RouteTurnLeft}}, {10, 10}, 6},
        {{{RouteTurnRound}}, {10, 10}, 8},
        {{{RouteFacePlayer}}, {10, 10}, 4},
        {{{RouteFaceAway}}, {10, 10}, 6},
        {{{RouteJump, {3, -1}}}, {13, 9}, 2},
        {{{RouteOption, {2, 1}}, {RouteStepAway}}, {11, 10}, 2}, // with a fixed direction
        {{{RouteAddVariable, {9190000 + 2, 4}}}, {14, 10}, 2},   // the event's own position, in tiles
    };
    for (const auto& [steps, cell, direction] : cases) {
        // Each case gets a new game, so no position, direction or option is carried over. The
        // player stands on (2, 10), in the event's row, which makes left the direction toward it.
        MapGame run(Map({{.id = 7, .x = 5, .y = 5, .pages = {Page(TriggerConfirm)}}}), 1, 5);
        Game_Event& event = *run.game.map.FindEvent(7);
        event.ForceMoveRoute(Route(steps));
        run.Run(30);
        EXPECT_EQ(std::pair(CellOf(event), int(event.direction)), std::pair(cell, direction))
            << +steps[0].code;
        EXPECT_FALSE(event.forcedRunning);
    }
}

TEST(Events, ChangeTheirPictureAlsoOnAMapThatIsOlderThanItsGame) {
    // The first name is UTF-8 in a UTF-8 game and stays as it is. The second cannot be UTF-8, as
    // no character starts with the byte 90, so it is read in the older code page. The third would
    // be valid UTF-8, but the game is not, so its two bytes become two characters.
    const struct {
        int isUtf8; // the game
        std::string stored, name;
    } cases[] = {{1, "人.png", "人.png"}, {1, "\x90\x6C.png", "人.png"}, {0, "\xC3\xB1.png", "ﾃｱ.png"}};
    MapGame run(Map({{.id = 7, .x = 5, .y = 5, .pages = {Page(TriggerConfirm)}}}));
    Game_Event& event = *run.game.map.FindEvent(7);
    for (const auto& [isUtf8, stored, name] : cases) {
        run.game.basicData.isUtf8 = isUtf8;
        event.ForceMoveRoute(Route({{RouteGraphic, {}, stored}}));
        run.Run(1);
        EXPECT_EQ(event.graphicFile, name);
    }
}

TEST(Events, ChaseThePlayerAndStartByTheirOwnTouch) {
    for (const bool passesThrough : {false, true})
        for (const uint8_t trigger : {TriggerTouch, TriggerPlayerTouch}) {
            EventPage chaser = Page(trigger);
            chaser.route.moveKind = MoveTowardPlayer;
            chaser.route.optionFlags |= passesThrough << 3;
            // The event starts on (10, 10) and the player is on (2, 10). Six steps bring the event
            // beside the player and eight bring it onto the same cell.
            MapGame run(Map({{.id = 0, .x = 5, .y = 5, .pages = {chaser}}}), 1, 5);
            const Game_Event& event = run.game.map.events[0];
            // Six steps of eight frames take 48 frames, so after 40 the event can't have reached
            // the player yet.
            run.Run(40);
            EXPECT_FALSE(event.startRequest) << "the event must not start before it reaches the player";
            // By now 70 frames have passed, enough for the 64 that all eight steps take when the
            // event can pass through.
            run.Run(30);
            EXPECT_EQ(CellOf(event), std::pair(passesThrough ? 2 : 4, 10));
            // Here it is the event that moves, so TriggerPlayerTouch must not start it, whether it
            // stops beside the player or walks onto it.
            EXPECT_EQ(event.startRequest, trigger == TriggerTouch) << passesThrough;
        }
}

TEST(Events, DontWalkThroughEachOther) {
    const EventPage toTheRight = Page(TriggerConfirm, {{1 + 1}}), toTheLeft = Page(TriggerConfirm, {{1}});
    for (const int loop : {MapLoopNone, MapLoopAcross}) {
        // The events walk toward each other from cells 2 and 16 and need six steps each to stand
        // side by side. The other frames show that they keep trying without slipping past each
        // other.
        MapGame run(Map({{.id = 0, .x = 1, .y = 4, .pages = {toTheRight}},
                         {.id = 1, .x = 8, .y = 4, .pages = {toTheLeft}}}),
                    0, 0, loop);
        run.Run(200);
        const Game_Event &left = run.game.map.events[0], &right = run.game.map.events[1];
        EXPECT_EQ(right.x - left.x, 2) << "the events must stop side by side";
        EXPECT_EQ(left.y, right.y);

        // One event that lets others through is enough for the two to change sides. Their blocked
        // steps are still being tried, so they move on by themselves.
        run.game.map.FindEvent(1)->passThrough = 1;
        run.Run(40);
        EXPECT_GT(left.x, right.x);
    }
}
