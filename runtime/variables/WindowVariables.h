// The system variables about the window and the mouse. They act at once, and no save holds them.
#pragma once

#include <cstdint>

namespace Tarnel {

bool IsWindowVariable(int32_t number);
int32_t ReadWindowVariable(int32_t number);
void WriteWindowVariable(int32_t number, int32_t value);

void ShowMouseCursorAsSet(); // as the running game wants it; always shown while the window is inactive

} // namespace Tarnel
