#include "runtime/shell/Shutdown.h"

#include "runtime/interpreter/Interpreter.h"
#include "runtime/presentation/state/WindowTransitionState.h"
#include "runtime/shell/GameGlobals.h"

namespace Tarnel {
namespace {

constexpr int StepLimit = 5'000'000; // commands of one frame; scripts stop there

} // namespace

void QuitProgram() {
    Interpreters().commandStepCounter = StepLimit;
    Game().windows.runState = RunQuit;
}

void RestartProgram() {
    Game().values.restartAfterQuit = true;
    QuitProgram();
}

} // namespace Tarnel
