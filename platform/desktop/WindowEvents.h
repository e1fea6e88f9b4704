// Events of the main window and the player's input, in the order in which they happened.
#pragma once

#include "platform/desktop/Window.h"

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace Platform {

constexpr int WheelNotch = 120;

struct TouchPoint {
    int64_t id = 0;
    int x = 0, y = 0;
}; // in pixels of the client area

struct WindowEvent {
    enum class Kind {
        CloseAsked,   // close box, Alt+F4, end of the session; the window is still open
        SizeChanged,  // size: normal, maximised or full screen, by the player, the desktop or us
        FrameChanged, // its thickness, which the desktop tells only once the window has a frame
        ResizeEnded,  // width and height have come to rest: the player let go of the frame
        Activated,    // has the keyboard now
        Deactivated,
        Exposed, // must be shown again
        DisplaysChanged,
        KeyDown,     // key: key code; character: control character that it types, 0 none; keypadTypes
        Text,        // text: finished characters
        Composition, // text: what an input method still composes, empty at its end; cursor, selected, clauses
        Candidates,  // candidates: what the composition may become, none when the list closes; selected
        MouseDown,   // button
        Wheel,       // x, y: `WheelNotch` for each notch, to the right and away from the player
        PadButtonDown,  // number: index of the pad; button
        DevicesChanged, // a pad came or went
        Touched,        // touches: every finger that is down
        Posted          // number, values: from `PostWindowEvent`
    };

    Kind kind = Kind::Posted;
    WindowWish::Size size = WindowWish::Size::Normal;
    int x = 0, y = 0;
    int key = 0, character = 0;
    bool repeated = false;    // the key is held, and this KeyDown repeats it
    bool keypadTypes = false; // the keypad types digits now, not arrows and the like
    int button = 0;           // number of its bit in the state of its device
    std::string text;
    int cursor = 0, selected = 0; // first converted character and their count; or a candidate's index
    std::vector<int> clauses;     // characters at which further clauses begin
    std::vector<std::string> candidates;
    std::vector<TouchPoint> touches;
    int number = 0;
    std::array<int64_t, 2> values{};
};

// The next event, nothing when there is none. Never blocks. Main thread only.
std::optional<WindowEvent> TakeWindowEvent();

// Shows the desktop during a long wait that the program is alive. The events stay for `TakeWindowEvent`. Main
// thread only.
void CollectWindowEvents();

// Adds an event at the end of the queue. Can be called from any thread; tests simulate the desktop with it.
void PostWindowEvent(WindowEvent event);

// Makes the keys that are pressed in this window operate its button. 0: no window.
void SetDialogWindow(uint32_t id);

} // namespace Platform
