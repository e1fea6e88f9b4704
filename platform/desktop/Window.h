// The one window of the program. A caller says what the window shall be; the desktop answers later, may
// refuse, and reports what it really did through the events of WindowEvents.h. Main thread only.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace Platform {

struct WindowWish {
    // Full screen covers panels too, at the desktop's resolution; a changed mode does so at the display's
    // resolution that is closest to the width and height.
    enum class Size { Normal, Maximized, FullScreen, ChangedMode };

    int width = 640, height = 480; // of the client area while the size is normal
    Size size = Size::Normal;
    bool frame = true;                           // title bar and border
    bool minimizeBox = true, maximizeBox = true; // where the desktop lets us choose
    bool toolWindow = false;                     // not in the task bar; counts only when the window opens
    bool resizable = false;
    bool alwaysOnTop = false;

    bool operator==(const WindowWish&) const = default;
};

// The client area as the desktop last reported it. Where it hides positions, left and top are 0.
struct WindowPlace {
    int left = 0, top = 0, width = 0, height = 0;
    int frameLeft = 0, frameTop = 0, frameRight = 0, frameBottom = 0; // thickness of the frame
    WindowWish::Size size = WindowWish::Size::Normal;
    bool minimized = false;
    bool asWished = true; // false: the player or the desktop chose another size
};

// False without a display; opens only once. The window shows itself with its first picture or the first
// `TakeWindowEvent`: until then a render device can make it its own without a flicker.
bool OpenWindow(std::string_view title, const WindowWish& wish);
const std::string& WhyNoWindow(); // the reason of the last refusal, in English; empty when there was none
void CloseWindow();
bool IsWindowOpen();
uint32_t MainWindowId(); // tells it from the other windows of the program; 0 while it is not open

// Asks the desktop for what the last wish did not ask for. What it makes of that is in `GetWindowPlace`.
void SetWindowWish(const WindowWish& wish);
void MoveWindow(int left, int top); // client area, in desktop coordinates; also before the window opens
WindowPlace GetWindowPlace();

void SetWindowTitle(std::string_view title);
void SetWindowIcon(const uint32_t* argb, int width, int height);
void RemoveWindowIcon(); // the desktop shows one of its own
void RaiseWindow();      // the desktop may refuse
void MinimizeWindow();   // the display gets its own mode back until the window returns
void AllowScreenSaver(bool allowed);
void AllowCompositing(bool allowed); // false: the desktop may show the window without its effects

} // namespace Platform
