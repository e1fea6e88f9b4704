// What the files of the input calls share.
#pragma once

#include "library/input/InputCalls.h"
#include "library/input/Taps.h"
#include "platform/desktop/InputDevices.h"
#include "platform/desktop/WindowEvents.h"

#include <vector>

namespace ReRuv {

struct JoypadRecord {
    Platform::PadInfo info;
    int deadZone = 22937;                   // in 65536ths of the way: 0.35
    int lastPoll = -1, lastRumbleStop = -1; // in milliseconds; -1: it is due
    JoypadDetailedState state;
    JoypadXInputState raw;
    Taps taps;
};

struct InputDeviceState {
    Platform::HeldKeys heldKeys{};
    int lastKeyPoll = -1;      // in milliseconds; -1: it is due
    bool extraKeyHeld = false; // as a notice said; stands for F10
    Taps keyTaps, mouseTaps;
    int wheel = 0, horizontalWheel = 0; // 120 a notch, not yet taken
    std::vector<JoypadRecord> pads;
};

extern InputDeviceState inputState;

bool UsesDirectInput();

// Begins every keyboard and pad call. False: the call was the one that started input, and has nothing to say.
bool PrepareInputCall();

// Each as that call sees it: what is held, and what was tapped.
Taps::Bits ReadKeys(InputCall call, const Taps::Bits& asked = Taps::Bits().set());
int ReadMouseButtons(InputCall call);
int ReadPadBits(JoypadRecord& pad, InputCall call);

void TurnWheel(int& turned, int delta);
void TakeTouches(const std::vector<Platform::TouchPoint>& fingers);

} // namespace ReRuv
