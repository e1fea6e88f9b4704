/*
 * Keeps the mouse cursor's visibility setting and converts points between the desktop and the
 * screen image, in both directions by way of the window's client area.
 */
#include "library/window/Cursor.h"

#include "library/window/Displays.h"
#include "library/window/MainWindow.h"
#include "library/window/ScreenScaling.h"
#include "library/window/ScreenServices.h"
#include "platform/desktop/InputDevices.h"

#include <algorithm>

namespace ReRuv {

int SetMouseCursorVisible(int setting) {
    // Only 1 shows the cursor; any other value but -1 is stored as it is and hides it.
    if (setting != -1) windowState.cursorSetting = setting;
    Platform::Devices().ShowCursor(windowState.cursorSetting == 1);
    return 0;
}

int GetMouseCursorVisibleSetting() { return windowState.cursorSetting; }

int FullScreenCursorRefresh() { return InRealFullScreen() ? SetMouseCursorVisible(-1) : 0; }

int IsCursorInClientArea() {
    const Platform::MouseState mouse = Platform::Devices().Mouse();
    const IntRect client = GetClientScreenRect();
    // The right and bottom edges lie outside: with a client area from 100 to 740, 739 is in and
    // 740 is not.
    return mouse.x >= client.left && mouse.x < client.right && mouse.y >= client.top &&
           mouse.y < client.bottom;
}

int ScreenToImagePoint(int screenX, int screenY, int* x, int* y) {
    const IntRect client = GetClientScreenRect();
    const IntPoint inClient{screenX - client.left, screenY - client.top};
    const IntPoint pixel = ScreenPointToImage(inClient, GetPictureArea(), screenServices.facts().size);
    *x = pixel.x;
    *y = pixel.y;
    return 0;
}

IntPoint ImageToScreenPoint(IntPoint pixel) {
    const IntSize screen = screenServices.facts().size;
    // The width and height themselves are allowed, so on a screen 640 wide, 640 passes as the far
    // edge.
    pixel = {std::clamp(pixel.x, 0, screen.width), std::clamp(pixel.y, 0, screen.height)};
    const IntPoint inClient = ImagePointToScreen(pixel, GetPictureArea(), screen);
    const IntRect client = GetClientScreenRect();
    return {client.left + inClient.x, client.top + inClient.y};
}

} // namespace ReRuv
