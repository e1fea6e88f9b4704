// The one loop that runs all lists. It follows calls of common events into the event and back.
#include "library/core/LibraryState.h"
#include "library/core/Time.h"
#include "platform/desktop/WindowEvents.h"
#include "platform/system/Files.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/base/Session.h"
#include "runtime/base/Shutdown.h"
#include "runtime/data/Comparison.h"
#include "runtime/data/Database.h"
#include "runtime/interpreter/Arithmetic.h"
#include "runtime/interpreter/DatabaseOperations.h"
#include "runtime/interpreter/EventCalls.h"
#include "runtime/interpreter/ScriptState.h"
#include "runtime/map/GameMap.h"

#include <algorithm>
#include <utility>

namespace Tarnel {
namespace {

template <int Assignment, int Calculation>
void Compute(const Instruction& now) {
    const int32_t value = Calculate(Calculation, *now.left, *now.right, now.fast);
    *now.cell = Assign(Assignment, *now.cell, value, now.fast);
}

// The cell of a database access; null when its entry doesn't exist.
int32_t* DatabaseCell(const Instruction& now) {
    return *now.left <= LargestDataNumber ? now.database->IntSlot(now.type, *now.left, now.slot) : nullptr;
}

// Commands that save or work with files take long, so a script without a wait could run for hours. Once a
// frame has lasted a second, the player can close the window between two commands. The script may be about to
// save, so it has ten more seconds to get to the end of its frame.
void ServeWindow() {
    constexpr int64_t Patience = 1'000'000, TimeToSave = 10'000'000; // microseconds
    constexpr uint32_t LookEvery = 8; // commands; many are done sooner than a clock is read
    ScriptState& scripts = Scripts();
    const uint64_t files = Platform::OpenedFileCount(); // a single large file takes seconds
    const bool hasUsedFile = std::exchange(scripts.openedFiles, files) != files;
    if (++scripts.commandsHandled % LookEvery != 0 && !hasUsedFile) return;
    const int64_t now = int64_t(ReRuv::GetSystemMicroseconds());
    if (now - std::max(scripts.windowServed, Game().values.passTimeHistory[0]) < Patience) return;
    scripts.windowServed = now;
    if (ReRuv::ProcessWindowMessages() == 0) return;
    Platform::CollectWindowEvents(); // or the desktop would take the player for dead
    if (scripts.windowClosed == 0) scripts.windowClosed = now;
    if (now - scripts.windowClosed >= TimeToSave) QuitProgram();
}

// Keeps the current line and the step counter itself and writes them back only before it calls a command's
// function. Every member is inlined, so that the object lives in registers.
class Dispatcher {
public:
    explicit Dispatcher(Game_Interpreter& first) : self(&first) { GoTo(first.line); }

    [[gnu::always_inline]] CommandsRun Run() {
        for (;;) {
            const Instruction& now = *next++;
            if (!RunInstruction(now)) [[unlikely]] {
                if (const std::optional<bool> done = RunCommand(now)) return {self, *done};
            }
            if (--stepsLeft <= 0) [[unlikely]] {
                StandAt(next->line - 1);
                return {self, true};
            }
        }
    }

private:
    // False when the instruction needs its command's function.
    [[gnu::always_inline]] bool RunInstruction(const Instruction& now) {
        switch (now.op) {
        case Op::Command: return false;
        case Op::Jump: Jump(now.target); break;
        case Op::Condition:
            self->branchStates[now.indent] = NoCase;
            if (Compare(now.operation, *now.left, *now.right))
                Jump(now.number);
            else
                Jump(now.target);
            break;
        case Op::Case:
            if (self->branchStates[now.indent] != now.number)
                Jump(now.target);
            else
                self->branchStates[now.indent] = NoCase;
            break;
        case Op::LastCase:
            if (std::exchange(self->branchStates[now.indent], NoCase) != now.number) Jump(now.target);
            break;
        case Op::BranchEnd: self->branchStates[now.indent] = NoCase; break;
        case Op::LoopStart:
            if (*now.left > 0)
                self->loops.Enter(*now.left - 1);
            else
                Jump(now.target);
            break;
        case Op::LoopEnd:
            if (self->loops.NextPass()) Jump(now.target);
            break;
        case Op::LoopBreak:
            self->loops.Leave();
            Jump(now.target);
            break;
        case Op::LoopContinue: Jump(self->loops.NextPass() ? now.target : now.number); break;
        case Op::JumpToLabel:
            self->loops.Jump(self->list->loops, now.line, now.target - 1);
            Jump(now.target);
            break;
        case Op::Call: return Call(now);
        case Op::End: return Return();
        case Op::ReadDatabase: return Access(now, now.cell, DatabaseCell(now));
        case Op::WriteDatabase: return Access(now, DatabaseCell(now), now.right);
        case Op::Calculate:
            *now.cell = NewValue(VariableOptions(now.number), *now.cell, *now.left, *now.right, now.fast);
            break;
        case Op::SetSum: Compute<AssignSet, CalculateSum>(now); break;
        case Op::SetDifference: Compute<AssignSet, CalculateDifference>(now); break;
        case Op::SetProduct: Compute<AssignSet, CalculateProduct>(now); break;
        case Op::AddSum: Compute<AssignAdd, CalculateSum>(now); break;
        case Op::AddDifference: Compute<AssignAdd, CalculateDifference>(now); break;
        case Op::AddProduct: Compute<AssignAdd, CalculateProduct>(now); break;
        case Op::SubtractSum: Compute<AssignSubtract, CalculateSum>(now); break;
        case Op::SubtractDifference: Compute<AssignSubtract, CalculateDifference>(now); break;
        case Op::SubtractProduct: Compute<AssignSubtract, CalculateProduct>(now); break;
        case Op::MultiplySum: Compute<AssignMultiply, CalculateSum>(now); break;
        case Op::MultiplyDifference: Compute<AssignMultiply, CalculateDifference>(now); break;
        case Op::MultiplyProduct: Compute<AssignMultiply, CalculateProduct>(now); break;
        default: __builtin_unreachable();
        }
        return true;
    }

