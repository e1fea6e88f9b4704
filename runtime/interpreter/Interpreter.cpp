/*
 * Drives event scripts frame by frame. `RunInterpreter` repeats `RunStep`, which descends to a
 * called child or lets `RunCommands` settle the waits and execute commands, until a wait or a
 * command stops the chain. A child that has finished gives control and its answer back to its
 * caller within the same frame. Interpreters that are retired while a run is on the stack stay
 * alive in the shared script state until the outermost run has ended.
 */
#include "runtime/interpreter/Interpreter.h"

#include "library/core/Time.h"
#include "library/text/FormatText.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/base/Session.h"
#include "runtime/data/CommonEvents.h"
#include "runtime/data/VariableAddress.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/interpreter/Commands.h"
#include "runtime/interpreter/Operands.h"
#include "runtime/interpreter/ScriptState.h"
#include "runtime/interpreter/TextEntry.h"
#include "runtime/map/GameMap.h"
#include "runtime/map/GamePlayer.h"
#include "runtime/presentation/message/ChoiceWindow.h"
#include "runtime/presentation/message/MessageWindow.h"
#include "runtime/presentation/message/WindowHandover.h"
#include "runtime/presentation/screen/ScreenTransition.h"

#include <algorithm>
#include <utility>

namespace Tarnel {
namespace {

constexpr int32_t FramesAfterOverrun = 3;

void ReportOverrun() {
    const int64_t spent = (int64_t(ReRuv::GetSystemMicroseconds()) - Game().values.passTimeHistory[0]) / 1000;
    const int factor = std::max(1, Game().values.frameFactor);
    std::string time;
    // The time is mentioned only when it is over the frame's budget: with a factor of 2 from 34 ms
    // on, naming 32 ms as the goal. Otherwise this part stays empty.
    if (spent >= 17 * factor)
        time = ReRuv::FormatText(
            GetMessageText(
                "1フレームの処理時間が %d msになっています、1フレームの処理はなるべく%dms以下にしてください"),
            spent, 16 * factor);
    ShowRuntimeError(
        GetMessageText("1フレームあたりの処理が500万回を越えました！ 無限ループに入った疑いがあります"), time,
        ExecutionPointText());
}

template <class Function>
void ForEachCharacter(Function function) {
    function(Game().player);
    for (Game_Character& follower : Game().player.followers) function(follower);
    for (Game_Event& event : Game().map.events) function(event);
}

bool AnyForcedRoute() {
    bool any = false;
    ForEachCharacter([&](const Game_Character& character) { any |= character.forcedRunning != 0; });
    return any;
}

void CloseWindows() {
    WindowHandover& windows = Game().windows;
    if (windows.messageWindow) windows.messageWindow->Close();
    if (windows.choiceWindow) windows.choiceWindow->Close();
    windows.pendingMessageText.clear();
    windows.pendingChoicesText.clear();
}

// Removes the interpreters of all called events. True when one of them had a window open.
bool RetireChildren(Game_Interpreter& interpreter) {
    // Only a running call is retired. A child that is idle has no `callee` pointing to it and is
    // kept for the next call.
    if (!std::exchange(interpreter.callee, nullptr)) return false;
    std::unique_ptr<Game_Interpreter> child = std::move(interpreter.child);
    // The recursion stands on the left of `||`, so deeper interpreters are retired even if this
    // child has a window itself.
    const bool windowOpen = RetireChildren(*child) || child->waitingForWindow;
    RetireInterpreter(std::move(child));
    return windowOpen;
}

// Ends the list together with its calls and with everything that it waits for, since a wait left
// behind would hold up the next event.
void AbortMainEvent(Game_Interpreter& self) {
    Scripts().abortMainEventRequest = 0;
    bool windowOpen = RetireChildren(self);
    CancelTextEntry(self);
    self.waitingForDownload = nullptr;
    windowOpen |= self.waitingForWindow != nullptr;
    self.waitingForWindow = nullptr;
    // Windows are closed only if this interpreter or one of its calls waited for one, so a message
    // of a parallel event stays open.
    if (windowOpen) {
        CloseWindows();
        if (self.IsRunning() && size_t(self.line) < self.Commands().size())
            std::fill_n(self.branchStates.begin(), self.Commands()[self.line].indent, NoCase);
    }
    if (Game().transition.active) Game().transition.EndTransition();
    Game().transition.prepared = false; // it hides the screen, and no script is left to start it
    self.routeWaitTarget = NoRouteWait;
    if (self.waitingForAllRoutes)
        ForEachCharacter([](Game_Character& character) { character.forcedRunning = 0; });
    self.waitingForAllRoutes = self.waitingForScroll = self.waitingForKeyInput = false;
    self.waitFrames = 0;
    FinishCommandList(self);
}

bool GameStops() { return Game().values.gameLoadedThisFrame || Game().session.runState <= RunToTitle; }

// Both addresses are cleared before use, so an answer is delivered once; a target of 0 means that
// none is wanted. The called event has ended by now, but its self variables still hold the value.
// The last two digits of `source` are the slot, which decides between text and number.
void TakeReturnValue(Game_Interpreter& self) {
    const int32_t target = std::exchange(self.returnTarget, 0), source = std::exchange(self.returnSource, 0);
    if (target == 0) return;
    if (IsStringSlot(source % 100))
        WriteStringVariableTraced(self, target, ReadStringOperand(self, source));
    else
        WriteIntVariableTraced(self, target, ReadIntOperand(self, source));
}

bool WaitsForTransition() { return Game().transition.active && Game().transition.waitFlag; }

// A transfer within the current map holds up no script.
bool WaitsForTransfer() {
    const MapTransfer& transfer = Game().session.plans.transfer;
    return transfer.pending && transfer.mapId != Game().map.mapId;
}

// Also lets go of a waiter that is done, so a finished wait clears itself when it is asked for.
bool IsOpen(std::shared_ptr<WindowWaiter>& waiter) {
    if (waiter && waiter->done) waiter = nullptr;
    return waiter != nullptr;
}

bool WaitsForWindow(Game_Interpreter& self) {
    // The chosen branch must be stored before `IsOpen` drops the waiter. A branch of -1 leaves the
    // state as it was.
    if (self.waitingForWindow && self.waitingForWindow->done && self.waitingForWindow->branch != -1)
        self.branchStates[self.choiceIndent] = self.waitingForWindow->branch;
    return IsOpen(self.waitingForWindow);
}

bool WaitsForRoute(Game_Interpreter& self) {
    if (self.routeWaitTarget == NoRouteWait) return false;
    // A character that no longer exists ends the wait, as there is no route left to finish.
    const Game_Character* character = ResolveCharacter(self, self.routeWaitTarget);
    if (character && character->forcedRunning) return true;
    self.routeWaitTarget = NoRouteWait;
    return false;
}

// The first wait that holds ends the check, so the later ones stand still: `waitFrames` does not
// count down while a window is open. The flags for routes and scrolling are cleared by the check
// that finds them over.
bool Waits(Game_Interpreter& self) {
    if (IsOpen(self.waitingForDownload) || WaitsForWindow(self)) return true;
    if (WaitsForTransition() || WaitsForRoute(self)) return true;
    if (self.waitingForAllRoutes && (self.waitingForAllRoutes = AnyForcedRoute())) return true;
    if (self.waitingForScroll && (self.waitingForScroll = Game().map.IsScrolling())) return true;
    if (self.waitingForKeyInput) {
        WaitKeyInput(self);
        return true;
    }
    // The frame that uses up the count still waits. With a count of 3 and a factor of 2 it goes 3,
    // 1, -1, and commands run again in the third frame.
    if (self.waitFrames > 0) {
        self.waitFrames -= std::max(1, Game().values.frameFactor);
        return true;
    }
    return WaitsForTransfer() || Game().session.runState == RunToTitle;
}

// Handles the waits of an interpreter without a running call, then runs its commands. `done` is false when it
// can't go on in this frame.
CommandsRun RunCommands(Game_Interpreter& first) {
    if ((first.textEntryHandle != 0 && UpdateTextEntry(first)) || Waits(first)) return {&first, false};
    // Common events called by the main interpreter carry `mainFlag` as well; the test of `depth`
    // keeps them from picking an event in place of returning.
    if (!first.IsRunning() && first.mainFlag && first.depth == 0) PickNextEvent(first);
    if (!first.IsRunning()) return {&first, false};

    Game().map.refreshRequest = 1;
    // Calls and returns can make another interpreter the current one, so everything below works on
    // `self`, not on `first`.
    const auto [self, done] = ExecuteCommand(first);
    if (!done || Game().session.runState <= RunToTitle) return {self, false};
    if (Game().values.databaseAccessErrorFlag) {
        ShowRuntimeError(ReRuv::FormatText(
            GetMessageText("Ev%d Common%d Line%d DBの存在しない部分を読みに行こうとしました"),
            self->mapEventId, self->commonEventId, self->line));
        Game().values.databaseAccessErrorFlag = false;
    }
    // Tested after the report above, since a game may be loaded by then, and the line must not be
    // advanced in that case.
    if (Game().values.gameLoadedThisFrame) return {self, false};
    ++self->line;
    return {self, true};
}

// Runs one step in a chain of calls. Returns the interpreter for the next step; null when nothing more can
// run in this frame.
Game_Interpreter* RunStep(Game_Interpreter& self) {
    if (Game().session.runState == RunQuit) return nullptr; // another script ended the game in this frame
    Game().executionPoint = {&self, self.mapEventId, self.commonEventId, self.line};
    ScriptState& scripts = Scripts();
    // The counter is shared by all interpreters. On an overrun the one at work gets a pause, which
    // `Waits` then counts down, and counting starts again from 0.
    if (++scripts.commandStepCounter > CommandStepLimit) {
        ReportOverrun();
        self.waitFrames = FramesAfterOverrun;
        scripts.commandStepCounter = 0;
    }
    // Comes before the look at the child, because an abort retires the calls and this interpreter
    // must then go on by itself.
    if (scripts.abortMainEventRequest && self.mainFlag) AbortMainEvent(self);
    if (self.Child()) return self.Child();

    CommandsRun run = RunCommands(self);
    // Climbs from finished calls to their callers. It ends the frame when an interpreter still has
    // a running list and so is waiting, when there is no caller left, or when the game stops.
    while (!run.done) {
        Game_Interpreter& stopped = *run.interpreter;
        if (stopped.IsRunning() || !stopped.caller || GameStops()) return nullptr;
        Game_Interpreter& caller = stopped.ReturnToCaller();
        // The reset comes after the return, and the answer survives it because it lies in the
        // variables. `caller` and the child's place in its parent are kept, so the child can be
        // used again.
        stopped.ResetRunState();
        Game().executionPoint.interpreter = &caller;
        TakeReturnValue(caller);
        run = RunCommands(caller);
    }
    return run.interpreter;
}

} // namespace

bool ScriptsRunFreely() {
    return !Game().values.databaseAccessErrorFlag && !Scripts().abortMainEventRequest && !GameStops() &&
           !WaitsForTransition() && !WaitsForTransfer();
}

Game_Interpreter::Game_Interpreter() = default;

Game_Interpreter::~Game_Interpreter() {
    CancelTextEntry(*this);
    // The execution point is a plain pointer that error reports use, so it must not outlive the
    // interpreter.
    if (Game().executionPoint.interpreter == this) Game().executionPoint.interpreter = nullptr;
}

void Game_Interpreter::Setup(bool isMain) {
    CancelTextEntry(*this);
    depth = nesting = 0;
    mainFlag = isMain;
    autoRunEvents.clear();
    if (isMain) {
        Scripts().abortMainEventRequest = 0;
        // Only the numbers of the candidates are collected; `PickNextEvent` tests their conditions
        // at each pick.
        for (const CommonEvent& event : Game().commonEvents.events)
            if (event.TriggerKind() == 1)
                autoRunEvents.push_back(int32_t(&event - Game().commonEvents.events.data()));
    }
    ResetRunState();
}

// Clears waits and addresses but keeps the flags, the depth and the list. `Begin` sets the line,
// loops and branch states.
void Game_Interpreter::ResetRunState() {
    RetireChildren(*this);
    running = false;
    startMapId = 0;
    mapEventId = commonEventId = -1;
    waitingForWindow = waitingForDownload = nullptr;
    waitingForAllRoutes = waitingForScroll = waitingForKeyInput = false;
    routeWaitTarget = NoRouteWait;
    waitFrames = 0;
    keyInputKeyboardState = keyInputPadState = 0;
    returnTarget = returnSource = 0;
}

// `nesting` can be set once because a child stays with its parent. An interpreter at 500 may still
// call, and its child at 501 is refused further calls.
void Game_Interpreter::MakeChild() {
    child = std::make_unique<Game_Interpreter>();
    child->caller = this;
    child->parallelFlag = parallelFlag;
    child->nesting = nesting + 1;
}

std::unique_ptr<Game_Interpreter> MakeParallelInterpreter() {
    auto interpreter = std::make_unique<Game_Interpreter>();
    interpreter->Setup(false);
    interpreter->parallelFlag = 1;
    return interpreter;
}

void StartInterpreter(Game_Interpreter& interpreter, const SharedCommands& commands, int mapEventId,
                      int commonEventId) {
    const int32_t mapId = Game().map.mapId;
    // `Begin` expects an interpreter without waits, so the reset comes first.
    interpreter.ResetRunState();
    interpreter.Begin(Scripts().lists.Find(commands, {commonEventId, mapEventId, mapId}), mapEventId, mapId);
}

bool FinishCommandList(Game_Interpreter& interpreter) {
    interpreter.running = false;
    // `RunCommands` adds one to the line after a finished command, so a command that ends the list
    // leaves it at 0.
    interpreter.line = -1;
    if (Game().values.sceneResetPending) return true;
    // Only the main interpreter's own list turns the event back; the end of a called event must
    // not do so while its caller goes on.
    if (!interpreter.mainFlag || interpreter.depth != 0) return true;
    if (Game_Event* event = Game().map.FindEvent(interpreter.mapEventId)) {
        event->RestoreFacing();
        interpreter.mapEventId = -1;
    }
    return true;
}

// Accepts null. With no run on the stack, the interpreter is destroyed when this function returns.
void RetireInterpreter(std::unique_ptr<Game_Interpreter> interpreter) {
    if (!interpreter) return;
    RetireChildren(*interpreter);
    CancelTextEntry(*interpreter);
    interpreter->running = false;
    interpreter->mainFlag = 0; // it must not look for another event
    interpreter->caller = nullptr;
    // `RunStep` may still hold references to it further up the stack, so it is stored until the
    // outermost run ends.
    if (Scripts().runsOnStack > 0) Scripts().retired.push_back(std::move(interpreter));
}

void RunInterpreter(Game_Interpreter& interpreter) {
    if (Game().values.gameLoadedThisFrame) return;
    ScriptState& scripts = Scripts();
    // Runs can be nested, and only the outermost one may clear the retired interpreters.
    ++scripts.runsOnStack;
    for (Game_Interpreter* next = &interpreter; next;) next = RunStep(*next);
    if (--scripts.runsOnStack == 0) scripts.retired.clear();
}

} // namespace Tarnel
