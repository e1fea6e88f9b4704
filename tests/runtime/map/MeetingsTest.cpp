// Whom the player meets on a small map, played key by key: who is in the way, whose event starts, who
// answers.
#include "authoring/GameRun.h"
#include "runtime/data/SaveStream.h"
#include "runtime/input/KeyCodes.h"
#include "runtime/saves/GameState.h"
#include "tests/runtime/map/MapGame.h"

using namespace Tarnel;
using namespace Authoring;
using namespace TestSupport;

namespace {

// Bits of a route's option flags, combined per letter in the table below.
constexpr uint8_t PassesThrough = 1 << 3, FullHeight = 1 << 5, HalfATileUp = 1 << 6, HalfATileLeft = 1 << 7;

// The letters of a map: who stands there, or which tile.
struct Kind {
    char letter;
    uint8_t trigger, options;
};
// Letters that are neither here nor among the tiles in Drawn, such as the dot, leave plain floor.
constexpr Kind Kinds[] = {
    {'p', TriggerConfirm, 0},                 // a person
    {'h', TriggerConfirm, HalfATileUp},       // the same between two rows
    {'l', TriggerConfirm, HalfATileLeft},     // and between two columns
    {'s', TriggerConfirm, PassesThrough},     // something on the floor to look at
    {'x', TriggerPlayerTouch, PassesThrough}, // an exit
    {'y', TriggerPlayerTouch, PassesThrough | HalfATileUp},
    {'z', TriggerPlayerTouch, PassesThrough | HalfATileUp | FullHeight},
    {'d', TriggerPlayerTouch, 0},       // a door
    {'g', TriggerTouch, PassesThrough}, // a ghost
    {'k', TriggerTouch, 0},             // a chaser
};
// Both borrow numbers from the shared tile set; the constructor of Played gives them their own
// flags.
constexpr int Fence = Flowers, Table = Roof; // closed on the right side; one can talk across it

// The first row sets the width: later rows may be longer, and are then cut off, but not shorter.
// Events are numbered row by row from the left, beginning with 0, and these numbers are what the
// expected strings of the tests refer to.
MapData Drawn(const std::vector<std::string>& rows) {
    MapData map{.header = {.width = int(rows[0].size()), .height = int(rows.size())}};
    map.layers = FilledLayers(map.header.width, map.header.height, Floor);
    for (int y = 0; y < map.header.height; ++y)
        for (int x = 0; x < map.header.width; ++x) {
            const char letter = rows[y][x];
            // Layers are stored column by column, so x is multiplied by the height.
            int32_t& tile = map.layers[0][size_t(x) * map.header.height + y];
            if (letter == '#') tile = Wall;
            if (letter == '|') tile = Fence;
            if (letter == 'T') tile = Table;
            for (const Kind& kind : Kinds) {
                if (kind.letter != letter) continue;
                EventPage page;
                page.graphicFile = "Person.png";
                page.conditions.triggerKind = kind.trigger;
                page.commands = Script({{.args = {101}, .texts = {"Hello"}}});
                page.route.moveFrequency = 6;
                // The lowest three bits keep the page's defaults, the others come from the kind
                // alone. For 'z' that adds 8 + 32 + 64.
                page.route.optionFlags = uint8_t((page.route.optionFlags & 7) | kind.options);
                map.events.push_back({.id = int(map.events.size()), .x = x, .y = y, .pages = {page}});
            }
        }
    return map;
}

// Plays keys on a drawn map and notes whose event starts. A start request is written down and
// withdrawn at once, so the tests themselves raise windowsBusy where a script is meant to be
// running.
struct Played {
    MapGame run;
    // One digit per start in the order of the frames: "001" is event 0 twice, then event 1. This
    // stays readable because no map here has more than ten events.
    std::string started; // the events, by their numbers

    Played(const std::vector<std::string>& rows, int x, int y, int loop = MapLoopNone)
        : run(Drawn(rows), x, y, loop) {
        // Changed on the map that is already set up, as the tile set on disk knows neither fence
        // nor table. The additional bit is what sets the table apart from a wall, across which
        // nobody answers.
        run.game.map.tileFlags[AutoTileSlots + Fence] = TileClosedRight;
        run.game.map.tileFlags[AutoTileSlots + Table] = TileClosed | 1 << 6;
        run.Run(1);
    }

