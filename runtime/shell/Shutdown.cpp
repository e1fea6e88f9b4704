/*
 * Ends the program by setting flags that the scripts and the frame loop check, so the caller keeps
 * running and returns normally.
 */
#include "runtime/shell/Shutdown.h"

#include "runtime/base/GameGlobals.h"
#include "runtime/base/Session.h"
#include "runtime/interpreter/Interpreter.h"

namespace Tarnel {

void QuitProgram() {
    Interpreters().commandStepCounter = CommandStepLimit; // scripts stop there
    Game().session.runState = RunQuit;
}

void RestartProgram() {
    Game().values.restartAfterQuit = true;
    QuitProgram();
}

} // namespace Tarnel
