#include "library/window/ActiveWait.h"

#include "library/core/Library.h"
#include "library/graphics/Screen.h"

namespace ReRuv {
namespace {

bool IsRunningFree() { return windowState.active && !windowState.minimised; }

} // namespace

int IsActiveWaitNeeded() {
    return !GetGraphicsState().internalFlip && !windowState.inPaint && !IsRunningFree() &&
           !windowState.keepRunning;
}

int WaitWhileWindowInactive() {
    const int needed = IsActiveWaitNeeded();
    if (!needed || windowState.quitReceived || !windowState.mainWindow) return needed;
    int result = 0;
    while (result == 0 && !IsRunningFree()) result = ProcessWindowMessagesCore();
    return result;
}

int SetKeepRunningWhenInactive(int flag) {
    windowState.keepRunning = flag != 0;
    return 0;
}

int GetKeepRunningWhenInactive() { return windowState.keepRunning; }
int IsMainWindowActive() { return windowState.active; }

} // namespace ReRuv