    // Confirm is down for this one frame only, and requests are collected after it, so a start is
    // counted in the frame that caused it. Several in one frame appear in the order of the map's
    // events.
    void Frame(int direction = 0, bool confirm = false) {
        run.game.input.buttonPressed[Confirm] = confirm;
        run.Run(1, direction);
        run.game.input.buttonPressed[Confirm] = false;
        for (Game_Event& event : run.game.map.events)
            if (event.startRequest) started += std::to_string(event.id), event.ClearStartRequest();
    }
    // Sends the state through real bytes, so whatever the sections leave out is lost as in a true
    // save. Call it between frames; a step that is under way must go on afterwards.
    void SaveAndLoad() {
        SaveWriter writer;
        WriteSections(writer, CopyLiveGame());
        const std::vector<uint8_t> bytes = writer.Take();
        SaveReader reader(bytes);
        GameState saved;
        ReadSections(reader, saved);
        // The map is set up afresh first, so that Restore cannot profit from what the old events
        // still knew. Only map and player are taken from the save; windows and input are not put
        // back here.
        run.game.map.SetupEvents(run.mapNumber);
        EXPECT_TRUE(run.game.map.Restore(std::move(saved.map)));
        run.game.player = saved.player;
    }
    // At least one frame passes without a key, even if the player stands, for that is where the
    // game can see that the key was let go. After that it waits for steps and forced routes to
    // end.
    void Rest() {
        do Frame();
        while (run.game.player.UpdateIsMoving() || run.game.player.forcedRunning);
    }

    // 1 to 9 tap a direction for one step, c confirms. ^ and > hold the upper and the right key, while a
    // script runs after each step and events show a message; with / these lead the player, who holds the
    // upper key, half a tile to the right, and with ! they switch the walking keys off meanwhile. t is the
    // end of stairs: a script transfers him to where he stands, and goes on until a key is held. [ and ]
    // begin and end a script in which the player may walk. r is a step to the right that a script has him
    // take, m the same in the middle of a step of his own. s saves in the middle of a step to the right, and
    // loads.
    void Play(std::string_view keys) {
        // Flags such as windowsBusy outlast the key that set them; this is how t and [ act on the
        // keys that follow. The final Rest gives c, which runs a single frame, time to take
        // effect.
        for (const char key : keys) switch (key) {
            case '^':
            case '>':
            case '/':
            case '!':
                // Sixty frames are more than seven half steps, so there is time to reach the door,
                // start it and go on pushing. A door that started over and over would show as
                // extra digits.
                for (int i = 0; i < 60; ++i) {
                    const size_t before = started.size();
                    Frame(key == '>' ? 6 : 8);
                    const bool starts = started.size() > before;
                    if (starts && key == '/') run.game.player.ForceMoveRoute({.commands = {{RouteStep + 2}}});
                    // The next frame finds a message open if an event has just started or a step
                    // is under way. Once he stands and nothing starts, the flag falls while the
                    // key is still down: then the same door must stay quiet, which is why "^0^6^"
                    // expects three starts, one for each ^.
                    run.game.windows.windowsBusy = starts || run.game.player.UpdateIsMoving();
                    // With ! the keys are off only for the frame after a start. Coming back on
                    // must not look like a new press.
                    run.game.input.basicEnabled.fill(key != '!' || !starts);
                }
                break;
            case 't':
                run.game.player.TransferTo(run.game.player.x, run.game.player.y);
                run.game.windows.windowsBusy = true;
                break;
            case 'c': Frame(0, true); break;
            case '[':
            case ']':
                run.game.windows.windowsBusy = key == '[';
                run.game.state.moveDuringEvent = key == '[';
                break;
            // The first frame only begins the step, so the save holds a player between two cells,
            // and Rest finishes the step in the loaded state.
            case 's': Frame(6), SaveAndLoad(), Rest(); break;
            case 'm': Frame(6); [[fallthrough]];
            case 'r':
                run.game.player.ForceMoveRoute({.commands = {{RouteStep + 2}}});
                Rest();
                break;
            // Digits are directions as on a number pad. 0 is no direction, and so lets go of a
            // held key, as between the two ^ in "^0^".
            default: Frame(key - '0'), Rest();
            }
        Rest();
    }
};

} // namespace

