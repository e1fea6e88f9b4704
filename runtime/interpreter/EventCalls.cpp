/*
 * Turns the operand or name in a command into a map event or common event, then runs it in a child
 * interpreter or leaves it to be started later. A common-event call first stores the arguments in
 * the called event's self variables, then begins its list, and last notes on the caller where the
 * answer goes. An idle main interpreter gets its next list here too: a reserved common event comes
 * first, then a map event with a start request, then an auto-run common event.
 */
#include "library/text/FormatText.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/base/ScriptPath.h"
#include "runtime/base/Session.h"
#include "runtime/data/CommonEvents.h"
#include "runtime/data/MapFile.h"
#include "runtime/data/VariableStore.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/interpreter/Commands.h"
#include "runtime/interpreter/EventCalls.h"
#include "runtime/interpreter/Interpreter.h"
#include "runtime/interpreter/Operands.h"
#include "runtime/interpreter/ScriptState.h"
#include "runtime/map/GameMap.h"
#include "runtime/map/MapDefinitions.h"

#include <utility>

namespace Tarnel {
namespace {

// Number operands begin at argument 3 and text operands follow them. With two numbers and one
// text, the numbers are arguments 3 and 4 and the text is argument 5. The self variables are
// addressed by event number and not by call, so an event that calls itself overwrites its own.
void PassArguments(const Game_Interpreter& self, const EventCommand& command, int32_t commonEvent) {
    VariableStore& variables = Game().variables;
    const CallArguments arguments(command);
    for (int i = 0; i < arguments.intCount; ++i) {
        const int32_t value = ReadIntOperand(self, command.arg(3 + i));
        variables.SetIntVariable(CommonSelfAddress(commonEvent, i), value);
    }
    for (int i = 0; i < arguments.textCount; ++i) {
        // Texts written in the command start at text 1, because text 0 holds the name when an
        // event is called by name.
        const std::string text = arguments.IsWritten(i)
                                     ? CompileText(self, command.text(i + 1))
                                     : ReadStringOperand(self, command.arg(3 + arguments.intCount + i));
        variables.SetStringVariable(CommonSelfAddress(commonEvent, 5 + i), text);
    }
}

void CallCommonEvent(Game_Interpreter& self, const EventCommand& command, int32_t number) {
    PassArguments(self, command, number);
    const CommonEvent* event = Game().commonEvents.Find(number);
    if (!event) return; // a report may have loaded other events
    self.CallCommonEvent(Scripts().lists.Find(event->commands, {number}), Game().map.mapId);

    // The answer addresses belong to the caller, which uses them when the child has ended. The
    // target is cleared first so that a call without an answer writes nothing.
    self.returnTarget = 0;
    const CallArguments arguments(command);
    if (!arguments.WantsAnswer() || event->returnSelfIndex < 0) return;
    const int32_t source = CommonSelfAddress(number, event->returnSelfIndex);
    int32_t target = arguments.answerTarget;
    // The target is resolved while the caller's context is at hand. If that fails, the call still
    // runs, but its answer is dropped.
    if (!RebaseStoreAddress(self, target)) return;
    self.returnTarget = target;
    self.returnSource = source;
}

void ReportAuthorError(const std::string& line) {
    if (Game().values.testPlayFlag)
        ShowRuntimeError(GetMessageText("【テストプレイ専用エラー】"), line, ExecutionPointText());
}

// An event that calls itself without an end must not exhaust the stack.
bool IsTooDeep(const Game_Interpreter& self) { return self.nesting > DeepestCall; }

void ReportRefusedCall(const std::string& name) {
    ShowRuntimeError(GetMessageText("【エラー】コモンイベント呼び出しが500階層を超えたため、以下のイベントは"
                                    "呼び出されませんでした。"),
                     name, ExecutionPointText());
}

// An `id` of -1 means the map event of the running script. `page` counts from 0, and a negative
// one passes the range check and selects the commands that the event gives by itself.
void CallMapEvent(Game_Interpreter& self, int32_t id, int32_t page) {
    const Game_Event* event = Game().map.FindEvent(id == -1 ? self.mapEventId : id);
    if (!event || !event->source || page >= int32_t(event->source->pages.size()))
        return ReportAuthorError(ReRuv::FormatText(
            GetMessageText("存在しないマップEv%d,ページ%dを呼び出そうとしました"), id, page + 1));
    const int32_t eventId = event->id;
    SharedCommands commands = page < 0 ? event->Commands() : event->source->pages[page].commands;
    // A page without commands still becomes a call, of an empty list, so that it ends and returns
    // like the others.
    if (!commands) commands = EmptyCommandList();
    if (IsTooDeep(self)) return ReportRefusedCall(ReRuv::FormatText("MapEv%d", eventId));
    const int32_t mapId = Game().map.mapId;
    self.Call(Scripts().lists.Find(commands, {-1, eventId, mapId}), eventId, mapId);
    self.returnTarget = 0;
}

std::string EventTitle(int32_t number) {
    const CommonEvent* event = Game().commonEvents.Find(number);
    return ReRuv::FormatText(GetMessageText("コモンイベント %d [%s]"), number,
                             event ? event->name : std::string());
}

// The first event of a ".common" file, which joins the game's events; -1 when it can't.
int32_t LoadCommonEvents(const Game_Interpreter& self, const std::string& name) {
    if (!self.mainFlag) {
        ShowRuntimeError(
            GetMessageText("【エラー】並列イベント中では.commonファイルの読み込みはできません。"),
            ExecutionPointText());
        return -1;
    }
    if (Game().values.testPlayFlag)
        ShowRuntimeError(GetMessageText("【テストプレイ専用メッセージ】.commonファイル読み込み機能は2."
                                        "00でサポート対象外になりました。"),
                         GetMessageText("正常動作は保証できませんのでご了承ください"), ExecutionPointText());

    CommonEventList& events = Game().commonEvents;
    // A file is appended once. Later calls with the same name get the number recorded then, while
    // a failed load is not recorded and is tried again.
    const auto known = events.appendedCommonEventFiles.find(name);
    if (known != events.appendedCommonEventFiles.end()) return known->second;

    const auto path = ScriptPathToRead(name);
    const int32_t first = events.Count();
    if (!path || AppendCommonEventFile(*path, first) < 0) return -1;
    events.appendedCommonEventFiles[name] = first;
    // The new events enter the name index in order, so the last of several equal names wins, also
    // over an event that was there before.
    for (int32_t i = first; i < events.Count(); ++i)
        if (!events.events[i].name.empty()) events.commonEventNameIndex[events.events[i].name] = i;
    // The caller passes arguments to the new event right after this, so its self variables need
    // their room by then.
    Game().variables.MakeRoomForCommonEvents();
    CompileCommonEvents();
    return first < events.Count() ? first : -1;
}

int32_t FindCommonEvent(const Game_Interpreter& self, const std::string& name) {
    if (NamesEventFile(name)) return LoadCommonEvents(self, name);
    const auto& numbers = Game().commonEvents.commonEventNameIndex;
    const auto found = numbers.find(name);
    return found == numbers.end() ? -1 : found->second;
}

// Starts at most one event, the first in map order that is not being erased. The others keep their
// requests for a later pick.
bool StartWaitingEvent(Game_Interpreter& self) {
    for (Game_Event& event : Game().map.events) {
        if (!event.startRequest || event.eraseLeft != -1) continue;
        // An auto-run event keeps its request and so can be picked again as soon as its list ends.
        // With other triggers the request is used up here.
        if (event.TriggerKind() != TriggerAutoRun) {
            event.ClearStartRequest();
            event.FaceForEventStart();
        }
        SharedCommands commands = event.Commands();
        StartInterpreter(self, commands ? commands : EmptyCommandList(), event.id, -1);
        return true;
    }
    return false;
}

} // namespace

// Operands below 600000 are direct: 500012 gives 12. Higher ones count from the running event: in
// event 7, 600102 gives 9 and 600095 gives 2. Only relative results are clamped to the existing
// events, so callers must check the number against the count.
int32_t CommonEventNumber(int32_t runningEvent, int32_t operand) {
    if (operand < 600'000) return operand - FirstCommonEvent;
    const int64_t relative = int64_t(operand) - 600'100 + runningEvent;
    return int32_t(std::clamp<int64_t>(relative, 0, Game().commonEvents.Count() - 1));
}

// Called when the main interpreter has no running list. It may return without starting anything.
void PickNextEvent(Game_Interpreter& self) {
    if (Game().map.refreshRequest) Game().map.RefreshEvents();

    int32_t& reserved = Game().session.plans.reservedCommonEvent;
    if (const CommonEvent* event = Game().commonEvents.Find(reserved)) {
        // The slot is emptied as the event starts, so one reservation runs once.
        StartInterpreter(self, event->commands, self.mapEventId, std::exchange(reserved, -1));
        return;
    }
    reserved = -1;
    if (StartWaitingEvent(self)) return;
    // Reached only when no map event was started. The first event in the list whose condition
    // holds wins, and it wins again on the next pick if nothing has changed.
    for (int32_t number : self.autoRunEvents) {
        const CommonEvent* event = Game().commonEvents.Find(number);
        if (event && event->TestCommonEventCondition())
            return StartInterpreter(self, event->commands, -1, number);
    }
}

// A refused or failed call counts as a finished command too, so the calling script goes on with
// its next line.
bool CmdCallEvent(Game_Interpreter& self, const EventCommand& command) {
    const int32_t event = ReadIntOperand(self, command.arg(1));
    if (event < FirstCommonEvent) {
        // For a map event argument 2 is the page operand; for a common event the same argument is
        // the word that `CallArguments` takes apart.
        CallMapEvent(self, event, ReadIntOperand(self, command.arg(2)));
        return true;
    }
    const int32_t number = CommonEventNumber(self.commonEventId, event);
    if (number >= Game().commonEvents.Count())
        ReportAuthorError(ReRuv::FormatText(GetMessageText("存在しないコモンEv%dを呼び出そうとしました"),
                                            event % FirstCommonEvent));
    else if (IsTooDeep(self))
        ReportRefusedCall(EventTitle(number));
    else
        CallCommonEvent(self, command, number);
    return true;
}

bool CmdCallCommonEventByName(Game_Interpreter& self, const EventCommand& command) {
    std::string name = command.text(0);
    // Bit 8 of the argument word says that the name contains codes to be compiled before the
    // search.
    if (command.arg(2) >> 8 & 1) name = CompileText(self, name, MessageMode::ValuesOnly);
    const int32_t number = FindCommonEvent(self, name);
    if (number < 0) return true;
    if (IsTooDeep(self))
        ShowRuntimeError(
            GetMessageText("コモン挿入：500階層以上呼び出そうとしています！処理を見直してください。"),
            ExecutionPointText());
    else
        CallCommonEvent(self, command, number);
    return true;
}

// Nothing runs here. A common event waits in a single slot, where a later reservation replaces an
// earlier one, and a map event only gets a start request. Negative map event numbers are ignored,
// unlike in `CallMapEvent`.
bool CmdReserveEvent(Game_Interpreter& self, const EventCommand& command) {
    const int32_t event = ReadIntOperand(self, command.arg(1));
    if (event >= FirstCommonEvent) {
        const int32_t number = CommonEventNumber(self.commonEventId, event);
        if (number < Game().commonEvents.Count()) Game().session.plans.reservedCommonEvent = number;
        return true;
    }
    const int32_t page = ReadIntOperand(self, command.arg(2));
    Game_Event* found = event >= 0 ? Game().map.FindEvent(event) : nullptr;
    if (found && found->source && int32_t(found->source->pages.size()) > page) found->RequestStart();
    return true;
}

} // namespace Tarnel
