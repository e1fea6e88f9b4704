// Holds public calls back while the window is inactive or minimised: a game in the background stands still.
#pragma once

#include "library/window/WindowState.h"

namespace ReRuv {

void WaitWhileWindowInactive(); // or until the program must quit
int SetKeepRunningWhenInactive(int flag);
int IsMainWindowActive();

// Every public call that draws, loads, plays or reads input begins with this.
inline void WaitUntilActive() {
    if (!windowState.active && !windowState.activationInProgress) WaitWhileWindowInactive();
}

} // namespace ReRuv
