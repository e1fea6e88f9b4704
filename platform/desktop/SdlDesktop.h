// The connection to the desktop that the window, its events, input, the clipboard and the presenter share.
// Only their .cpp files include this.
#pragma once

struct SDL_Window;

namespace Platform {

bool ConnectToDesktop();       // once; false without a display
bool IsDesktopHeadless();      // connected, but nobody sees or touches it: a run of tests
SDL_Window* SharedSdlWindow(); // null while no window is open

void ApplyWindowWish(); // sends what changed since the last call
void OpenPresenter();   // before the window shows itself: it may have to be made anew for the graphics card
void ClosePresenter();
void ForgetPads(); // their devices went with the connection

int KeyCodeOfScancode(int scancode); // 0 for a key without a code

} // namespace Platform
