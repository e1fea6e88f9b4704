/*
 * Indexes a command list by indent, loop end and label, so that the target of a jump or branch is
 * found by a search in sorted lines and not by a scan. It also notes the innermost loop around
 * each line, which lets `LoopStack::Jump` bring the open loops in line with a jump's target.
 */
#include "runtime/interpreter/ListStructure.h"

#include "runtime/interpreter/CommandCodes.h"

#include <algorithm>

namespace Tarnel {
namespace {

bool StartsLoop(int32_t code) { return code == CommandLoopStart || code == CommandLoopCount; }

} // namespace

ListStructure::ListStructure(const CommandList& commands) : list(commands) {
    for (int32_t line = 0; line < std::ssize(list); ++line) {
        const EventCommand& command = list[line];
        if (command.indent >= indents.size()) indents.resize(command.indent + 1);
        Indent& indent = indents[command.indent];
        indent.lines.push_back(line);
        if (command.code() == CommandLoopEnd) indent.loopEnds.push_back(line);
        if (command.code() != CommandLabel) continue;
        const std::string& name = command.text(0);
        // The first of several equal labels is kept.
        labels.try_emplace(name, line);
        if (!IsFixedName(name)) firstMadeLabel = std::min(firstMadeLabel, line);
    }
}

int32_t ListStructure::NextOfIndent(int32_t line, uint8_t indent) const {
    const std::vector<int32_t>& lines = indents[indent].lines;
    const auto next = std::ranges::upper_bound(lines, line);
    return next == lines.end() ? int32_t(list.size()) - 1 : *next;
}

int32_t ListStructure::PreviousOfIndent(int32_t line, uint8_t indent) const {
    const std::vector<int32_t>& lines = indents[indent].lines;
    const auto next = std::ranges::lower_bound(lines, line);
    return next == lines.begin() ? 0 : next[-1];
}

std::optional<int32_t> ListStructure::FindLoopEnd(int32_t line, uint8_t indent) const {
    const std::vector<int32_t>& ends = indents[indent].loopEnds;
    const auto next = std::ranges::upper_bound(ends, line);
    // A loop end on the very last line counts as none.
    if (next == ends.end() || *next == std::ssize(list) - 1) return std::nullopt;
    return *next;
}

std::optional<BranchBlock> ListStructure::FindBranchBlock(int32_t condition) const {
    const uint8_t indent = list[condition].indent;
    BranchBlock block{.end = NextOfIndent(condition, indent)};
    for (; IsCase(list[block.end].code()) && block.end < std::ssize(list) - 1;
         block.end = NextOfIndent(block.end, indent))
        block.cases.push_back(block.end);
    const bool beginsAtOnce = (block.cases.empty() ? block.end : block.cases.front()) == condition + 1;
    // `NextOfIndent` falls back on the last line, which may have another code or indent, so both
    // are checked.
    if (!beginsAtOnce || list[block.end].code() != CommandBranchEnd || list[block.end].indent != indent)
        return std::nullopt;
    return block;
}

std::optional<int32_t> ListStructure::FindLabel(std::string_view name) const {
    const auto label = labels.find(name);
    if (label == labels.end()) return std::nullopt;
    return label->second;
}

LoopNesting::LoopNesting(const CommandList& list) : lines(list.size()) {
    int32_t loop = -1;
    for (int32_t line = 0; line < std::ssize(list); ++line) {
        const int32_t code = list[line].code();
        lines[line] = {loop, code == CommandLoopStart ? EndlessLoop : 0};
        if (StartsLoop(code))
            loop = line;
        else if (code == CommandLoopEnd && loop != -1)
            loop = Around(loop);
    }
}

// Strips the larger start line until both sides meet in a common loop or at -1. From loop 3 inside
// loop 1 to loop 10, it leaves 3 and 1, then enters 10. A jump within one loop changes nothing.
void LoopStack::Jump(const LoopNesting& loops, int32_t from, int32_t to) {
    std::vector<int32_t> entered; // the innermost first
    for (int32_t left = loops.Around(from), inside = loops.Around(to); left != inside;) {
        if (left > inside) { // a loop begins behind those around it
            Leave();
            left = loops.Around(left);
        } else {
            entered.push_back(inside);
            inside = loops.Around(inside);
        }
    }
    // Taken from the back, so outer loops are entered before inner ones.
    while (!entered.empty()) {
        Enter(loops.FurtherPasses(entered.back()));
        entered.pop_back();
    }
}

} // namespace Tarnel
