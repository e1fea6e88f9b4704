// Runs one list of event commands, a little each frame: for the event that the player started, for parallel
// events and, as children, for the events that they call. Interpreters stay where they are and cannot be
// copied; the lists that they run are shared and never change.
#pragma once

#include "runtime/data/EventCommand.h"

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace Tarnel {

struct PreparedList;
struct WindowWaiter;

class Game_Interpreter {
public:
    Game_Interpreter();
    ~Game_Interpreter(); // cancels an open text entry
    Game_Interpreter(const Game_Interpreter&) = delete;
    Game_Interpreter& operator=(const Game_Interpreter&) = delete;

    void Setup(bool isMain); // the main one looks for auto-run common events from here on
    void ResetRunState();
    bool IsRunning() const { return commands != nullptr; }

    uint8_t mainFlag = 0;     // 1 for the main interpreter and the common events that it calls
    int32_t parallelFlag = 0; // 1 for parallel events and what they call
    int32_t depth = 0;        // of common-event calls
    int32_t nesting = 0;      // of all calls
    int32_t line = 0;         // of the command being run, -1 after the end
    int32_t startMapId = 0;   // the map on which the list was started
    int32_t mapEventId = -1, commonEventId = -1; // whose commands run, -1 none
    SharedCommands commands;                     // null when idle
    std::shared_ptr<PreparedList> prepared;      // the fast form of `commands`; null without one
    std::vector<int32_t> autoRunEvents; // common events that the main interpreter starts by their conditions

    bool onStack = false; // `RunInterpreter` has not returned yet
    Game_Interpreter* parent = nullptr;
    std::vector<std::unique_ptr<Game_Interpreter>> children; // of event calls; only the first one runs
    int32_t lastCalledCommonEvent = 0;
    int32_t returnTarget = 0,
            returnSource = 0; // variable addresses: where a called event's answer goes, where it is

    // Branches and loops. An indent is an unsigned byte.
    std::array<int32_t, 500> branchStates{}; // per indent; -100: no case of this indent is to be entered
    std::vector<int32_t> loopIndents, loopCounts;

    // Waits, each until its own thing has ended.
    std::shared_ptr<WindowWaiter> waitingForWindow; // the answer of a message or choice window
    uint8_t choiceIndent = 0;                       // whose branch state a choice becomes
    std::shared_ptr<WindowWaiter> waitingForDownload;
    bool waitingForAllRoutes = false;
    bool waitingForScroll = false;
    bool waitingForKeyInput = false;
    int32_t routeWaitTarget = -1000; // character whose forced route is waited for, -1000 none
    int32_t waitFrames = 0;
    int32_t keyInputWaitCounter = 0, keyInputTimer = 0, keyInputMask = 0;
    int32_t keyInputKeyboardState = 0, keyInputPadState = 0;

    // The open text entry.
    int32_t textEntryHandle = 0; // 0 none
    int32_t textEntryTarget = 0; // variable address
    std::string textEntryText;   // stands before the typed text
    int32_t textEntryNoCancel = 0;
};

// One frame of work: waits, children, then commands until one of them asks to stop.
void RunInterpreter(Game_Interpreter& interpreter);

void StartInterpreter(Game_Interpreter& interpreter, SharedCommands commands, int mapEventId,
                      int commonEventId);

// Ends the list that runs; a map event turns back to where it looked. Always true, as a command answers.
bool FinishCommandList(Game_Interpreter& interpreter);

// Ends an interpreter for good. One that is running at this moment stops after its command; use this in place
// of a destructor wherever a script may be the cause.
void RetireInterpreter(std::unique_ptr<Game_Interpreter> interpreter);

// Draws the text entry that an interpreter or one of its children has open.
void ApplyKeyInputColors(const Game_Interpreter& interpreter);

// What all interpreters of a frame share.
struct InterpreterTotals {
    int32_t commandStepCounter = 0;    // commands run in this frame; the map update starts it at 0
    int32_t abortMainEventRequest = 0; // 1: the main event ends as soon as it runs next
    int32_t textEntryOpen = 0;         // 1 while any text entry is open
    int32_t textEntryState = -1;       // 1 open, 0 confirmed, -1 cancelled or none
    int64_t nextBrowserTime = 0;       // nanoseconds; no address is opened before
};
InterpreterTotals& Interpreters();

constexpr int32_t CommandStepLimit = 5'000'000; // of a frame

// Prepares the common events for fast running; call it whenever they were loaded.
void CompileCommonEvents();

} // namespace Tarnel
