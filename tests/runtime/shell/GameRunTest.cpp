/*
 * Runs the whole program on small games and checks what a player would notice, and the files it
 * leaves behind. A GameRun owns the folder of a game; keys, callbacks and pictures are planned in
 * it by frame number before Play goes through the frames and returns a GameRecord. Callbacks run
 * inside the running game and reach its state through Game(), so values are handed out through
 * captured variables. Frames count from 0, which is why a plan for frame 30 needs Play(31).
 */
#include "authoring/GameRun.h"
#include "authoring/ArchiveWriter.h"
#include "authoring/GameWriter.h"
#include "library/start/Library.h"
#include "platform/desktop/WindowEvents.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/base/ScriptHost.h"
#include "runtime/base/Session.h"
#include "runtime/base/Shutdown.h"
#include "runtime/data/Scramble.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/input/InputState.h"
#include "runtime/input/KeyCodes.h"
#include "runtime/input/ReplayRecorder.h"
#include "runtime/map/GameMap.h"
#include "runtime/map/GamePlayer.h"
#include "runtime/presentation/message/WindowHandover.h"
#include "runtime/presentation/screen/ScreenMask.h"
#include "runtime/presentation/sound/SoundManager.h"
#include "runtime/presentation/state/SystemState.h"
#include "runtime/saves/SaveFiles.h"
#include "tests/runtime/shell/SmallGame.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>

using namespace Tarnel;
using namespace ShellTests;
using Authoring::Picture;

