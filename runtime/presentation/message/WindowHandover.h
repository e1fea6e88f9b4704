// What scripts hand to the message and choice windows, and what those tell everybody. No save keeps it.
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
    std::string pendingChoicesText; // compiled, a choice a line
    std::array<std::string, 10> choiceTexts;
    int choiceCount = 0;
    int choiceCancelCase = 0; // taken on cancel; -1: no cancelling
    int choiceOptions = 0;    // 1, 2: the extra buttons give 98, 99; 4: a close request gives 100
    bool closeChoicesRequest = false;
    bool choicesFollowMessage = false; // the message stays until the choice is made
    bool closeMessageAfterChoice = false;

    // From the windows to everybody.
    bool windowsBusy = false; // a message or choice window is open
    int messageOpen = 0;
    bool messageFullyShown = false;
    int choiceCursorIndex = -1;             // -1: no choices open
    MessageWindow* messageWindow = nullptr; // the scene's; null before there is one. `Reset` keeps both
    ChoiceWindow* choiceWindow = nullptr;

    void Reset();

    void LinkMessageWaiter(WindowWaiterLink waiter) { messageWaiter = std::move(waiter); }
    void LinkChoiceWaiter(WindowWaiterLink waiter) { choiceWaiter = std::move(waiter); }
    void ReleaseMessageWaiter();            // the script goes on; nobody waits any more
    void SetChoiceResult(int branch);       // likewise, with its branch
    void LinkChoicesToMessage(bool linked); // whether the choices belong to the message that is opening

private:
    WindowWaiterLink messageWaiter, choiceWaiter;
};

} // namespace Tarnel
