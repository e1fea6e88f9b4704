// Pictures of the card as they appear in a real window.
#include "library/core/LibraryState.h"
#include "library/core/Log.h"
#include "library/graphics/Draws.h"
#include "library/graphics/Screen.h"
#include "library/start/Library.h"
#include "library/window/ActiveWait.h"
#include "library/window/MainWindow.h"
#include "tests/support/DeviceWatch.h"
#include "tests/support/VirtualDesktop.h"

#include <gtest/gtest.h>

#include <X11/Xlib.h>
#include <X11/Xutil.h>

namespace ReRuv {
namespace {

constexpr uint32_t Red = 0xC02010, Blue = 0x1030E0;

// Reads the root window over a connection of its own, so the result is what the X server shows and
// not what the library believes it has drawn.
uint32_t DesktopPixel(int x, int y) {
    Display* display = XOpenDisplay(nullptr);
    XImage* image = XGetImage(display, DefaultRootWindow(display), x, y, 1, 1, AllPlanes, ZPixmap);
    const auto pixel = uint32_t(XGetPixel(image, 0, 0) & 0xFFFFFF);
    XDestroyImage(image);
    XCloseDisplay(display);
    return pixel;
}

// Draws red in the top left quarter and blue elsewhere. Tells whether the desktop shows that in an area.
bool ShowsQuarterIn(const IntRect& area) {
    ProcessWindowMessages();
    DrawBoxPrimitive(0, 0, 320, 240, Blue, true);
    DrawBoxPrimitive(0, 0, 160, 120, Red, true);
    FlipScreen();
    const IntRect client = GetClientScreenRect();
    const auto at = [&](int x, int y) { return DesktopPixel(client.left + x, client.top + y); };
    // While the window is still smaller than `area`, the picture counts as not shown, and no pixel
    // is read beyond the client area.
    if (client.Width() < area.right || client.Height() < area.bottom) return false;
    // Right and bottom are exclusive, hence the - 1. An area that doesn't start at the left edge
    // must also have a black bar beside it.
    return at(area.left, area.top) == Red && at(area.right - 1, area.top) == Blue &&
           at(area.left, area.bottom - 1) == Blue && (area.left == 0 || at(area.left - 1, area.top) == 0);
}

} // namespace

TEST(RealWindow, ShowsTheCardsPictureAndThenThatOfSoftware) {
    const TestSupport::VirtualDesktop desktop(1280, 720);
    TestSupport::DeviceWatch watch;
    const auto shows = [](IntRect area) {
        return TestSupport::Eventually([&] { return ShowsQuarterIn(area); });
    };
    SetLogEnabled(false);
    SetMainWindowCaption("On the card");
    SetScreenMode(320, 240, 32, 60);
    SetKeepRunningWhenInactive(1);
    ASSERT_EQ(InitLibrary(), 0);
    const std::string window = desktop.FindWindow("On the card");
    EXPECT_TRUE(shows({0, 0, 320, 240}));

    ChangeWindowMode(0);
    // 720 / 240 = 3, so the picture is 960 pixels wide on the desktop of 1280, which leaves bars
    // of 160.
    EXPECT_TRUE(shows({160, 0, 1120, 720}));
    watch.lost = true;
    EXPECT_TRUE(shows({160, 0, 1120, 720}) && shows({160, 0, 1120, 720}));
    EXPECT_EQ(GetGraphicsState().activeApi, Direct3D11Api);
    // The device is replaced after the loss, but the window must stay the same one.
    EXPECT_EQ(desktop.FindWindow("On the card"), window);

    ChangeWindowMode(1);
    watch.lost = true;
    // No new device can be opened from here on, so the picture has to come from software.
    watch.failing = {"Open"};
    EXPECT_TRUE(shows({0, 0, 320, 240}));
    EXPECT_FALSE(IsHardwareRendering());
    EndLibrary();
}

} // namespace ReRuv
