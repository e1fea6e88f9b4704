// The codes of event commands that other parts of the interpreter look for in a list. All others are named
// only in Commands.cpp.
#pragma once

#include "runtime/data/EventCommand.h"

namespace Tarnel {

enum CommandCode : int32_t {
    CommandChoices = 102,
    CommandDebugText = 106,
    CommandClearDebugText = 107,
    CommandConditionNumber = 111,
    CommandVariableOperation = 121,
    CommandLoopStart = 170,
    CommandLoopBreak = 171,
    CommandExitEvent = 172,
    CommandLoopContinue = 176,
    CommandLoopCount = 179,
    CommandCallEvent = 210,
    CommandLabel = 212,
    CommandJumpToLabel = 213,
    CommandDatabaseAccess = 250,
    CommandCallByName = 300,
    CommandCase = 401,
    CommandSpecialCase = 402,
    CommandElseCase = 420,
    CommandCancelCase = 421,
    CommandLoopEnd = 498,
    CommandBranchEnd = 499,
};

constexpr bool IsCase(int32_t code) {
    return code == CommandCase || code == CommandSpecialCase || code == CommandElseCase ||
           code == CommandCancelCase;
}

} // namespace Tarnel
