// System variables: the values of the player itself that scripts read and change by number.
#pragma once

#include <cstdint>

namespace Tarnel {

struct SystemState;

// `state` is the live one or that of a save. Numbers without a meaning read as -1 and ignore writes.
int32_t ReadSystemVariable(const SystemState& state, int32_t number);
void WriteSystemVariable(SystemState& state, int32_t number, int32_t value);

bool IsSavedSystemVariable(int32_t number); // a write goes into `state`, and so into a save

// 0 draws every frame, 1 every second, 2 every fourth; clamped. Also becomes the player's setting.
void SetFrameSkipMode(int level);

} // namespace Tarnel
