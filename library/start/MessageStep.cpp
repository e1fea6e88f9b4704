// One pass of an active program takes all waiting events and lets every area do its work. An inactive window
// keeps its caller here, with little processor time, until it is active again or the program must quit.
#include "library/start/MessageStep.h"

#include "library/core/LibraryState.h"
#include "library/core/Time.h"
#include "library/graphics/Screen.h"
#include "library/start/LibraryAreas.h"
#include "library/window/WindowProcedure.h"
#include "platform/system/Clock.h"

namespace ReRuv {
namespace {

constexpr int64_t PassPause = 8'000'000; // nanoseconds; twice in a waiting pass
constexpr int RepaintInterval = 64;      // milliseconds
constexpr int EndingPasses = 10;         // a library that ends waits no longer

bool servicesRunning = false;

bool IsWaiting() { return (!windowState.active || windowState.minimised) && !windowState.keepRunning; }

void RepaintIfPending() {
    if (!windowState.repaintPending || GetSystemMilliseconds() - windowState.repaintTime <= RepaintInterval)
        return;
    RepaintScreen();
    windowState.repaintTime = GetSystemMilliseconds();
    windowState.repaintPending = false;
}

void RunServices(bool waiting) {
    servicesRunning = true;
    StepAreas(LibraryAreas(), waiting);
    servicesRunning = false;
}

bool TakeMessages() {
    bool taken = false;
    while (!windowState.quitReceived && DispatchWindowMessage()) taken = true;
    return taken;
}

void RunPasses() {
    bool taken = true;
    for (int pass = 0; !windowState.quitReceived; ++pass) {
        const bool mayLeave = windowState.closed || windowState.activationCount > 0 || !IsWaiting();
        if (mayLeave && !taken) return;
        if (windowState.closeState == 1 && pass == EndingPasses) return;
        if (IsWaiting()) {
            Platform::SleepNanoseconds(PassPause);
            RepaintIfPending();
        }
        taken = TakeMessages();
        if (IsWaiting()) {
            RunServices(true);
            Platform::SleepNanoseconds(PassPause);
        }
    }
}

void ReplayActivations() {
    while (windowState.activationCount > 0 && !windowState.closed) {
        const bool active = windowState.activationQueue[size_t(windowState.activationRead)];
        windowState.activationRead =
            (windowState.activationRead + 1) % int(windowState.activationQueue.size());
        --windowState.activationCount;
        Window_ProcessActivation(active);
    }
}

} // namespace

int RunMessageStep() {
    if (servicesRunning) return 0; // entered from inside an area's own work
    if (!windowState.mainWindow) return windowState.quitReceived ? -1 : 0;
    windowState.messageStepRunning = true;
    RunPasses();
    ReplayActivations();
    RunServices(false);
    windowState.messageStepRunning = false;
    if (!windowState.quitReceived) return 0;
    SetLibraryEndFlag();
    return -1;
}

} // namespace ReRuv
