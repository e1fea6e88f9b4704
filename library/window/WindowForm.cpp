#include "library/window/WindowForm.h"

#include "library/core/Math.h"
#include "library/window/Displays.h"
#include "library/window/MainWindow.h"
#include "library/window/ScreenServices.h"
#include "library/window/WindowGeometry.h"

#include <algorithm>
#include <utility>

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

IntRect FrameThickness() {
    const Platform::WindowPlace place = Platform::GetWindowPlace();
    return {place.frameLeft, place.frameTop, place.frameRight, place.frameBottom};
}

bool HasStyle(StyleBit bit) { return WindowStylePresets[windowState.stylePreset] & bit; }

IntSize WantedClientSize() {
    if (InRealFullScreen()) return Graphics_Screen_SelectFullScreenMode();
    const bool cuts = windowState.notFit && windowState.mainWindow;
    return cuts ? CuttingClientSize(ClientSize(), ScaledClientSize()) : ScaledClientSize();
}

} // namespace

// A window without a frame covers the whole display when it is maximised.
Size LargestSize() {
    if (!windowState.windowModeFlag) return InRealFullScreen() ? Size::ChangedMode : Size::FullScreen;
    return HasStyle(Frame) ? Size::Maximized : Size::FullScreen;
}

Size StartSize() { return !windowState.windowModeFlag || HasStyle(Maximized) ? LargestSize() : Size::Normal; }

Platform::WindowWish CurrentForm() {
    const IntSize client = WantedClientSize();
    // Desktops enlarge only windows that can be maximised and resized, so a large one gets both.
    const bool large = windowState.size != Size::Normal;
    return {.width = client.width,
            .height = client.height,
            .size = windowState.size,
            .frame = HasStyle(Frame),
            .minimizeBox = HasStyle(MinimizeBox),
            .maximizeBox = HasStyle(MaximizeBox) || large,
            .toolWindow = HasStyle(ToolWindow),
            .resizable = windowState.resizable || large,
            .alwaysOnTop = !windowState.windowModeFlag && windowState.active};
}

IntRect ClientRect() {
    const Platform::WindowPlace place = Platform::GetWindowPlace();
    return {place.left, place.top, place.left + place.width, place.top + place.height};
}

IntSize ClientSize() { return {ClientRect().Width(), ClientRect().Height()}; }

// The desktop tells how thick the frame is once it shows the window. Until then a usual one is assumed,
// because some desktops maximise a window that opens with its frame larger than the display.
PointF WindowScale() {
    constexpr IntRect UsualThickness{5, 30, 5, 5};
    const PointF wanted{windowState.scaleX, windowState.scaleY};
    if (windowState.notFit) return wanted;
    const bool assumed = !windowState.mainWindow && HasStyle(Frame);
    return FittingScale(wanted, ShownScreenSize(), DisplayInUse().freeArea,
                        assumed ? UsualThickness : FrameThickness());
}

IntSize ScaledClientSize() {
    int width = 0, height = 0;
    GetWindowClientSize(&width, &height);
    if (!windowState.windowModeFlag) return {width, height}; // the whole display, at any scale
    const PointF scale = WindowScale();
    constexpr double Rounding = 1e-6; // so that 701 / 640 * 640 gives 701
    return {std::max(TruncateToInt(width * scale.x + Rounding), 1),
            std::max(TruncateToInt(height * scale.y + Rounding), 1)};
}

void SendWindowForm() {
    if (std::exchange(windowState.formChanged, false)) Platform::SetWindowWish(CurrentForm());
}

// A window that covers the display moves there when it gets its normal size back.
void CenterWindow() {
    const IntRect area = GetDesktopState().freeArea, frame = FrameThickness();
    IntPoint corner = CenteredClientCorner(area, ScaledClientSize(), frame);
    if (windowState.positionValid)
        corner = {windowState.positionX + frame.left, windowState.positionY + frame.top};
    Platform::MoveWindow(corner.x, corner.y);
}

void FollowRoom() {
    windowState.formChanged = true;
    if (WindowScale() != PointF{windowState.scaleX, windowState.scaleY}) CenterWindow();
}

// Gives the window the shape of the screen again. If the desktop insists on another size, black bars fill the
// rest.
void FollowPlayerSize() {
    const IntSize client = ClientSize(), before = ScaledClientSize();
    const bool inFrame = windowState.windowModeFlag && windowState.size == Size::Normal;
    if (!inFrame || !windowState.resizable || client == before) return;
    if (!windowState.notFit) {
        IntSize screen;
        GetWindowClientSize(&screen.width, &screen.height);
        const IntRect& display = DisplayInUse().area;
        const IntSize size = FittingClientSize(before, client, screen, {display.Width(), display.Height()});
        windowState.scaleSet = true;
        windowState.scaleX = windowState.scaleY =
            std::max(double(size.width) / screen.width, double(size.height) / screen.height);
    }
    windowState.formChanged = true;
}

} // namespace ReRuv
