// How commands name the events that they call, and pass values to them.
#pragma once

#include "runtime/data/EventCommand.h"

#include <string_view>

namespace Tarnel {

constexpr int32_t FirstCommonEvent = 500'000; // event operands from here on name common events
constexpr int32_t DeepestCall = 500;

// The number of the common event that an operand names, directly or relative to the running one. There may be
// no such event.
int32_t CommonEventNumber(int32_t runningEvent, int32_t operand);

inline bool NamesEventFile(std::string_view name) { return name.find(".common") != std::string_view::npos; }

// How the arguments of a call are stored in its command.
struct CallArguments {
    explicit CallArguments(const EventCommand& command)
        : word(uint32_t(command.arg(2))), intCount(word & 15), textCount(word >> 4 & 15),
          answerTarget(command.arg(3 + intCount + textCount)) {}

    bool IsWritten(int text) const { return word >> (12 + text) & 1; } // the text is in the command itself
    bool WantsAnswer() const { return word >> 24 & 1; }

    uint32_t word;
    int intCount, textCount;
    int32_t answerTarget;
};

} // namespace Tarnel
