#include "library/window/ActiveWait.h"

#include "library/core/LibraryState.h"
#include "library/graphics/Screen.h"

namespace ReRuv {
namespace {

bool IsRunningFree() { return windowState.active && !windowState.minimised; }

} // namespace

void WaitWhileWindowInactive() {
    const bool mayWait = windowState.mainWindow && !windowState.keepRunning && !windowState.quitReceived;
    const bool isShowing = GetGraphicsState().internalFlip || windowState.inPaint;
    if (!mayWait || isShowing) return;
    while (!IsRunningFree() && ProcessWindowMessagesCore() == 0) {
    }
}

int SetKeepRunningWhenInactive(int flag) {
    windowState.keepRunning = flag != 0;
    return 0;
}

int IsMainWindowActive() { return windowState.active; }

} // namespace ReRuv
