/*
 * Ends a script's wait by filling its slot and then letting go of it, and clears what scripts and
 * windows have exchanged.
 */
#include "runtime/presentation/message/WindowHandover.h"

namespace Tarnel {

void WindowHandover::Reset() {
    // Its waiter links are empty, so the old ones are dropped without being finished.
    WindowHandover fresh;
    fresh.messageWindow = messageWindow;
    fresh.choiceWindow = choiceWindow;
    *this = std::move(fresh);
}

void WindowHandover::ReleaseMessageWaiter() {
    if (messageWaiter) messageWaiter->Finish();
    messageWaiter = nullptr;
}

void WindowHandover::SetChoiceResult(int branch) {
    if (choiceWaiter) choiceWaiter->Finish(branch);
    choiceWaiter = nullptr;
}

void WindowHandover::LinkChoicesToMessage(bool linked) {
    choicesFollowMessage = linked;
    closeMessageAfterChoice = false;
}

} // namespace Tarnel
