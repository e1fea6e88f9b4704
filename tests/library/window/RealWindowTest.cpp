// The library in a real window, with events from a real desktop.
#include "library/graphics/Screen.h"
#include "library/input/InputCalls.h"
#include "library/start/Library.h"
#include "library/text/FormatText.h"
#include "library/textinput/KeyInput.h"
#include "library/window/ActiveWait.h"
#include "library/window/MainWindow.h"
#include "library/window/MessagePump.h"
#include "library/window/WindowProcedure.h"
#include "platform/desktop/KeyCodes.h"
#include "platform/system/Process.h"
#include "tests/support/VirtualDesktop.h"

#include <gtest/gtest.h>

#include <thread>

namespace ReRuv {
namespace {

namespace Key = Platform::Key;
using TestSupport::Eventually;

// Open finds the window by this title, and the second copy of the program starts with the same
// one.
constexpr const char* Title = "A game under test";
constexpr IntSize Screen{320, 240}, Desktop{1280, 800};

IntSize ClientSize() { return {GetClientScreenRect().Width(), GetClientScreenRect().Height()}; }

// Events from the desktop arrive with a delay and take effect only when messages are processed, so
// each try pumps once before it looks at the condition. The comma operator drops the result of the
// pump; a test that needs it calls Eventually itself.
bool Soon(const std::function<bool()>& condition) {
    return Eventually([&] { return ProcessWindowMessages(), condition(); });
}

// Runs the library on a desktop of its own, with command line tools in the role of the player. The
// desktop is a member, so it outlives TearDown and the library can still close its window there.
// The stages from Keys to FullScreenAndBack are parts of one session: each builds on the scale,
// style and focus that the stage before left behind.
struct RealWindow : testing::Test {
    TestSupport::VirtualDesktop desktop{Desktop.width, Desktop.height};
    std::string window;

    // The settings come before InitLibrary, which opens the window with them. A failed ASSERT
    // leaves only this function, so callers wrap it in ASSERT_NO_FATAL_FAILURE to stop as well.
    void Open() {
        SetMainWindowCaption(Title);
        SetScreenMode(Screen.width, Screen.height, 32, 60);
        SetUseHardwareRendering(false);
        SetUseDirectInput(1);
        SetKeepRunningWhenInactive(1);
        ASSERT_EQ(InitLibrary(), 0);
        window = desktop.FindWindow(Title);
        desktop.Activate(window);
        ASSERT_TRUE(Soon(IsMainWindowActive));
    }
    // The window settings are global and would otherwise leak from one test into the next.
    void SetUp() override { windowState = {}; }
    void TearDown() override {
        EndLibrary();
        // One test switches this to NativeResolution, and the tests after it expect the borderless
        // mode.
        SetFullScreenResolutionMode(BorderlessResolution);
        windowState = {};
    }

    // Asks the X server and not the library, so it shows what the desktop knows about the window.
    // The value may be any part of the output: "ABOVE" is found in _NET_WM_STATE_ABOVE.
    bool Names(const std::string& property, const std::string& value) const {
        return desktop.Run("xprop -id " + window + " " + property).find(value) != std::string::npos;
    }
    bool Has(const std::string& state) const { return Names("_NET_WM_STATE", state); }

    void Keys() {
        desktop.Run("xdotool keydown z keydown Up");
        // Both keys have to be down in the same pass, which shows that one doesn't displace the
        // other.
        ASSERT_TRUE(Soon([] { return CheckKeyDown(Key::Z) && CheckKeyDown(Key::Up); }));
        desktop.Run("xdotool keyup z keyup Up");
        ASSERT_TRUE(Soon([] { return CheckAnyInput(AnyKey) == 0; }));

        desktop.Run("xdotool key --delay 0 x"); // the key is released before the library looks
        ASSERT_TRUE(Soon([] { return CheckKeyDown(Key::X); }));
        // The short press must be reported, but must not stay down afterwards.
        EXPECT_TRUE(Soon([] { return !CheckKeyDown(Key::X); }));
    }

