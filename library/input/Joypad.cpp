#include "library/core/Time.h"
#include "library/input/InputState.h"
#include "library/input/JoypadScaling.h"

#include <algorithm>
#include <utility>

namespace ReRuv {
namespace {

namespace Key = Platform::Key;

constexpr int RumbleInterval = 1000; // milliseconds

JoypadRecord* FindPad(int number) {
    number &= ~WithAssignedKeys;
    return number >= 1 && size_t(number) <= inputState.pads.size() ? &inputState.pads[size_t(number - 1)]
                                                                   : nullptr;
}

int IndexOf(const JoypadRecord& pad) { return int(&pad - inputState.pads.data()); }

// The keys that stand for the first pad, bit by bit: down, left, right, up, then its buttons.
constexpr Key::Code FirstPadKeys[][2] = {
    {Key::Keypad2, Key::Down},
    {Key::Keypad4, Key::Left},
    {Key::Keypad6, Key::Right},
    {Key::Keypad8, Key::Up},
    {Key::Z},
    {Key::X},
    {Key::C},
    {Key::A},
    {Key::S},
    {Key::D},
    {Key::Q},
    {Key::W},
    {Key::Escape},
    {Key::Space},
};

int AssignedKeyBits() {
    const Taps::Bits held = ReadKeys(InputCall::PadBits);
    int bits = 0;
    for (size_t bit = 0; bit < std::size(FirstPadKeys); ++bit)
        for (const Key::Code key : FirstPadKeys[bit])
            if (key != Key::None && held[key]) bits |= 1 << bit;
    return bits;
}

// Without `SetUseDirectInput` a stick has only six axes, one hat and 24 buttons.
void KeepPlainControls(Platform::StickState& stick) {
    stick.hasAxis[6] = stick.hasAxis[7] = false;
    stick.hats = {stick.hats[0], -1, -1, -1};
    stick.buttons &= 0xFFFFFF;
}

void ReadDevice(JoypadRecord& pad, uint32_t tapped) {
    Platform::GamepadState gamepad;
    Platform::StickState stick;
    if (pad.info.gamepad && Platform::Devices().ReadGamepad(IndexOf(pad), gamepad)) {
        gamepad.buttons |= uint16_t(tapped);
        ApplyGamepad(gamepad, pad.deadZone, pad.state, pad.raw);
    } else if (!pad.info.gamepad && Platform::Devices().ReadStick(IndexOf(pad), stick)) {
        stick.buttons |= tapped;
        if (!UsesDirectInput()) KeepPlainControls(stick);
        ApplyStick(stick, pad.deadZone, pad.state);
    } else { // unplugged
        if (!pad.info.gamepad) pad.state = {};
        std::ranges::fill(pad.state.hats, -1);
        pad.raw = {};
    }
}

void Poll(JoypadRecord& pad, InputCall call) {
    const uint32_t tapped = pad.taps.TakeButtons(call);
    if (tapped == 0) return void(Input_Win_UpdateJoypad(IndexOf(pad)));
    ReadDevice(pad, tapped);
    pad.lastPoll = -1;
}

} // namespace

int Input_Win_UpdateJoypad(int index) {
    if (size_t(index) >= inputState.pads.size()) return -1;
    JoypadRecord& pad = inputState.pads[size_t(index)];
    const int now = GetSystemMilliseconds();
    if (std::exchange(pad.lastPoll, now) != now) ReadDevice(pad, 0);
    return 0;
}

int Input_Win_RefreshRumble() {
    const int now = GetSystemMilliseconds();
    for (JoypadRecord& pad : inputState.pads) {
        const int last = pad.lastRumbleStop;
        if (last != -1 && now >= last && now - last <= RumbleInterval) continue;
        pad.lastRumbleStop = now;
        Platform::Devices().StopRumble(IndexOf(pad));
    }
    return 0;
}

int ReadPadBits(JoypadRecord& pad, InputCall call) {
    Poll(pad, call);
    return JoypadBits(pad.state);
}

int GetJoypadInputBits(int pad) {
    if (!PrepareInputCall()) return 0;
    JoypadRecord* found = FindPad(pad);
    const int bits = found ? ReadPadBits(*found, InputCall::PadBits) : 0;
    return pad == WithAssignedKeys || pad == (WithAssignedKeys | 1) ? bits | AssignedKeyBits() : bits;
}

int GetJoypadDetailedState(int pad, JoypadDetailedState& state) {
    state = {};
    JoypadRecord* found = PrepareInputCall() ? FindPad(pad) : nullptr;
    if (!found) return -1;
    Poll(*found, InputCall::State);
    state = found->state;
    return 0;
}

int ReadJoypadXInputState(int pad, JoypadXInputState& state) {
    state = {};
    if (IsJoypadXInput(pad) != 1) return -1;
    Poll(*FindPad(pad), InputCall::Detail);
    state = FindPad(pad)->raw;
    return 0;
}

int IsJoypadXInput(int pad) {
    const JoypadRecord* found = PrepareInputCall() ? FindPad(pad) : nullptr;
    return found ? found->info.gamepad : -1;
}

int SetJoypadDeadZoneRate(int pad, double rate) {
    JoypadRecord* found = PrepareInputCall() ? FindPad(pad) : nullptr;
    const int deadZone = int((rate > 0 ? std::min(rate, 1.0) : 0) * 65536);
    if (found && std::exchange(found->deadZone, deadZone) != deadZone) found->lastPoll = -1;
    return 0;
}

int FindLastUsedJoypad() {
    if (!PrepareInputCall() || inputState.pads.empty()) return 1;
    const auto lastUsed = [] {
        return std::ranges::max_element(inputState.pads, {}, &JoypadRecord::lastUse);
    };
    const int now = lastUsed()->lastUse + 1;
    for (JoypadRecord& pad : inputState.pads) {
        Poll(pad, InputCall::LastUsed);
        const uint64_t pushed = PushedControls(pad.state, pad.pushed);
        if (pushed & ~std::exchange(pad.pushed, pushed)) pad.lastUse = now;
    }
    return IndexOf(*lastUsed()) + 1;
}

} // namespace ReRuv
