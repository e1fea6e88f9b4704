#include "runtime/interpreter/ListStructure.h"

#include "runtime/interpreter/CommandCodes.h"

#include <algorithm>

namespace Tarnel {
namespace {

// Lines of the loop commands that are open at a line, the outermost first.
std::vector<int32_t> OpenLoops(const CommandList& list, int32_t line) {
    std::vector<int32_t> loops;
    for (int32_t i = 0; i < line; ++i) {
        const int32_t code = list[i].code();
        if (code == CommandLoopStart || code == CommandLoopCount)
            loops.push_back(i);
        else if (code == CommandLoopEnd && !loops.empty())
            loops.pop_back();
    }
    return loops;
}

} // namespace

int32_t NextOfIndent(const CommandList& list, int32_t line, uint8_t indent) {
    const int32_t last = int32_t(list.size()) - 1;
    do ++line;
    while (line < last && list[line].indent != indent);
    return std::min(line, last);
}

int32_t PreviousOfIndent(const CommandList& list, int32_t line, uint8_t indent) {
    do --line;
    while (line > 0 && list[line].indent != indent);
    return std::max(line, 0);
}

std::optional<int32_t> FindLoopEnd(const CommandList& list, int32_t line, uint8_t indent) {
    while (++line < std::ssize(list) - 1)
        if (list[line].code() == CommandLoopEnd && list[line].indent == indent) return line;
    return std::nullopt;
}

std::optional<BranchBlock> FindBranchBlock(const CommandList& list, int32_t condition) {
    const uint8_t indent = list[condition].indent;
    BranchBlock block{.end = NextOfIndent(list, condition, indent)};
    for (; IsCase(list[block.end].code()) && block.end < std::ssize(list) - 1;
         block.end = NextOfIndent(list, block.end, indent))
        block.cases.push_back(block.end);
    const bool beginsAtOnce = (block.cases.empty() ? block.end : block.cases.front()) == condition + 1;
    if (!beginsAtOnce || list[block.end].code() != CommandBranchEnd || list[block.end].indent != indent)
        return std::nullopt;
    return block;
}

void LoopStack::Follow(const LabelJump& jump) {
    for (int32_t i = 0; i < jump.loopsLeft; ++i) Leave();
    for (const int32_t furtherPasses : jump.loopsEntered) Enter(furtherPasses);
}

std::optional<LabelJump> FindLabel(const CommandList& list, int32_t from,
                                   const std::function<bool(const std::string&)>& matches) {
    const auto label = std::find_if(list.begin(), list.end(), [&](const EventCommand& command) {
        return command.code() == CommandLabel && matches(command.text(0));
    });
    if (label == list.end()) return std::nullopt;

    LabelJump jump{.line = int32_t(label - list.begin())};
    const std::vector<int32_t> before = OpenLoops(list, from), after = OpenLoops(list, jump.line);
    const auto [left, entered] = std::mismatch(before.begin(), before.end(), after.begin(), after.end());
    jump.loopsLeft = int32_t(before.end() - left);
    for (auto loop = entered; loop != after.end(); ++loop)
        jump.loopsEntered.push_back(list[*loop].code() == CommandLoopStart ? EndlessLoop : 0);
    return jump;
}

} // namespace Tarnel