    void Mouse() {
        SetWindowScaleRate(2, 0);
        // The size is part of the condition because the pointer is placed relative to the window,
        // which is still growing from 320 x 240 to 640 x 480. At scale 2 the pixel (199 + 1, 100)
        // of the window is the point (100, 50) of the screen.
        ASSERT_TRUE(Soon([&] {
            // The last step moves the mouse as a hand does: SDL doesn't notice a jump.
            desktop.Run("xdotool mousemove --window " + window + " 199 100 mousemove_relative 1 0");
            IntPoint at;
            GetMouseCursorPosition(&at.x, &at.y);
            return ClientSize() == IntSize{640, 480} && at == IntPoint{100, 50};
        }));
        SetMouseCursorPosition(30, 40);
        // The other direction: (30, 40) on the screen lies 60 and 80 pixels from the corner of the
        // client area. The space that ends the pattern keeps 80 from matching 800.
        EXPECT_TRUE(Soon([&] {
            const IntRect client = GetClientScreenRect();
            return desktop.Run("xdotool getmouselocation")
                .starts_with(FormatText("x:%d y:%d ", client.left + 60, client.top + 80));
        }));
        // X counts the right button as 3 and a wheel step upwards as 4. With no delay the button
        // is up again before the library looks, and must still be reported as bit 2 once.
        desktop.Run("xdotool click --delay 0 3 click --delay 0 4");
        EXPECT_TRUE(Soon([] { return GetMouseButtonBits() == 2; }));
        EXPECT_TRUE(Soon([] { return GetMouseButtonBits() == 0 && TakeMouseWheelRotation(0) == 1; }));
    }

    void FocusDuringTextEntry() {
        // The new window takes the focus, so the library goes on in the background, as Open
        // allowed.
        const std::string other = desktop.OpenOtherWindow();
        ASSERT_TRUE(Soon([] { return !IsMainWindowActive(); }));
        desktop.Run("xdotool keydown Left");
        EXPECT_TRUE(Soon([] { return CheckKeyDown(Key::Left); }))
            << "keys must be seen in the background, too";
        desktop.Run("xdotool keyup Left");
        desktop.Activate(window);
        ASSERT_TRUE(Soon(IsMainWindowActive));

        // The text entry begins before the focus is lost and must survive the loss: the "a" typed
        // here is part of the final text.
        const int name = CreateKeyInputHandle(20, 0, 0, 0, 0);
        ActivateKeyInput(name);
        desktop.Run("xdotool key a");
        desktop.Activate(other);
        ASSERT_TRUE(Soon([] { return !IsMainWindowActive(); }));
        // Without this the library would count as running in the background and the wait below
        // would have nothing to wait for.
        SetKeepRunningWhenInactive(0);
        {
            // The wait blocks this thread, so another one has to bring the window back. The
            // jthread joins at the end of the block, before the test goes on.
            const std::jthread player([&] { desktop.Activate(window); });
            EXPECT_EQ(WaitWhileWindowInactive(), 0);
        }
        EXPECT_TRUE(IsMainWindowActive());
        SetKeepRunningWhenInactive(1);
        desktop.Run("xdotool key B KP_Left KP_4 Return"); // NumLock is off; Shift makes it a digit
        EXPECT_TRUE(Soon([&] { return GetKeyInputStatus(name) == 1; }));
        // "a" and "B" give "aB", the keypad arrow puts the cursor between them, and the 4 goes in
        // there. Return then ends the entry with status 1.
        EXPECT_EQ(GetKeyInputText(name), "a4B");
    }

    // This is only a request to the window manager. It may be carried out later, so callers wait
    // for the result with Soon.
    void AskDesktop(const std::string& change) const {
        desktop.Run("wmctrl -i -r " + window + " -b " + change);
    }

