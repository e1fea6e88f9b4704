// The connection to the desktop that the window, its events, input, the clipboard and the presenter share.
// Only their .cpp files include this.
#pragma once

struct SDL_Window;

namespace Platform {

bool ConnectToDesktop();       // once; false without a display
bool IsDesktopHeadless();      // connected, but nobody sees or touches it: a run of tests
SDL_Window* SharedSdlWindow(); // null while no window is open

void ApplyWindowWish(); // sends what changed since the last call
void RevealWindow();    // once
void OpenPresenter();   // before the window shows itself: it may have to be made anew for the graphics card
void ClosePresenter();
void ForgetPads(); // their devices went with the connection

// The window gets its pictures from the presenter, or from a render device, never from both.
SDL_Window* LendWindowToOpenGl(); // null without OpenGL; the window may be made anew for it
void TakeWindowBack();
bool IsWindowLent();
bool HasGraphicsCard();        // loads no driver
bool OpenGlDrawsByProcessor(); // the current context

int KeyCodeOfScancode(int scancode); // 0 for a key without a code

} // namespace Platform
