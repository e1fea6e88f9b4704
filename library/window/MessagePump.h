// The window's side of a message step. An active program takes all waiting events and goes on. An inactive
// one stays here, with little processor time, until it is active again or must quit. Main thread only.
#pragma once

namespace ReRuv {

// `services` is the work of the library's areas: once at the end, and with `waiting` set while the step
// waits. -1 when the program must quit. A step that is entered from inside another one does nothing.
int PumpMessages(void (*services)(bool waiting));
bool IsMessageStepRunning();

// A change of the focus counts at once, or, during a step, after the step's events.
void QueueActivation(bool active);
void ForgetQueuedActivations();

} // namespace ReRuv
