// What an author can do while a game runs in test play, and the keys of the window.
#include "library/core/LibraryState.h"
#include "library/window/MainWindow.h"
#include "library/window/WindowState.h"
#include "platform/desktop/Clipboard.h"
#include "platform/desktop/SdlDesktop.h"
#include "platform/desktop/Window.h"
#include "platform/system/CodePages.h"
#include "platform/system/Files.h"
#include "runtime/base/ControlCodes.h"
#include "runtime/base/DebugText.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/input/KeyCodes.h"
#include "runtime/interpreter/Interpreter.h"
#include "runtime/map/GameMap.h"
#include "runtime/map/GamePlayer.h"
#include "runtime/presentation/sound/SoundManager.h"
#include "runtime/presentation/state/SystemState.h"
#include "runtime/testplay/DebugOverlay.h"
#include "tests/runtime/shell/SmallGame.h"
#include "tests/support/VirtualDesktop.h"

#include <gtest/gtest.h>

#include <algorithm>

using namespace Tarnel;
using namespace ShellTests;

namespace {

// Plays games with keys and mouse movements scheduled by frame, and checks what the author's
// tools, the hot keys and the window modes do. The tests first register their key holds, callbacks
// and marked pictures and only then call Play, which needs a count above the last frame used.
// Callbacks look into the running game through Game() and Value, while pictures, captions and
// errors are judged afterwards from the record.
constexpr int KeyF2 = KeyF1 + 1, KeyF3 = KeyF1 + 2, KeyF4 = KeyF1 + 3, KeyF5 = KeyF1 + 4, KeyF7 = KeyF1 + 6,
              KeyF8 = KeyF1 + 7, KeyF9 = KeyF1 + 8;
constexpr int FrameSkip = 9000033, MouseMayBeConfined = 9000069, WindowPercent = 9000137,
              WindowMode = 9000138;
constexpr int Frames = FirstVariable, Edition = FirstVariable + 1;
// The two differ by 135 in green, far beyond the tolerance of Shows, so a pixel cannot pass for
// both.
constexpr uint32_t PageTitle = 0xFFFFFF6F, OverlayHeading = 0xFFFF7878;

int Value(int address) { return Game().variables.GetIntVariable(address); }

// Whether a picture shows a colour, roughly: thin letters never quite reach their colour.
bool Shows(const Picture& screen, uint32_t colour) {
    return std::ranges::any_of(screen.pixels, [=](uint32_t pixel) {
        // The shifts pick blue, green and red and leave out alpha. For a blue of 0x6F, which is
        // 111, values from 72 to 150 pass.
        return std::ranges::all_of(std::array{0, 8, 16}, [=](int shift) {
            return std::abs(int(pixel >> shift & 255) - int(colour >> shift & 255)) < 40;
        });
    });
}

// A game that counts its frames, shows a picture, and keeps its edition in a variable.
Authoring::GameWriter AuthorsGame(int edition) {
    // The last argument decides between adding and setting: 1 << 8 adds 1 to the count, while 0
    // stores the edition, so a script that was read again shows in the variable.
    return SmallGame({{.args = {121, Frames, 1, 0, 1 << 8}},
                      {.args = {121, Edition, edition, 0, 0}},
                      {.args = {150, 0, 1, 0, 1, 1, 1, 255, 200, 100, 100, 0}, .texts = {"hero.png"}},
                      {.args = {106}, .texts = {"still here"}}});
}

// Opens a page and leaves it again. The game must stand still meanwhile.
void VisitPage(GameRun& run, int frame, int key, int leavingKey) {
    // The callbacks run in Play, after this method has returned, so the count lives in shared
    // memory that their copies of the pointer keep alive.
    const auto before = std::make_shared<int>();
    run.Hold(key, frame);
    run.At(frame + 2, [=] { *before = Value(Frames); });
    run.At(frame + 9, [=] {
        EXPECT_TRUE(Shows(Authoring::ScreenPicture(), PageTitle)) << key;
        EXPECT_EQ(Value(Frames), *before) << key;
    });
    // The key is released at frame + 90 and the last check comes at frame + 95, so a visit needs
    // that stretch of frames to itself.
    run.Hold(leavingKey, frame + 10, 80); // a held key turns all pages up to the end
    run.At(frame + 95, [=] {
        EXPECT_FALSE(Shows(Authoring::ScreenPicture(), PageTitle)) << key;
        EXPECT_GT(Value(Frames), *before) << key;
    });
}

TEST(TestPlay, GivesTheAuthorAllTools) {
    GameRun run(AuthorsGame(1));
    AddImages(run);
    run.arguments = {"Test_Of_Main", "Use_Debug_Window"};

    run.At(5, [] { EXPECT_NE(Game().debugText.Text().find("still here"), std::string::npos); });
    // Use_Debug_Window has the window open from the start, so the first press closes it and the
    // second opens it again.
    run.Hold(KeyF3, 10);
    run.At(15, [] { EXPECT_FALSE(Game().debugText.open); });
    run.Hold(KeyF3, 20);
    run.At(25, [] { EXPECT_TRUE(Game().debugText.open); });

    VisitPage(run, 100, KeyF7, KeyEscape);
    VisitPage(run, 200, KeyF9, KeyEnter);

    // Held from 300 to 310, so the overlay has to be there in the picture of 305 and gone in that
    // of 315.
    run.Hold(KeyF8, 300, 10);
    run.MarkPicture(305);
    run.MarkPicture(315);

    // Rewrites the data under the running game with values that tell old from new: edition 2 for
    // 1, map width 40 for 30. The player is moved to 12, away from the start at 4, so that a
    // reload that put him back would show.
    run.At(320, [&] {
        Authoring::GameWriter edited = AuthorsGame(2);
        edited.maps.begin()->second = {.header = {.width = 40, .height = 20}};
        // The empty row 0 makes the tone number 1, the number played at frame 340.
        edited.system[Authoring::Music].rows = {{}, {"New", {"tone.wav"}}};
        WriteTone(run.Folder() + "/Data/tone.wav");
        edited.Write(run.Folder() + "/Data");
        Game().player.x = 12;
    });
    run.Hold(KeyF11, 330);
    // The new files are on disk since frame 320, but nothing may change before the key is pressed.
    run.At(329, [] { EXPECT_EQ(Value(Edition), 1); });
    run.At(340, [] {
        EXPECT_EQ(Value(Edition), 2);
        EXPECT_EQ(Game().map.width, 40);
        EXPECT_EQ(Game().player.x, 12) << "the game must go on where it was";
        EXPECT_EQ(Value(WindowMode), 0);
        Game().sound.Play(SoundBgm, 1, 0, 0, -1);
        EXPECT_EQ(Game().state.currentBgmFile, "tone.wav");
    });

    // Shift goes down one frame before F11 and makes it switch the window mode; without Shift, the
    // same key reloaded the data at 330.
    run.Hold(KeyLeftShift, 349, 4);
    run.Hold(KeyF11, 350);
    run.At(359, [] { EXPECT_EQ(Value(WindowMode), 1); });
    run.Hold(KeyF4, 360);
    run.At(369, [] { EXPECT_EQ(std::pair(Value(WindowMode), Value(WindowPercent)), std::pair(0, 100)); });
    run.Hold(KeyF5, 370);
    run.At(379, [] { EXPECT_EQ(Value(FrameSkip), 1); });

    const GameRecord played = run.Play(380);
    EXPECT_EQ(played.frames, 380);
    EXPECT_EQ(played.errors, std::vector<std::string>());
    EXPECT_TRUE(Shows(played.pictures.at(305), OverlayHeading));
    EXPECT_FALSE(Shows(played.pictures.at(315), OverlayHeading));
    EXPECT_TRUE(std::ranges::any_of(played.captions,
                                    [](const std::string& text) { return text.starts_with("FPS["); }));
    EXPECT_TRUE(played.captions.back().starts_with("Small game"));
}

TEST(TestPlay, TurnsThePagesOfPicturesAndRemembersTheLastOne) {
    CommandList script;
    // Picture 7 stands apart at x = 400, so it alone lies under the mouse at 410. The 25 pictures
    // fill the pages 0, 1 and 2 with 10, 10 and 5.
    for (int number = 1; number <= 25; ++number) // ten on a page, and one under the mouse
        script.push_back({.args = {150, 0, number, 0, 1, 1, 1, 255, number == 7 ? 400 : 0, 0, 100, 0},
                          .texts = {"hero.png"}});
    GameRun run(SmallGame(script));
    AddImages(run);
    run.arguments = {"Test_Of_Main"};
    run.MoveMouse(410, 10, 0, 0, 200);
    constexpr int closed = -1;
    // The page expected after each key. The arrows stop at the first and last page, and Enter
    // moves on and closes after the last. A page left by Ctrl comes back with the next F7, while
    // leaving by Enter at the end starts over at 0.
    const struct {
        int key, page;
    } steps[] = {{KeyF7, 0},
                 {KeyUp, 0},
                 {KeyEnter, 1},
                 {KeyDown, 2},
                 {KeyDown, 2},
                 {KeyUp, 1},
                 {KeyLeftCtrl, closed},
                 {KeyF7, 1},
                 {KeyEnter, 2},
                 {KeyEnter, closed},
                 {KeyF7, 0},
                 {KeyEscape, closed},
                 {KeyF7, 0},
                 {KeyEnter, closed}};
    int frame = 0;
    for (const auto& step : steps) {
        // The steps fall on frames 10, 20 and so on up to 140, each checked 6 frames later; the
        // callback copies `step` and `frame`, which change with the loop.
        run.Hold(step.key, frame += 10);
        run.At(frame + 6, [=] {
            const bool isOpen = Shows(Authoring::ScreenPicture(), PageTitle);
            EXPECT_EQ(isOpen ? Game().values.pictureListPage : closed, step.page) << frame;
        });
    }
    // `frame` is 140 here, so Shift is held for 4 frames from 129 and covers the last F7, pressed
    // at 130.
    run.Hold(KeyLeftShift, frame - 11, 4); // the last opening has one page only
    EXPECT_EQ(run.Play(frame + 7).frames, frame + 7);
}

TEST(TestPlay, ListsTheRunningScriptsAndTheLoadedFilesInTheOverlay) {
    Authoring::GameWriter game = SmallGame({{.args = {180, 100}}});
    game.commonEvents.resize(3);
    game.commonEvents[1].id = 1;
    // Event 1 calls event 2, which is still running at frame 10, so the overlay has to show the
    // chain of both.
    game.commonEvents[1].commands = Authoring::Script({{.args = {210, 500002, 0}}});
    game.commonEvents[2].id = 2;
    game.commonEvents[2].commands = Authoring::Script({{.args = {180, 100}}});
    game.system[Authoring::SoundEffects].rows = {{"Bell", {"bell.wav"}}};
    GameRun run(game);
    AddImages(run);
    for (const char* name : {"bell.wav", "wind.wav"}) WriteTone(run.Folder() + "/Data/" + name);
    run.At(5, [] {
        StartInterpreter(Game().interpreter, Game().commonEvents.events[1].commands, -1, 1);
        Game().sound.Play(SoundEffect, 0, 0, 0, -1);
        Game().sound.PlayFile(SoundBgs, 0, 0, 100, 100, 0, "wind.wav");
    });
    std::string shown;
    run.At(10, [&] {
        // Headings end in a line break and entries in a bar, so the parts compared below also fix
        // the order and the end of an entry.
        for (const OverlayText& text : ListDebugOverlay()) shown += text.text + (text.isHeading ? "\n" : "|");
    });
    run.Play(11);
    for (const char* part :
         {"[音声数 2]\n", "[実行中並列コモン]\n0(1),|", "[実行中イベント]\n< ｺﾓﾝ1 0行> -> < ｺﾓﾝ2 1行>|",
          "[読込サウンド]\nwind.wav|bell.wav|", "[読込スプライト]\nhero.png|tiles.png|"})
        EXPECT_TRUE(Has(shown, part)) << part << " in " << shown;
}

TEST(TestPlay, SavesTheDebugTextByTheButtonOfItsWindow) {
    const std::string programs = std::getenv("PATH");
    setenv("PATH", "/nonexistent", 1); // no editor shows the file
    GameRun run(SmallGame());
    AddImages(run);
    run.arguments = {"Use_Debug_Window"};
    const std::string longLine(2500, 'x');
    run.At(5, [&] {
        // The line of 2500 letters must reach the file uncut and unbroken, and the control
        // sequence as a plain backslash.
        Game().debugText.Append(longLine + "\r\n" + ControlSequence(ControlOp::Backslash) + "\r\n");
        Platform::PressTextViewKey('\r');
    });
    run.At(10, [] { Platform::PressTextViewKey('\x1B'); });
    run.At(15, [] { EXPECT_FALSE(Game().debugText.open); });
    const GameRecord played = run.Play(16);
    // Restored before the ASSERT below, which could leave the test and let later ones run without
    // their PATH.
    setenv("PATH", programs.c_str(), 1);
    EXPECT_EQ(ReadText(run.Folder() + "/DebugLog.txt"), longLine + "\r\n\\\r\n");
    ASSERT_EQ(played.errors.size(), 1u);
    EXPECT_TRUE(Has(played.errors[0], "DebugLog.txt"));
}

TEST(HotKeys, CopyTheChoiceOrElseTheTextUnderTheMouse) {
    GameRun run(
        SmallGame({{.args = {150, 2 << 4, 7, 0, 1, 1, 1, 255, 100, 100, 100, 0}, .texts = {"\\c[1]Hello"}},
                   {.args = {111, 1, FirstVariable, 1, 2}},
                   {.args = {401, 1}},
                   {.args = {102, 2}, .indent = 1, .texts = {"Yes", "No"}},
                   {.args = {499}, .indent = 1},
                   {.args = {499}}}));
    Platform::WriteWholeFile(run.Folder() + "/Game.ini", "SelectedText_to_ClipBoard_F2=1");
    const auto expectCopy = [&](int frame, std::string text) {
        run.Hold(KeyF2, frame);
        run.At(frame + 3, [=] { EXPECT_EQ(Platform::GetClipboardText(), text) << frame; });
    };
    // Marks the clipboard, so that F2 at frame 10, with neither a choice nor text under the mouse,
    // is seen to leave it alone.
    run.At(1, [] { Platform::SetClipboardText("as it was"); });
    expectCopy(10, "as it was");
    run.MoveMouse(105, 105, 0, 15, 100);
    expectCopy(20, "Hello");
    run.At(30, [] { Game().variables.SetIntVariable(FirstVariable, 1); });
    // Moves from "Yes" to "No", so the copy at 80 proves that the selected choice is taken, not
    // just the first.
    run.Hold(KeyDown, 70);
    expectCopy(80, "No");
    EXPECT_EQ(run.Play(84).frames, 84);
}

TEST(HotKeys, ShowTheFiguresInTheCaptionAndFreeTheMouse) {
    GameRun run(SmallGame());
    run.At(1, [] { Game().language.index = 0; });
    const auto captionAfter = [&](int frame, int key, std::string part) {
        run.Hold(key, frame);
        run.At(frame + 4, [=] {
            const std::string caption = Platform::Utf16ToUtf8(ReRuv::windowState.windowText);
            EXPECT_TRUE(Has(caption, part)) << caption;
        });
    };
    captionAfter(100, KeyF8, "] [高スペック用/なめらか(F5で変更)]");
    captionAfter(110, KeyF5, "中スペック用");
    captionAfter(120, KeyF8, "Small game");
    // From here on F9 acts on the mouse: F8 shows the lock as ON at 139, F9 follows at 145, and
    // the next F8 shows OFF at 159.
    run.At(129, [] { Game().variables.SetIntVariable(MouseMayBeConfined, 1); });
    captionAfter(135, KeyF8, "F9:カーソルロック[ON]");
    captionAfter(145, KeyF9, "Small game");
    captionAfter(155, KeyF8, "F9:カーソルロック[OFF]");
    EXPECT_EQ(run.Play(160).frames, 160);
}

TEST(WindowModes, AreTheSameForSettingsKeysAndScripts) {
    GameRun run(AuthorsGame(1));
    AddImages(run);
    // The report of frame 20 has to stay until F11 answers it at 25, instead of being answered by
    // the run.
    run.answerReports = false;
    Platform::WriteWholeFile(run.Folder() + "/Game.ini", "WindowModeFlag=2");
    const auto expectMode = [&](int frame, int mode) {
        run.At(frame, [=] {
            EXPECT_EQ(Value(WindowMode), mode) << frame;
            EXPECT_EQ(ReRuv::IsWindowedMode(), mode != 2) << frame;
        });
    };
    const auto set = [&](int frame, int address, int value) {
        run.At(frame, [=] { Game().variables.SetIntVariable(address, value); });
    };
    expectMode(9, 2);
    run.MarkPicture(9);
    run.Hold(KeyF11, 10);
    expectMode(19, 0);
    run.At(20, [] { ShowRuntimeError("the key that answers this acts once"); });
    // One press takes the mode from 0 to 1. If the press that answers the report acted twice, the
    // mode would have moved on past 1.
    run.Hold(KeyF11, 25);
    expectMode(29, 1);
    set(30, WindowMode, 2);
    set(35, WindowPercent, 400);
    expectMode(39, 2);
    run.At(39, [] {
        EXPECT_EQ(Platform::GetWindowPlace().size, Platform::WindowWish::Size::FullScreen);
        EXPECT_EQ(Value(WindowPercent), 160) << "no more than the display has room for";
    });
    set(40, WindowMode, 0);
    expectMode(49, 0);
    set(50, WindowPercent, 1);
    run.At(59, [] { EXPECT_EQ(Value(WindowPercent), 25); });
    run.MarkPicture(59);
    const GameRecord played = run.Play(60);
    // One picture comes from full screen, the other from a window at 25 percent. Pictures of
    // different size would give -1 and fail as well.
    EXPECT_EQ(Differences(played.pictures.at(9), played.pictures.at(59)), 0)
        << "all images must be there again";
}

TEST(WindowModes, GiveAnEnlargedWindowItsFirstSizeBack) {
    const TestSupport::VirtualDesktop desktop;
    // 144 dots per inch are 1.5 times the usual 96, so the window starts 640 * 1.5 = 960 wide.
    // This has to be set before the game starts.
    desktop.Run("xprop -root -f RESOURCE_MANAGER 8s -set RESOURCE_MANAGER 'Xft.dpi: 144'");
    GameRun run(AuthorsGame(1));
    AddImages(run);
    const auto expectWidth = [&](int frame, int width) {
        run.At(frame, [=] {
            // The desktop may resize the window later, and the game's loop waits while this
            // callback runs, so window messages are handled here until the width fits.
            EXPECT_TRUE(TestSupport::Eventually([=] {
                ReRuv::ProcessWindowMessages();
                return ReRuv::GetClientScreenRect().Width() == width;
            })) << frame;
        });
    };
    // Keys fall on frames 10, 30, 50 and 70, each checked 10 frames later. The first press of a
    // key wants 2 * 640 = 1280, the second the 960 of the start; the last check, at 80, needs the
    // 81 frames played below.
    for (int frame = 0; const int key : std::array<int, 2>{KeyF11, KeyF4}) { // twice the size would not fit
        run.Hold(key, frame += 10);
        expectWidth(frame += 10, 1280);
        run.Hold(key, frame += 10);
        expectWidth(frame += 10, 960);
    }
    run.Play(81);
}

} // namespace
