/*
 * Works out in advance where each command of a list goes on, so that running it needs no search
 * for cases, loop ends or fixed labels. `Run` first gives every line an instruction that calls the
 * command's function; then the step for its code replaces that where it can. A step that returns
 * early leaves the function call in place, which is how incomplete blocks and values without a
 * cell are handled. Idle commands are joined last, because that depends on what the other steps
 * have made of the lines.
 */
#include "runtime/interpreter/Preparation.h"

#include "runtime/base/GameGlobals.h"
#include "runtime/interpreter/CommandCodes.h"

#include <algorithm>

namespace Tarnel {

void Preparation::Run() {
    const int32_t count = int32_t(list.size());
    result.loops = LoopNesting(list);
    // Instruction n belongs to line n, so line numbers serve as jump targets. Extra instructions
    // may only be added behind these.
    for (int32_t line = 0; line < count; ++line)
        result.instructions.push_back(
            {.indent = list[line].indent, .line = line, .command = FindCommand(list[line].code())});
    result.instructions.push_back({.op = Op::End, .line = count}); // a damaged list may lack its end command
    // Goes upwards because a condition must be prepared before its cases, which it may turn into
    // jumps.
    for (int32_t line = 0; line < count; ++line) Prepare(line);
    PrepareIdleRuns();
}

void Preparation::Prepare(int32_t line) {
    switch (list[line].code()) {
    case EndOfCommands:
    case CommandExitEvent: result.instructions[line].op = Op::End; break;
    case CommandConditionNumber: PrepareCondition(line); break;
    case CommandCase:
    case CommandSpecialCase:
    case CommandElseCase:
    case CommandCancelCase: PrepareCase(line); break;
    case CommandBranchEnd: result.instructions[line].op = Op::BranchEnd; break;
    case CommandLoopStart:
    case CommandLoopCount: PrepareLoopStart(line); break;
    case CommandLoopBreak:
    case CommandLoopContinue: PrepareLoopJump(line); break;
    case CommandLoopEnd:
        SetJump(line, Op::LoopEnd, structure.PreviousOfIndent(line, list[line].indent) + 1);
        break;
    case CommandJumpToLabel: PrepareLabelJump(line); break;
    case CommandVariableOperation: PrepareArithmetic(line); break;
    case CommandDatabaseAccess: PrepareDatabaseAccess(line); break;
    case CommandCallEvent:
    case CommandCallByName: PrepareCall(line); break;
    }
}

void Preparation::SetJump(int32_t line, Op op, int32_t target) {
    result.instructions[line].op = op;
    result.instructions[line].target = target;
}

// Branches.

// Each test jumps straight into its case or to the next test.
void Preparation::PrepareCondition(int32_t line) {
    const EventCommand& command = list[line];
    // The low four bits give the number of tests, at most 15.
    const int32_t count = command.arg(1) & 15;
    const std::optional<BranchBlock> block = structure.FindBranchBlock(line);
    if (!block || count == 0) return;
    // The first line of the body for a branch state. State 0 means that no test held. A state
    // without a case leads behind the block's end.
    const auto bodyOf = [&](int32_t state) {
        const auto found = std::ranges::find(block->cases, state, [&](int32_t i) { return list[i].arg(1); });
        return (found == block->cases.end() ? block->end : *found) + 1;
    };

    // Copies of the line's own instruction, so that each test keeps its line, indent and function.
    std::vector<Instruction> tests(count, result.instructions[line]);
    for (int32_t k = 1; k <= count; ++k) {
        // Test k takes arguments 3k - 1, 3k and 3k + 1: the second one uses 5, 6 and 7. Flag 16
        // makes the right side a plain number even if it looks like an address.
        const int32_t flags = command.arg(3 * k + 1);
        Instruction& test = tests[k - 1];
        test.op = Op::Condition;
        test.operation = flags & 15;
        test.left = Value(command, 3 * k - 1);
        test.right = Value(command, 3 * k, flags & 16);
        test.number = bodyOf(k);
        // The first test stays on the line and the others are appended below. With 21 instructions
        // so far and three tests, the first fails to 21, the second to 22 and the third to the
        // body of state 0. This holds only while nothing is added inside the loop.
        test.target = k == count ? bodyOf(0) : int32_t(result.instructions.size()) + k - 1;
        // One value without a cell leaves the whole condition to its function. Nothing has been
        // written to the result yet.
        if (!test.left || !test.right) return;
    }
    result.instructions[line] = tests.front();
    result.instructions.insert(result.instructions.end(), tests.begin() + 1, tests.end());
    // In the standard form the cases go on testing the branch state. After a jump to a label inside a case it
    // decides whether the next case runs.
    if (!fastForm) return;
    // Reaching the head of a case means that the body before it has ended, so the jump leaves the
    // block.
    for (const int32_t start : block->cases) SetJump(start, Op::Jump, block->end + 1);
}

void Preparation::PrepareCase(int32_t line) {
    if (result.instructions[line].op != Op::Command) return; // already prepared with its condition
    const uint8_t indent = list[line].indent;
    // Without a later command of this indent the search gives the last line, which may be this
    // one. The maximum keeps the target ahead.
    const int32_t next = std::max(structure.NextOfIndent(line, indent), line + 1);
    const bool isLast =
        next < std::ssize(list) && list[next].code() == CommandBranchEnd && list[next].indent == indent;
    SetJump(line, isLast ? Op::LastCase : Op::Case, next + isLast);
    result.instructions[line].number = list[line].arg(1);
    result.caseIndents = std::max(result.caseIndents, indent + 1);
}

// Loops and labels.

void Preparation::PrepareLoopStart(int32_t line) {
    Instruction& start = result.instructions[line];
    // A pointer in both cases: a count from a variable is read when the loop starts, not now.
    start.left = list[line].code() == CommandLoopStart ? &EndlessLoop : Value(list[line], 1);
    start.target = structure.FindLoopEnd(line, start.indent).value_or(line) + 1;
    if (start.left) start.op = Op::LoopStart;
}

void Preparation::PrepareLoopJump(int32_t line) {
    const int32_t loop = result.loops.Around(line);
    // Outside of a loop the command just goes on with the next line.
    if (loop == -1) return SetJump(line, Op::Jump, line + 1);
    const uint8_t indent = list[loop].indent;
    const int32_t behind = structure.FindLoopEnd(line, indent).value_or(line) + 1;
    if (list[line].code() == CommandLoopBreak) return SetJump(line, Op::LoopBreak, behind);
    SetJump(line, Op::LoopContinue, structure.PreviousOfIndent(line, indent) + 1);
    result.instructions[line].number = behind;
}

// In the standard form a label whose name contains values may turn out to match at run time. The
// jump is therefore fixed only if the label found comes before the first of those; otherwise the
// function searches.
void Preparation::PrepareLabelJump(int32_t line) {
    const std::string& name = list[line].text(0);
    const std::optional<int32_t> label = structure.FindLabel(name);
    if (!label) return;
    // The fast form compares the names without filling in values.
    const bool isFixed = fastForm ? name.find('\\') == std::string::npos
                                  : IsFixedName(name) && *label < structure.FirstMadeLabel();
    if (isFixed) SetJump(line, Op::JumpToLabel, *label + 1);
}

// Commands that do nothing, such as comments.

bool Preparation::IsIdle(int32_t line) const {
    const Instruction& instruction = result.instructions[line];
    if (instruction.op != Op::Command) return false;
    // No function is known for this code.
    if (!instruction.command) return true;
    const int32_t code = list[line].code();
    const bool isForAuthors = code == CommandClearDebugText ||
                              (code == CommandDebugText && !list[line].text(0).starts_with("MessageBox:"));
    return isForAuthors && fastForm && !Game().values.testPlayFlag;
}

// Idle commands in a row become one jump to the next command that does something.
void Preparation::PrepareIdleRuns() {
    for (int32_t line = int32_t(list.size()) - 1; line >= 0; --line) {
        const Instruction& next = result.instructions[line + 1];
        if (IsIdle(line)) SetJump(line, Op::Jump, next.op == Op::Jump ? next.target : line + 1);
    }
}

} // namespace Tarnel
