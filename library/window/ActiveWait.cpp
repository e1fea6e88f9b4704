#include "library/window/ActiveWait.h"

namespace ReRuv {

int IsActiveWaitNeeded() { return 0; }
int WaitWhileWindowInactive() { return 0; }

int SetKeepRunningWhenInactive(int flag) {
    windowState.keepRunning = flag != 0;
    return 0;
}

int GetKeepRunningWhenInactive() { return windowState.keepRunning; }
int IsMainWindowActive() { return windowState.active; }

} // namespace ReRuv
