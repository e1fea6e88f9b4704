// Keyboard, pads, mouse and touch. Pads count from 1; keys are named by `Platform::Key`. A key or button that
// went down since the last look reads as down once, however short the tap was.
#pragma once

#include "library/window/Cursor.h"

#include <array>
#include <cstdint>

namespace ReRuv {

// 1: keys are seen also while another window has the focus, and sticks have sliders, four hats and 32
// buttons.
int SetUseDirectInput(int flag);
int InitializeInputSystem(); // 0 or -1
int TerminateInputSystem();
void EndInputFrame(); // forgets the presses that have been read

int CheckKeyDown(int key);                               // 1 while it is held
int GetKeyboardStateAll(std::array<uint8_t, 256>& keys); // 1 for each held key
int UpdateKeyboardStateGuarded(int processMessagesFirst);

// Gives the code of the first held key, -1 for a pad or mouse button and without a window, 0 for nothing.
enum AnyInputDevice { AnyKey = 1, AnyPad = 2, AnyMouseButton = 4 };
int CheckAnyInput(int devices);
// Waits until all is let go, then for any input, and gives it as `CheckAnyInput` does; 0 when the program
// must quit. `pause` runs between two looks in place of the message step, and ends the wait by giving false.
int WaitAnyKey();
int WaitAnyKey(bool (*pause)());

constexpr int WithAssignedKeys = 0x1000; // added to a pad's number: keys stand for the pad too
// 1 down, 2 left, 4 right, 8 up, button n: 0x10 << (n - 1).
int GetJoypadInputBits(int pad);

struct JoypadDetailedState {
    int32_t x = 0, y = 0, z = 0, rx = 0, ry = 0, rz = 0; // -1000..1000
    int32_t sliders[2] = {};
    int32_t hats[4] = {-1, -1, -1, -1}; // hundredths of a degree, -1 centred
    uint8_t buttons[32] = {};           // 0x80 pressed
};

struct JoypadXInputState {
    uint8_t buttons[16] = {}; // up, down, left, right, start, back, sticks, shoulders, 12: A, B, X, Y
    uint8_t leftTrigger = 0, rightTrigger = 0;
    int16_t thumbLeftX = 0, thumbLeftY = 0, thumbRightX = 0, thumbRightY = 0;
};

// -1 and a neutral state when there is no such pad; `ReadJoypadXInputState` also for a pad whose button
// layout is unknown.
int GetJoypadDetailedState(int pad, JoypadDetailedState& state);
int ReadJoypadXInputState(int pad, JoypadXInputState& state);
int IsJoypadXInput(int pad);                     // 1, 0, or -1 for a pad that is not there
int SetJoypadDeadZoneRate(int pad, double rate); // 0 to 1
// The pad on which something was pressed or pushed last, 1 before that. Call it regularly: it compares.
int FindLastUsedJoypad();

int GetMouseButtonBits();                   // 1 left, 2 right, 4 middle, 8 and 16 the extra ones
int GetMouseCursorPosition(int* x, int* y); // in pixels of the screen image
int SetMouseCursorPosition(int x, int y);
int TakeMouseWheelRotation(int clear); // notches
int TakeMouseHorizontalWheelRotation(int clear);

struct TouchInput {
    struct Point {
        int32_t device = 0, id = 0, x = 0, y = 0, extra = 0;
    };
    int64_t time = 0;
    int count = 0;
    std::array<Point, 16> points;
};

int AddTouchInputData(const TouchInput& touches); // replaces the previous touches
int GetTouchPointCount();
int GetTouchPoint(int index, int* x, int* y, int* id, int* device, int* extra); // every pointer may be null

// These work on the devices that serve the calls above.
int Input_Win_Initialize();
int Input_Win_Terminate();
int Input_Win_SetupJoypads();                           // lists the connected pads anew
int Input_Win_UpdateKeyboard(int processMessagesFirst); // 1 when it read the keys
int Input_Win_UpdateJoypad(int index);                  // from 0; at most once a millisecond
int Input_Win_ReacquireDevices();
int Input_Win_RefreshRumble(); // keeps the motors off

} // namespace ReRuv
