/*
 * Moves the script to a label and makes the loop stacks match the new place, dropping the loops
 * left and adding those entered. Without a matching label the script simply goes on.
 */
#include "runtime/interpreter/Commands.h"
#include "runtime/interpreter/Interpreter.h"
#include "runtime/interpreter/ListStructure.h"
#include "runtime/interpreter/Operands.h"

namespace Tarnel {

bool CmdJumpToLabel(Game_Interpreter& self, const EventCommand& command) {
    // Names may hold values. Most don't, and need no compiling.
    const auto compiled = [&](const std::string& name) {
        return name.find_first_of("\\<\r\x01") == std::string::npos ? name : CompileText(self, name);
    };
    const std::string name = compiled(command.text(0));
    const auto jump = FindLabel(*self.commands, self.line,
                                [&](const std::string& label) { return compiled(label) == name; });
    if (!jump) return true;

    // With three loops open and two left, one is kept. The minimum stops the unsigned subtraction
    // from wrapping. Both stacks must stay equally long.
    const size_t kept = self.loopIndents.size() - std::min<size_t>(jump->loopsLeft, self.loopIndents.size());
    self.loopIndents.resize(kept);
    self.loopCounts.resize(kept);
    for (const LabelJump::Loop& loop : jump->loopsEntered) {
        self.loopIndents.push_back(loop.indent);
        self.loopCounts.push_back(loop.count);
    }
    self.line = jump->line;
    return true;
}

} // namespace Tarnel
