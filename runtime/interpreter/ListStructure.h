// How the commands of a list belong together: blocks by their indents, loops by their ends, labels by their
// names.
#pragma once

#include "runtime/data/EventCommand.h"

#include <functional>
#include <optional>
#include <string_view>

namespace Tarnel {

// The next or the previous command of this indent; the last or the first line when there is none.
int32_t NextOfIndent(const CommandList& list, int32_t line, uint8_t indent);
int32_t PreviousOfIndent(const CommandList& list, int32_t line, uint8_t indent);

std::optional<int32_t> FindLoopEnd(const CommandList& list, int32_t line, uint8_t indent); // the next one

// The lines of a condition's cases and of the command that ends them. Nothing when the block is incomplete.
struct BranchBlock {
    std::vector<int32_t> cases;
    int32_t end = 0;
};
std::optional<BranchBlock> FindBranchBlock(const CommandList& list, int32_t condition);

// Where a jump to a label leads, and which loops it leaves and enters on the way.
struct LabelJump {
    int32_t line = 0;
    int32_t loopsLeft = 0;
    std::vector<int32_t> loopsEntered; // the further passes of each, the outermost first
};

// The jump from a line to the first matching label.
std::optional<LabelJump> FindLabel(const CommandList& list, int32_t from,
                                   const std::function<bool(const std::string&)>& matches);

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
    void Follow(const LabelJump& jump);
    void Clear() { counts.clear(); }

private:
    std::vector<int32_t> counts;
};

} // namespace Tarnel
