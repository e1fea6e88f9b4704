// The virtual desktop has only one display, so this stands in for platform/desktop/Displays.cpp and tells of
// two: the halves of that one.
#include "library/graphics/Screen.h"
#include "library/start/Library.h"
#include "library/window/ActiveWait.h"
#include "library/window/MainWindow.h"
#include "library/window/MessagePump.h"
#include "platform/desktop/Displays.h"
#include "tests/support/VirtualDesktop.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace {

constexpr int HalfWidth = 640, Height = 480;

// The whole half counts as usable, with nothing kept back at its edges, so centring can be worked
// out from HalfWidth alone.
Platform::Display Half(int left) {
    return {.left = left,
            .width = HalfWidth,
            .height = Height,
            .usableLeft = left,
            .usableWidth = HalfWidth,
            .usableHeight = Height};
}

} // namespace

namespace Platform {

std::vector<Display> ListDisplays() { return {Half(0), Half(HalfWidth)}; }
int DisplayUnderCursor() { return 0; }
// The left edge alone decides: a window at 900 is on display 1, one at 160 on display 0.
int DisplayOfWindow() { return GetWindowPlace().left >= HalfWidth; }

} // namespace Platform

namespace ReRuv {
namespace {

TEST(TwoDisplays, AWindowStaysOnTheOneToWhichThePlayerMovedIt) {
    const TestSupport::VirtualDesktop desktop(2 * HalfWidth, Height);
    SetMainWindowCaption("A game under test");
    SetScreenMode(320, 240, 32, 60);
    SetUseHardwareRendering(false);
    SetKeepRunningWhenInactive(1);
    ASSERT_EQ(InitLibrary(), 0);
    // The desktop moves windows in its own time, so each try handles the waiting messages before
    // it measures again.
    const auto leftBecomes = [](int left) {
        return TestSupport::Eventually([&] {
            ProcessWindowMessages();
            return std::abs(GetClientScreenRect().left - left) < 10; // the frame adds a little
        });
    };
    // A window 320 wide is centred on the left half: (640 - 320) / 2 = 160.
    EXPECT_TRUE(leftBecomes(160));
    desktop.Run("wmctrl -r 'A game under test' -e 0,900,50,-1,-1");
    EXPECT_TRUE(leftBecomes(900));
    SetWindowScaleRate(1.5, 0);
    // The width grows to 1.5 * 320 = 480, which leaves (640 - 480) / 2 = 80 on each side. Centring
    // on the first display would give 80 instead of 720.
    EXPECT_TRUE(leftBecomes(HalfWidth + 80)) << "a window that changes its size is centred on its display";
    EndLibrary();
}

} // namespace
} // namespace ReRuv
