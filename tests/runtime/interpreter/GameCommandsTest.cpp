/*
 * Runs script commands against a whole game, with saves, files, map, player and debug window, and
 * checks what they change there. The WholeGame fixture offers the game, a Run for short lists, and
 * the reports and messages that came up. Run leaves longer work unfinished, so tests that span
 * frames go on with RunInterpreter. Loads, aborts and transfers are only requested by a command
 * and take effect later, which is why several tests look at the state both before and after that
 * step.
 */
#include "platform/system/Files.h"
#include "runtime/base/DebugText.h"
#include "runtime/data/Database.h"
#include "runtime/data/TileSets.h"
#include "runtime/map/GamePlayer.h"
#include "runtime/map/MapDefinitions.h"
#include "runtime/saves/SaveFiles.h"
#include "runtime/shell/GameReload.h"
#include "tests/runtime/interpreter/WholeGame.h"

namespace Tarnel {
namespace {

using namespace Authoring;
using namespace TestSupport;

// The script saves V1 as 7, sets it to 8 and then loads from inside a called event. Until
// CommitLoad the old game stays visible, so V1 is still 8.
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
    // Neither the rest of the called event (V3) nor that of its caller (V2) may go on in the
    // loaded game.
    RunInterpreter(game.interpreter);
    EXPECT_EQ((*this)[V(2)], 0);
    EXPECT_EQ((*this)[V(3)], 0);
    EXPECT_FALSE(game.interpreter.IsRunning());

    // Command 222 writes into the save of slot 1 and 221 reads from it. V2 names a place inside
    // the save here, so the running game's own V2 must stay 0.
    Run({Set(0, V(1), 55), Command(0, {222, V(1), 1, V(2)}), Command(0, {221, V(4), 1, V(2)})});
    EXPECT_EQ((*this)[V(4)], 55) << "the value must be written into the save";
    EXPECT_EQ((*this)[V(2)], 0);
    Run({Command(0, {122, S(1), 0, 0}, {"kept"}), Command(0, {222, S(1), 1, S(2)}),
         Command(0, {221, S(3), 1, S(2)})});
    EXPECT_EQ(Text(S(3)), "kept");

