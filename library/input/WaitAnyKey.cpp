/*
 * Waits for a fresh press on any device and returns it, or 0 when `pause` ends the wait.
 */
#include "library/core/LibThread.h"
#include "library/core/LibraryState.h"
#include "library/input/InputCalls.h"

namespace ReRuv {

int WaitAnyKey(bool (*pause)()) {
    constexpr int EveryDevice = AnyKey | AnyPad | AnyMouseButton;
    // What is already held must be released first, or it would count as the press.
    while (CheckAnyInput(EveryDevice) != 0)
        if (!pause()) return 0;
    int input;
    while ((input = CheckAnyInput(EveryDevice)) == 0)
        if (!pause()) return 0;
    return input;
}

int WaitAnyKey() {
    if (ProcessWindowMessages() != 0) return 0;
    return WaitAnyKey([] {
        SleepMilliseconds(1);
        return ProcessWindowMessages() == 0;
    });
}

} // namespace ReRuv
