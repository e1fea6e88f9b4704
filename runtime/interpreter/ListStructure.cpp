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
        jump.loopsEntered.push_back(
            {list[*loop].indent, list[*loop].code() == CommandLoopStart ? EndlessLoop : 0});
    return jump;
}

} // namespace Tarnel
