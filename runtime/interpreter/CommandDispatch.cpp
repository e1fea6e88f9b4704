#include "runtime/base/GameGlobals.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/data/Comparison.h"
#include "runtime/data/Database.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/interpreter/Commands.h"
#include "runtime/interpreter/DatabaseOperations.h"
#include "runtime/interpreter/Interpreter.h"
#include "runtime/interpreter/PreparedList.h"

#include <algorithm>
#include <array>

namespace Tarnel {
namespace {

enum CommandKind : uint8_t {
    Continues, // the next command runs at once
    Returns    // waits and called events are looked at first
};

struct Command {
    int32_t code;
    CommandFunction* run;
    CommandKind kind;
};

bool CmdEndOfList(Game_Interpreter& interpreter, const EventCommand&) {
    return FinishCommandList(interpreter);
}

constexpr Command Commands[] = {
    {EndOfCommands, CmdEndOfList, Returns},
    {101, CmdMessage, Returns},
    {102, CmdChoices, Returns},
    {104, CmdCloseChoices, Returns},
    {105, CmdCloseMessage, Returns},
    {106, CmdDebugText, Continues},
    {107, CmdClearDebugText, Continues},
    {111, CmdConditionNumber, Continues},
    {112, CmdConditionString, Continues},
    {121, CmdVariableOperation, Continues},
    {122, CmdStringOperation, Returns},
    {123, CmdKeyInput, Returns},
    {124, CmdVariableOperationPlus, Continues},
    {125, CmdAutoKeyInput, Continues},
    {126, CmdKeyInputControl, Continues},
    {130, CmdTransfer, Returns},
    {140, CmdSound, Continues},
    {141, CmdSpeechSynthesis, Continues},
    {150, CmdPicture, Continues},
    {151, CmdScreenColor, Returns},
    {160, CmdSetTransition, Returns},
    {161, CmdPrepareTransition, Returns},
    {162, CmdExecuteTransition, Returns},
    {170, CmdLoopStart, Continues},
    {171, CmdLoopBreak, Continues},
    {172, CmdExitEvent, Returns},
    {173, CmdEraseEvent, Returns},
    {174, CmdReturnToTitle, Returns},
    {175, CmdQuitGame, Returns},
    {176, CmdLoopContinue, Continues},
    {177, CmdStillMapView, Returns},
    {178, CmdLiveMapView, Returns},
    {179, CmdLoopCount, Continues},
    {180, CmdWait, Returns},
    {201, CmdMoveRoute, Returns},
    {202, CmdWaitForMoveRoutes, Returns},
    {210, CmdCallEvent, Returns},
    {211, CmdReserveEvent, Returns},
    {213, CmdJumpToLabel, Continues},
    {220, CmdSaveLoad, Returns},
    {221, CmdReadSaveData, Returns},
    {222, CmdWriteSaveData, Returns},
    {230, CmdAllowMoveDuringEvent, Returns},
    {231, CmdForbidMoveDuringEvent, Returns},
    {240, CmdChangeChipSetting, Returns},
    {241, CmdChangeTileSet, Returns},
    {242, CmdFillMapChips, Returns},
    {250, CmdDatabaseAccess, Continues},
    {251, CmdDatabaseCsv, Continues},
    {252, CmdDatabaseInsertRemove, Continues},
    {260, CmdOpenUrl, Returns},
    {270, CmdPartyMember, Returns},
    {280, CmdScreenShake, Returns},
    {281, CmdScrollControl, Returns},
    {290, CmdEffect, Returns},
    {300, CmdCallCommonEventByName, Returns},
    {401, CmdBranchCase, Continues},
    {402, CmdBranchCaseNoJump, Continues},
    {420, CmdBranchCase, Continues},
    {421, CmdBranchCaseNoJump, Continues},
    {498, CmdLoopEnd, Continues},
    {499, CmdBranchEnd, Continues},
    {1000, CmdFileOperation, Continues},
    {1001, CmdRestartGame, Returns},
    {1002, CmdAbortMainEvent, Returns},
    {10001, CmdSystemExtra, Returns},
};

// Places in `Commands` by code, 0 for none: the end command is found by its own test.
constexpr auto CommandPlaces = [] {
    std::array<uint8_t, 1024> places{};
    for (size_t i = 1; i < std::size(Commands); ++i)
        if (Commands[i].code < int32_t(places.size())) places[Commands[i].code] = uint8_t(i);
    return places;
}();

const Command* FindCommand(int32_t code) {
    if (code == EndOfCommands) return &Commands[0];
    if (uint32_t(code) < CommandPlaces.size())
        return CommandPlaces[code] ? &Commands[CommandPlaces[code]] : nullptr;
    const Command& last = Commands[std::size(Commands) - 1];
    return code == last.code ? &last : nullptr;
}

enum class Outcome { GoOn, Done, Again };

// Runs the command at the interpreter's line.
Outcome RunCommand(Game_Interpreter& self, const SharedCommands& list) {
    const EventCommand& command = (*list)[self.line];
    const Command* known = FindCommand(command.code());
    if (!known) return Outcome::GoOn;
    Game().executionPoint.line = self.line;
    const bool done = known->run(self, command);
    if (known->kind == Returns) return done ? Outcome::Done : Outcome::Again;
    // An error report may have ended everything that ran.
    return self.commands == list ? Outcome::GoOn : Outcome::Again;
}

bool RunPlain(Game_Interpreter& self, const SharedCommands& list) {
    int32_t& steps = Interpreters().commandStepCounter;
    for (;;) {
        if (Game().values.titleRestartPending) return --self.line, true;
        if (self.line < 0 || size_t(self.line) >= list->size()) return FinishCommandList(self);
        const Outcome outcome = RunCommand(self, list);
        if (outcome != Outcome::GoOn) return outcome == Outcome::Done;
        if (++steps >= CommandStepLimit) return true;
        ++self.line;
    }
}

void LeaveLoop(Game_Interpreter& self) {
    if (self.loopCounts.empty()) return;
    self.loopCounts.pop_back();
    self.loopIndents.pop_back();
}

// Whether the innermost loop has another pass; it then begins.
bool NextPass(Game_Interpreter& self) {
    if (!self.loopCounts.empty() && self.loopCounts.back() > 0) return --self.loopCounts.back(), true;
    LeaveLoop(self);
    return false;
}

int32_t ConditionTarget(const PreparedList& list, const PreparedConditions& conditions) {
    for (const auto& comparison : conditions.comparisons)
        if (Compare(comparison.operation, list[comparison.left], list[comparison.right]))
            return comparison.target;
    return conditions.otherwise;
}

void ApplyLabelJump(Game_Interpreter& self, const LabelJump& jump) {
    for (int32_t i = 0; i < jump.loopsLeft; ++i) LeaveLoop(self);
    for (const LabelJump::Loop& loop : jump.loopsEntered) {
        self.loopIndents.push_back(loop.indent);
        self.loopCounts.push_back(loop.count);
    }
}

template <int Assignment, int Calculation>
void Calculate(const PreparedList& list, const FastCommand& command) {
    const int32_t left = list[command.left], right = list[command.right];
    const int32_t value = Calculation == 0 ? left + right : Calculation == 1 ? left - right : left * right;
    int32_t& cell = list[command.cell];
    if constexpr (Assignment == 0) cell = value;
    if constexpr (Assignment == 1) cell += value;
    if constexpr (Assignment == 2) cell -= value;
    if constexpr (Assignment == 3) cell *= value;
}

// As `RunPlain`, for a list whose prepared form can be used. Only the commands themselves look at the
// interpreter's line and the step counter, so both are kept here in between.
bool RunPrepared(Game_Interpreter& self, const std::shared_ptr<PreparedList>& prepared) {
    PreparedList& list = *prepared;
    int32_t& steps = Interpreters().commandStepCounter;
    int32_t left = CommandStepLimit - steps;
    int32_t next = self.line;
    const FastCommand* const commands = list.commands.data();
    const auto leave = [&](int32_t line, bool done) {
        self.line = line;
        steps = CommandStepLimit - left;
        return done;
    };

    if (Game().values.titleRestartPending) return leave(next - 1, true);
    for (;;) {
        const int32_t line = next++;
        const FastCommand& command = commands[line];
        switch (command.code) {
        case FastCode::None: {
            leave(line, true);
            const Outcome outcome = RunCommand(self, list.source);
            if (outcome != Outcome::GoOn) return outcome == Outcome::Done;
            left = CommandStepLimit - steps;
            next = self.line + 1;
            if (Game().values.titleRestartPending || !list.FindTables()) {
                ++steps;
                return true;
            }
            break;
        }
        case FastCode::Jump: next = command.target; break;
        case FastCode::BranchEnd: self.branchStates[command.indent] = NoCase; break;
        case FastCode::Case:
            if (self.branchStates[command.indent] == command.number)
                self.branchStates[command.indent] = NoCase;
            else
                next = command.target;
            break;
        case FastCode::Condition:
            self.branchStates[command.indent] = NoCase;
            next = Compare(command.operation, list[command.left], list[command.right]) ? command.number
                                                                                       : command.target;
            break;
        case FastCode::Conditions:
            self.branchStates[command.indent] = NoCase;
            next = ConditionTarget(list, list.conditions[command.number]);
            break;
        case FastCode::LoopStart:
            self.loopIndents.push_back(command.indent);
            self.loopCounts.push_back(command.number);
            break;
        case FastCode::LoopBreak:
            LeaveLoop(self);
            next = command.target;
            break;
        case FastCode::LoopContinue: next = NextPass(self) ? command.target : command.number; break;
        case FastCode::LoopEnd: next = command.target; break;
        case FastCode::CountedLoopEnd:
            if (NextPass(self)) next = command.target;
            break;
        case FastCode::JumpToLabel:
            ApplyLabelJump(self, list.labels[command.number]);
            next = command.target;
            break;
        case FastCode::SetSum: Calculate<0, 0>(list, command); break;
        case FastCode::SetDifference: Calculate<0, 1>(list, command); break;
        case FastCode::SetProduct: Calculate<0, 2>(list, command); break;
        case FastCode::AddSum: Calculate<1, 0>(list, command); break;
        case FastCode::AddDifference: Calculate<1, 1>(list, command); break;
        case FastCode::AddProduct: Calculate<1, 2>(list, command); break;
        case FastCode::SubtractSum: Calculate<2, 0>(list, command); break;
        case FastCode::SubtractDifference: Calculate<2, 1>(list, command); break;
        case FastCode::SubtractProduct: Calculate<2, 2>(list, command); break;
        case FastCode::MultiplySum: Calculate<3, 0>(list, command); break;
        case FastCode::MultiplyDifference: Calculate<3, 1>(list, command); break;
        case FastCode::MultiplyProduct: Calculate<3, 2>(list, command); break;
        case FastCode::DatabaseAccess:
            Game().executionPoint.line = line;
            RunDatabaseAccess(list.databaseAccesses[command.number], list[command.left], list[command.cell]);
            break;
        }
        if (--left <= 0) return leave(next - 1, true);
    }
}

} // namespace

bool ExecuteCommand(Game_Interpreter& self) {
    if (Interpreters().commandStepCounter >= CommandStepLimit) return --self.line, true;
    if (const std::shared_ptr<PreparedList> prepared = self.prepared; prepared && prepared->FindTables())
        return RunPrepared(self, prepared);
    const SharedCommands list = self.commands; // a command may end it
    return RunPlain(self, list);
}

} // namespace Tarnel
