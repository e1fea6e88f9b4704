// Converts what devices report to axes of -1000..1000. A dead zone is a share of the full range, in 65536ths.
#pragma once

#include "library/input/InputCalls.h"
#include "platform/desktop/InputDevices.h"

namespace ReRuv {

int ScaleThumb(int value, int deadZone);              // -32768..32767
int ScaleTriggers(int left, int right, int deadZone); // 0..255 each, they work against each other
int ScaleStickAxis(int value, int deadZone);          // 0..65535

// Fields of `state` that the device lacks keep their values.
void ApplyGamepad(const Platform::GamepadState& pad, int deadZone, JoypadDetailedState& state,
                  JoypadXInputState& raw);
void ApplyStick(const Platform::StickState& stick, int deadZone, JoypadDetailedState& state);

// Directions and buttons as `GetJoypadInputBits` gives them.
int JoypadBits(const JoypadDetailedState& state);

// One bit for each button, and each way of the hat and of the axes, in use. An axis is from half its way on
// until it is back in the middle, so one that trembles isn't pushed again and again.
uint64_t PushedControls(const JoypadDetailedState& state, uint64_t before);

} // namespace ReRuv