TEST(Meetings, StopThePlayerAndStartEvents) {
    // x and y count tiles but reached counts half tiles, so tile (1, 1) is cell (2, 2). With the
    // door half a tile aside, 4888 goes left to (1, 2) and up to (1, 1); the last two taps meet
    // the closed door and start event 0 each, hence "00".
    const struct {
        const char* what;
        std::vector<std::string> rows;
        int x, y; // the player's tile
        const char* keys;
        MapCell reached; // in half tiles
        // An empty string demands silence. Of two walks that begin on an exit, 68444 gets only
        // half a tile aside before it crosses back, and starts nothing; 6644 gets a whole tile
        // away, to x 4, and starts the exit on its return.
        const char* started;
        // On the looping map five tiles make ten cells. Four steps to the left of 0 lead to cell
        // 6, right beside the person on 4, and the fifth tap is blocked.
        int directions = 4, loop = MapLoopNone;
        // Without half tiles a tap covers two cells, so 66 leads as far as 6666 does otherwise.
        bool halfTiles = true;
    } cases[] = {
        {"a guard closes a corridor", {"###", ".p.", "###"}, 0, 1, "8666666", {0, 1}, ""},
        {"a row of people is closed", {"...", "ppp", "..."}, 1, 2, "4888", {1, 3}, ""},
        {"a column of people is closed", {".p.", ".p.", ".p."}, 0, 1, "8666", {0, 1}, ""},
        {"a slope of people is closed", {"p..", ".p.", "..p"}, 0, 2, "99999", {2, 3}, "", 8},
        {"a gap of one tile is open", {"...", "p.p", "..."}, 1, 2, "8888", {2, 0}, ""},
        {"a person between two rows closes the way", {"...", ".h.", "..."}, 0, 1, "6666", {0, 2}, ""},
        {"and to whole steps, too", {"...", ".h.", "..."}, 0, 1, "66", {0, 2}, "", 4, MapLoopNone, false},
        {"the way round a looping map is closed", {"..p.."}, 0, 0, "44444", {6, 0}, "", 4, MapLoopAcross},

        {"a column of exits half a tile up", {".x.", ".x.", ".x."}, 0, 1, "866666", {4, 1}, "1"},
        {"an exit crossed from above", {"...", ".x.", "..."}, 1, 0, "2222", {2, 4}, "0"},
        {"an exit between two rows", {"...", ".y.", "..."}, 0, 1, "6666", {4, 2}, "0"},
        {"the same with whole steps", {"...", ".y.", "..."}, 0, 1, "66", {4, 2}, "0", 4, MapLoopNone, false},
        {"its upper half", {"...", ".y.", "..."}, 0, 0, "6666", {4, 0}, ""},
        {"its upper half, when the whole square counts", {"...", ".z.", "..."}, 0, 0, "6666", {4, 0}, "0"},
        {"the exit that he came by", {"...", ".x.", "..."}, 1, 1, "68444", {0, 1}, ""},
        {"the same, against a wall", {"#x#", "..."}, 1, 0, "46", {2, 0}, ""},
        {"an exit that he enters anew", {"...", ".x.", "..."}, 1, 1, "6644", {2, 2}, "0"},
        {"an exit that he steps onto while he saves", {"..x.."}, 0, 0, "66s6", {4, 0}, "0"},
        {"an exit that he stands on when he saves", {"..x..."}, 0, 0, "666s6", {5, 0}, "0"},
        {"an exit entered during a script", {"..x.."}, 0, 0, "6[666]", {4, 0}, "0"},
        {"an exit crossed during a script", {"..x.."}, 0, 0, "6[6666666]", {8, 0}, ""},
        {"an exit that a script leads him off", {"..x..."}, 0, 0, "66[6rrr]", {6, 0}, ""},
        {"an exit that a script leads him onto", {"..x.."}, 0, 0, "6m4", {2, 0}, ""},
        {"a door in a wall, half a tile aside", {"#d#", "..."}, 1, 1, "4888", {1, 1}, "00"},
        {"a door that is pushed with a held key", {"#d#", "..."}, 1, 1, "^0^6^", {3, 1}, "000"},
        {"a door that switches the keys off", {"d", "."}, 0, 1, "!", {0, 1}, "0"},
        {"a door above the end of stairs", {"d", "."}, 0, 1, "t^0^", {0, 1}, "0"},
        {"a door beside it, half a tile away", {"..d"}, 0, 0, "6t>0>", {2, 0}, "0"},
        {"a door a tile away from it", {"d", ".", "."}, 0, 2, "t^", {0, 1}, "0"},
        {"a door above it, after a push elsewhere", {"d", "."}, 0, 1, "t>^", {0, 1}, "0"},
        {"doors that lead him along a wall", {"dd", "..."}, 0, 1, "/", {2, 1}, "001"},
        {"a stepping stone", {"###", "#x#", "###"}, 1, 1, "6^0^", {2, 1}, "000"},
        {"an exit at a bend, half a tile aside", {"#x.", "##."}, 1, 0, "62", {3, 0}, ""},
        {"an exit that somebody shuts him in on", {"#xp"}, 1, 0, "6", {2, 0}, ""},
        {"along doors and signs on a wall", {"pdpd#", "....."}, 0, 1, "866666666", {8, 1}, ""},

        {"a person above", {"p", "."}, 0, 1, "8c", {0, 1}, "0"},
        {"a person half a tile lower", {"...", ".h."}, 0, 0, "6c", {1, 0}, "0"},
        {"a person half a tile higher", {".p.", "..."}, 0, 1, "86c", {1, 1}, "0"},
        {"nobody a whole tile higher", {".p.", "..."}, 0, 1, "6c", {1, 2}, ""},
        {"the person rather than what lies under him", {"sp"}, 0, 0, "6c", {0, 0}, "1"},
        {"what lies under him", {"s.p"}, 0, 0, "4c", {0, 0}, "0"},
        {"nobody two tiles away", {"..p"}, 0, 0, "4c6c", {1, 0}, "0"},
        {"somebody across a table", {".Tp"}, 0, 0, "6c", {0, 0}, "0"},
        {"nobody across a wall", {".#p"}, 0, 0, "6c", {0, 0}, ""},
        {"after a diagonal step, first who is above", {"...", "p..", "..p"}, 0, 2, "9c", {1, 3}, "0", 8},
        {"after a diagonal step, then who is aside", {"...", "...", "..p"}, 0, 2, "9c", {1, 3}, "0", 8},

        {"out of the bed that a script has laid him on", {"##", ".."}, 0, 0, "462", {0, 1}, ""},
        {"along a fence", {"||", "..", ".."}, 0, 2, "68888", {1, 1}, ""},
    };
    for (const auto& c : cases) {
        Played played(c.rows, c.x, c.y, c.loop);
        // Set after construction, because the constructor overwrites the basic data with the
        // writer's.
        played.run.game.basicData.settingBytes[MoveDirectionsByte] = uint8_t(c.directions);
        played.run.game.basicData.settingBytes[HalfTileByte] = c.halfTiles;
        played.Play(c.keys);
        const Game_Player& player = played.run.game.player;
        EXPECT_EQ(std::pair(player.x, player.y), std::pair(c.reached.x, c.reached.y)) << c.what;
        EXPECT_EQ(played.started, c.started) << c.what;
    }
}

