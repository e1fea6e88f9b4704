#include "library/core/Log.h"
#include "library/core/Time.h"
#include "library/input/InputCalls.h"
#include "library/input/InputState.h"
#include "library/input/JoypadScaling.h"
#include "platform/desktop/InputDevices.h"

#include <algorithm>
#include <vector>

namespace ReRuv {
namespace {

constexpr size_t MostPads = 16;
constexpr int DefaultDeadZone = 22937; // 0.35 of the way
constexpr int RumbleInterval = 1000;   // milliseconds

struct JoypadRecord {
    bool gamepad = false; // its buttons have known places
    int deadZone = DefaultDeadZone;
    int lastPoll = -1;
    int lastRumbleStop = -RumbleInterval;
    JoypadDetailedState state;
    JoypadXInputState raw;
};

std::vector<JoypadRecord> pads;

JoypadRecord* FindPad(int number) {
    number &= ~WithAssignedKeys;
    return number >= 1 && size_t(number) <= pads.size() ? &pads[size_t(number - 1)] : nullptr;
}

// The keys that stand for the first pad.
struct AssignedKeys {
    int bit;
    int keys[2];
};
constexpr AssignedKeys FirstPadKeys[] = {
    {0, {80, 208}}, {1, {75, 203}}, {2, {77, 205}}, {3, {72, 200}}, {4, {44, -1}},
    {5, {45, -1}},  {6, {46, -1}},  {7, {30, -1}},  {8, {31, -1}},  {9, {32, -1}},
    {10, {16, -1}}, {11, {17, -1}}, {12, {1, -1}},  {13, {57, -1}},
};

int AssignedKeyBits() {
    std::array<uint8_t, 256> held;
    GetKeyboardStateAll(held);
    int bits = 0;
    for (const AssignedKeys& assigned : FirstPadKeys)
        for (const int key : assigned.keys)
            if (key > 0 && held[size_t(key)]) bits |= 1 << assigned.bit;
    return bits;
}

void Poll(JoypadRecord& pad) {
    const int now = GetSystemMilliseconds();
    if (now == pad.lastPoll) return;
    pad.lastPoll = now;
    const int index = int(&pad - pads.data());
    Platform::GamepadState gamepad;
    Platform::StickState stick;
    if (pad.gamepad && Platform::Devices().ReadGamepad(index, gamepad)) {
        ApplyGamepad(gamepad, pad.deadZone, pad.state, pad.raw);
    } else if (!pad.gamepad && Platform::Devices().ReadStick(index, stick)) {
        ApplyStick(stick, pad.deadZone, pad.state);
    } else { // unplugged
        if (!pad.gamepad) pad.state = {};
        std::fill(std::begin(pad.state.hats), std::end(pad.state.hats), -1);
        pad.raw = {};
    }
}

} // namespace

bool IsAnyJoypadPressed() {
    for (int pad = 1; pad <= int(pads.size()); ++pad)
        if (GetJoypadInputBits(pad)) return true;
    return false;
}

int Input_Win_SetupJoypads() {
    const std::vector<Platform::PadInfo>& found = Platform::Devices().ListPads();
    pads.clear();
    for (size_t i = 0; i < std::min(found.size(), MostPads); ++i) {
        JoypadRecord& pad = pads.emplace_back();
        pad.gamepad = found[i].gamepad;
        LogFormat("入力ナンバー %d : %s", int(i), found[i].name);
    }
    LogFormat("パッドの数は %d 個です", int(pads.size()));
    LogText("ジョイパッドの初期化は正常に終了しました\n");
    return 0;
}

int Input_Win_RefreshRumble() {
    const int now = GetSystemMilliseconds();
    for (JoypadRecord& pad : pads) {
        if (now - pad.lastRumbleStop <= RumbleInterval && now >= pad.lastRumbleStop) continue;
        pad.lastRumbleStop = now;
        Platform::Devices().StopRumble(int(&pad - pads.data()));
    }
    return 0;
}

int GetJoypadInputBits(int pad) {
    if (!PrepareInputCall()) return 0;
    int bits = 0;
    if (JoypadRecord* found = FindPad(pad)) {
        Poll(*found);
        bits = JoypadBits(found->state);
    }
    if (pad == WithAssignedKeys || pad == (WithAssignedKeys | 1)) bits |= AssignedKeyBits();
    return bits;
}

int GetJoypadDetailedState(int pad, JoypadDetailedState& state) {
    state = {};
    JoypadRecord* found = PrepareInputCall() ? FindPad(pad) : nullptr;
    if (!found) return -1;
    Poll(*found);
    state = found->state;
    return 0;
}

int ReadJoypadXInputState(int pad, JoypadXInputState& state) {
    state = {};
    if (IsJoypadXInput(pad) != 1) return -1;
    Poll(*FindPad(pad));
    state = FindPad(pad)->raw;
    return 0;
}

int IsJoypadXInput(int pad) {
    const JoypadRecord* found = PrepareInputCall() ? FindPad(pad) : nullptr;
    return found ? found->gamepad : -1;
}

int SetJoypadDeadZoneRate(int pad, double rate) {
    JoypadRecord* found = PrepareInputCall() ? FindPad(pad) : nullptr;
    if (found) found->deadZone = int((rate > 0 ? std::min(rate, 1.0) : 0) * 65536);
    return 0;
}

} // namespace ReRuv
