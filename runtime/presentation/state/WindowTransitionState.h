// What the running game knows of this moment and no save keeps: whether it goes on, what scripts hand to the
// message and choice windows, the transition between two screens, and values that other areas keep for a
// session. `Reset` makes it new when the game returns to the title.
#pragma once

#include "runtime/presentation/screen/ScreenImages.h"
#include "runtime/presentation/state/WindowWaiter.h"

#include <array>
#include <string>

namespace Tarnel {

class ChoiceWindow;
class MessageWindow;

enum RunState { RunQuit = -1, RunToTitle = 0, RunGame = 1 };

// How a screen gives way to the next one.
struct ScreenTransition {
    // Chosen for later ones.
    std::string imageName; // with its folder; empty: a cross-fade
    int image = 0;         // blend graph, 0 none
    int duration = 20;     // frames
    bool waitFlag = false; // scripts and player wait while one runs

    bool prepared = false; // the old screen is captured; nothing is drawn until the transition starts
    bool active = false;   // one is being drawn
    bool crossFade = true; // kind of the running one
    int blendImage = -1;   // its blend graph
    int timer = 20, remaining = -1, total = -1; // frames
};

// The spare entries at the end of a sound list, which sounds named by file use in turn.
struct SpareSounds {
    int first = 0; // entries before them: the list as the author made it
    int next = 0;  // counted from the first spare one
};

class WindowTransitionState {
public:
    int runState = RunToTitle; // see `RunState`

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

    // The map to go to at the next transfer step; places in half-tile cells.
    bool transferPending = false;
    int transferMapId = -1, transferX = 0, transferY = 0, transferDirection = 0;

    int reservedCommonEvent = -1; // runs as soon as the main interpreter is idle

    ScreenTransition transition;
    int transitionCapture = -1; // graph of the old screen
    int stillViewCapture = -1;  // graph of the map as the still-view command took it
    ScreenImages images;

    std::array<SpareSounds, 3> spareSounds;       // music, background sound, effects
    int bgmListVolume = 100, bgsListVolume = 100; // percent, before the master volume
    int fileSoundVolume = 0;                      // last given to a sound named by file

    int mouseConfinementAllowed = 0;
    int mouseConfinementMode = 1; // 1 keeps the cursor inside the window while that is allowed

    int titleInfoMode = 0; // see `TitleInfoMode`
    int clearScreenAfterReset = 0;
    int clockUsesUtc = 0, clockOffsetSeconds = 0; // of the clock that scripts read

    void Reset();

    void LinkMessageWaiter(WindowWaiterLink waiter) { messageWaiter = std::move(waiter); }
    void LinkChoiceWaiter(WindowWaiterLink waiter) { choiceWaiter = std::move(waiter); }
    void ReleaseMessageWaiter();            // the script goes on; nobody waits any more
    void SetChoiceResult(int branch);       // likewise, with its branch
    void LinkChoicesToMessage(bool linked); // whether the choices belong to the message that is opening

    // The graphs for both captures, anew.
    void CreateCaptureGraphs();

    // Chooses the transition: an entry of the game's list, -1 a cross-fade, -2 loads the chosen image again.
    void LoadTransitionImage(int number, int duration, bool waitFlag);
    void PrepareTransition(); // captures the screen and holds the drawing
    void StartTransition();   // from the captured screen to whatever is drawn from now on
    void EndTransition();
    void DrawTransition(); // last over everything

    void CaptureStillView();
    void DrawCapture() const; // the still view

    void UpdateTimers();         // once per updated frame, after windows, pictures and sound
    void ConfineMouse(int mode); // 0 free, 1 inside the window, -1 as before: applies it

private:
    WindowWaiterLink messageWaiter, choiceWaiter;
    int confinedWidth = 0, confinedHeight = 0; // as the mouse is now; 0 free
};

} // namespace Tarnel
