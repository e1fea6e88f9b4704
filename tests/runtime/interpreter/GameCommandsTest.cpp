#include "platform/system/Files.h"
#include "runtime/data/Database.h"
#include "runtime/data/TileSets.h"
#include "runtime/input/InputState.h"
#include "runtime/map/GamePlayer.h"
#include "runtime/saves/SaveFiles.h"
#include "runtime/shell/GameReload.h"
#include "tests/runtime/interpreter/ScriptRunner.h"
#include "tests/support/TestGame.h"

namespace Tarnel {
namespace {

using namespace Authoring;
using namespace TestSupport;

// A written game in a folder, for commands that reach its files.
struct WholeGame : testing::Test, TestGame {
    WholeGame() {
        GameWriter written;
        written.AddMap("Town", {.header = {.width = 6, .height = 5}, .layers = FilledLayers(6, 5, 40)});
        written.tileSets[0].tileFlags.resize(64);
        written.tileSets[0].tileTags.resize(64);
        EXPECT_TRUE(Write(written));
        Start();
        game.interpreter.Setup(true);
    }

    void Run(CommandList commands) {
        Interpreters().commandStepCounter = 0;
        StartInterpreter(game.interpreter, Script(std::move(commands)), -1, 0);
        RunInterpreter(game.interpreter);
    }

