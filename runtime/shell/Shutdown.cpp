#include "runtime/shell/Shutdown.h"

#include "runtime/interpreter/Interpreter.h"
#include "runtime/presentation/state/WindowTransitionState.h"
#include "runtime/shell/GameGlobals.h"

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