namespace {

constexpr int RandomTo3 = 8000003, PadRight = 1 << 3;

// Writes the file that holds the key of the archives. The key is one letter, four times.
void WriteKeyFile(const std::string& path, char letter) {
    // The letters are spread over the file: 22705 / 4 gives a step of 5676, so they stand at 30,
    // 5706, 11382 and 17058.
    constexpr size_t length = 4, step = 22'705 / length;
    std::vector<uint8_t> file(23'736);
    for (size_t i = 0; i < length; ++i) file[30 + i * step] = uint8_t(letter);
    ScrambleRandom random(1);
    // The letters must be in place before this step, as they are scrambled along with the filler.
    // Bytes below 20 and the last byte stay outside the loop and are stored plainly, among them
    // the length of the key.
    for (size_t i = 20; i < 23'735; ++i) file[i] ^= uint8_t(random.Next() >> 12);
    file[4] = 1;
    file[19] = length;
    file[23'735] = 149;
    Platform::WriteWholeFile(path, file);
}

} // namespace

TEST(Player, PlaysTheSameGameFromFoldersAndArchives) {
    std::vector<Picture> pictures;
    const Authoring::TemporaryFolder elsewhere;
    // This relative path works because the folder of the run and this one are made in the same
    // parent folder.
    const std::string outside = "../" + std::filesystem::path(elsewhere.path).filename().string() + "/Other";
    for (const std::string& packed :
         {std::string(), std::string("Other"), outside, std::string("Link/Packed")}) {
        GameRun run(SmallGame());
        std::filesystem::create_directory_symlink(elsewhere.path, run.Folder() + "/Link");
        AddImages(run);
        if (!packed.empty()) {
            const std::string data = run.Folder() + "/Data", archive = run.Folder() + "/" + packed + ".kelv";
            ASSERT_TRUE(Authoring::PackFolder(data, archive, {.key = "kkkk", .keyVersion = 1000}));
            // Without the folder the game can't fall back on loose files, so a picture proves that
            // the archive was read.
            std::filesystem::remove_all(data);
            WriteKeyFile(run.Folder() + "/Game.res", 'k');
            run.arguments = {"-f", packed};
        }
        run.MarkPicture(30);
        const GameRecord played = run.Play(31);
        EXPECT_EQ(played.dialogs.size() + played.errors.size(), 0u);
        // Stops here if the picture is missing, because at(30) below would throw.
        ASSERT_EQ(played.pictures.size(), 1u) << packed;
        pictures.push_back(played.pictures.at(30));
        // The first round plays from the folder and sets the picture that the archives are
        // compared with.
        EXPECT_EQ(Differences(pictures[0], pictures.back()), 0);
    }
}

// The folder Game is empty, so five frames can be played only if Other was found. Since the run
// works on a copy, the path has to be understood from the place of the original.
TEST(Player, FindsADataFolderBesideAGameThatWasCopied) {
    const Authoring::TemporaryFolder games;
    std::filesystem::create_directory(games.path + "/Game");
    ASSERT_TRUE(SmallGame().Write(games.path + "/Other"));
    GameRun run(games.path + "/Game");
    run.arguments = {"-f", "../Other"};
    EXPECT_EQ(run.Play(5).frames, 5);
}

// The copy is made inside the folder that is being copied. If it were not left out, it would
// contain a part of itself.
TEST(Player, LeavesItsCopyOutOfACopiedGameThatHoldsTheTemporaryFolder) {
    const Authoring::TemporaryFolder game;
    const std::string inside = game.path + "/Temporary";
    std::filesystem::create_directory(inside);
    ASSERT_TRUE(SmallGame().Write(game.path + "/Data"));
    const char* before = std::getenv("TMPDIR");
    // The text is copied at once, since the pointer from getenv may become invalid when setenv
    // changes the variable.
    const std::string usual = before ? before : "";
    // Only the making of the copy needs the changed folder, so the old value is put back before
    // anything is checked that could end the test.
    setenv("TMPDIR", inside.c_str(), 1);
    GameRun run(game.path);
    setenv("TMPDIR", usual.c_str(), 1); // empty is as good as unset
    // The folder Temporary itself is copied, but without what was put in it. If it were missing,
    // is_empty would throw.
    EXPECT_TRUE(std::filesystem::is_empty(run.Folder() + "/Temporary"));
    EXPECT_EQ(run.Play(5).frames, 5);
}

// The bits are compared instead of trying to write, so the result is the same for a user whom
// permissions don't stop.
TEST(Player, WritesToTheCopyOfAReadOnlyGame) {
    constexpr auto toWrite = std::filesystem::perms::owner_write;
    const Authoring::TemporaryFolder game;
    std::filesystem::create_directory(game.path + "/Save");
    std::filesystem::permissions(game.path + "/Save", toWrite, std::filesystem::perm_options::remove);
    const GameRun run(game.path);
    EXPECT_EQ(std::filesystem::status(run.Folder() + "/Save").permissions() & toWrite, toWrite);
}

TEST(Player, IsSteeredByKeyboardPadAndMouse) {
    GameRun run(SmallGame());
    std::vector<int> places;
    const auto note = [&] { places.push_back(Game().player.x); };
    run.Hold(KeyRight, 20, 40);
    run.HoldPad(PadRight, 120, 40);
    // The places are noted before the key, after the key and after the pad, when neither is held:
    // the key is down from 20 to 60, the pad from 120 to 160.
    for (const int frame : {10, 110, 210}) run.At(frame, note);
    constexpr int keyQ = 16;
    bool confirmed = false;
    // The key has to be assigned before it is pressed at 230. The configuration takes the key code
    // plus 100.
    run.At(220, [] { SetKeyConfig(keyQ + 100, Confirm, true, Game().state); });
    run.Hold(keyQ, 230);
    // Looks in the very frame in which the key goes down.
    run.At(230, [&] { confirmed = Game().input.buttonPressed[Confirm]; });
    run.MoveMouse(123, 45, 1, 240);
    run.At(240, [] {
        const InputState& input = Game().input;
        EXPECT_EQ(std::pair(input.mouseX, input.mouseY), std::pair(123, 45));
        EXPECT_TRUE(input.mousePressed[LeftButton]);
    });
    EXPECT_EQ(run.Play(241).frames, 241);
    EXPECT_TRUE(confirmed);
    EXPECT_EQ(places[0], 8);
    EXPECT_GT(places[1], places[0]);
    EXPECT_GT(places[2], places[1]);
}

TEST(Player, KeepsTheRateOfTheGameAndCountsThePlayTime) {
    constexpr int frameRateByte = 4;
    for (const int rate : {60, 30, 20}) {
        Authoring::GameWriter game = SmallGame();
        game.basicData.settingBytes[frameRateByte] = uint8_t(rate);
        GameRun run(game);
        int measured = 0, seconds = 0;
        // After rate * 4 frames four seconds of play must have been counted, whether that took 240
        // frames or 80.
        run.At(rate * 4,
               [&] { measured = Game().state.measuredFps, seconds = Game().state.playTimeSeconds; });
        run.Play(rate * 4 + 1);
        EXPECT_NEAR(measured, rate, 2);
        EXPECT_NEAR(seconds, 4, 1);
    }
}

TEST(Player, ShowsAMessageUntilItIsConfirmed) {
    // The variable is set behind the message, so it stays 0 for as long as the script waits there.
    // Once it is 1, the branch is no longer entered and the message doesn't come back.
    GameRun run(SmallGame({{.args = {111, 1, FirstVariable + 1, 0, 2}},
                           {.args = {401, 1}},
                           {.args = {101}, .indent = 1, .texts = {"Hello"}},
                           {.args = {121, FirstVariable + 1, 1, 0, 0}, .indent = 1},
                           {.args = {499}}}));
    AddImages(run);
    int confirmed = -1;
    // The order in which pictures are marked doesn't matter. They are looked up by frame.
    run.MarkPicture(170);
    run.MarkPicture(100);
    run.At(119, [&] { confirmed = Game().variables.GetIntVariable(FirstVariable + 1); });
    run.Hold(KeyEnter, 120);
    const GameRecord played = run.Play(180);
    EXPECT_EQ(played.texts, std::vector<std::string>{"Hello"});
    EXPECT_EQ(confirmed, 0);
    EXPECT_EQ(played.variables.variableBlocks[0][1], 1);
    // The message is on the screen at 100 and gone at 170.
    EXPECT_GT(Differences(played.pictures.at(170), played.pictures.at(100)), 50);
}

TEST(Player, PlaysTheMusicOfTheGame) {
    GameRun run(SmallGame());
    AddImages(run);
    WriteTone(run.Folder() + "/Data/tone.wav");

    run.recordSound = true;
    run.At(60, [] {
        SoundManager& sound = Game().sound;
        sound.Play(SoundBgm, sound.PlayFile(SoundBgm, 0, 0, 100, 100, 0, "tone.wav"), 0, 0, -1);
    });
    // Saved while the music plays and stopped one frame later, so that the silence before frame
    // 120 can only be ended by the load.
    run.At(90, [] { SaveGame(1, "Save/SaveData"); });
    run.At(91, [] { Game().sound.Play(SoundBgm, -1, 0, 0, -1); });
    run.At(120, [] { Game().values.gameLoadedThisFrame = PrepareLoad(1, "Save/SaveData"); });
    const std::vector<float> heard = run.Play(180).sound;
    const auto loudest = [&](int fromFrame, int toFrame) {
        // One frame has 44100 / 60 = 735 steps of two channels, so frame 60 begins at value 88200.
        const auto at = [&](int frame) { return heard.begin() + frame * (44100 / 60) * 2; };
        return *std::max_element(at(fromFrame), at(toFrame));
    };
    ASSERT_NEAR(double(heard.size()) / 2 / 44100, 3, 0.05); // seconds
    EXPECT_EQ(loudest(0, 59), 0);
    EXPECT_GT(loudest(70, 75), 0.01);
    EXPECT_EQ(loudest(110, 119), 0);
    EXPECT_GT(loudest(170, 175), 0.01); // must come back with the loaded game, and loop
}

TEST(Player, MovesBeforeOrAfterTheScriptsAsTheGameWasMade) {
    constexpr int playerIsMoving = 9000035;
    for (const int version : {230, 231}) {
        // The script copies the moving state of the player into a variable whenever it runs, which
        // keeps what the script saw for the callback.
        Authoring::GameWriter game = SmallGame({{.args = {121, FirstVariable + 1, playerIsMoving, 0, 0}}});
        game.basicData.settingWords[15] = int16_t(version);
        GameRun run(game);
        run.Hold(KeyRight, 20, 30);
        bool moved = false, scriptWasLate = false;
        for (int frame = 10; frame < 120; ++frame)
            run.At(frame, [&] {
                VariableStore& variables = Game().variables;
                const bool seen = variables.GetIntVariable(FirstVariable + 1) != 0;
                const bool moving = variables.GetIntVariable(playerIsMoving) != 0;
                moved |= moving;
                // The variable still says moving although the player has stopped: the script ran
                // before the player's last step ended. If the player moves first, both values
                // agree. The test expects the difference for 230 and not for 231.
                scriptWasLate |= seen && !moving;
            });
        run.Play(120);
        EXPECT_TRUE(moved);
        EXPECT_EQ(scriptWasLate, version == 230);
    }
}

TEST(Player, DrawsANewTileSetFromTheFirstFrameOn) {
    constexpr int NewTile = 32 + 100; // only the second set has it
    Authoring::GameWriter game = SmallGame({{.args = {241, 1}}, {.args = {242, 1, 4, 4, 1, 1, NewTile}}});
    game.tileSets.push_back(game.tileSets[0]);
    // The second set was copied before this cut, so it alone still has flags for tile 132. The
    // first set ends at 131, and drawing the new tile with it would be reported as an error.
    game.tileSets[0].tileFlags.resize(NewTile);
    GameRun run(game);
    AddImages(run);
    EXPECT_EQ(run.Play(5).errors, std::vector<std::string>());
}

// The walk from 60 to 120 changes the picture, and the load at 140 must bring back the one from
// frame 50. A second start then loads the same save from the files alone.
TEST(Player, GoesOnWhereAGameWasSaved) {
    GameRun run(SmallGame());
    AddImages(run);
    run.At(50, [] { EXPECT_TRUE(SaveGame(1, "Save/SaveData")); });
    run.MarkPicture(50);
    run.Hold(KeyRight, 60, 60);
    run.MarkPicture(140);
    run.At(140, [] { Game().values.gameLoadedThisFrame = PrepareLoad(1, "Save/SaveData"); });
    run.MarkPicture(160);
    const GameRecord played = run.Play(161);
    EXPECT_GT(Differences(played.pictures.at(50), played.pictures.at(140)), 0);
    EXPECT_EQ(Differences(played.pictures.at(50), played.pictures.at(160)), 0);

    const std::string unfinished = "/Save/SaveData02.sav.tarnel-new"; // the program was killed while it saved
    // The stream is a temporary and closes at the end of this statement, so the text is in the
    // file before the next run takes the folder.
    std::ofstream(run.Folder() + unfinished) << "half a save";
    GameRun next(run.Folder()); // another start of the program
    next.At(20, [] { Game().values.gameLoadedThisFrame = PrepareLoad(1, "Save/SaveData"); });
    next.MarkPicture(40);
    EXPECT_EQ(Differences(played.pictures.at(50), next.Play(41).pictures.at(40)), 0);
    EXPECT_FALSE(std::filesystem::exists(next.Folder() + unfinished))
        << "it would take room from other saves";
}

TEST(Player, WarnsAfterALoadWhenTheMapHasLostEvents) {
    GameRun run(SmallGame());
    AddImages(run);
    run.answerReports = false; // a report at the wrong moment would then be dropped
    // The save is written with one event more than the map has when it is loaded, all within one
    // frame. The language is set before the load because the warning is compared with its Japanese
    // text.
    run.At(10, [] {
        Game().map.events.emplace_back();
        SaveGame(1, "Save/SaveData");
        Game().map.events.clear();
        Game().language.index = 0;
        Game().values.gameLoadedThisFrame = PrepareLoad(1, "Save/SaveData");
    });
    run.Hold(KeyEnter, 20);
    run.At(30, [] {
        // The text of the report is kept after Enter has closed it at frame 20.
        EXPECT_TRUE(Game().values.lastErrorText.starts_with("【警告】")) << Game().values.lastErrorText;
        EXPECT_FALSE(Game().values.sceneResetPending);
    });
    EXPECT_EQ(run.Play(31).frames, 31);
}

TEST(Player, PlaysARecordingBackToTheSamePicture) {
    // Adds a random number each time the script runs. The sum agrees in the end only if the
    // playback draws the same numbers equally often.
    GameRun run(SmallGame({{.args = {121, FirstVariable + 1, RandomTo3, 0, 1 << 8}}}));
    AddImages(run);
    run.Hold(KeyRight, 20, 37);
    run.Hold(KeyDown, 40, 55);
    run.Hold(KeyLeft, 130, 15);
    int recorded = 0, replayed = 0;
    ReplayRecorder recording;
    // The recording is copied before the return to the title, because the game still running goes
    // on using its own.
    run.At(150, [&] {
        recorded = Game().variables.GetIntVariable(FirstVariable + 1);
        recording = Game().replay;
        Game().values.replayPlayback = true;
        Game().session.runState = RunToTitle;
    });
    run.At(151, [&] { Game().replay = recording; }); // the old game played one frame of the recording
    // The playback begins at 151, so its frames lie 151 later than those of the recording: 150
    // becomes 301, and 140 becomes 291.
    run.At(301, [&] { replayed = Game().variables.GetIntVariable(FirstVariable + 1); });
    run.MarkPicture(140);
    run.MarkPicture(291);
    run.MarkPicture(201);
    const GameRecord played = run.Play(302);
    EXPECT_GT(recorded, 0);
    EXPECT_EQ(replayed, recorded);
    EXPECT_EQ(Differences(played.pictures.at(140), played.pictures.at(291)), 0);
    // Frame 201 corresponds to 50, before the later walks. A difference shows that the playback
    // really moves and that the picture was not simply left standing.
    EXPECT_GT(Differences(played.pictures.at(140), played.pictures.at(201)), 0);
}

TEST(Player, ReturnsToTheTitleWhenARecordingRanOut) {
    GameRun run(SmallGame());
    AddImages(run);
    // Nothing answers the messages by itself, so they wait for the Enter keys at 60 and 80.
    run.answerReports = false;
    run.At(20, [] {
        // About 20 frames have been recorded by now, so the playback runs out soon after the
        // restart.
        Game().values.replayPlayback = true;
        Game().session.runState = RunToTitle;
    });
    run.At(30, [] { ShowRuntimeError("waits longer than the recording lasts"); });
    run.Hold(KeyEnter, 60); // closes the message that the recording has ended
    run.Hold(KeyEnter, 80);
    run.At(110, [] { EXPECT_FALSE(Game().values.replayPlayback); });
    EXPECT_EQ(run.Play(111).frames, 111);
}

TEST(Player, ShowsReportsUntilAKeyIsPressed) {
    GameRun run(SmallGame());
    AddImages(run);
    run.answerReports = false;
    int answered = 0;
    run.At(20, [&] {
        // The call comes back only when the report is closed. Until then the frames go on inside
        // it, and the callback for frame 59 runs while this one is still waiting.
        ShowRuntimeError("Before " + Game().values.exeFolder + "Data/x.map", "second", "third");
        answered = 1;
    });
    run.MarkPicture(40);
    run.Hold(KeyEnter, 60);
    run.At(59, [&] { EXPECT_EQ(answered, 0); });
    run.At(80, [&] { EXPECT_EQ(answered, 1); });
    const GameRecord played = run.Play(81);
    // The pixel at x 600, y 280 lies in the band of the report, beside its text.
    const uint32_t band = played.pictures.at(40).pixels[size_t(280 * 640 + 600)];
    EXPECT_LT(band >> 16 & 255, 10u);
    EXPECT_NEAR(int(band >> 8 & 255), 50, 10);
    // The log leaves out everything up to the folder of the game, so "Before" and the path are
    // gone and the entry begins with "Data/x.map".
    EXPECT_EQ(ReadText(run.Folder() + "/Game_ErrorLog.txt"),
              "Data/x.map\r\r\nsecond\r\r\nthird\r\r\n--------------------\r\r\n");
}

// The mistake shows while tiles are drawn: into the picture of a filter, or through a mask that hides them.
TEST(Player, ShowsAReportOverFilterAndMask) {
    for (const bool masked : {false, true}) {
        GameRun run(SmallGame());
        AddImages(run);
        run.answerReports = false;
        run.At(10, [=] {
            Game().state.SetScreenFilter(masked ? -1 : 1, 40, 0, 0, 0);
            Game().state.tilesMasked = masked;
            if (masked) Game().screenMask.Fill(1);
        });
        // All other tiles in sight are drawn by the time the mistake is found, so the report comes
        // up in the middle of drawing, with the filter or mask in use.
        run.At(20, [] { Game().map.Cell(0, 19, 14) = 5000; }); // an unknown tile, the last in sight
        // Taken while the report is open, just after Enter has closed it at 60, and later.
        for (const int frame : {40, 62, 80}) run.MarkPicture(frame);
        run.Hold(KeyEnter, 60);
        const GameRecord played = run.Play(81);
        EXPECT_GT(Differences(played.pictures.at(40), played.pictures.at(80)), 10'000) << masked;
        EXPECT_EQ(Differences(played.pictures.at(62), played.pictures.at(80)), 0)
            << "the game must go on behind its filter or mask: " << masked;
    }
}

TEST(Player, StopsTheScriptWhenAReportIsAnsweredWithTheResetKey) {
    // The branch waits for the first variable, so nothing is written before frame 20. The second
    // variable holds the number of the save.
    GameRun run(SmallGame({{.args = {111, 1, FirstVariable, 1, 2}},
                           {.args = {401, 1}},
                           {.args = {222, 5, FirstVariable + 1, FirstVariable}, .indent = 1}, // into save 1
                           {.args = {220, 0, 2}, .indent = 1},
                           {.args = {499}}}));
    AddImages(run);
    run.answerReports = false;
    const std::string saves = run.Folder() + "/Save";
    // A folder in place of the save, which so can't be written. That must be reported.
    std::filesystem::create_directories(saves + "/SaveData01.sav");
    run.At(20, [] {
        Game().variables.SetIntVariable(FirstVariable, 1);
        Game().variables.SetIntVariable(FirstVariable + 1, 1);
    });
    run.Hold(KeyF12, 40);
    run.At(60, [] { EXPECT_EQ(Game().values.titleReturnReason, 1); });
    const GameRecord played = run.Play(61);
    EXPECT_NE(ReadText(run.Folder() + "/Game_ErrorLog.txt").find("SaveData01"), std::string::npos);
    // The command behind the failed one would write save 2. Its absence shows that the script
    // didn't go on after the reset key.
    EXPECT_FALSE(std::filesystem::exists(saves + "/SaveData02.sav"));
    ASSERT_EQ(played.dialogs.size(), 1u)
        << "the value must be kept through the reset, and its loss reported only at the end";
    EXPECT_NE(played.dialogs[0].find("SaveData01"), std::string::npos);
}

// The load is a mistake that opens a report, and nobody answers it. The save behind it must still
// be written, whether the window was closed beforehand or the run simply ends with the report
// open.
TEST(Player, SavesBehindAMistakeAlthoughTheWindowIsClosed) {
    for (const bool closedBefore : {false, true}) {
        GameRun run(SmallGame({{.args = {111, 1, FirstVariable, 1, 2}},
                               {.args = {401, 1}},
                               {.args = {220, 1, 1}, .indent = 1}, // parallel events can't load
                               {.args = {220, 0, 2}, .indent = 1},
                               {.args = {1001}, .indent = 1}, // a closed game doesn't start again
                               {.args = {499}}}));
        run.answerReports = false;
        run.At(20, [=] {
            Game().variables.SetIntVariable(FirstVariable, 1);
            if (!closedBefore) return;
            Platform::PostWindowEvent({.kind = Platform::WindowEvent::Kind::CloseAsked});
            // Handles the posted event at once, so the window counts as closed before the script
            // reaches its mistake in this run.
            ReRuv::ProcessWindowMessages();
        });
        // Closed at frame 20, the game still finishes that frame, which makes 21.
        EXPECT_EQ(run.Play(30).frames, closedBefore ? 21 : 30);
        EXPECT_TRUE(std::filesystem::exists(run.Folder() + "/Save/SaveData02.sav")) << closedBefore;
    }
}

TEST(Player, EndsFromEveryState) {
    for (const char* state : {"game", "report", "loading", "script"}) {
        GameRun run(SmallGame());
        run.answerReports = false;
        const std::string name = state;
        if (name == "report") run.At(20, [] { ShowRuntimeError("nobody answers"); });
        if (name == "loading") run.At(20, [] { Game().session.runState = RunToTitle; });
        if (name == "script") run.At(20, [] { QuitProgram(); });
        // For "loading" the run ends right after the frame that asked for the title, before the
        // new game has settled.
        const GameRecord played = run.Play(name == "loading" ? 21 : 30);
        EXPECT_LE(played.frames, 30) << state;
        // The entry is reset to 0 when the program ends properly. If one state skipped this, the
        // next start would take the last one for failed.
        EXPECT_NE(ReadText(run.Folder() + "/Game.ini").find("Start=0\r\n"), std::string::npos) << state;
    }
}

TEST(Player, ReturnsToTheTitleByKeyAndShowsTheTitle) {
    GameRun run(SmallGame());
    run.Hold(KeyRight, 10, 60);
    run.Hold(KeyF12, 90);
    int reason = 0, place = 0;
    run.At(119, [] {
        EXPECT_NE(Game().state.defaultFontName, "") << "the fonts must be chosen before the reset";
    });
    // A new game puts the player back at 8, although the walk from 10 to 70 had led away from
    // there.
    run.At(120, [&] { reason = Game().values.titleReturnReason, place = Game().player.x; });
    const GameRecord played = run.Play(121);
    EXPECT_EQ(reason, 1);
    EXPECT_EQ(place, 8);
    EXPECT_TRUE(std::any_of(played.captions.begin(), played.captions.end(),
                            [](const std::string& caption) { return caption.starts_with("Small game"); }));
}

TEST(Player, PlaysOnAfterTheGameHasRestartedItself) {
    // The count grows with each pass of the script and restarts the game at 20, so 50 frames
    // include at least one restart. Variables that outlived it would end at 20 or more.
    GameRun run(SmallGame({{.args = {121, FirstVariable, 1, 0, 1 << 8}},
                           {.args = {111, 1, FirstVariable, 20, 2}},
                           {.args = {401, 1}},
                           {.args = {1001}, .indent = 1},
                           {.args = {499}}}));
    const GameRecord played = run.Play(50);
    EXPECT_EQ(played.frames, 50);
    EXPECT_LT(played.variables.variableBlocks[0][0], 20) << "each start begins a new game";
}

TEST(Player, OpensNoBrowserWhereNobodyWatches) {
    const std::string address = "http://127.0.0.1/";
    // The long wait keeps the script from asking a second time within the five frames, so exactly
    // one address is recorded.
    GameRun run(SmallGame({{.args = {260, 0, -4}, .texts = {address}}, {.args = {180, 1000}}}));
    EXPECT_EQ(run.Play(5).opened, std::vector<std::string>{address});
}

TEST(Player, LeavesATextThatIsBeingTypedToTheGameThatEnds) {
    constexpr int Text = 3000000, TypedBehindTheOld = 0x103;
    constexpr uint8_t StartsByItself = 0x21, RunsBesideTheGame = 0x22; // both while the first variable is 1
    for (const uint8_t condition : {StartsByItself, RunsBesideTheGame}) {
        Authoring::GameWriter game = SmallGame({{.args = {122, Text, TypedBehindTheOld, 20}}});
        game.commonEvents[0].condition = condition;
        game.commonEvents[0].conditionAddress = FirstVariable;
        game.commonEvents[0].conditionValue = 1;
        GameRun run(game);
        // Both variables are set before the event can start, so the entry begins with "old" in
        // place.
        run.At(10, [] {
            Game().variables.SetStringVariable(Text, "old");
            Game().variables.SetIntVariable(FirstVariable, 1);
            Game().map.refreshRequest = 1;
        });
        // Makes sure that the text is still being typed when the reset key comes one frame later.
        // Otherwise the check at 60 would prove nothing.
        run.At(29, [] { EXPECT_EQ(Game().scripts.textEntryState, 1); });
        run.Hold(KeyF12, 30);
        run.At(60, [=] {
            EXPECT_EQ(Game().values.titleReturnReason, 1);
            // The new game starts with an empty text. Neither "old" nor the unfinished entry may
            // be written into it.
            EXPECT_EQ(Game().variables.GetStringVariable(Text), "") << int(condition);
        });
        run.Play(61);
    }
}

TEST(Player, TakesPicturesOfTheScreen) {
    GameRun run(SmallGame());
    AddImages(run);
    run.MarkPicture(30);
    // Nothing moves between 30 and 31, so the file must match the picture of frame 30 pixel by
    // pixel.
    run.Hold(KeySysRq, 31);
    run.Hold(KeyEnter, 60);
    const GameRecord played = run.Play(90);
    EXPECT_EQ(played.frames, 90);
    Picture saved;
    // Only the beginning of the file name is known here, so the folder is searched for it.
    for (const auto& entry : std::filesystem::directory_iterator(run.Folder()))
        if (entry.path().filename().string().starts_with("ScreenShot_"))
            saved = Authoring::ReadPicture(entry.path());
    EXPECT_EQ(Differences(saved, played.pictures.at(30)), 0);
}

TEST(Player, TakesPicturesOfARecordingWithoutUsingItUp) {
    GameRun run(SmallGame());
    run.At(100, [] { Game().values.replayPlayback = true; });
    run.Hold(KeySysRq, 110);
    // Frames 100 to 109 use up ten frames of the recording. From 110 on the game is held up by the
    // picture, and the count must stand still.
    run.At(140, [] { EXPECT_EQ(Game().replay.PlayedFrames(), 10); });
    EXPECT_EQ(run.Play(141).frames, 141);
}

TEST(Player, ForcesAWindowAfterAStartThatFailed) {
    GameRun run(SmallGame());
    // Start=1 is what a start leaves behind that never came to its end.
    std::ofstream(run.Folder() + "/Game.ini") << "Start=1\nWindowModeFlag=0\nFrameSkip=2\n";
    // Both plays use the same folder, one after the other. The first finds the mark and shows a
    // message; it leaves the settings in order, so the second shows none.
    const GameRecord first = run.Play(5), second = run.Play(5);
    EXPECT_EQ(first.dialogs.size(), 1u);
    EXPECT_TRUE(second.dialogs.empty());
    const std::string settings = ReadText(run.Folder() + "/Game.ini");
    EXPECT_NE(settings.find("WindowModeFlag=1\r\n"), std::string::npos);
    // The other settings must survive when the file is written again.
    EXPECT_NE(settings.find("FrameSkip=2\r\n"), std::string::npos);
}
