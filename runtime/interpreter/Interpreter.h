// Runs one list of event commands, a little each frame: for the event that the player started, for parallel
// events and, as children, for the events that they call. Interpreters stay where they are and cannot be
// copied; the lists that they run are shared and never change.
#pragma once

#include "runtime/base/ScriptHost.h"
#include "runtime/interpreter/PreparedList.h"

#include <algorithm>
#include <array>

namespace Tarnel {

struct WindowWaiter;

constexpr int32_t NoRouteWait = -1000;

class Game_Interpreter : public ScriptFrame {
public:
    Game_Interpreter();
    ~Game_Interpreter(); // cancels an open text entry
    Game_Interpreter(const Game_Interpreter&) = delete;
    Game_Interpreter& operator=(const Game_Interpreter&) = delete;

    void Setup(bool isMain); // the main one looks for auto-run common events from here on
    void ResetRunState();
    bool IsRunning() const { return running; }
    const CommandList& Commands() const { return *list->source; }
    const Instruction& CurrentInstruction() const { return list->instructions[line]; }

    // Begins a list on an interpreter that waits for nothing.
    void Begin(const SharedList& newList, int32_t mapEvent, int32_t mapId);

    // A call runs in a child, which is kept for the next one. Each returns the interpreter that runs from now
    // on.
    Game_Interpreter& Call(const SharedList& newList, int32_t mapEvent, int32_t mapId);
    Game_Interpreter& CallCommonEvent(const SharedList& newList, int32_t mapId);
    Game_Interpreter& ReturnToCaller();
    Game_Interpreter* Child() const { return static_cast<Game_Interpreter*>(callee); } // null: calls nothing

    bool running = false;
    uint8_t mainFlag = 0;     // 1 for the main interpreter and the common events that it calls
    uint8_t parallelFlag = 0; // 1 for parallel events and what they call
    int32_t depth = 0;        // of common-event calls
    int32_t nesting = 0;      // of all calls
    int32_t startMapId = 0;   // the map on which the list was started
    SharedList list;          // the running list, or the last one that ran

    std::unique_ptr<Game_Interpreter> child;
    int32_t returnTarget = 0, returnSource = 0; // addresses for a called event's answer: to, from
    const PreparedCall* openCall = nullptr;     // the running call; only the dispatcher uses it

    LoopStack loops;
    std::array<int32_t, 256> branchStates{}; // per indent; see `NoCase`

    std::vector<int32_t> autoRunEvents; // common events that the main interpreter starts by their conditions

    // What the interpreter waits for.
    std::shared_ptr<WindowWaiter> waitingForWindow; // a message or choice window
    uint8_t choiceIndent = 0;                       // indent of the choices command, for `branchStates`
    std::shared_ptr<WindowWaiter> waitingForDownload;
    bool waitingForAllRoutes = false;
    bool waitingForScroll = false;
    bool waitingForKeyInput = false;
    int32_t routeWaitTarget = NoRouteWait; // character whose forced route is waited for
    int32_t waitFrames = 0;
    int32_t keyInputMask = 0;
    int32_t keyInputKeyboardState = 0, keyInputPadState = 0;

    // The open text entry.
    int32_t textEntryHandle = 0; // 0 none
    int32_t textEntryTarget = 0; // variable address
    std::string textEntryText;   // put before the typed text
    int32_t textEntryNoCancel = 0;

private:
    void MakeChild();
};

std::unique_ptr<Game_Interpreter> MakeParallelInterpreter();

// One frame of work: waits, children, then commands until one of them asks to stop.
void RunInterpreter(Game_Interpreter& interpreter);

void StartInterpreter(Game_Interpreter& interpreter, const SharedCommands& commands, int mapEventId,
                      int commonEventId);

// Ends the running list; a map event turns back to the direction it faced before. Always returns true, as a
// finished command does.
bool FinishCommandList(Game_Interpreter& interpreter);

// Ends an interpreter for good. One that is running at this moment stops after its command; use this in place
// of a destructor wherever a script may be the cause.
void RetireInterpreter(std::unique_ptr<Game_Interpreter> interpreter);

// Draws the text entry that an interpreter or one of its children has open.
void ApplyKeyInputColors(const Game_Interpreter& interpreter);

// Call it whenever the common events were loaded: every list is then prepared anew.
void CompileCommonEvents();

// Inline, because scripts make calls all the time.

inline void Game_Interpreter::Begin(const SharedList& newList, int32_t mapEvent, int32_t mapId) {
    if (list != newList) list = newList;
    running = true;
    line = 0;
    mapEventId = mapEvent;
    commonEventId = newList->owner.commonEventId;
    startMapId = mapId;
    loops.Clear();
    std::fill_n(branchStates.begin(), newList->caseIndents, 0);
}

inline Game_Interpreter& Game_Interpreter::Call(const SharedList& newList, int32_t mapEvent, int32_t mapId) {
    if (!child) MakeChild();
    callee = child.get();
    child->Begin(newList, mapEvent, mapId);
    child->depth = child->mainFlag = 0;
    return *child;
}

inline Game_Interpreter& Game_Interpreter::CallCommonEvent(const SharedList& newList, int32_t mapId) {
    Game_Interpreter& called = Call(newList, mapEventId, mapId);
    called.depth = depth + 1;
    called.mainFlag = mainFlag;
    return called;
}

inline Game_Interpreter& Game_Interpreter::ReturnToCaller() {
    running = false;
    caller->callee = nullptr;
    return static_cast<Game_Interpreter&>(*caller);
}

} // namespace Tarnel
