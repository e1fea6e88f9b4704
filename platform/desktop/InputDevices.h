// The present state of keyboard, mouse and game pads. Main thread only. `TakeWindowEvent` updates the state.
#pragma once

#include "platform/desktop/KeyCodes.h"

#include <array>
#include <cstdint>
#include <string>
#include <vector>

namespace Platform {

// Not 0 for each held key. The index is a `Key::Code`.
using HeldKeys = std::array<uint8_t, 256>;

struct MouseState {
    int x = 0, y = 0; // in desktop coordinates, as `WindowPlace` counts them
    int buttons = 0;  // 1 left, 2 right, 4 middle, 8 and 16 the extra ones
};

struct PadInfo {
    std::string name;
    bool gamepad = false; // has the standard buttons: use `ReadGamepad`, else `ReadStick`
    int buttonCount = 0;
    std::array<uint8_t, 16> guid{}; // identifies make and model
    int id = -1;                    // stays the same until the pad is unplugged
};

struct GamepadState {
    // Bits 0 to 9: up, down, left, right, start, back, left and right stick pressed, left and right shoulder.
    // Bits 12 to 15: A, B, X, Y.
    uint16_t buttons = 0;
    uint8_t leftTrigger = 0, rightTrigger = 0;
    int16_t leftX = 0, leftY = 0, rightX = 0, rightY = 0; // up is positive
};

struct StickState {
    // X, Y, Z, rotations, two sliders: 0..65535, middle 32767. An axis that lies at an end when its pad is
    // found reads as in the middle until it leaves that end.
    std::array<int, 8> axes{};
    std::array<bool, 8> hasAxis{};
    std::array<int, 4> hats{-1, -1, -1, -1}; // hundredths of a degree clockwise from up, -1 centred
    uint32_t buttons = 0;
};

class InputDevices {
public:
    virtual ~InputDevices() = default;
    virtual HeldKeys Keys() = 0;
    virtual HeldKeys KeysWithoutFocus() { return {}; } // none if the desktop doesn't tell
    virtual MouseState Mouse() = 0;
    virtual void MoveMouse(int x, int y) = 0;
    virtual void ShowCursor(bool shown) = 0; // over the window
    // Keeps the cursor in this rectangle of the client area. An empty rectangle releases it. Call again when
    // the window has moved.
    virtual void ConfineCursor(int left, int top, int width, int height) = 0;
    virtual const std::vector<PadInfo>& ListPads() = 0;         // gamepads first; opens all pads anew
    virtual bool ReadGamepad(int pad, GamepadState& state) = 0; // index in that list; false if unplugged
    virtual bool ReadStick(int pad, StickState& state) = 0;
    virtual void StopRumble(int pad) = 0;
    virtual void Close() = 0; // closes the pads
};

InputDevices& Devices();
void SetDevices(InputDevices* devices); // replaces the real devices; null restores them

} // namespace Platform
