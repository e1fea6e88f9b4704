// Keyboard, mouse and game pads as they are at this moment. Main thread only; the state moves on with the
// events that `TakeWindowEvent` reads.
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
    bool gamepad = false; // its buttons have known places: read `GamepadState`. Else read `StickState`
    int buttonCount = 0;
    std::array<uint8_t, 16> guid{}; // identifies make and model
};

struct GamepadState {
    // Bits: up, down, left, right, start, back, sticks pressed, shoulders, 12 A, B, X, Y.
    uint16_t buttons = 0;
    uint8_t leftTrigger = 0, rightTrigger = 0;
    int16_t leftX = 0, leftY = 0, rightX = 0, rightY = 0; // up is positive
};

struct StickState {
    std::array<int, 8> axes{}; // X, Y, Z, turned X, Y, Z, two sliders: 0..65535, middle 32767
    std::array<bool, 8> hasAxis{};
    std::array<int, 4> hats{-1, -1, -1, -1}; // hundredths of a degree clockwise from up, -1 centred
    uint32_t buttons = 0;
};

class InputDevices {
public:
    virtual ~InputDevices() = default;
    virtual HeldKeys Keys() = 0;
    virtual HeldKeys KeysWithoutFocus() { return {}; } // none if the desktop hides them
    virtual MouseState Mouse() = 0;
    virtual void MoveMouse(int x, int y) = 0;
    virtual void ShowCursor(bool shown) = 0; // over the window
    // Keeps the cursor in this part of the client area, at the window's present place. An empty part frees
    // it.
    virtual void ConfineCursor(int left, int top, int width, int height) = 0;
    virtual const std::vector<PadInfo>& ListPads() = 0;         // gamepads first; opens all anew
    virtual bool ReadGamepad(int pad, GamepadState& state) = 0; // index in that list; false when it is gone
    virtual bool ReadStick(int pad, StickState& state) = 0;
    virtual void StopRumble(int pad) = 0;
    virtual void Close() = 0; // closes the pads
};

InputDevices& Devices();
void SetDevices(InputDevices* devices); // replaces the real devices; null restores them

} // namespace Platform
