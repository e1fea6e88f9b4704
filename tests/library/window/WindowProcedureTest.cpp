/*
 * Checks how the library turns window events into what a game sees: sizes, commands, input, focus
 * and closing. The tests post events by hand and let ProcessWindowMessages handle them, then ask
 * the library's calls for the result. The fixture opens the library with a 320 x 240 screen at
 * scale 2, which the expected numbers rely on. Settings and hooks are global, so tests that change
 * them put several back at their end.
 */
#include "library/window/WindowProcedure.h"
#include "library/core/WindowListeners.h"
#include "library/graphics/Screen.h"
#include "library/input/InputCalls.h"
#include "library/start/Library.h"
#include "library/window/ActiveWait.h"
#include "library/window/MainWindow.h"
#include "library/window/ScreenServices.h"
#include "library/window/SystemServices.h"
#include "platform/desktop/KeyCodes.h"
#include "platform/desktop/Window.h"
#include "platform/desktop/WindowEvents.h"
#include "tests/support/LogFolder.h"
#include "tests/support/TestClock.h"

#include <gtest/gtest.h>

#include <vector>

namespace ReRuv {
namespace {

using Kind = Platform::WindowEvent::Kind;
using Size = Platform::WindowWish::Size;

struct OpenLibrary : testing::Test {
    void SetUp() override {
        SetScreenMode(320, 240, 32, 60);
        SetWindowScaleRate(2, -1);
        SetWindowResizable(1, 1);
        ASSERT_EQ(InitLibrary(), 0);
        // Handles what the opening itself has caused, before a test posts its own events.
        ProcessWindowMessages();
    }
    void TearDown() override { EndLibrary(); }

