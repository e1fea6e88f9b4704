// How a window tells a script that it has closed. The script makes the slot, keeps one end and hands the
// other to the window; either may go away first. The window only fills it, the script looks at it when it
// runs next.
#pragma once

#include <memory>

namespace Tarnel {

struct WindowWaiter {
    bool done = false;
    int branch = -1; // the branch of the chosen line; -1 without choices

    void Finish() { done = true; }
    void Finish(int chosenBranch) { branch = chosenBranch, done = true; }
};

using WindowWaiterLink = std::shared_ptr<WindowWaiter>;

} // namespace Tarnel
