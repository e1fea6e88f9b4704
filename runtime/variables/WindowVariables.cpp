/*
 * Turns a few numbered system variables into direct access to the mouse and the window. Reads take
 * the value from the live game state or the window, and writes act on them at once, so no copy is
 * kept here. For other numbers a read gives -1 and a write does nothing; IsWindowVariable tells
 * them apart beforehand.
 */
#include "runtime/variables/WindowVariables.h"

#include "library/input/InputCalls.h"
#include "library/window/ActiveWait.h"
#include "library/window/MainWindow.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/Session.h"
#include "runtime/input/InputState.h"
#include "runtime/input/MouseConfinement.h"
#include "runtime/presentation/screen/WindowMode.h"
#include "runtime/presentation/state/SystemState.h"

#include <algorithm>

namespace Tarnel {

namespace {

enum WindowVariable {
    ConfinementAllowed = 69,
    ConfinementMode = 70,
    MouseX = 71,
    MouseY = 72,
    WindowPercent = 137,
    WindowModeNumber = 138
};

// Changes one coordinate but places the cursor with both, so the other axis keeps its last known
// position. The previous position is set too, so that comparing the two shows no movement. With a
// scale of 2, x = 100 puts the cursor at 200.
void MoveMouse(bool isX, int32_t value) {
    InputState& input = Game().input;
    (isX ? input.mouseX : input.mouseY) = value;
    (isX ? input.prevMouseX : input.prevMouseY) = value;
    const int scale = Game().values.screenScale;
    ReRuv::SetMouseCursorPosition(input.mouseX * scale, input.mouseY * scale);
}

} // namespace

bool IsWindowVariable(int32_t number) {
    return (number >= ConfinementAllowed && number <= MouseY) || number == WindowPercent ||
           number == WindowModeNumber;
}

int32_t ReadWindowVariable(int32_t number) {
    switch (number) {
    case ConfinementAllowed: return Game().mouseConfinement.allowed;
    case ConfinementMode: return Game().mouseConfinement.mode;
    case MouseX: return Game().input.mouseX;
    case MouseY: return Game().input.mouseY;
    // The cast cuts off the fraction. A rate of 1.15 times 100 can come out just below 115 and
    // would read as 114; with 0.001 added it reads as 115.
    case WindowPercent: return static_cast<int32_t>((ReRuv::GetWindowScaleRate() + 0.001) * 100);
    case WindowModeNumber: return int32_t(CurrentWindowMode());
    default: return -1;
    }
}

void WriteWindowVariable(int32_t number, int32_t value) {
    switch (number) {
    case ConfinementAllowed:
        Game().mouseConfinement.allowed = value;
        Game().mouseConfinement.ConfineMouse(-1);
        Game().session.titleInfoMode = ComposeTitle;
        break;
    case ConfinementMode:
        Game().mouseConfinement.ConfineMouse(std::clamp(value, 0, 1));
        Game().session.titleInfoMode = ComposeTitle;
        break;
    case MouseX:
    case MouseY: MoveMouse(number == MouseX, value); break;
    case WindowPercent: SetWindowPercent(value); break;
    case WindowModeNumber:
        // Numbers out of range are dropped here, not clamped as for ConfinementMode.
        if (value >= 0 && value <= int32_t(WindowMode::FullScreen)) SetWindowMode(WindowMode(value));
        break;
    default: break;
    }
}

void ShowMouseCursorAsSet() {
    if (Game().input.rawMouseY < 0) return; // the mouse is above the picture, on the window's frame
    ReRuv::SetMouseCursorVisible(ReRuv::IsMainWindowActive() == 0 || Game().state.mouseCursorShown);
}

} // namespace Tarnel
