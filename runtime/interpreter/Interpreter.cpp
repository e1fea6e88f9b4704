#include "runtime/interpreter/Interpreter.h"

#include "library/core/Time.h"
#include "library/text/FormatText.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/data/CommonEvents.h"
#include "runtime/data/VariableAddress.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/interpreter/Commands.h"
#include "runtime/interpreter/Operands.h"
#include "runtime/interpreter/PreparedList.h"
#include "runtime/interpreter/TextEntry.h"
#include "runtime/map/GameMap.h"
#include "runtime/map/GamePlayer.h"
#include "runtime/presentation/message/ChoiceWindow.h"
#include "runtime/presentation/message/MessageWindow.h"
#include "runtime/presentation/message/WindowHandover.h"

#include "runtime/base/Session.h"
#include "runtime/presentation/screen/ScreenTransition.h"
#include <algorithm>
#include <utility>

namespace Tarnel {
namespace {

constexpr int32_t FramesAfterOverrun = 3;
constexpr size_t IndentsInUse = 50; // whose branch states a new list starts anew

// Interpreters that ended while they were running. They go when no script is on the stack any more.
std::vector<std::unique_ptr<Game_Interpreter>> retired;

class RunningScope {
public:
    explicit RunningScope(Game_Interpreter& interpreter)
        : interpreter(interpreter), outer(interpreter.onStack) {
        interpreter.onStack = true;
        ++depth;
    }
    ~RunningScope() {
        interpreter.onStack = outer;
        if (--depth == 0 && !retired.empty()) std::exchange(retired, {}).clear();
    }

private:
    static inline int depth = 0;
    Game_Interpreter& interpreter;
    const bool outer;
};

void ReportOverrun() {
    const int64_t spent = (int64_t(ReRuv::GetSystemMicroseconds()) - Game().values.passTimeHistory[0]) / 1000;
    const int factor = std::max(1, Game().values.frameFactor);
    std::string time;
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

// Removes everything that the interpreter called. True when one of them had a window open.
bool RetireChildren(Game_Interpreter& interpreter) {
    bool windowOpen = false;
    while (!interpreter.children.empty()) {
        std::unique_ptr<Game_Interpreter> child = std::move(interpreter.children.back());
        interpreter.children.pop_back();
        windowOpen |= RetireChildren(*child) || child->waitingForWindow;
        RetireInterpreter(std::move(child));
    }
    return windowOpen;
}

void AbortMainEvent(Game_Interpreter& self) {
    Interpreters().abortMainEventRequest = 0;
    bool windowOpen = RetireChildren(self);
    CancelTextEntry(self);
    self.waitingForDownload = nullptr;
    windowOpen |= self.waitingForWindow != nullptr;
    self.waitingForWindow = nullptr;
    if (windowOpen) {
        CloseWindows();
        if (self.commands && size_t(self.line) < self.commands->size())
            std::fill_n(self.branchStates.begin(), (*self.commands)[self.line].indent, NoCase);
    }
    if (Game().transition.active) Game().transition.EndTransition();
    self.routeWaitTarget = -1000;
    if (self.waitingForAllRoutes)
        ForEachCharacter([](Game_Character& character) { character.forcedRunning = 0; });
    self.waitingForAllRoutes = self.waitingForScroll = self.waitingForKeyInput = false;
    self.keyInputWaitCounter = self.waitFrames = 0;
    FinishCommandList(self);
}

bool GameStops() { return Game().values.gameLoadedThisFrame || Game().session.runState <= RunToTitle; }

void TakeReturnValue(Game_Interpreter& self) {
    const int32_t target = std::exchange(self.returnTarget, 0), source = std::exchange(self.returnSource, 0);
    if (target == 0) return;
    if (IsStringSlot(source % 100))
        WriteStringVariableTraced(self, target, ReadStringOperand(self, source));
    else
        WriteIntVariableTraced(self, target, ReadIntOperand(self, source));
}

// True when the interpreter must go on waiting for what it called.
bool RunChildren(Game_Interpreter& self) {
    if (self.children.empty()) return false;
    Game_Interpreter& child = *self.children.front();
    RunInterpreter(child);
    if (GameStops()) return true;
    const auto isThere = [&] { return !self.children.empty() && self.children.front().get() == &child; };
    if (isThere() && !child.IsRunning()) {
        TakeReturnValue(self);
        if (!isThere()) return !self.children.empty();
        RetireInterpreter(std::move(self.children.front()));
        self.children.erase(self.children.begin());
    }
    return !self.children.empty();
}

bool IsOpen(std::shared_ptr<WindowWaiter>& waiter) {
    if (waiter && waiter->done) waiter = nullptr;
    return waiter != nullptr;
}

bool WaitsForWindow(Game_Interpreter& self) {
    if (self.waitingForWindow && self.waitingForWindow->done && self.waitingForWindow->branch != -1)
        self.branchStates[self.choiceIndent] = self.waitingForWindow->branch;
    return IsOpen(self.waitingForWindow);
}

bool WaitsForRoute(Game_Interpreter& self) {
    if (self.routeWaitTarget == -1000) return false;
    const Game_Character* character = ResolveCharacter(self, self.routeWaitTarget);
    if (character && character->forcedRunning) return true;
    self.routeWaitTarget = -1000;
    return false;
}

bool Waits(Game_Interpreter& self) {
    if (IsOpen(self.waitingForDownload) || WaitsForWindow(self)) return true;
    if (Game().transition.active && Game().transition.waitFlag) return true;
    if (WaitsForRoute(self)) return true;
    if (self.waitingForAllRoutes && (self.waitingForAllRoutes = AnyForcedRoute())) return true;
    if (self.waitingForScroll && (self.waitingForScroll = Game().map.IsScrolling())) return true;
    if (self.waitingForKeyInput || self.keyInputWaitCounter > 0) {
        WaitKeyInput(self);
        return true;
    }
    if (self.waitFrames > 0) {
        self.waitFrames -= std::max(1, Game().values.frameFactor);
        return true;
    }
    return (Game().session.plans.transfer.pending &&
            Game().session.plans.transfer.mapId != Game().map.mapId) ||
           Game().session.runState == RunToTitle;
}

// One round of waits and commands. False: nothing more in this frame.
bool RunStep(Game_Interpreter& self) {
    if (Game().session.runState == RunQuit) return false; // another script ended the game in this frame
    InterpreterTotals& totals = Interpreters();
    if (++totals.commandStepCounter > CommandStepLimit) {
        ReportOverrun();
        self.waitFrames = FramesAfterOverrun;
        totals.commandStepCounter = 0;
    }
    if (totals.abortMainEventRequest && self.mainFlag) AbortMainEvent(self);
    if (RunChildren(self)) return false;
    if (self.textEntryHandle != 0 && UpdateTextEntry(self)) return false;
    if (Waits(self)) return false;
    if (!self.commands && self.mainFlag && self.depth == 0) PickNextEvent(self);
    if (!self.commands) return false;

    Game().executionPoint = {&self, self.mapEventId, self.commonEventId, self.line};
    Game().map.refreshRequest = 1;
    if (!ExecuteCommand(self) || Game().session.runState <= RunToTitle) return false;

    if (Game().values.databaseAccessErrorFlag > 0) {
        ShowRuntimeError(ReRuv::FormatText(
            GetMessageText("Ev%d Common%d Line%d DBの存在しない部分を読みに行こうとしました"),
            self.mapEventId, self.commonEventId, self.line));
        Game().values.databaseAccessErrorFlag = 0;
    }
    if (Game().values.gameLoadedThisFrame) return false;
    ++self.line;
    return true;
}

} // namespace

Game_Interpreter::Game_Interpreter() = default;

Game_Interpreter::~Game_Interpreter() {
    CancelTextEntry(*this);
    if (Game().executionPoint.interpreter == this) Game().executionPoint.interpreter = nullptr;
}

void Game_Interpreter::Setup(bool isMain) {
    CancelTextEntry(*this);
    depth = nesting = 0;
    mainFlag = isMain;
    autoRunEvents.clear();
    if (isMain) {
        Interpreters().abortMainEventRequest = 0;
        for (const CommonEvent& event : Game().commonEvents.events)
            if (event.TriggerKind() == 1)
                autoRunEvents.push_back(int32_t(&event - Game().commonEvents.events.data()));
    }
    ResetRunState();
}

void Game_Interpreter::ResetRunState() {
    RetireChildren(*this);
    commands = nullptr;
    prepared = nullptr;
    startMapId = 0;
    mapEventId = commonEventId = -1;
    waitingForWindow = waitingForDownload = nullptr;
    waitingForAllRoutes = waitingForScroll = waitingForKeyInput = false;
    routeWaitTarget = -1000;
    keyInputWaitCounter = waitFrames = 0;
    keyInputKeyboardState = keyInputPadState = 0;
    std::fill_n(branchStates.begin(), IndentsInUse, 0);
    loopIndents.clear();
    loopCounts.clear();
    lastCalledCommonEvent = 0;
    returnTarget = returnSource = 0;
}

void StartInterpreter(Game_Interpreter& interpreter, SharedCommands commands, int mapEventId,
                      int commonEventId) {
    interpreter.ResetRunState();
    interpreter.startMapId = Game().map.mapId;
    interpreter.mapEventId = mapEventId;
    interpreter.commonEventId = commonEventId;
    interpreter.commands = std::move(commands);
    interpreter.prepared = FindPreparedList(commonEventId, interpreter.commands);
    interpreter.line = 0;
}

bool FinishCommandList(Game_Interpreter& interpreter) {
    interpreter.commands = nullptr;
    interpreter.prepared = nullptr;
    interpreter.line = -1;
    interpreter.loopIndents.clear();
    interpreter.loopCounts.clear();
    if (Game().values.titleRestartPending) return true;
    if (!interpreter.mainFlag || interpreter.depth != 0) return true;
    if (Game_Event* event = Game().map.FindEvent(interpreter.mapEventId)) {
        event->RestoreFacing();
        interpreter.mapEventId = -1;
    }
    return true;
}

void RetireInterpreter(std::unique_ptr<Game_Interpreter> interpreter) {
    if (!interpreter) return;
    RetireChildren(*interpreter);
    CancelTextEntry(*interpreter);
    interpreter->commands = nullptr;
    interpreter->mainFlag = 0; // it must not look for another event
    interpreter->parent = nullptr;
    if (interpreter->onStack) retired.push_back(std::move(interpreter));
}

void RunInterpreter(Game_Interpreter& interpreter) {
    if (Game().values.gameLoadedThisFrame) return;
    const RunningScope scope(interpreter);
    Game().executionPoint = {&interpreter, interpreter.mapEventId, interpreter.commonEventId,
                             interpreter.line};
    while (RunStep(interpreter)) {
    }
}

InterpreterTotals& Interpreters() {
    static InterpreterTotals totals;
    return totals;
}

} // namespace Tarnel