    // Nothing when the loop goes on; else the value of `CommandsRun::done`.
    [[gnu::always_inline]] std::optional<bool> RunCommand(const Instruction& now) {
        StandAt(now.line);
        if (now.op == Op::End) return FinishCommandList(*self);
        const SharedList list = self->list; // keeps the list alive: a report may end every script
        const bool done = now.command->run(*self, (*list->source)[now.line]);
        ServeWindow();
        if (now.command->kind == KnownCommand::Returns) return done;
        if (!self->IsRunning() || self->list != list) return false;
        if (Game().values.sceneResetPending || !Scripts().lists.IsCurrent(*list)) return true;
        if (!ScriptsRunFreely()) openCalls = 0, deepest = -1;
        stepsLeft = CommandStepLimit - Game().scripts.commandStepCounter;
        Jump(self->line + 1);
        return std::nullopt;
    }

    [[gnu::always_inline]] bool Call(const Instruction& now) {
        const PreparedCall& call = self->list->calls[now.number];
        if (!*call.callee || self->nesting > deepest) return false;
        for (const PreparedCall::Copy& argument : call.arguments) *argument.to = *argument.from;
        self->line = now.line + 1;
        self->returnTarget = call.returnTarget;
        self->returnSource = call.returnSource;
        self->openCall = &call;
        self = &self->CallCommonEvent(*call.callee, mapId);
        GoTo(0);
        ++openCalls;
        --stepsLeft;
        return true;
    }

    // Returns only from calls that this loop made: their callers wait for nothing, and the prepared cells are
    // still valid.
    [[gnu::always_inline]] bool Return() {
        if (openCalls == 0) return false;
        --openCalls;
        self = &self->ReturnToCaller();
        const PreparedCall::Copy& answer = self->openCall->answer;
        if (answer.to) *answer.to = *answer.from;
        GoTo(self->line);
        return true;
    }

    static bool Access(const Instruction& now, int32_t* to, const int32_t* from) {
        if (!to || !from) return false;
        *to = now.operation == AssignSet ? *from : OperateOnCell(now.operation, *to, *from, now.fast);
        return true;
    }

    void Jump(int32_t line) { next = instructions + line; }

    void GoTo(int32_t line) {
        instructions = self->list->instructions.data();
        Jump(line);
    }

    [[gnu::always_inline]] void StandAt(int32_t line) {
        self->line = line;
        Game().executionPoint = {self, self->mapEventId, self->commonEventId, line};
        Game().scripts.commandStepCounter = CommandStepLimit - stepsLeft;
    }

    Game_Interpreter* self;
    const Instruction *instructions, *next;
    int32_t stepsLeft = CommandStepLimit - Game().scripts.commandStepCounter;
    // While something holds up the scripts, `deepest` is -1 and calls and returns are left to
    // `RunInterpreter`.
    int32_t openCalls = 0, deepest = ScriptsRunFreely() ? DeepestCall : -1;
    const int32_t& mapId = Game().map.mapId;
};

} // namespace

CommandsRun ExecuteCommand(Game_Interpreter& self) {
    if (Game().scripts.commandStepCounter >= CommandStepLimit || Game().values.sceneResetPending) {
        --self.line;
        return {&self, true};
    }
    PreparedLists& lists = Scripts().lists;
    if (!lists.IsCurrent(*self.list)) self.list = lists.Find(self.list->source, self.list->owner);
    if (size_t(self.line) > self.Commands().size()) return {&self, FinishCommandList(self)};
    return Dispatcher(self).Run();
}

} // namespace Tarnel