// The map is one row high, so the only way to the left leads through the person who follows.
TEST(Meetings, WithAFollowerInADeadEndLeaveAWayOut) {
    Played played({"p...."}, 4, 0);
    Game_Event& follower = played.run.game.map.events[0];
    follower.moveKind = MoveTowardPlayer;
    for (int i = 0; i < 50; ++i) played.Frame();
    played.Play("44");
    EXPECT_EQ(played.run.game.player.x, 8) << "people are in each other's way at first";
    // Only after a longer wait may the player pass. Ending up left of the follower proves that he
    // went through him and did not merely push him back.
    for (int i = 0; i < 150; ++i) played.Frame();
    played.Play("4444");
    EXPECT_LT(played.run.game.player.x, follower.x);
}

// A press of confirm in the middle of a step has to be kept until the step ends, unless a script
// begins meanwhile.
TEST(Meetings, TakeConfirmInEveryFrameOfAStep) {
    for (int frame = 1; frame < 9; ++frame)
        for (const bool scriptBegins : {false, true}) {
            Played played({"...p"}, 1, 0);
            played.Play("6"); // half a tile more, and he stands before the person
            // Frame 0 begins the half step and confirm comes some frames later. A step takes eight
            // frames, so 1 to 7 fall into it, and with 8 the player already stands before the
            // person.
            for (int i = 0; i <= frame; ++i) played.Frame(i == 0 ? 6 : 0, i == frame);
            // One busy frame is enough to drop a press that is still waiting. With 8 the press has
            // been answered at once and there is nothing left to drop, so that case expects a
            // start either way.
            played.run.game.windows.windowsBusy = scriptBegins && frame < 8;
            played.Frame();
            played.run.game.windows.windowsBusy = false;
            played.Rest();
            EXPECT_EQ(played.started, scriptBegins && frame < 8 ? "" : "0") << frame << scriptBegins;
        }
}

