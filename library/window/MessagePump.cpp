/*
 * Runs one message step: passes take window events until none are left, or for as long as an
 * inactive window has to wait. Focus changes that arrive meanwhile are queued and replayed after
 * the passes, and the services run last. stepRunning spans all of this, so a nested call returns
 * at once.
 */
#include "library/window/MessagePump.h"

#include "library/window/ActiveWait.h"
#include "library/window/WindowForm.h"
#include "library/window/WindowProcedure.h"
#include "platform/system/Clock.h"

#include <utility>
#include <vector>

namespace ReRuv {
namespace {

constexpr int64_t PassPause = 8'000'000; // nanoseconds; a waiting pass pauses twice
constexpr int EndingPasses = 10;         // the longest wait while the library ends
constexpr size_t MostQueuedActivations = 512;

bool stepRunning = false;
std::vector<bool> queuedActivations;

bool TakeEvents() {
    bool taken = false;
    // Sends pending changes of the form first, so that events they cause can be taken in this same
    // pass.
    SendWindowForm();
    while (!windowState.quitReceived) {
        const auto event = Platform::TakeWindowEvent();
        if (!event) break;
        Window_Procedure(*event);
        taken = true;
    }
    return taken;
}

void RunPasses(void (*services)(bool waiting)) {
    bool taken = true;
    for (int pass = 0; !windowState.quitReceived; ++pass) {
        // A queued activation is replayed only after this loop, so it has to end the wait. Because
        // taken starts as true, at least one pass runs unless the program is quitting.
        const bool mayLeave = windowState.closed || !queuedActivations.empty() || !IsActiveWaitNeeded();
        if (mayLeave && !taken) return;
        // Ten passes with two pauses of 8 ms each make about 160 ms of pauses at most.
        if (windowState.closeState == CloseState::LibraryEnding && pass == EndingPasses) return;
        if (IsActiveWaitNeeded()) Platform::SleepNanoseconds(PassPause);
        RepaintIfPending();
        taken = TakeEvents();
        if (IsActiveWaitNeeded()) {
            services(true);
            Platform::SleepNanoseconds(PassPause);
        }
    }
}

void ReplayActivations() {
    // The queue is emptied before the replay, so an activation queued by a handler does not
    // disturb the loop and stays for a later replay.
    for (const bool active : std::exchange(queuedActivations, {}))
        if (!windowState.closed) Window_ProcessActivation(active);
}

} // namespace

int PumpMessages(void (*services)(bool waiting)) {
    if (stepRunning) return 0;
    if (windowState.mainWindow) {
        stepRunning = true;
        RunPasses(services);
        ReplayActivations();
        services(false);
        stepRunning = false;
    }
    return windowState.quitReceived ? -1 : 0;
}

bool IsMessageStepRunning() { return stepRunning; }

void QueueActivation(bool active) {
    if (!stepRunning) return Window_ProcessActivation(active);
    // A full queue is replayed first, so that the order stays.
    if (queuedActivations.size() == MostQueuedActivations) ReplayActivations();
    queuedActivations.push_back(active);
}

void ForgetQueuedActivations() { queuedActivations.clear(); }

} // namespace ReRuv
