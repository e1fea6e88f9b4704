/*
 * Clears input state: InitInput replaces the whole record, while ResetInput, which PollInput
 * calls, clears the forced input and the autoInputUsed mark and leaves the other fields alone.
 */
#include "runtime/shell/InputState.h"

#include "runtime/shell/GameGlobals.h"

namespace Tarnel {

void InitInput() { Game().input = {}; }

void PollInput() { ResetInput(); }

void ResetInput() {
    InputState& input = Game().input;
    input.forcedButton = {};
    input.forcedDir = {};
    input.forcedKeys = {};
    input.forcedMouse = {};
    input.forcedWheelOn = input.autoInputUsed = false;
    input.forcedMouseX = input.forcedMouseY = input.forcedWheel = NoForcedPosition;
}

void CheckPadPovAtRest() {}

} // namespace Tarnel
