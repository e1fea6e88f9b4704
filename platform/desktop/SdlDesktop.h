// The connection to the desktop that the .cpp files of this folder share with that of the OpenGL context.
// Nobody else includes this.
#pragma once

#include <cstdint>
#include <optional>

struct SDL_Window;
union SDL_Event;

namespace Platform {

bool ConnectToDesktop();       // connects at the first call; false without a display
bool IsDesktopHeadless();      // connected to a driver without a screen, as in tests
bool TakesPlainPixels();       // false: pictures must go through OpenGL
SDL_Window* SharedSdlWindow(); // null while no window is open

void RevealWindow();    // shows the window; later calls do nothing
void PlaceWindow();     // moves the window to where `MoveWindow` said
void ReadWindowPlace(); // updates the result of `GetWindowPlace`
void OpenPresenter();   // call before the window is shown: SDL may recreate it for OpenGL
void ClosePresenter();
void ForgetPads(); // closes all pads

// The window gets its pictures from the presenter, or from a render device, never from both.
SDL_Window* LendWindowToOpenGl(); // null without OpenGL; may recreate the window
void TakeWindowBack();
bool IsWindowLent();
bool HasGraphicsCard();        // quick, because it loads no driver
bool OpenGlDrawsByProcessor(); // tests the current context

// Lives while a picture is shown, and tells whether to wait for the display's next blank. On Wayland a window
// that nobody sees gets none, and SDL waits ten frames long for each. After such a wait, a second has none.
class BlankWait {
public:
    explicit BlankWait(bool wanted);
    ~BlankWait();
    BlankWait(const BlankWait&) = delete;

    const bool isOn;

private:
    const uint64_t start; // in milliseconds, as in SDL
};

int KeyCodeOfScancode(int scancode); // 0 for a key without a code
int KeyCodeOfKernelKey(int key);
int PlaceOfMouseButton(int button); // its bit in `MouseState::buttons`

struct PadButton {
    int pad = 0, place = 0; // the pad's index; the button's bit in its state
};
std::optional<PadButton> PressedPadButton(const SDL_Event& event); // nothing for a pad that is not open

void ForgetWindowEvents(); // for a window that has closed
void PressTextViewKey(int symbol);

} // namespace Platform