    game.interpreter.parallelFlag = 1;
    Run({Command(0, {220, 1, 1})});
    EXPECT_FALSE(game.values.gameLoadedThisFrame) << "a parallel script must not load";
    EXPECT_EQ(reports.size(), 1u);
}

// The save was made before V1 was set, so a full load would bring back 0, and a script that ran on
// would leave 2.
TEST_F(WholeGame, TheRecordingOfASaveIsPlayedFromTheTitleOn) {
    Run({Command(0, {220, 0, 1})});
    Run({Set(0, V(1), 1), Command(0, {220, 2, 1}), Set(0, V(1), 2)});
    EXPECT_EQ((*this)[V(1)], 1) << "only the recording must be loaded, and the script must stop";
    EXPECT_TRUE(game.values.replayPlayback && game.session.runState == RunToTitle);
}

// The route is a wait long enough to be still running when the abort comes; without the abort the
// script would stay at 202.
TEST_F(WholeGame, AnAbortEndsTheRoutesThatTheEventWaitedFor) {
    game.player.ForceMoveRoute({.commands = {{RouteWait, {100}}}});
    Run({Command(0, {202}), Set(0, V(1), 1)});
    RunInterpreter(game.interpreter);
    Scripts().abortMainEventRequest = 1;
    RunInterpreter(game.interpreter);
    EXPECT_FALSE(game.player.forcedRunning);
    EXPECT_EQ((*this)[V(1)], 0);
}

// Calling the file twice must add its two events only once, next to the one already there. The
// first of them counts in its own Self(10), which survives between the calls and adds 1 and then 2
// to V1.
TEST_F(WholeGame, EventsOfAFileJoinTheGameOnceAndAreCalledByName) {
    const CommonEvent events[] = {
        {.name = "Shop", .commands = Script({Add(0, Self(10), 1), Add(0, V(1), Self(10))})},
        {.name = "Inn", .commands = Script({Add(0, V(2), 7)})}};
    Platform::WriteWholeFile("more.common", AppendedEventFile(events));
    const EventCommand callFile = Command(0, {300, 0, 0}, {"more.common"});
    Run({Command(0, {300, 0, 0}, {"Inn"}), callFile, callFile, Command(0, {300, 0, 0}, {"Inn"})});
    EXPECT_EQ(game.commonEvents.Count(), 3);
    EXPECT_EQ((*this)[V(1)], 1 + 2) << "the event must have its own self variables";
    EXPECT_EQ((*this)[V(2)], 7) << "the first call must do nothing, because the file was not read yet";
    EXPECT_TRUE(reports.empty());
}

TEST_F(WholeGame, DebugTextsReachTheAuthor) {
    DebugText& debug = game.debugText;
    const auto say = [](const char* text) { return Command(0, {106}, {text}); };
    // The debug window is closed here, so a plain text is dropped, but a message box still has to
    // appear with its variable filled in.
    Run({Set(0, V(1), 5), say("unseen"), say("MessageBox:It is \\v[1]")});
    EXPECT_EQ(messages, std::vector<std::string>{"It is 5"});
    EXPECT_EQ(debug.Text(), "");

    debug.open = true;
    // Command 107 wipes the text, so "gone" must not be left at the front. Picture 6 is watched
    // and then released again, which leaves only the line of picture 5, and line breaks come out
    // as \r\n.
    Run({say("gone"), say("PictureWatch:ON=\\v[1]"), say("PictureWatch:ON=6"), say("PictureWatch:OFF=6"),
         Command(0, {107}), Command(0, {150, 2 | 1 << 24, 9, 0, 4, 0, 3}), say("one\ntwo")});
    EXPECT_TRUE(debug.Text().starts_with("# PictureWatch=> 5 <Delete(D4)>\r\n")) << debug.Text();
    EXPECT_EQ(debug.Text().find("=> 6"), std::string::npos);
    EXPECT_NE(debug.Text().find("\r\none\r\ntwo -->["), std::string::npos) << debug.Text();
}

TEST_F(WholeGame, WhatCannotBeDoneIsReportedAndTheScriptGoesOn) {
    const std::pair<EventCommand, std::string> cases[] = {
        {Command(0, {141}), "合成音声"},
        {Set(0, 1'100'003, 1), "1100003"}, // there is no map event that runs
        {Command(0, {122, S(1), 0x700, 0}, {"none"}), "フォルダが存在しません"},
        {Command(0, {10001, 15}), "起動エラー"},
        {Command(0, {10001, 18}, {"a.txt"}), "[Copy Error]"},
        {Command(0, {10001, 20}, {"a.png"}), "[MapSetting Error]"},
        {Command(0, {150, 3 << 4, 1, 0, 9, 9, 1, 255, 0, 0, 100, 0}, {"<STAR>"}), "図形モード"},
    };
    // The list of reports is emptied for each case so that exactly one can be demanded, and V1
    // turns 1 only if the commands behind the failing one still run.
    for (const auto& [command, report] : cases) {
        reports.clear();
        Run({Set(0, V(1), 0), command, Set(0, V(1), 1)});
        ASSERT_EQ(reports.size(), 1u) << report;
        EXPECT_NE(reports[0].find(report), std::string::npos) << reports[0];
        EXPECT_EQ((*this)[V(1)], 1) << report;
    }
}

TEST_F(WholeGame, QuestionsAboutTheGameAreAnswered) {
    // Two events share the id 2 on purpose: the question for the name answers with the later one,
    // that for the graphic with "Guard.png" of the earlier one.
    Enter({.header = {.width = 6, .height = 5},
           .events = {{.id = 2, .name = "Guard", .pages = {{.graphicFile = "Guard.png"}}},
                      {.id = 2, .name = "Twin", .pages = {{}}},
                      {.id = 5, .name = "Door", .pages = {{}}}}});
    game.commonEvents.commonEventNameIndex["Shop"] = 3;
    game.map.tileFileNames[1] = "Water.png";
    Run({Command(0, {150, 2 << 4, 7, 0, 1, 1, 1, 255, 0, 0, 100, 0}, {"Hello"})});
    // Names are matched with their case. Widths count 1 for narrow and 2 for wide characters and
    // are summed over the lines: 1 + 2 + 1 = 4. The last question is unknown and is answered like
    // a file that does not exist.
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
    // Tones are given in percent with 100 as neutral, so 100, 0 and 150 become 0, -255 and 127,
    // the last cut down from 127.5.
    Run({Command(0, {151, 100 | 0 << 8 | 150 << 16, 10}), Command(0, {160, -1, 30 | 1 << 16}),
         Command(0, {177})});
    EXPECT_EQ(state.toneTarget, (std::array<int16_t, 3>{0, -255, 127}));
    EXPECT_EQ(std::tuple(state.transitionTime, state.transitionWaits, state.liveMapView),
              std::tuple(30, 1, 0));
    // Extra waits add up, and a negative one takes time back: 30 - 10 = 20.
    Run({Command(0, {178}), Command(0, {1000, 5, 30}), Command(0, {1000, 5, -10})});
    EXPECT_EQ(std::tuple(state.liveMapView, game.values.extraWaitMs), std::tuple(1, 20));

    Run({Set(0, V(1), 40), Command(0, {240, V(1), 15})});
    EXPECT_EQ(game.map.tileFlags[40], 15);
    Run({Command(0, {240, -1'000'000, 0}), Command(0, {10001, 20}, {"tree.png=>40,0,-32/4,8"})});
    EXPECT_EQ(game.map.tileFlags[40], 0);
    // The entry is stored under the tile number plus one, so the 40 in the text is found at 41.
    const TileImageSetting& tree = game.map.mapSettingTable.at(41);
    EXPECT_EQ(std::tuple(tree.imageFile, tree.offsetY, tree.frameCount, tree.frameWait),
              std::tuple("tree.png", -32, 4, 8));

    const MapTransfer& transfer = game.session.plans.transfer;
    game.session.plans.transfer.pending = false;
    // The target is kept in half tiles, so (3, 2) becomes (6, 4). The second transfer would
    // overwrite these values if it did not wait while the first is pending.
    Run({Command(0, {130, -1, 3, 2, -1, 0}), Command(0, {130, -1, 7, 7, -1, 1})});
    for (int frame = 0; frame < 3; ++frame) RunInterpreter(game.interpreter);
    EXPECT_EQ(std::tuple(transfer.x, transfer.y), std::tuple(6, 4))
        << "the second transfer must wait for the first";
}

// The order of the digits is the order of the runs: the common event called by 211, map event 0,
// the page it calls, map event 1 on its own active page, and finally the common event that starts
// by itself. V1 grows as 1, 12, 123, 1234, 12345.
TEST_F(WholeGame, TheMainInterpreterPicksWhatWaits) {
    // Each event appends its digit to the number in V1.
    const auto mark = [](int32_t digit) {
        // The 0x300 multiplies V1 by 10 + 0, which makes room for the next digit.
        return CommandList{Command(0, {121, V(1), 10, 0, 0x300}), Add(0, V(1), digit)};
    };
    const auto page = [](CommandList commands) { return EventPage{.commands = Script(std::move(commands))}; };
    CommandList erasing = mark(2);
    // Calls the first page of the other event, though its last one is active.
    erasing.push_back(Command(0, {210, 1, 0}));
    // The event erases itself here, so the addition to V2 behind it must no longer run.
    erasing.push_back(Command(0, {173, -1, 0}));
    erasing.push_back(Add(0, V(2), 1));

    Enter({.header = {.width = 6, .height = 5},
           .events = {{.id = 0, .x = 1, .pages = {page(std::move(erasing))}},
                      {.id = 1, .x = 3, .pages = {page(mark(3)), page(mark(4))}}}});
    auto& events = game.commonEvents.events;
    events.resize(3);
    events[1].commands = Script(mark(1));
    // Setting V3 ends the event's own condition; otherwise it would start again in later frames
    // and append more fives.
    events[2].commands = Script({Command(0, {121, V(1), 10, 0, 0x300}), Add(0, V(1), 5), Set(0, V(3), 1)});
    events[2].condition = 1 | 2 << 4; // starts by itself while V3 is 0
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

// The first call adds 1 to V1, then the abort comes from inside the called page. The two calls
// that follow must not run, or V1 would be 2 or 3.
TEST_F(WholeGame, AnAbortInACalledPageLeavesTheMainEventNoFurtherCall) {
    Enter({.header = {.width = 6, .height = 5},
           .events = {{.id = 0, .pages = {{.commands = Script({Command(0, {1002})})}}}}});
    game.commonEvents.events.resize(2);
    game.commonEvents.events[1].commands = Script({Add(0, V(1), 1)});
    game.interpreter.Setup(true);
    const EventCommand callCommon = Command(0, {210, 500'001, 0}), callPage = Command(0, {210, 0, 0});
    Run({callCommon, callPage, callCommon, callCommon, Set(0, V(2), 1)});
    EXPECT_EQ((*this)[V(1)], 1);
    EXPECT_EQ((*this)[V(2)], 0);
    EXPECT_FALSE(game.interpreter.IsRunning());
}

TEST_F(WholeGame, FilesOfScriptsStayInTheGamesFolder) {
    enum : int32_t { Written = 0, FromVariable = 1 };
    game.variables.SetStringVariable(S(1), "one\ntwo");
    // 0x600 writes a text to a file, 0x500 reads one and 0x700 lists a folder. The read uses
    // another spelling of the name in capitals and must find the same file. Order matters, as the
    // copy needs a.txt before the last command deletes it.
    Run({Command(0, {122, S(1), 0x600, 0}, {"texts/a.txt"}),
         Command(0, {122, S(2), 0x500, 0}, {"texts/A.TXT"}), Command(0, {122, S(3), 0x700, 0}, {"texts"}),
         Command(0, {122, S(4), 0xE00, 0}, {"texts/a.txt"}),
         Command(0, {122, S(5), 0x500, 0}, {"<<GET_FILE_EXIST>>texts/a.txt"}),
         Command(0, {122, S(7), 0x500, 0}, {"<<GET_FILE_EXIST>>"}),
         Command(0, {122, S(8), 0x500, 0}, {"<<GET_FILE_EXIST>>texts\\"}),
         Command(0, {122, S(6), 0x500, 0}, {"missing"}),
         Command(0, {1000, 2}, {"texts/a.txt", "texts/b.txt"}),
         Command(0, {1000, 2}, {"none.txt", "texts/b.txt"}), Command(0, {1000, 3}, {"texts/a.txt"})});
    EXPECT_TRUE(Text(S(2)).starts_with("one"));
    EXPECT_EQ(Text(S(3)), "a.txt");
    EXPECT_EQ(Text(S(4)), "b25lDQp0d28=");
    EXPECT_EQ(Text(S(5)) + Text(S(7)) + Text(S(8)), "100") << "only the first names a file";
    EXPECT_EQ(Text(S(6)), "<NoFile>");
    EXPECT_FALSE(Platform::FileExists("texts/a.txt"));
    EXPECT_TRUE(Platform::FileExists("texts/b.txt")) << "a copy that fails must leave the old file";
    // The single report comes from the copy without a source; reading a missing file only answers
    // "<NoFile>".
    EXPECT_EQ(reports.size(), 1u);

    reports.clear();
    const std::string outside = "/tmp/outside.txt";
    // Four commands try each of two names, by a full path and by climbing out of the folder. The
    // two text writes stay silent, so 8 - 2 = 6 reports remain.
    for (const std::string& name : {outside, "../../" + outside})
        Run({Command(0, {122, S(1), 0x600, 0}, {name}), Command(0, {1000, 2}, {"texts/b.txt", name}),
             Command(0, {1000, 3}, {name}), Command(0, {10001, 18}, {"texts/b.txt>>" + name})});
    EXPECT_FALSE(Platform::FileExists(outside));
    EXPECT_EQ(reports.size(), 6u) << "outside test play, a text that must not be written must give no report";

    reports.clear();
    // The game's own data must be recognised whatever the slashes and capitals in the name. Here
    // the refused text write is reported as well.
    Run({Command(0, {1000, 3}, {"data\\BasicData\\Game.dat"}),
         Command(0, {122, S(1), 0x600, 0}, {"Data/basicdata/Game.dat"})});
    EXPECT_TRUE(Platform::FileExists("Data/BasicData/Game.dat"));
    EXPECT_EQ(reports.size(), 2u);

    std::filesystem::remove_all(folder.path + "/Data"); // now like a game that is a single archive
    // The refusal must not depend on the folder being there: this adds a third report to the two
    // above.
    Run({Command(0, {1000, 3}, {"data/Tiles.png"})});
    EXPECT_EQ(reports.size(), 3u);
}

// Slot 2 is read before its file is replaced, so its old contents may still be held in memory. The
// copy must also carry the 5 just written into slot 1, and the write that follows must land in the
// new save rather than bring the old one back.
TEST_F(WholeGame, ASaveThatAScriptReplacesIsNoLongerTheOldOne) {
    Run({Set(0, V(1), 1), Command(0, {220, 0, 1}), Set(0, V(1), 2), Command(0, {220, 0, 2})});
    Run({Set(0, V(5), 5), Command(0, {221, V(4), 2, V(1)}), Command(0, {222, V(5), 1, V(2)}),
         Command(0, {1000, 2}, {"Save/SaveData01.sav", "Save/SaveData02.sav"}),
         Command(0, {222, V(5), 2, V(3)})});
    EXPECT_EQ((*this)[V(4)], 2);
    // Writing out what is held and then forgetting it makes the next answers come from the files
    // themselves.
    FlushSaveSlotCache();
    game.saveSlots.Clear();
    for (const auto& [address, value] : {std::pair(V(1), 1), {V(2), 5}, {V(3), 5}})
        ExpectAnswers({{{221, V(1), 2, address}, value}});
    Run({Command(0, {1000, 3}, {"Save/SaveData02.sav"})});
    // After its file is deleted, the slot must answer 0 and not a remembered 1.
    ExpectAnswers({{{221, V(1), 2, V(1)}, 0}});
}

TEST_F(WholeGame, FilledTilesShapeTheirNeighbours) {
    Game_Map& map = game.map;
    ASSERT_GE(map.tileFlags.size(), 41u);
    // The last four digits describe the quarters of a tile: 4 is joined on all sides, 0 on none, 1
    // only up or down, 2 only left or right. The middle of the 3 by 3 block is therefore 4444 and
    // its upper left corner 0214. The leading 6 is the slot plus one.
    Run({Command(0, {242, 1, 1, 1, 3, 3, 5})}); // auto-tile slot 5
    EXPECT_EQ(map.Cell(0, 2, 2), 604444);
    EXPECT_EQ(map.Cell(0, 1, 1), 600214);
    EXPECT_EQ(map.Cell(0, 2, 1), 602244);
    EXPECT_EQ(map.Cell(0, 0, 0), 40);
    Run({Command(0, {242, 1, 0, 0, 1, 1, 3})});
    // At the corner of the map, what lies outside counts as joined, so a single tile gets 4120
    // instead of 0000.
    EXPECT_EQ(map.Cell(0, 0, 0), 404120);
    // A block that reaches far over the edge, one that starts outside and one with a negative
    // width must leave these cells alone.
    Run({Command(0, {242, 1, 5, 4, 9, 9, 8}), Command(0, {242, 1, 9, 0, 1, 1, 8}),
         Command(0, {242, 1, 0, 0, -5, 1, 8})});
    EXPECT_EQ(map.Cell(0, 5, 4), 0);
    EXPECT_EQ(map.Cell(0, 0, 0), 404120);
}

TEST_F(WholeGame, AnotherTileSetIsDrawnAtOnce) {
    // The flag is lowered first so that a set that does not exist can be seen to leave it down.
    game.values.tileTablesChanged = false;
    Run({Command(0, {241, 7})}); // there is no tile set 7
    EXPECT_FALSE(game.values.tileTablesChanged);
    Run({Command(0, {241, 0})});
    EXPECT_TRUE(game.values.tileTablesChanged);
}

// Places count from 1, and place 1 is the player. Operation 2 replaces a member, while 1 inserts
// one and moves the others back, which is how "a" and "b" end up at 2 and 4.
TEST_F(WholeGame, ThePartyClosesItsGaps) {
    const auto images = [&] {
        std::string names = game.player.graphicFile;
        for (const Game_Character& follower : game.player.followers) names += "," + follower.graphicFile;
        return names;
    };
    Run({Command(0, {270, 0x14}), Command(0, {270, 2, 1}, {"a"}), Command(0, {270, 2, 3}, {"b"}),
         Command(0, {270, 1, 1}, {"c"})});
    EXPECT_EQ(images(), "c,a,,b,,");
    // 0x74 remembers the party and 0x04 closes its gaps; 0x84 later brings back the remembered
    // one, gap included. Place 7 does not exist and gives the only report.
    Run({Command(0, {270, 0x74}), Command(0, {270, 0x04})});
    EXPECT_EQ(images(), "c,a,b,,,");
    Run({Command(0, {270, 0x14}), Command(0, {270, 0x84}), Command(0, {270, 2, 7}, {"x"})});
    EXPECT_EQ(images(), "c,a,,b,,");
    EXPECT_EQ(reports.size(), 1u);

    game.variables.SetStringVariable(S(1), "a");
    Run({Command(0, {270, 0x100 | 2, 6, S(1)})});
    EXPECT_EQ(images(), "c,a,,b,,a");
    // Removing by name takes out both members called "a" and leaves their places empty instead of
    // moving the others up.
    Run({Command(0, {121, V(1), S(1), 0, 4}), Command(0, {270, 0x100 | 3, 0, V(1)})});
    EXPECT_EQ(images(), "c,,,b,,") << "the name must come from the variable that V1 points to";

    const Game_Character& last = game.player.followers.back();
    // The player is moved alone, so the last follower can only be at 8 if the party was gathered
    // on him.
    game.player.x = 8;
    Run({Command(0, {270, 0x24}), Command(0, {270, 0x34}), Command(0, {270, 0x54}), Command(0, {270, 0xA4})});
    EXPECT_EQ(std::tuple(last.x, game.player.followerStepMode, last.opacity, game.state.followersFollow),
              std::tuple(8, 1, 0, 0));
}

} // namespace
} // namespace Tarnel
