// How the commands of a list belong together: blocks by their indents, loops by their ends, labels by their
// names.
#pragma once

#include "runtime/data/EventCommand.h"

#include <optional>
#include <string_view>
#include <unordered_map>

namespace Tarnel {

// The lines of a condition's cases and of the command that ends them.
struct BranchBlock {
    std::vector<int32_t> cases;
    int32_t end = 0;
};

// Finds what belongs together in a command list without a search through all of it. The list must live
// longer.
class ListStructure {
public:
    explicit ListStructure(const CommandList& list);

    // The next or the previous command of this indent; the last or the first line when there is none. At
    // least one line must have the indent.
    int32_t NextOfIndent(int32_t line, uint8_t indent) const;
    int32_t PreviousOfIndent(int32_t line, uint8_t indent) const;

    std::optional<int32_t> FindLoopEnd(int32_t line, uint8_t indent) const; // the next one
    std::optional<BranchBlock> FindBranchBlock(int32_t condition) const;    // nothing when it is incomplete

    // The first label with exactly this name.
    std::optional<int32_t> FindLabel(std::string_view name) const;
    int32_t FirstMadeLabel() const { return firstMadeLabel; } // the first whose name contains values

private:
    struct Indent {
        std::vector<int32_t> lines, loopEnds; // in ascending order
    };

    const CommandList& list;
    std::vector<Indent> indents;
    std::unordered_map<std::string_view, int32_t> labels;
    int32_t firstMadeLabel = INT32_MAX;
};

// The loops around each line of a command list.
class LoopNesting {
public:
    LoopNesting() = default;
    explicit LoopNesting(const CommandList& list);

    // The first line of the innermost loop around a line, or -1. A loop's first line lies outside of it.
    int32_t Around(int32_t line) const { return lines[size_t(line)].loop; }
    // The passes that follow the first one when a jump enters the loop that begins at this line.
    int32_t FurtherPasses(int32_t loop) const { return lines[size_t(loop)].furtherPasses; }

private:
    struct Line {
        int32_t loop = -1, furtherPasses = 0;
    };
    std::vector<Line> lines;
};

// False when the name may contain values, which must be filled in at each use.
inline bool IsFixedName(std::string_view name) { return name.find_first_of("\\<\r\x01") == name.npos; }

inline constexpr int32_t EndlessLoop = 2'000'000'000; // passes

// The loops that a script is in, each with the passes that follow the running one. A damaged list may leave
// loops that it never entered.
class LoopStack {
public:
    void Enter(int32_t furtherPasses) { counts.push_back(furtherPasses); }
    void Leave() {
        if (!counts.empty()) counts.pop_back();
    }
    // Begins another pass of the innermost loop, or leaves it.
    bool NextPass() {
        if (!counts.empty() && counts.back()-- > 0) return true;
        Leave();
        return false;
    }
    void Jump(const LoopNesting& loops, int32_t from, int32_t to); // leaves some and is then inside others
    void Clear() { counts.clear(); }

private:
    std::vector<int32_t> counts;
};

} // namespace Tarnel