    // Posts one event and pumps once, so its effect can be checked on return. The result is that
    // of the pump: -1 once the window is to close.
    static int Happens(Platform::WindowEvent event) {
        Platform::PostWindowEvent(std::move(event));
        return ProcessWindowMessages();
    }
};

TEST_F(OpenLibrary, OpensAtItsScaleAndFollowsChanges) {
    const auto size = [] {
        ProcessWindowMessages();
        const Platform::WindowPlace place = Platform::GetWindowPlace();
        return IntSize{place.width, place.height};
    };
    // 320 x 240 at scale 2; the 1.5 below gives 480 x 360.
    EXPECT_EQ(size(), (IntSize{640, 480}));
    SetWindowScaleRate(1.5, 0);
    EXPECT_EQ(size(), (IntSize{480, 360}));
    EXPECT_EQ(SetWindowStylePreset(12), -1);
}

TEST_F(OpenLibrary, TellsTheGameOfEverySystemCommandOnce) {
    static std::vector<int> commands;
    commands.clear();
    SetWindowMessageHook([](int command) { commands.push_back(command); });
    // The size change that follows a command of the program is its echo and must not be reported
    // again. Changes without a command come from the player and are reported, with full screen
    // counted as maximised. So these six steps give four entries.
    SendSystemCommand(MaximizeCommand);
    Happens({.kind = Kind::SizeChanged, .size = Size::Maximized});
    Happens({.kind = Kind::SizeChanged, .size = Size::Normal});     // done by the player
    Happens({.kind = Kind::SizeChanged, .size = Size::FullScreen}); // done by the player, too
    SendSystemCommand(RestoreCommand);
    Happens({.kind = Kind::SizeChanged, .size = Size::Normal});
    EXPECT_EQ(commands, (std::vector{MaximizeCommand, RestoreCommand, MaximizeCommand, RestoreCommand}));
    SetWindowMessageHook(nullptr);
}

TEST_F(OpenLibrary, CountsTheWheelAndForgetsItWhenItTurnsBack) {
    // A wheel step is 120 units: 250 makes 2 steps and leaves 10, which the next 110 completes to
    // a third.
    Happens({.kind = Kind::Wheel, .y = 250});
    EXPECT_EQ(TakeMouseWheelRotation(1), 2);
    Happens({.kind = Kind::Wheel, .x = -240, .y = 110});
    EXPECT_EQ(TakeMouseWheelRotation(0), 1) << "the part of a turn that was left must be kept";
    EXPECT_EQ(TakeMouseHorizontalWheelRotation(1), -2);
    // The turn back counts from zero: the result is -1, with nothing left over from the steps
    // upwards.
    Happens({.kind = Kind::Wheel, .y = -120});
    EXPECT_EQ(TakeMouseWheelRotation(1), -1);
}

TEST_F(OpenLibrary, MeasuresTouchesInPixelsOfTheScreen) {
    // Of the 20 touches 16 are kept, so 15 is the last valid index. At scale 2 the point (320,
    // 100) becomes (160, 50).
    std::vector<Platform::TouchPoint> fingers(20, {.id = 7, .x = 320, .y = 100});
    Happens({.kind = Kind::Touched, .touches = fingers});
    EXPECT_EQ(GetTouchPointCount(), 16);
    int x = 0, y = 0, id = 0;
    EXPECT_EQ(GetTouchPoint(0, &x, &y, &id, nullptr, nullptr), 0);
    EXPECT_EQ((std::vector{x, y, id}), (std::vector{160, 50, 7}));
    EXPECT_EQ(GetTouchPoint(16, &x, &y, &id, nullptr, nullptr), -1);
}

TEST_F(OpenLibrary, TellsItsListenersOfFocusPausesAndNotices) {
    static std::string heard;
    heard.clear();
    const WindowListener listener{
        .pause = [](bool paused) { heard += paused ? "pause " : "go "; },
        .activation = [](bool active) { heard += active ? "active " : "inactive "; },
        .notice = [](int, int64_t first, int64_t) { heard += std::to_string(first) + " "; }};
    AddWindowListener(listener);
    PostWindowNotice(ExtraKeyNotice, 1);
    Happens({.kind = Kind::Deactivated});
    SetKeepRunningWhenInactive(1); // what was paused must go on all the same
    Happens({.kind = Kind::Activated});
    // Now that the library keeps running, losing the focus is still told, but without a pause.
    Happens({.kind = Kind::Deactivated});
    Happens({.kind = Kind::Activated});
    SetKeepRunningWhenInactive(0);
    RemoveWindowListener(listener);
    EXPECT_EQ(heard, "1 pause inactive go active inactive active ");
    // The notice posted at the start also arrives as a key press, F10.
    EXPECT_EQ(CheckAnyInput(AnyKey), Platform::Key::F10);
}

TEST_F(OpenLibrary, AsksTheDesktopForKeysOnceAMillisecond) {
    // Time stands still until Pass. The first call uses up this millisecond, so the key posted
    // after it stays unseen until 1,000,000 nanoseconds have gone by.
    TestSupport::TestClock clock;
    CheckKeyDown(Platform::Key::Z);
    Platform::PostWindowEvent({.kind = Kind::KeyDown, .key = Platform::Key::Z});
    EXPECT_EQ(CheckKeyDown(Platform::Key::Z), 0);
    clock.Pass(1'000'000);
    EXPECT_EQ(CheckKeyDown(Platform::Key::Z), 1);
}

TEST_F(OpenLibrary, AWindowThatDoesNotFitCutsThePictureOff) {
    SetWindowResizable(1, 0);
    SetWindowScaleRate(4, 0); // the window stays at 640 x 480
    ProcessWindowMessages();
    const IntRect client = GetClientScreenRect();
    IntPoint pixel;
    ScreenToImagePoint(client.left + 100, client.top + 100, &pixel.x, &pixel.y);
    EXPECT_EQ(client.Width(), 640);
    // The scale of 4 holds although the window would need 1280 x 960 for it: pixel 100 shows
    // column 25, and the rest of the picture is cut off.
    EXPECT_EQ(pixel, (IntPoint{25, 25}));
}

TEST_F(OpenLibrary, ATapIsSeenOnceByEachKindOfCall) {
    constexpr int Z = Platform::Key::Z, Button1 = 0x10;
    Happens({.kind = Kind::KeyDown, .key = Z});
    Happens({.kind = Kind::MouseDown, .button = 1});
    // Asking for another key must not use up the press of Z.
    EXPECT_EQ(CheckKeyDown(Platform::Key::X), 0);
    EXPECT_EQ(CheckKeyDown(Z), 1);
    EXPECT_EQ(CheckKeyDown(Z), 0);
    // CheckKeyDown has already used up its view of the tap, but the joypad call, to which Z counts
    // as a button, keeps its own.
    EXPECT_EQ(GetJoypadInputBits(WithAssignedKeys), Button1);
    EXPECT_EQ(GetMouseButtonBits(), 2);
    EXPECT_EQ(GetMouseButtonBits(), 0);
    Happens({.kind = Kind::KeyDown, .key = Z, .repeated = true});
    EXPECT_EQ(CheckAnyInput(AnyKey), 0) << "a press must last one frame, and a repeat is no new press";
}

TEST_F(OpenLibrary, KnowsItsDisplayAndItsServices) {
    int dpi = 0;
    EXPECT_EQ(GetMonitorDpi(&dpi, nullptr, -1), 0);
    EXPECT_EQ(dpi, 96);
    // Displays count from 0, so their number is the first index that is refused.
    EXPECT_EQ(GetMonitorDpi(&dpi, nullptr, GetDisplayCount()), -1);
    EXPECT_EQ(InitializeCom(), -1) << "the start of the library has done that already";
    EXPECT_NE(GetOutputWindowHandle(), 0u);
    EXPECT_NE(TestSupport::LoggedText().find("パフォーマンスカウンター：60"), std::string::npos);
}

TEST_F(OpenLibrary, StartsWith32BitsOnADisplayWithoutTheUsualMode) {
    // The mode has to be set before the start, so the library opened by the fixture is closed
    // first.
    EndLibrary();
    SetUseHardwareRendering(true);
    SetScreenMode(640, 480, 16, 60);
    SetWindowModeFlag(0);
    SetFullScreenResolutionMode(NativeResolution);
    EXPECT_EQ(InitLibrary(), 0);
    // The 16 bits asked for are replaced by 32 instead of failing the start.
    EXPECT_EQ(GetScreenColorBits(), 32);
    SetFullScreenResolutionMode(BorderlessResolution);
    ChangeWindowMode(1);
}

TEST_F(OpenLibrary, ShowsASmallScreenAtTwiceItsSizeOnRequest) {
    EndLibrary();
    SetEmulation320x240(true);
    SetScreenMode(320, 240, 32, 60);
    SetWindowScaleRate(1, 1);
    ASSERT_EQ(InitLibrary(), 0);
    const IntRect client = GetClientScreenRect();
    IntPoint pixel;
    ScreenToImagePoint(client.left + 100, client.top + 60, &pixel.x, &pixel.y);
    // The emulation doubles the picture even at scale 1, so pixel (100, 60) is the point (50, 30).
    EXPECT_EQ(client.Width(), 640);
    EXPECT_EQ(pixel, (IntPoint{50, 30}));
    EndLibrary();
    SetEmulation320x240(false);
}

TEST_F(OpenLibrary, AnswersPaintRequestsThatFollowCloselyTogether) {
    TestSupport::TestClock clock;
    static int repaints;
    repaints = 0;
    screenServices.repaint = [] { ++repaints; };
    ResetWindowProcedure();
    // The clock doesn't move, so the three requests come at the same moment: the first is answered
    // at once and the others wait.
    for (int i = 0; i < 3; ++i) Happens({.kind = Kind::Exposed});
    EXPECT_EQ(repaints, 1);
    clock.Pass(65'000'000);
    // No new event is posted here. The pump itself must make up for the waiting requests, with a
    // single repaint for both.
    ProcessWindowMessages();
    EXPECT_EQ(repaints, 2);
    ServeMainWindow();
}

TEST_F(OpenLibrary, ClosingEndsTheProgram) {
    EXPECT_EQ(Happens({.kind = Kind::CloseAsked}), -1);
    EXPECT_TRUE(IsWindowCloseRequested(0));
    // The request to close lasts: later pumps report it without a new event, and a wait for a key
    // returns instead of blocking.
    EXPECT_EQ(ProcessWindowMessages(), -1);
    EXPECT_EQ(WaitAnyKey(), 0);
}

} // namespace
} // namespace ReRuv