    void ResizedByThePlayer() {
        SetWindowStylePreset(7);
        SetWindowResizable(1, 1);
        ASSERT_TRUE(Soon([] { return ClientSize() == IntSize{640, 480}; }));
        // The two -1 leave the position as it is. The height of 600 asks for the larger picture,
        // so the width becomes 600 * 4 / 3 = 800 instead of 700, and the scale 800 / 320 = 2.5.
        desktop.Run("wmctrl -i -r " + window + " -e 0,-1,-1,700,600");
        ASSERT_TRUE(Soon([] {
            return ClientSize() == IntSize{800, 600};
        })) << "the picture must keep its proportions";
        EXPECT_EQ(GetWindowScaleRate(), 2.5);
        // The next stages expect to return to scale 2.
        SetWindowScaleRate(2, 0);
        ASSERT_TRUE(Soon([] { return ClientSize() == IntSize{640, 480}; }));
    }

    void MaximisedByThePlayer() {
        ASSERT_TRUE(Soon([&] {
            AskDesktop("add,maximized_vert,maximized_horz");
            return ClientSize().width == Desktop.width;
        }));
        // The picture is limited by the height, and more than 3 means over 720 of the 800 rows:
        // the frame may take some, but the picture must grow with the window.
        EXPECT_GT(GetWindowScaleRate(), 3);
        // A maximised window that is minimised and brought back must still be maximised, with its
        // scale unchanged.
        desktop.Run("xdotool windowminimize " + window);
        ASSERT_TRUE(Soon([] { return !IsMainWindowActive(); }));
        desktop.Activate(window);
        ASSERT_TRUE(Soon(IsMainWindowActive));
        ProcessWindowMessages();
        EXPECT_EQ(ClientSize().width, Desktop.width);
        EXPECT_GT(GetWindowScaleRate(), 3);
        ASSERT_TRUE(Soon([] {
            SendSystemCommand(RestoreCommand); // again, while the desktop still brings the window back
            return ClientSize() == IntSize{640, 480};
        }));
        // Restoring brings back the scale from before the window was maximised, not one worked out
        // from the large size.
        EXPECT_EQ(GetWindowScaleRate(), 2);
    }

    void FullScreenByTheDesktop() {
        // Static, so that the hook can reach it without a capture. It keeps its content between
        // runs and is therefore cleared first.
        static std::vector<int> commands;
        commands.clear();
        SetWindowMessageHook([](int command) { commands.push_back(command); });
        AskDesktop("add,fullscreen");
        ASSERT_TRUE(Soon([] { return ClientSize() == Desktop && GetWindowScaleRate() > 3; }));
        // The height decides the scale: 800 / 240 = 3.33. The picture is then 1066.7 pixels wide,
        // which leaves 106.7 at each side of the 1280, so it reaches from 107 to 1173.
        EXPECT_EQ(GetPictureArea(), (IntRect{107, 0, 1173, 800}));
        SendSystemCommand(RestoreCommand);
        ASSERT_TRUE(Soon([] { return ClientSize() == IntSize{640, 480}; }));

        // Without a frame, a maximised window covers the whole desktop, and the desktop can end
        // that state like full screen.
        SetWindowStylePreset(2);
        SendSystemCommand(MaximizeCommand);
        ASSERT_TRUE(Soon([] { return ClientSize() == Desktop; }));
        EXPECT_TRUE(Soon([&] {
            AskDesktop("remove,fullscreen");
            return ClientSize() == IntSize{640, 480} && commands.size() == 4;
        }));
        // The desktop's own changes are reported as the same two commands that the program sends:
        // the first and the last come from the desktop, the two between them from
        // SendSystemCommand. None may appear twice.
        EXPECT_EQ(commands, (std::vector{MaximizeCommand, RestoreCommand, MaximizeCommand, RestoreCommand}));
        SetWindowMessageHook(nullptr);
    }

