// How the commands of a list belong together: blocks by their indents, loops by their ends, labels by their
// names.
#pragma once

#include "runtime/data/EventCommand.h"

#include <optional>
#include <string_view>
#include <unordered_map>

namespace Tarnel {

// The lines of the cases behind a condition, and of their end.
struct BranchBlock {
    std::vector<int32_t> cases;
    int32_t end = 0;
};

// Answers for every line of a list without a walk through the whole of it. The list must outlive it.
class ListStructure {
public:
    explicit ListStructure(const CommandList& list);

    // The next or the previous command of this indent, which some line has; the last or the first line when
    // there is none.
    int32_t NextOfIndent(int32_t line, uint8_t indent) const;
    int32_t PreviousOfIndent(int32_t line, uint8_t indent) const;

    std::optional<int32_t> FindLoopEnd(int32_t line, uint8_t indent) const; // the next one
    std::optional<BranchBlock> FindBranchBlock(int32_t condition) const;    // nothing when it is not whole

    // The first label of this name, as it is written.
    std::optional<int32_t> FindLabel(std::string_view name) const;
    int32_t FirstMadeLabel() const { return firstMadeLabel; } // whose name holds values

private:
    struct Indent {
        std::vector<int32_t> lines, loopEnds; // rising
    };

    const CommandList& list;
    std::vector<Indent> indents;
    std::unordered_map<std::string_view, int32_t> labels;
    int32_t firstMadeLabel = INT32_MAX;
};

// For each line, the loops that lie around it.
class LoopNesting {
public:
    LoopNesting() = default;
    explicit LoopNesting(const CommandList& list);

    // The first line of the innermost one, or -1. That of a loop's first line is the next loop outwards.
    int32_t Around(int32_t line) const { return lines[size_t(line)].loop; }
    // For a jump into the loop that begins here.
    int32_t FurtherPasses(int32_t loop) const { return lines[size_t(loop)].furtherPasses; }

private:
    struct Line {
        int32_t loop = -1, furtherPasses = 0;
    };
    std::vector<Line> lines;
};

// Names may hold values. Most don't, and need no compiling.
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
