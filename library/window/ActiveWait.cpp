/*
 * Decides whether a call must wait for the window to come back, and waits by running message steps
 * until it need not.
 */
#include "library/window/ActiveWait.h"

#include "library/core/LibraryState.h"
#include "library/core/MainThread.h"
#include "library/core/Time.h"
#include "library/window/MessagePump.h"
#include "library/window/ScreenServices.h"

namespace ReRuv {

int IsActiveWaitNeeded() {
    if ((windowState.active && !Platform::GetWindowPlace().minimized) || windowState.keepRunning) return 0;
    // A call made during painting or a flip is not held back, even when the window is inactive.
    return !windowState.inPaint && !screenServices.facts().flipping;
}

int WaitWhileWindowInactive() {
    if (!IsActiveWaitNeeded()) return 0;
    const bool open = windowState.mainWindow && !windowState.quitReceived &&
                      windowState.closeState != CloseState::LibraryEnding;
    if (!open || !IsMainThread() || IsMessageStepRunning()) return 1; // no event could end the wait
    windowState.activeWait = true;
    windowState.activeWaitStartTime = GetSystemMilliseconds();
    // Anything but 0 from a message step ends the wait, though the window may still be inactive,
    // and goes to the caller.
    int result = 0;
    while (result == 0 && IsActiveWaitNeeded()) result = ProcessWindowMessagesCore();
    return result;
}

int SetKeepRunningWhenInactive(int flag) {
    windowState.keepRunning = flag != 0;
    return 0;
}

int GetKeepRunningWhenInactive() { return windowState.keepRunning; }

int IsMainWindowActive() { return windowState.active; }

} // namespace ReRuv