// The ghost can walk through the player and the chaser is stopped by him. Either way the touch
// lasts for many frames but has to count as one meeting, whether the player stands, comes closer
// or walks off.
TEST(Meetings, WithSomebodyWhoWalksStartHimOnce) {
    const struct {
        char who;
        const char* keys;
    } cases[] = {{'g', ""}, {'g', "666666"}, {'g', "444444"}, {'g', "8"}, {'g', "[]"}, {'k', ""}, {'k', "8"}};
    for (const auto& [who, keys] : cases) {
        Played played({".............", std::string("......") + who + "......", "............."}, 3, 1);
        Game_Event& walker = played.run.game.map.events[0];
        // The route leads along the player's row. The loop below waits for its end, so a blocked
        // route has to end as well.
        walker.ForceMoveRoute(
            {.commands = std::vector<MoveRouteCommand>(12, {RouteStep + 1})}); // to the left
        played.Play(keys);
        while (walker.forcedRunning) played.Frame();
        EXPECT_EQ(played.started, "0") << who << keys;
    }
}

// Both move towards each other: the event is sent off while the player's own step is under way.
// The key then stays down for sixty frames, which must not add a second start by pushing to the
// one by touching.
TEST(Meetings, InTheMiddleOfAStepStartOnceWhileTheKeyStaysDown) {
    Played played({"..k"}, 0, 0);
    played.Play("6");
    played.Frame(6);
    played.run.game.map.events[0].ForceMoveRoute({.commands = {{RouteStep + 1}}}); // into the player
    played.Play(">");
    EXPECT_EQ(played.started, "0");
}

// The counterpart to the doors that start once: here nothing becomes busy after a start, so the
// push goes on.
TEST(Meetings, ThatEndAtOnceCountHowLongTheKeyPushesThem) {
    Played played({"d", "."}, 0, 1);
    played.Play("8");                           // half a tile, up to the door
    played.run.game.windows.windowsBusy = true; // some other script
    played.Frame(8);
    played.run.game.windows.windowsBusy = false;
    // Ten frames of pushing give ten starts. The busy frame before them must neither count itself
    // nor make the held key seem used up.
    for (int i = 0; i < 10; ++i) played.Frame(8);
    EXPECT_EQ(played.started, std::string(10, '0'));
}

