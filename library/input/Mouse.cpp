#include "library/graphics/Screen.h"
#include "library/graphics/ScreenScaling.h"
#include "library/input/InputCalls.h"
#include "library/window/MainWindow.h"
#include "library/window/WindowProcedure.h"
#include "platform/desktop/InputDevices.h"

#include <algorithm>

namespace ReRuv {
namespace {

constexpr int Notch = 120;

} // namespace

int GetMouseButtonBits() { return Platform::Devices().Mouse().buttons; }

int GetMouseCursorPosition(int* x, int* y) {
    const Platform::MouseState mouse = Platform::Devices().Mouse();
    return ScreenToImagePoint(mouse.x, mouse.y, x, y);
}

int SetMouseCursorPosition(int x, int y) {
    const IntSize screen = GetScreenSize();
    const IntPoint pixel{std::clamp(x, 0, screen.width), std::clamp(y, 0, screen.height)};
    const IntPoint inClient = ImagePointToScreen(pixel, GetPictureArea(), screen);
    Platform::Devices().MoveMouse(windowState.clientRect.left + inClient.x,
                                  windowState.clientRect.top + inClient.y);
    return 0;
}

int TakeMouseWheelRotation(int clear) {
    const int notches = windowState.wheel / Notch;
    if (clear) windowState.wheel %= Notch;
    return notches;
}

int SetMouseCursorVisible(int setting) {
    if (setting != -1) windowState.cursorSetting = setting;
    Platform::Devices().ShowCursor(windowState.cursorSetting == 1);
    return 0;
}

int GetMouseCursorVisibleSetting() { return windowState.cursorSetting; }

} // namespace ReRuv
