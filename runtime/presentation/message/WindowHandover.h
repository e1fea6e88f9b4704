// What scripts hand to the message and choice windows, and what the windows report. It is never saved.
#pragma once

#include "runtime/presentation/message/WindowWaiter.h"

#include <array>
#include <string>

namespace Tarnel {

class ChoiceWindow;
class MessageWindow;

class WindowHandover {
public:
    // From the message command to the message window.
    std::string pendingMessageText; // compiled; stays until the window closes
    std::string lastMessageText;
    int messageOpenDelay = 0; // frames
    bool closeMessageRequest = false;

    // From the choices command to the choice window.
    std::string pendingChoicesText; // compiled, one choice a line
    std::array<std::string, 10> choiceTexts;
    int choiceCount = 0;
    int choiceCancelCase = 0; // taken on cancel; -1: no cancelling
    int choiceOptions = 0;    // flags: 1 the left key gives 98, 2 the right key 99, 4 a close request 100
    bool closeChoicesRequest = false;
    bool choicesFollowMessage = false; // the message stays until the choice is made
    bool closeMessageAfterChoice = false;

    // From the windows to everybody.
    bool windowsBusy = false; // a message or choice window is open
    int messageOpen = 0;
    bool messageFullyShown = false;
    int choiceCursorIndex = -1;             // -1: no choices open
    MessageWindow* messageWindow = nullptr; // null until the scene makes its windows; `Reset` keeps both
    ChoiceWindow* choiceWindow = nullptr;

    void Reset();

    void LinkMessageWaiter(WindowWaiterLink waiter) { messageWaiter = std::move(waiter); }
    void LinkChoiceWaiter(WindowWaiterLink waiter) { choiceWaiter = std::move(waiter); }
    void ReleaseMessageWaiter();            // the script goes on; nobody waits any more
    void SetChoiceResult(int branch);       // the same for choices: the script takes this branch
    void LinkChoicesToMessage(bool linked); // whether the choices belong to the message that is opening

private:
    WindowWaiterLink messageWaiter, choiceWaiter;
};

} // namespace Tarnel
