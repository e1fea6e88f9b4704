#include "runtime/shell/Shutdown.h"

#include "runtime/base/GameGlobals.h"
#include "runtime/interpreter/Interpreter.h"
#include "runtime/presentation/state/WindowTransitionState.h"

namespace Tarnel {

void QuitProgram() {
    Interpreters().commandStepCounter = CommandStepLimit; // scripts stop there
    Game().windows.runState = RunQuit;
}

void RestartProgram() {
    Game().values.restartAfterQuit = true;
    QuitProgram();
}

} // namespace Tarnel
