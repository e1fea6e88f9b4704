// The main window. Callers ask for a state of the window. The desktop may refuse, and reports what it did
// later, through the events of WindowEvents.h. Main thread only.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace Platform {

struct WindowWish {
    // `FullScreen` covers the whole display at the desktop's resolution. `ChangedMode` does so too, but sets
    // the display to the resolution that is closest to the width and height.
    enum class Size { Normal, Maximized, FullScreen, ChangedMode };

    int width = 640, height = 480; // client area at normal size
    Size size = Size::Normal;
    bool frame = true;                           // title bar and border
    bool minimizeBox = true, maximizeBox = true; // if the desktop supports it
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

// Opens the window. False without a display or when it is already open. The window stays hidden until its
// first picture or the first `TakeWindowEvent`, so that a render device can recreate it without a flicker.
bool OpenWindow(std::string_view title, const WindowWish& wish);
const std::string& WhyNoWindow(); // the reason of the last refusal, in English; empty when there was none
void CloseWindow();
bool IsWindowOpen();
uint32_t MainWindowId(); // tells it from the other windows of the program; 0 while it is not open

// Asks the desktop for all that differs from the last wish. `GetWindowPlace` tells what came of it.
void SetWindowWish(const WindowWish& wish);
void MoveWindow(int left, int top); // client area, in desktop coordinates; also before the window opens
WindowPlace GetWindowPlace();

void SetWindowTitle(std::string_view title);
void SetWindowIcon(const uint32_t* argb, int width, int height);
void RemoveWindowIcon(); // the desktop shows its default icon
void RaiseWindow();      // the desktop may refuse
void MinimizeWindow();   // also ends a changed display mode until the window returns
void AllowScreenSaver(bool allowed);
void AllowCompositing(bool allowed); // false: asks the desktop to show the window without its effects

} // namespace Platform
