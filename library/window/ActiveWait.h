// Holds public calls back while the window is inactive or minimised: a game in the background pauses.
#pragma once

#include "library/window/WindowState.h"

namespace ReRuv {

int IsActiveWaitNeeded();
// 0 when the caller may go on, -1 when the program must quit meanwhile, 1 when it should wait and can't:
// there is no window, the program quits already, or the caller is a part of a message step or on another
// thread.
int WaitWhileWindowInactive();
int SetKeepRunningWhenInactive(int flag);
int GetKeepRunningWhenInactive();
int IsMainWindowActive();

// Every public call that draws, loads, plays or reads input begins with this.
inline void WaitUntilActive() {
    if (!windowState.active && !windowState.activationInProgress) WaitWhileWindowInactive();
}

} // namespace ReRuv