    void FullScreenAndBack() {
        EXPECT_EQ(ChangeWindowMode(0), 0);
        // Full screen chosen by the program also asks to stay above other windows, and this is
        // what tells it apart from the maximised window below.
        ASSERT_TRUE(Soon([&] { return ClientSize() == Desktop && Has("FULLSCREEN") && Has("ABOVE"); }));
        EXPECT_EQ(GetMouseCursorVisibleSetting(), 0);
        EXPECT_EQ(GetPictureArea(), (IntRect{107, 0, 1173, 800}));

        ChangeWindowMode(1); // to a maximised window without a frame: the desktop sees no change
        SetWindowStylePreset(2);
        SendSystemCommand(MaximizeCommand);
        // The size is the same in both states, so only the lost ABOVE shows that the change has
        // arrived.
        ASSERT_TRUE(Soon([&] { return !Has("ABOVE"); }));
        EXPECT_EQ(int(GetWindowScaleRate() * 100), 332);

        SendSystemCommand(RestoreCommand);
        SetWindowStylePreset(7);
        ASSERT_TRUE(Soon([&] { return ClientSize() == IntSize{640, 480} && !Has("FULLSCREEN"); }));
        EXPECT_EQ(GetWindowScaleRate(), 2);
    }

    // Runs this same program again, limited to the one test that is otherwise disabled. The
    // explicit repeat count overrides one from the environment, and grep drops what the test
    // framework prints, so only the result of the start is left.
    std::string StartSecondCopy() const {
        return desktop.Run(
            "'" + Platform::ProgramPath() +
            "' --gtest_repeat=1 --gtest_also_run_disabled_tests --gtest_filter='*SecondCopy' | grep ^start");
    }
};

// Works only as the body of StartSecondCopy, which reads the printed line. It is disabled because
// it checks nothing by itself and its result depends on whether another copy is running.
TEST(DISABLED_Started, AsSecondCopy) {
    SetMainWindowCaption(Title);
    std::printf("start gives %d\n", InitLibrary());
    EndLibrary();
}

// One session from start to end. The order of the stages matters: Mouse sets the scale of 2 that
// later stages return to, and FullScreenAndBack starts with the frameless style of the stage
// before it.
TEST_F(RealWindow, ServesAPlayerFromOpeningToClosing) {
    ASSERT_NO_FATAL_FAILURE(Open());
    EXPECT_EQ(ClientSize(), Screen);
    ASSERT_NO_FATAL_FAILURE(Keys());
    ASSERT_NO_FATAL_FAILURE(Mouse());
    ASSERT_NO_FATAL_FAILURE(FocusDuringTextEntry());
    ASSERT_NO_FATAL_FAILURE(ResizedByThePlayer());
    ASSERT_NO_FATAL_FAILURE(MaximisedByThePlayer());
    ASSERT_NO_FATAL_FAILURE(FullScreenByTheDesktop());
    ASSERT_NO_FATAL_FAILURE(FullScreenAndBack());
    // A second copy is refused while the first one runs, and accepted below once EndLibrary has
    // been called.
    EXPECT_EQ(StartSecondCopy(), "start gives -1");

    desktop.Run("wmctrl -i -c " + window);
    // Eventually instead of Soon, because here the result of the pump itself is checked.
    EXPECT_TRUE(Eventually([] { return ProcessWindowMessages() == -1; }));
    EXPECT_TRUE(IsWindowCloseRequested(0));
    EndLibrary();
    EXPECT_EQ(StartSecondCopy(), "start gives 0");
}

TEST_F(RealWindow, OpensAtTheScaleOfTheDesktop) {
    // 144 dpi is 1.5 times the usual 96, so 320 x 240 opens as 480 x 360. The value has to be
    // there before Open, which reads it.
    desktop.Run("xprop -root -f RESOURCE_MANAGER 8s -set RESOURCE_MANAGER 'Xft.dpi: 144'");
    SetWindowStylePreset(3);
    ASSERT_NO_FATAL_FAILURE(Open());
    EXPECT_EQ(ClientSize(), (IntSize{480, 360}));
    EXPECT_TRUE(Names("_NET_WM_WINDOW_TYPE", "UTILITY"));
}

TEST_F(RealWindow, OpensNoLargerThanTheDesktopHasRoomForWithItsFrame) {
    // Five times 96 dpi would give 1600 x 1200, more than the 1280 x 800 of the desktop.
    desktop.Run("xprop -root -f RESOURCE_MANAGER 8s -set RESOURCE_MANAGER 'Xft.dpi: 480'");
    ASSERT_NO_FATAL_FAILURE(Open());
    EXPECT_TRUE(Soon([] {
        const Platform::WindowPlace place = Platform::GetWindowPlace();
        // The frame must begin at the upper edge and end at the lower one, so the window uses the
        // full height and none of its frame is outside.
        return place.frameTop > 0 && place.top == place.frameTop &&
               place.top + place.height + place.frameBottom == Desktop.height;
    }));
    EXPECT_NEAR(GetWindowScaleRate(), ClientSize().height / double(Screen.height), 0.01);
}

TEST_F(RealWindow, ShowsItsWholePictureInATileOfTheDesktop) {
    SetWindowResizable(1, 1);
    ASSERT_NO_FATAL_FAILURE(Open());
    // i3 replaces the running window manager and gives the window a tile, whatever size it asks
    // for. The empty configuration keeps settings of the machine out of the test.
    desktop.Start("i3 --replace -c /dev/null");
    ASSERT_TRUE(Soon([] { return ClientSize().width > 1200; }));
    SetWindowScaleRate(4, 0); // the desktop refuses this size
    ProcessWindowMessages();
    // A refused size must not stay in the library's books: its client size has to agree with the
    // one that the X server reports.
    EXPECT_TRUE(Soon([&] {
        return desktop.Run("xdotool getwindowgeometry --shell " + window)
                   .find(FormatText("WIDTH=%d\nHEIGHT=%d", ClientSize().width, ClientSize().height)) !=
               std::string::npos;
    }));
    // The tile is wider than 4 to 3, so the height limits the picture and the scale follows from
    // it.
    EXPECT_EQ(GetPictureArea().Height(), ClientSize().height);
    EXPECT_NEAR(GetWindowScaleRate(), ClientSize().height / double(Screen.height), 0.01);
}

TEST_F(RealWindow, HasTheButtonsIconAndPlaceThatTheProgramChose) {
    SetWindowResizable(1, 1);
    ASSERT_NO_FATAL_FAILURE(Open());
    // This desktop shows all buttons anyway, so the test looks at what the window asks for. In these hints
    // 0x8 stands for minimise and 0x10 for maximise.
    for (const auto& [preset, buttons] : {std::pair{7, "0x3e"}, {5, "0x26"}, {0, "0x2e"}}) {
        // 0x3e contains both 0x8 and 0x10, 0x26 contains neither, and 0x2e only 0x8: preset 0 can
        // be minimised but not maximised.
        SetWindowStylePreset(preset);
        EXPECT_TRUE(Soon([&] { return Names("_MOTIF_WM_HINTS", buttons); })) << preset;
    }
    // Icon 0 comes second because it must take away the icon that 100 has set.
    for (const int icon : {100, 0}) {
        SetMainWindowIconResource(icon);
        EXPECT_TRUE(Soon([&] { return Names("_NET_WM_ICON", "64 x 64") == (icon != 0); })) << icon;
    }
    // Whatever the name says, what is checked here is that the corner of the window moves to (70,
    // 90).
    ProcessWindowResize(70, 90);
    EXPECT_TRUE(Soon([] {
        IntPoint corner;
        GetMainWindowPosition(&corner.x, &corner.y);
        return corner == IntPoint{70, 90};
    }));
}

TEST_F(RealWindow, KnowsTheKeysOfAJapaneseKeyboard) {
    desktop.Run("xdotool key a; setxkbmap jp"); // the first key makes the keyboard appear that xdotool plays
    ASSERT_NO_FATAL_FAILURE(Open());
    // On this layout "@" has a key of its own, which must be reported as At.
    desktop.Run("xdotool keydown at");
    EXPECT_TRUE(Soon([] { return CheckAnyInput(AnyKey) == Key::At; }));
}

TEST_F(RealWindow, ShowsTheBackgroundColorWhileThereIsNoScreen) {
    SetMainWindowCaption(Title);
    // Opens the window without InitLibrary, so no screen is drawn over the background.
    ServeMainWindow();
    SetBackgroundColor(0x10, 0x80, 0xF0);
    ASSERT_EQ(Window_Initialize(), 0);
    EXPECT_TRUE(Soon([&] {
        PumpMessages([](bool) {});
        const IntRect client = GetClientScreenRect();
        return desktop.PixelAt(client.left + 100, client.top + 100) == 0x1080F0;
    }));
    SetBackgroundColor(0, 0, 0);
    Window_Terminate();
}

TEST_F(RealWindow, ReadsItsDisplayAnewWhenTheDesktopTellsOfAChange) {
    ASSERT_NO_FATAL_FAILURE(Open());
    desktop.Run("xprop -root -f RESOURCE_MANAGER 8s -set RESOURCE_MANAGER 'Xft.dpi: 192'");
    // Changing the resource alone does nothing; the library keeps the old value until the event
    // tells it to read again.
    EXPECT_EQ(DisplayInUse().dpi, 96);
    Platform::PostWindowEvent({.kind = Platform::WindowEvent::Kind::DisplaysChanged});
    ASSERT_EQ(ProcessWindowMessages(), 0);
    EXPECT_EQ(DisplayInUse().dpi, 192);
}

TEST_F(RealWindow, ChangesTheModeOfTheDisplayOnlyWhileItIsActive) {
    // xrandr marks the mode in use with "*"; the digits before the "x" are its width.
    const auto displayWidth = [&] { return desktop.Run("xrandr | grep -F '*' | tr -d ' ' | cut -d x -f 1"); };
    // The new mode has to exist before the library opens. Its 25.175 MHz over 800 * 525 pixels
    // make 59.94 pictures a second, listed below as 60.
    desktop.Run(
        "xrandr --newmode 640x480 25.175 640 656 752 800 480 490 492 525; xrandr --addmode screen 640x480");
    ASSERT_NO_FATAL_FAILURE(Open());
    ASSERT_EQ(CountDisplayModes(-1), 2);
    EXPECT_EQ(GetDisplayModeEntry(1, -1), (DisplayMode{640, 480, 32, 60}));
    const std::string other = desktop.OpenOtherWindow();
    desktop.Activate(window);
    ProcessWindowMessages();

    SetWindowScaleRate(2, 0);
    SetFullScreenResolutionMode(NativeResolution);
    ChangeWindowMode(0);
    ASSERT_TRUE(Soon([&] { return displayWidth() == "640" && ClientSize() == IntSize{640, 480}; }));
    // The display's own mode now does the enlarging, so the rate of 2 that was set for the window
    // doesn't apply.
    EXPECT_EQ(GetWindowScaleRate(), 1);

    desktop.Activate(other);
    // Losing the focus must give the desktop its own mode back and take the window out of the way;
    // regaining it switches to 640 again.
    ASSERT_TRUE(Soon([&] { return displayWidth() == "1280" && Platform::GetWindowPlace().minimized; }));
    desktop.Activate(window);
    ASSERT_TRUE(Soon([&] { return displayWidth() == "640" && IsMainWindowActive(); }));
    ChangeWindowMode(1);
    EXPECT_TRUE(Soon([&] { return displayWidth() == "1280"; }));
}

} // namespace
} // namespace ReRuv
