// System variables and system strings: the values of the player itself that scripts read and change by
// number.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace Tarnel {

struct SystemState;

// `state` is the live one or that of a save. Numbers without a meaning read as -1 and ignore writes.
int32_t ReadSystemVariable(const SystemState& state, int32_t number);
void WriteSystemVariable(SystemState& state, int32_t number, int32_t value);

// SystemStrings.cpp.
std::string ReadSystemString(int32_t number); // empty without a meaning
void WriteSystemString(int32_t number, std::string_view value);

// 0 draws every frame, 1 every second, 2 every fourth; clamped. Also becomes the player's setting.
void SetFrameSkipMode(int level);

// WindowVariables.cpp: the ones about the window and the mouse, whatever the state.
bool IsWindowVariable(int32_t number);
int32_t ReadWindowVariable(int32_t number);
void WriteWindowVariable(int32_t number, int32_t value);
void ShowMouseCursorAsSet();

} // namespace Tarnel
