#include "library/input/InputCalls.h"

namespace ReRuv {

int InitializeInputSystem() { return 0; }
int TerminateInputSystem() { return 0; }
int SetUseDirectInput(int) { return 0; }
int CheckKeyDown(int) { return 0; }

int GetKeyboardStateAll(std::array<uint8_t, 256>& keys) {
    keys.fill(0);
    return 0;
}

int UpdateKeyboardStateGuarded(int) { return 0; }
int CheckAnyInput(int) { return 0; }
int GetJoypadInputBits(int) { return 0; }

int GetJoypadDetailedState(int, JoypadDetailedState& state) {
    state = {};
    return -1;
}

int ReadJoypadXInputState(int, JoypadXInputState& state) {
    state = {};
    return -1;
}

int IsJoypadXInput(int) { return -1; }
int SetJoypadDeadZoneRate(int, double) { return 0; }
int Input_Win_SetupJoypads() { return 0; }
int Input_Win_ReacquireDevices() { return 0; }
int Input_Win_RefreshRumble() { return 0; }
int GetMouseButtonBits() { return 0; }

int GetMouseCursorPosition(int* x, int* y) {
    *x = *y = 0;
    return 0;
}

int SetMouseCursorPosition(int, int) { return 0; }
int TakeMouseWheelRotation(int) { return 0; }
int SetMouseCursorVisible(int) { return 0; }
int GetMouseCursorVisibleSetting() { return 1; }
int FullScreenCursorRefresh() { return 0; }
int AddTouchInputData(const TouchInput&) { return 0; }
int GetTouchPointCount() { return 0; }
int GetTouchPoint(int, int*, int*, int*, int*, int*) { return -1; }

} // namespace ReRuv
