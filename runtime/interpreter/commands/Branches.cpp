// Branches, loops and jumps whose operands or names must be read each time. The dispatcher runs all others
// itself.
#include "runtime/base/TextConversion.h"
#include "runtime/data/Comparison.h"
#include "runtime/interpreter/CommandCodes.h"
#include "runtime/interpreter/Commands.h"
#include "runtime/interpreter/Interpreter.h"
#include "runtime/interpreter/Operands.h"

#include <algorithm>

namespace Tarnel {
namespace {

// Operation 0 tests for equal, 1 for different, 2 for `right` anywhere in `left` and 3 for `left`
// beginning with `right`. Other numbers never hold.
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
    // The number of the first condition that holds is kept per indent, so nested branches don't
    // overwrite each other. 0 means that none held.
    int32_t& state = self.branchStates[command.indent];
    state = 0;
    // The count is in the low four bits, so at most 15 conditions are read: 0x13 gives 3.
    const int count = command.arg(1) & 15;
    for (int k = 1; k <= count && state == 0; ++k) {
        // Each condition takes three arguments, left, right and flags: the first uses 2 to 4, the
        // second 5 to 7. Flag 16 makes the right side a plain number, so flags 18 mean comparison
        // 2 with a number.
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
        // The low 24 bits are the left address, the next four tell whether the right side is an
        // operand, and the top four are the operation. 0x21000005 compares operand 5 with another
        // operand by operation 2. Unsigned, the shift brings in no sign bits.
        const uint32_t spec = uint32_t(command.arg(2 + k));
        const std::string left = ReadStringOperand(self, int32_t(spec & 0xFFFFFF));
        const std::string right =
            spec >> 24 & 15 ? ReadStringOperand(self, command.arg(2 + count + k)) : command.text(k);
        if (CompareTexts(int(spec >> 28), left, CompileText(self, right))) state = k + 1;
    }
    return true;
}

bool CmdLoopCount(Game_Interpreter& self, const EventCommand& command) {
    const int32_t behind = self.CurrentInstruction().target;
    const int32_t count = ReadIntOperand(self, command.arg(1));
    if (ReadIntOperand(self, command.arg(1)) > 0) // read twice on purpose: a random count is drawn again
        self.loops.Enter(count - 1);
    else
        self.line = behind - 1;
    return true;
}

bool CmdJumpToLabel(Game_Interpreter& self, const EventCommand& command) {
    const auto compiled = [&](const std::string& name) {
        return IsFixedName(name) ? name : CompileText(self, name);
    };
    const std::string name = compiled(command.text(0));
    const CommandList& list = self.Commands();
    // Label names are compiled at the time of the jump, so a name containing codes matches by its
    // present text. The first of several equal labels wins.
    const auto label = std::ranges::find_if(list, [&](const EventCommand& each) {
        return each.code() == CommandLabel && compiled(each.text(0)) == name;
    });
    // Without a matching label the script simply goes on.
    if (label == list.end()) return true;
    const auto line = int32_t(label - list.begin());
    // This needs the old line as well as the new one, so it comes before the assignment.
    self.loops.Jump(self.list->loops, self.line, line);
    self.line = line;
    return true;
}

} // namespace Tarnel