    int32_t operator[](int32_t address) { return game.variables.GetIntVariable(address); }
    std::string Text(int32_t address) { return game.variables.GetStringVariable(address); }
};

TEST_F(WholeGame, ALoadFromACalledEventReplacesTheGame) {
    game.commonEvents.events.resize(2);
    game.commonEvents.events[1].commands = Script({Command(0, {220, 1, 1}), Set(0, V(3), 3)});
    Run({Set(0, V(1), 7), Command(0, {220, 0, 1}), Set(0, V(1), 8), Command(0, {210, 500'001, 0}),
         Set(0, V(2), 2)});
    ASSERT_TRUE(game.values.gameLoadedThisFrame);
    EXPECT_EQ((*this)[V(1)], 8);
    RunInterpreter(game.interpreter); // nothing runs before the load is done
    CommitLoad();
    game.values.gameLoadedThisFrame = game.values.sceneResetPending = false;
    EXPECT_EQ((*this)[V(1)], 7);
    RunInterpreter(game.interpreter);
    EXPECT_EQ((*this)[V(2)], 0);
    EXPECT_EQ((*this)[V(3)], 0);
    EXPECT_FALSE(game.interpreter.IsRunning());

    Run({Set(0, V(1), 55), Command(0, {222, V(1), 1, V(2)}), Command(0, {221, V(4), 1, V(2)})});
    EXPECT_EQ((*this)[V(4)], 55) << "written into the save";
    EXPECT_EQ((*this)[V(2)], 0);
}

TEST_F(WholeGame, VariablePlusReadsTheRunningGame) {
    GameWriter written;
    written.AddMap(
        "Town",
        {.header = {.width = 6, .height = 5},
         .layers = FilledLayers(6, 5, 10),
         .events = {{.id = 2, .x = 4, .y = 3, .pages = {{}, {.direction = 6, .extraBytes = {1, 7, 8}}}}}});
    written.tileSets[0].tileFlags.resize(64);
    written.tileSets[0].tileTags.assign(64, 9);
    ASSERT_TRUE(Write(written));
    Start();
    const auto ofEvent = [](int32_t kind, int32_t id = 2) {
        return std::vector{124, V(1), 1 << 12, id, kind};
    };
    const auto ofPlace = [](int32_t kind, int32_t x, int32_t y, bool half = false) {
        return std::vector{124, V(1), 2 << 12 | kind << 16 | half << 5, x, y};
    };
    const auto ofSystem = [](int32_t kind) { return std::vector{124, V(1), 3 << 12, kind}; };
    const std::pair<std::vector<int32_t>, int32_t> cases[] = {
        {ofEvent(0), 4},
        {ofEvent(1), 3},
        {ofEvent(2), 8},
        {ofEvent(3), 6},
        {ofEvent(5), 6},
        {ofEvent(8), 1},
        {ofEvent(9), 9},
        {ofEvent(10), 2},
        {ofEvent(12), 2},
        {ofEvent(14), 7},
        {ofEvent(15), 8},
        {ofEvent(17), 0},
        {ofEvent(0, 5), -1},
        {ofPlace(0, 1, 1), 9},
        {ofPlace(1, 4, 3), 2},
        {ofPlace(1, 4, 3, true), -1},
        {ofPlace(1, 8, 6, true), 2},
        {ofPlace(2, 4, 3), 0},
        {ofPlace(3, 4, 3), 1},
        {ofPlace(8, 1, 1), 9},
        {ofPlace(17, 1, 1), 0},
        {ofSystem(0), 0},
        {ofSystem(1), -1},
        {ofSystem(14), -1},
        {ofSystem(15), 6},
        {ofSystem(16), 5},
        {ofSystem(17), 0},
        {ofSystem(18), 500'000},
        {ofSystem(19), 1},
        {ofSystem(26), 1},
    };
    for (const auto& [args, expected] : cases) {
        Run({Set(0, V(1), 77), Command(0, args)});
        EXPECT_EQ((*this)[V(1)], expected) << testing::PrintToString(args);
    }
}

TEST_F(WholeGame, QuestionsAboutTheGameAreAnswered) {
    GameWriter written;
    written.AddMap("Town", {.header = {.width = 6, .height = 5},
                            .events = {{.id = 2, .name = "Guard", .pages = {{.graphicFile = "Guard.png"}}},
                                       {.id = 2, .name = "Twin", .pages = {{}}},
                                       {.id = 5, .name = "Door", .pages = {{}}}}});
    ASSERT_TRUE(Write(written));
    Start();
    game.commonEvents.commonEventNameIndex["Shop"] = 3;
    game.map.tileFileNames[1] = "Water.png";
    Run({Command(0, {150, 2 << 4, 7, 0, 1, 1, 1, 255, 0, 0, 100, 0}, {"Hello"})});
    const std::pair<std::string, std::string> cases[] = {
        {"<<GET_MAPEVENT_ID_FROM_NAME>>Door", "5"},
        {"<<GET_MAPEVENT_ID_FROM_NAME>>door", "-1"},
        {"<<GET_MAPEVENT_NAME_FROM_ID>>2", "Twin"},
        {"<<GET_MAPEVENT_NAME_FROM_ID>>3", "<<NotFound>>"},
        {"<<GET_MAPEV_FILENAME>>2", "Guard.png"},
        {"<<GET_COMMONEVENT_ID_FROM_NAME>>Shop", "3"},
        {"<<GET_FILENAME_FROM_PICTURE>>7", "Hello"},
        {"<<GET_FILENAME_FROM_PICTURE>>8", "<<NotFound>>"},
        {"<<GET_TILE_FILENAME>>1", "Water.png"},
        {"<<GET_TILE_FILENAME>>32", "<<NotFound>>"},
        {"<<GET_STRING_WIDTH_COUNT>>aあ\nｱ", "4"},
        {"<<GET_SOUNDTIME>>None.ogg", ""},
        {"<<GET_NOTHING>>", "<NoFile>"},
    };
    for (const auto& [question, answer] : cases) {
        Run({Command(0, {122, S(1), 0x500}, {question})});
        EXPECT_EQ(Text(S(1)), answer) << question;
    }
}

TEST_F(WholeGame, SmallCommandsReachWhatTheySteer) {
    const SystemState& state = game.state;
    Run({Command(0, {151, 100 | 0 << 8 | 150 << 16, 10}), Command(0, {160, -1, 30 | 1 << 16}),
         Command(0, {177})});
    EXPECT_EQ(state.toneTarget, (std::array<int16_t, 3>{0, -255, 127}));
    EXPECT_EQ(std::tuple(state.transitionTime, state.transitionWaits, state.liveMapView),
              std::tuple(30, 1, 0));

    Run({Command(0, {290, 1 | 6 << 4, 0, -2, 0, 12, 0, 0}),
         Command(0, {290, 3 | 7 << 4, 0, -2, -3, 0, 0, 0})});
    EXPECT_EQ(game.player.height, 12);
    EXPECT_TRUE(game.player.masked && game.player.followers[0].masked && !game.player.followers[1].masked);

    Run({Set(0, V(1), 40), Command(0, {240, V(1), 15})});
    EXPECT_EQ(game.map.tileFlags[40], 15);
    Run({Command(0, {240, -1'000'000, 0}), Command(0, {10001, 20}, {"tree.png=>40,0,-32/4,8"})});
    EXPECT_EQ(game.map.tileFlags[40], 0);
    const TileImageSetting& tree = game.map.mapSettingTable.at(41);
    EXPECT_EQ(std::tuple(tree.imageFile, tree.offsetY, tree.frameCount, tree.frameWait),
              std::tuple("tree.png", -32, 4, 8));

    Run({Command(0, {126, 1 << 28 | 1 << 8, -1}), Command(0, {126, 1 << 28, 130}),
         Command(0, {125, 1 << 28, 1000})});
    EXPECT_EQ(std::ranges::count(game.input.keyEnabled, true), 1);
    EXPECT_TRUE(game.input.keyEnabled[30] && game.input.forcedKeys[255]);

    const MapTransfer& transfer = game.session.plans.transfer;
    game.session.plans.transfer.pending = false;
    Run({Command(0, {130, -1, 3, 2, -1, 0}), Command(0, {130, -1, 7, 7, -1, 1})});
    for (int frame = 0; frame < 3; ++frame) RunInterpreter(game.interpreter);
    EXPECT_EQ(std::tuple(transfer.x, transfer.y), std::tuple(6, 4)) << "the second waits for the first";
}

TEST_F(WholeGame, TheMainInterpreterPicksWhatWaits) {
    // Each event writes its digit behind those before it.
    const auto mark = [](int32_t digit) {
        return CommandList{Command(0, {121, V(1), 10, 0, 0x300}), Add(0, V(1), digit)};
    };
    const auto page = [](CommandList commands) { return EventPage{.commands = Script(std::move(commands))}; };
    CommandList erasing = mark(2);
    erasing.push_back(Command(0, {210, 1, 0})); // the other event's first page; the last one is active
    erasing.push_back(Command(0, {173, -1, 0}));
    erasing.push_back(Add(0, V(2), 1));

    GameWriter written;
    written.AddMap("Town", {.header = {.width = 6, .height = 5},
                            .events = {{.id = 0, .x = 1, .pages = {page(std::move(erasing))}},
                                       {.id = 1, .x = 3, .pages = {page(mark(3)), page(mark(4))}}}});
    ASSERT_TRUE(Write(written));
    Start();
    auto& events = game.commonEvents.events;
    events.resize(3);
    events[1].commands = Script(mark(1));
    events[2].commands = Script({Command(0, {121, V(1), 10, 0, 0x300}), Add(0, V(1), 5), Set(0, V(3), 1)});
    events[2].condition = 1 | 2 << 4; // auto-run while V3 is 0
    events[2].conditionAddress = V(3);
    game.interpreter.Setup(true);

    game.map.FindEvent(0)->RequestStart();
    Run({Command(0, {211, 500'001, 0}), Command(0, {211, 1, 0})});
    for (int frame = 0; frame < 5; ++frame) RunInterpreter(game.interpreter);
    EXPECT_EQ((*this)[V(1)], 12345);
    EXPECT_EQ((*this)[V(2)], 0);
    EXPECT_EQ(game.map.FindEvent(0)->eraseLeft, 0);
    EXPECT_FALSE(game.interpreter.IsRunning());
}

TEST_F(WholeGame, FilesOfScriptsStayInTheGamesFolder) {
    enum : int32_t { Written = 0, FromVariable = 1 };
    game.variables.SetStringVariable(S(1), "one\ntwo");
    Run({Command(0, {122, S(1), 0x600, 0}, {"texts/a.txt"}),
         Command(0, {122, S(2), 0x500, 0}, {"texts/A.TXT"}), Command(0, {122, S(3), 0x700, 0}, {"texts"}),
         Command(0, {122, S(4), 0xE00, 0}, {"texts/a.txt"}),
         Command(0, {122, S(5), 0x500, 0}, {"<<GET_FILE_EXIST>>texts/a.txt"}),
         Command(0, {122, S(6), 0x500, 0}, {"missing"}),
         Command(0, {1000, 2}, {"texts/a.txt", "texts/b.txt"}),
         Command(0, {1000, 2}, {"none.txt", "texts/b.txt"}), Command(0, {1000, 3}, {"texts/a.txt"})});
    EXPECT_TRUE(Text(S(2)).starts_with("one"));
    EXPECT_EQ(Text(S(3)), "a.txt");
    EXPECT_EQ(Text(S(4)), "b25lDQp0d28=");
    EXPECT_EQ(Text(S(5)), "1");
    EXPECT_EQ(Text(S(6)), "<NoFile>");
    EXPECT_FALSE(Platform::FileExists("texts/a.txt"));
    EXPECT_TRUE(Platform::FileExists("texts/b.txt")) << "a copy that fails leaves the old file";
    EXPECT_EQ(reports.size(), 1u);

    reports.clear();
    const std::string outside = "/tmp/outside.txt";
    for (const std::string& name : {outside, "../../" + outside})
        Run({Command(0, {122, S(1), 0x600, 0}, {name}), Command(0, {1000, 2}, {"texts/b.txt", name}),
             Command(0, {1000, 3}, {name}), Command(0, {10001, 18}, {"texts/b.txt>>" + name})});
    EXPECT_FALSE(Platform::FileExists(outside));
    EXPECT_EQ(reports.size(), 6u) << "writing texts is refused in silence outside test play";

    reports.clear();
    Run({Command(0, {1000, 3}, {"data\\BasicData\\Game.dat"}),
         Command(0, {122, S(1), 0x600, 0}, {"Data/basicdata/Game.dat"})});
    EXPECT_TRUE(Platform::FileExists("Data/BasicData/Game.dat"));
    EXPECT_EQ(reports.size(), 2u);
}

TEST_F(WholeGame, FilledTilesShapeTheirNeighbours) {
    Game_Map& map = game.map;
    ASSERT_GE(map.tileFlags.size(), 41u);
    Run({Command(0, {242, 1, 1, 1, 3, 3, 5})}); // auto-tile slot 5
    EXPECT_EQ(map.Cell(0, 2, 2), 604444);
    EXPECT_EQ(map.Cell(0, 1, 1), 600214);
    EXPECT_EQ(map.Cell(0, 2, 1), 602244);
    EXPECT_EQ(map.Cell(0, 0, 0), 40);
    Run({Command(0, {242, 1, 0, 0, 1, 1, 3})});
    EXPECT_EQ(map.Cell(0, 0, 0), 404120);
    Run({Command(0, {242, 1, 5, 4, 9, 9, 8}), Command(0, {242, 1, 9, 0, 1, 1, 8}),
         Command(0, {242, 1, 0, 0, -5, 1, 8})});
    EXPECT_EQ(map.Cell(0, 5, 4), 0);
    EXPECT_EQ(map.Cell(0, 0, 0), 404120);
}

TEST_F(WholeGame, AnotherTileSetIsDrawnAtOnce) {
    game.values.tileTablesChanged = false;
    Run({Command(0, {241, 7})}); // there is none
    EXPECT_FALSE(game.values.tileTablesChanged);
    Run({Command(0, {241, 0})});
    EXPECT_TRUE(game.values.tileTablesChanged);
}

TEST_F(WholeGame, AWaitingKeyInputTakesOnlyANewPress) {
    InputState& input = game.input;
    input.keys[0x2C] = input.prevKeys[0x2C] = true; // Z is held
    Run({Command(0, {123, V(1), 0x100 | 0x80}), Set(0, V(2), 1)});
    RunInterpreter(game.interpreter);
    EXPECT_EQ((*this)[V(1)], 0);
    input.prevKeys = input.keys;
    input.keys[0x2C] = false;
    RunInterpreter(game.interpreter);
    input.prevKeys = input.keys;
    input.keys[0x2C] = true;
    RunInterpreter(game.interpreter);
    RunInterpreter(game.interpreter);
    EXPECT_EQ((*this)[V(1)], 144);
    EXPECT_EQ((*this)[V(2)], 1);

    input.stickX = 1000;
    input.povRaw = input.povResolved = 4500;
    Run({Command(0, {123, V(3), 0x400 | 3}), Command(0, {123, V(4), 0x500 | 2}),
         Command(0, {123, V(5), 0x500 | 6})});
    EXPECT_EQ((*this)[V(3)], 0);
    EXPECT_EQ((*this)[V(4)], 9);
    EXPECT_EQ((*this)[V(5)], 6);
}

TEST_F(WholeGame, ButtonsThatRepeatStillCountWhenPressed) {
    InputState& input = game.input;
    game.state.confirmRepeats = 1;
    const CommandList waitForConfirm = {Command(0, {123, V(1), 0x10 | 0x80})};
    for (const bool pressed : {true, false}) {
        game.variables.SetIntVariable(V(1), 0);
        Run(waitForConfirm);
        input.buttonPressed[Confirm] = pressed;
        input.confirmRepeat = !pressed;
        RunInterpreter(game.interpreter);
        EXPECT_EQ((*this)[V(1)], 10) << pressed;
    }

    Interpreters().textEntryState = 1; // keys belong to the text now
    input.buttonHeld[Confirm] = true;
    Run({Set(0, V(1), 5), Command(0, {123, V(1), 0x10})});
    EXPECT_EQ((*this)[V(1)], 5);
}

TEST_F(WholeGame, ThePartyClosesItsGaps) {
    const auto images = [&] {
        std::string names = game.player.graphicFile;
        for (const Game_Character& follower : game.player.followers) names += "," + follower.graphicFile;
        return names;
    };
    Run({Command(0, {270, 0x14}), Command(0, {270, 2, 1}, {"a"}), Command(0, {270, 2, 3}, {"b"}),
         Command(0, {270, 1, 1}, {"c"})});
    EXPECT_EQ(images(), "c,a,,b,,");
    Run({Command(0, {270, 0x74}), Command(0, {270, 0x04})});
    EXPECT_EQ(images(), "c,a,b,,,");
    Run({Command(0, {270, 0x14}), Command(0, {270, 0x84}), Command(0, {270, 2, 7}, {"x"})});
    EXPECT_EQ(images(), "c,a,,b,,");
    EXPECT_EQ(reports.size(), 1u);
}

} // namespace
} // namespace Tarnel
