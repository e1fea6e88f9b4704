// The system variables that are plain fields of a `SystemState`, with the limits of their values.
#pragma once

#include <cstdint>

namespace Tarnel {

struct SystemState;

int32_t ReadStateVariable(const SystemState& state, int32_t number); // -1 for other numbers
// Clamps the value, and keeps only its low bits where the field is narrow. Does nothing when
// `TakesStateVariable` is false.
void WriteStateVariable(SystemState& state, int32_t number, int32_t value);
bool TakesStateVariable(int32_t number); // false for other numbers and for read-only fields

} // namespace Tarnel
