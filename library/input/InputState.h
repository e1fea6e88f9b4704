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
    int deadZone = 22937;                   // in 65536ths of the full range: 0.35
    int lastPoll = -1, lastRumbleStop = -1; // in milliseconds; -1: it is due
    JoypadDetailedState state;
    JoypadXInputState raw;
    uint64_t pushed = ~uint64_t(0); // `PushedControls`; what is held when the pad is found is no use of it
    int lastUse = 0;                // larger is later; 0: never
    Taps taps;
};

struct InputDeviceState {
    Platform::HeldKeys heldKeys{};
    int lastKeyPoll = -1;      // in milliseconds; -1: it is due
    bool extraKeyHeld = false; // set by an `ExtraKeyNotice`; stands for F10
    Taps keyTaps, mouseTaps;
    int wheel = 0, horizontalWheel = 0; // 120 a notch, not yet taken
    std::vector<JoypadRecord> pads;
};

extern InputDeviceState inputState;

bool UsesDirectInput();

// Every keyboard and pad call begins with this. False when it has only now started the input: the call then
// reports nothing.
bool PrepareInputCall();

// These give what is held, together with the presses that this kind of call hasn't seen yet.
Taps::Bits ReadKeys(InputCall call, const Taps::Bits& asked = Taps::Bits().set());
int ReadMouseButtons(InputCall call);
int ReadPadBits(JoypadRecord& pad, InputCall call);

void TurnWheel(int& turned, int delta);
void TakeTouches(const std::vector<Platform::TouchPoint>& fingers);

} // namespace ReRuv
