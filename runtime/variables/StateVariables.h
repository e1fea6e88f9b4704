// The system variables that are plain fields of a `SystemState`, with the limits of what they take.
#pragma once

#include <cstdint>

namespace Tarnel {

struct SystemState;

int32_t ReadStateVariable(const SystemState& state, int32_t number); // -1 when it is none of them
// Clamps, and keeps the low bits where the field is narrow. Nothing happens unless `TakesStateVariable`.
void WriteStateVariable(SystemState& state, int32_t number, int32_t value);
bool TakesStateVariable(int32_t number); // false for other numbers, and for those that only the player sets

} // namespace Tarnel
