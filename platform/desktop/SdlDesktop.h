// The connection to the desktop that the window, its events, input, the clipboard and the presenter share.
// Only their .cpp files include this.
#pragma once

#include <optional>

struct SDL_Window;
union SDL_Event;

namespace Platform {

bool ConnectToDesktop();       // once; false without a display
bool IsDesktopHeadless();      // connected, but nobody sees or touches it: a run of tests
bool TakesPlainPixels();       // on other desktops every picture goes through OpenGL
SDL_Window* SharedSdlWindow(); // null while no window is open

void RevealWindow();    // once
void PlaceWindow();     // where `MoveWindow` said
void ReadWindowPlace(); // for `GetWindowPlace`
void OpenPresenter();   // before the window shows itself: it may have to be made anew for the graphics card
void ClosePresenter();
void ForgetPads(); // their devices were closed with the connection

// The window gets its pictures from the presenter, or from a render device, never from both.
SDL_Window* LendWindowToOpenGl(); // null without OpenGL; the window may be made anew for it
void TakeWindowBack();
bool IsWindowLent();
bool HasGraphicsCard();        // loads no driver
bool OpenGlDrawsByProcessor(); // the current context

int KeyCodeOfScancode(int scancode); // 0 for a key without a code
int KeyCodeOfKernelKey(int key);
int PlaceOfMouseButton(int button); // its bit in `MouseState::buttons`

struct PadButton {
    int pad = 0, place = 0; // the pad's index; the button's bit in its state
};
std::optional<PadButton> PressedPadButton(const SDL_Event& event); // nothing for a pad that is not open

void ForgetWindowEvents(); // their window is gone
void PressTextViewKey(int symbol);

} // namespace Platform
