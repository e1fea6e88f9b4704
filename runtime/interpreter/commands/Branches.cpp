#include "runtime/base/TextConversion.h"
#include "runtime/data/Comparison.h"
#include "runtime/interpreter/CommandCodes.h"
#include "runtime/interpreter/Commands.h"
#include "runtime/interpreter/Interpreter.h"
#include "runtime/interpreter/ListStructure.h"
#include "runtime/interpreter/Operands.h"

namespace Tarnel {
namespace {

// The dispatcher goes on with the next line, so the line before the wanted one is set.
void SkipToSameIndent(Game_Interpreter& self, const EventCommand& command) {
    self.line = NextOfIndent(*self.commands, self.line, command.indent) - 1;
}

void PopLoop(Game_Interpreter& self) {
    self.loopIndents.pop_back();
    self.loopCounts.pop_back();
}

void LoopBack(Game_Interpreter& self) {
    if (self.loopIndents.empty()) return;
    --self.loopCounts.back();
    self.line = PreviousOfIndent(*self.commands, self.line, uint8_t(self.loopIndents.back()));
}

void LoopExit(Game_Interpreter& self) {
    if (self.loopIndents.empty()) return;
    const CommandList& list = *self.commands;
    for (size_t line = self.line + 1; line + 1 < list.size(); ++line) {
        if (list[line].code() != CommandLoopEnd || list[line].indent != self.loopIndents.back()) continue;
        self.line = int32_t(line);
        return PopLoop(self);
    }
}

bool CompareTexts(int operation, const std::string& left, const std::string& right) {
    switch (operation) {
    case 0: return left == right;
    case 1: return left != right;
    case 2: return FindInEngineText(left, right) != -1;
    case 3: return FindInEngineText(left, right) == 0;
    default: return false;
    }
}

} // namespace

bool CmdConditionNumber(Game_Interpreter& self, const EventCommand& command) {
    int32_t& state = self.branchStates[command.indent];
    state = 0;
    const int count = command.arg(1) & 15;
    for (int k = 1; k <= count && state == 0; ++k) {
        const int32_t flags = command.arg(3 * k + 1);
        const int32_t left = ReadIntOperand(self, command.arg(3 * k - 1));
        const int32_t right = flags & 16 ? command.arg(3 * k) : ReadIntOperand(self, command.arg(3 * k));
        if (Compare(flags & 15, left, right)) state = k;
    }
    return true;
}

bool CmdConditionString(Game_Interpreter& self, const EventCommand& command) {
    int32_t& state = self.branchStates[command.indent];
    state = 0;
    const int count = command.arg(1) & 15;
    for (int k = 0; k < count && state == 0; ++k) {
        const uint32_t spec = uint32_t(command.arg(2 + k));
        const std::string left = ReadStringOperand(self, int32_t(spec & 0xFFFFFF));
        const std::string right =
            spec >> 24 & 15 ? ReadStringOperand(self, command.arg(2 + count + k)) : command.text(k);
        if (CompareTexts(int(spec >> 28), left, CompileText(self, right))) state = k + 1;
    }
    return true;
}

bool CmdBranchCase(Game_Interpreter& self, const EventCommand& command) {
    int32_t& state = self.branchStates[command.indent];
    if (state == command.arg(1))
        state = NoCase;
    else
        SkipToSameIndent(self, command);
    return true;
}

bool CmdBranchCaseNoJump(Game_Interpreter& self, const EventCommand& command) {
    return CmdBranchCase(self, command);
}

bool CmdBranchEnd(Game_Interpreter& self, const EventCommand& command) {
    self.branchStates[command.indent] = NoCase;
    return true;
}

bool CmdLoopStart(Game_Interpreter& self, const EventCommand& command) {
    self.loopIndents.push_back(command.indent);
    self.loopCounts.push_back(EndlessLoop);
    return true;
}

bool CmdLoopCount(Game_Interpreter& self, const EventCommand& command) {
    self.loopIndents.push_back(command.indent);
    self.loopCounts.push_back(ReadIntOperand(self, command.arg(1)) - 1);
    if (ReadIntOperand(self, command.arg(1)) <= 0) LoopExit(self); // a random count is drawn again
    return true;
}

bool CmdLoopBreak(Game_Interpreter& self, const EventCommand&) {
    LoopExit(self);
    return true;
}

bool CmdLoopContinue(Game_Interpreter& self, const EventCommand&) {
    if (self.loopCounts.empty() || self.loopCounts.back() > 0)
        LoopBack(self);
    else
        LoopExit(self);
    return true;
}

bool CmdLoopEnd(Game_Interpreter& self, const EventCommand& command) {
    if (self.loopCounts.empty()) return true;
    if (self.loopCounts.back() <= 0) {
        PopLoop(self);
        return true;
    }
    --self.loopCounts.back();
    self.line = PreviousOfIndent(*self.commands, self.line, command.indent);
    return true;
}

} // namespace Tarnel