// The key that opened the first door is still down when the player arrives before the second,
// which would lead him back if it started as well.
TEST(Meetings, AtTheOtherEndOfATransferWaitForTheNextPressOfTheKey) {
    Played played({"dd", ".."}, 0, 1);
    played.Play("8"); // half a tile, up to the door
    played.Frame(8);
    played.run.game.windows.windowsBusy = true; // the door leads him before the other one
    played.Frame(8);
    played.run.game.player.TransferTo(1, 1);
    // Cell (1, 1) lies between the doors; the half step brings him to (2, 1), right below the
    // second one. The key is held during this forced step, too.
    played.run.game.player.ForceMoveRoute({.commands = {{RouteStep + 2}}}); // and half a tile on
    do played.Frame(8);
    while (played.run.game.player.UpdateIsMoving() || played.run.game.player.forcedRunning);
    played.run.game.windows.windowsBusy = false;
    for (int i = 0; i < 10; ++i) played.Frame(8);
    EXPECT_EQ(played.started, "0");
    // One frame without a key ends the old press, so the following tap counts as a new one and
    // starts event 1.
    played.Frame();
    played.Play("8");
    EXPECT_EQ(played.started, "01");
}

TEST(Meetings, AtALockedDoorIgnoreKeysThatAreSwitchedOff) {
    Played played({"d", "."}, 0, 1);
    played.run.game.basicData.settingBytes[MoveDirectionsByte] = 8;
    played.run.game.input.basicEnabled[RightInput] = 0;
    for (int i = 0; i < 60; ++i) {
        const size_t before = played.started.size();
        // The key changes between up and up-right every ten frames. As the right one is switched
        // off, both mean up, so this is one long press and no series of new ones.
        played.Frame(i % 20 < 10 ? 8 : 9);
        played.run.game.windows.windowsBusy = played.started.size() > before;
    }
    EXPECT_EQ(played.started, "0");
}

// After a transfer a held key is ignored until it has been let go. This may happen in the middle
// of a step, when the player takes no new direction, and must be noticed all the same.
TEST(Meetings, AtTheEndOfStairsNoticeThatTheKeyWasLetGoDuringAStep) {
    Played played({"d", "."}, 0, 1);
    played.Play("t");
    played.Frame(8);
    played.run.game.windows.windowsBusy = false;
    played.Frame(8); // begins half a step
    // The only frame without a key. If it went unnoticed, the frames below would still belong to
    // the old press and the door would stay shut.
    played.Frame();
    // The limit leaves room for the rest of the eight-frame step before he can push the door.
    for (int i = 0; i < 10 && played.started.empty(); ++i) played.Frame(8);
    EXPECT_EQ(played.started, "0");
}

// Plays the same situation in a complete GameRun, where real scripts and transfers run and no flag
// is set by hand, with each combination of step length, fades and a wait after the transfer.
TEST(Meetings, AtBothEndsOfStairsStartOnceWhileTheKeyStaysDown) {
    constexpr int Fades = 1 << 4;
    const EventCommand count{.args = {121, 2000000, 1, 0, 1 << 8}}, wait{.args = {180, 9}};
    for (const bool halfTiles : {false, true})
        for (const int options : {0, Fades})
            for (const bool waits : {false, true}) {
                MapData map = Drawn({"dd", ".."});
                for (int door = 0; door < 2; ++door) { // each leads before the other one
                    // Door 0 leads to tile (1, 1) and door 1 to tile (0, 1). The count stands
                    // before the transfer, so a start is recorded whatever happens at the other
                    // end.
                    CommandList script = {count, {.args = {130, -1, 1 - door, 1, -1, options}}};
                    if (waits) script.push_back(wait);
                    map.events[size_t(door)].pages[0].commands = Script(std::move(script));
                }
                GameWriter game;
                // Belongs before the GameRun is built, since that gets its settings from this
                // writer.
                game.basicData.settingBytes[HalfTileByte] = halfTiles;
                game.StartAt(game.AddMap("Test", map), 0, 1);
                GameRun run(game);
                run.Hold(KeyUp, 10, 90);
                // Exactly one start is demanded: the first door has to open, and the door at the
                // other end has to ignore the key.
                EXPECT_EQ(run.Play(100).variables.variableBlocks[0][0], 1) << halfTiles << options << waits;
            }
}
