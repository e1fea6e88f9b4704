#include "library/window/WindowForm.h"

#include "library/core/Math.h"
#include "library/window/Displays.h"
#include "library/window/MainWindow.h"
#include "library/window/WindowGeometry.h"

#include <algorithm>

namespace ReRuv {
namespace {

using Size = Platform::WindowWish::Size;

enum StyleBit { Bare = 0, Frame = 1, MinimizeBox = 2, MaximizeBox = 4, ToolWindow = 8, Maximized = 16 };
constexpr int UsualFrame = Frame | MinimizeBox, FullFrame = UsualFrame | MaximizeBox;

constexpr int WindowStylePresets[StylePresetCount] = {
    UsualFrame, Bare,       Bare,      UsualFrame | ToolWindow, ToolWindow,
    Frame,      UsualFrame, FullFrame, FullFrame | Maximized,   UsualFrame,
    FullFrame,  Frame,
};

bool HasStyle(StyleBit bit) { return WindowStylePresets[windowState.stylePreset] & bit; }

// A window without a frame covers the whole display when it is maximised.
Size WantedExtent() {
    if (!windowState.windowModeFlag) return InRealFullScreen() ? Size::ChangedMode : Size::FullScreen;
    if (!windowState.maximizeWanted) return Size::Normal;
    return HasStyle(Frame) ? Size::Maximized : Size::FullScreen;
}

IntSize WantedClientSize() {
    if (InRealFullScreen()) return Graphics_Screen_SelectFullScreenMode();
    const bool cuts = windowState.notFit && windowState.mainWindow;
    return cuts ? CuttingClientSize(ClientSize(), ScaledClientSize()) : ScaledClientSize();
}

} // namespace

bool StartsMaximized() { return windowState.windowModeFlag && HasStyle(Maximized); }

Platform::WindowWish CurrentForm() {
    const IntSize client = WantedClientSize();
    const Size extent = WantedExtent();
    const bool maximized = extent == Size::Maximized; // desktops refuse that to a window that must not grow
    return {.width = client.width,
            .height = client.height,
            .size = extent,
            .frame = HasStyle(Frame),
            .minimizeBox = HasStyle(MinimizeBox),
            .maximizeBox = HasStyle(MaximizeBox) || maximized,
            .toolWindow = HasStyle(ToolWindow),
            .resizable = windowState.resizable || maximized,
            .alwaysOnTop = !windowState.windowModeFlag && windowState.active};
}

IntSize ClientSize() { return {windowState.clientRect.Width(), windowState.clientRect.Height()}; }

IntSize ScaledClientSize() {
    int width = 0, height = 0;
    GetWindowClientSize(&width, &height);
    constexpr double Rounding = 1e-6; // 701 / 640 * 640 is 701
    return {std::max(TruncateToInt(width * windowState.scaleX + Rounding), 1),
            std::max(TruncateToInt(height * windowState.scaleY + Rounding), 1)};
}

void SendWindowForm() { Platform::SetWindowWish(CurrentForm()); }

// A window that covers the display takes the place when it is small again.
void CenterWindow() {
    const Platform::WindowPlace place = Platform::GetWindowPlace();
    const IntRect frame{place.frameLeft, place.frameTop, place.frameRight, place.frameBottom};
    IntPoint corner = CenteredClientCorner(GetDesktopState().freeArea, ScaledClientSize(), frame);
    if (windowState.positionValid)
        corner = {windowState.positionX + frame.left, windowState.positionY + frame.top};
    Platform::MoveWindow(corner.x, corner.y);
}

void ReadWindowPlace() {
    const Platform::WindowPlace place = Platform::GetWindowPlace();
    windowState.clientRect = {place.left, place.top, place.left + place.width, place.top + place.height};
}

void FollowPlayerSize() {
    static IntSize corrected; // a desktop that insists on this size is not asked again
    const IntSize client = ClientSize(), before = ScaledClientSize();
    if (client == before) corrected = {};
    const bool inFrame = windowState.windowModeFlag && !windowState.largest && !windowState.minimised;
    if (!inFrame || !windowState.resizable || client == before || client == corrected) return;
    corrected = client;
    if (!windowState.notFit) {
        IntSize screen;
        GetWindowClientSize(&screen.width, &screen.height);
        const IntRect& display = DisplayInUse().area;
        const IntSize size = FittingClientSize(before, client, screen, {display.Width(), display.Height()});
        windowState.scaleSet = true;
        windowState.scaleX = windowState.scaleY =
            std::max(double(size.width) / screen.width, double(size.height) / screen.height);
    }
    SendWindowForm();
}

} // namespace ReRuv
