/*
 * Ends the program by leaving marks in the shared game state; failure and restart each set a flag
 * of their own before the plain quit.
 */
#include "runtime/base/Shutdown.h"

#include "runtime/base/GameGlobals.h"
#include "runtime/base/ScriptHost.h"
#include "runtime/base/Session.h"

namespace Tarnel {

void QuitProgram() {
    Game().scripts.commandStepCounter = CommandStepLimit; // scripts stop at this limit
    Game().session.runState = RunQuit;
}

void QuitAfterFailure() {
    Game().values.failed = true;
    QuitProgram();
}

void RestartProgram() {
    Game().values.restartAfterQuit = true;
    QuitProgram();
}

} // namespace Tarnel
