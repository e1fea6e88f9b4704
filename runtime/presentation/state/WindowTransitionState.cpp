/*
 * Resets what message and choice windows keep between frames, and finishes whatever waits for
 * them.
 */
#include "runtime/presentation/state/WindowTransitionState.h"

namespace Tarnel {

void WindowTransitionState::Reset() {
    // Everything not copied over here falls back to its default, including members added later.
    WindowTransitionState fresh;
    fresh.messageWindow = messageWindow;
    fresh.choiceWindow = choiceWindow;
    fresh.confinedWidth = confinedWidth;
    fresh.confinedHeight = confinedHeight;
    *this = std::move(fresh);
}

void WindowTransitionState::ReleaseMessageWaiter() {
    // Clearing the pointer afterwards keeps a second call from finishing the same waiter again.
    if (messageWaiter) messageWaiter->Finish();
    messageWaiter = nullptr;
}

void WindowTransitionState::SetChoiceResult(int branch) {
    if (choiceWaiter) choiceWaiter->Finish(branch);
    choiceWaiter = nullptr;
}

void WindowTransitionState::LinkChoicesToMessage(bool linked) {
    choicesFollowMessage = linked;
    closeMessageAfterChoice = false;
}

} // namespace Tarnel
