/*
 * Turns raw device readings into axes of -1000..1000, and those into bits. The scaling functions
 * take out the dead zone, and ApplyGamepad and ApplyStick use them to fill the common state.
 * JoypadBits and PushedControls work on that state, so for them an axis at rest is exactly 0.
 * Nothing is kept between calls: the caller hands the earlier bits back to PushedControls.
 */
#include "library/input/JoypadScaling.h"

#include <algorithm>

namespace ReRuv {
namespace {

enum Direction { Down = 1, Left = 2, Right = 4, Up = 8 };

// Bits of a gamepad's button word, in the order of the detailed state's buttons.
constexpr int ButtonBits[] = {12, 13, 14, 15, 8, 9, 5, 4, 6, 7};

// The angle of a direction cross, indexed by the sum of up 1, down 2, left 4 and right 8.
constexpr int CrossAngles[16] = {-1,   0,    18000, -1, 27000, 31500, 22500, -1,
                                 9000, 4500, 13500, -1, -1,    -1,    -1,    -1};

// Only exact multiples of 4500 below 36000 count, so -1 for a centred hat gives 0. The angle 4500
// takes entry 1, Up | Right, which is 12.
int HatBits(int angle) {
    constexpr int Bits[8] = {Up, Up | Right, Right, Right | Down, Down, Down | Left, Left, Left | Up};
    return angle >= 0 && angle % 4500 == 0 && angle < 36000 ? Bits[angle / 4500] : 0;
}

int AxisBits(int value, int negative, int positive) {
    return value < 0 ? negative : value > 0 ? positive : 0;
}

} // namespace

int ScaleThumb(int value, int deadZone) {
    // The negative end lies one step further out than the positive one, so both ends are fixed
    // here. It also keeps a zero divisor away: with a dead zone of 65536 `still` is 32767, and no
    // other value gets past it.
    if (value == -32768) return -1000;
    if (value == 32767) return 1000;
    // A dead zone of 16384 makes `still` 8191; the value 20000 then gives 11809 * 1000 / 24576 =
    // 480.
    const int still = int(int64_t(deadZone) * 32767 / 65536);
    if (value < -still) return (value + still) * 1000 / (32767 - still);
    if (value > still) return (value - still) * 1000 / (32767 - still);
    return 0;
}

int ScaleTriggers(int left, int right, int deadZone) {
    const int still = deadZone * 255 / 65536;
    const auto scale = [&](int value) { return value > still ? (value - still) * 1000 / (255 - still) : 0; };
    return scale(left) - scale(right);
}

int ScaleStickAxis(int value, int deadZone) {
    if (value <= 0) return -1000;
    if (value >= 65535) return 1000;
    const int still = deadZone / 2;
    // A dead zone of 16384 makes `still` 8192 and `way` 24576; the value 12288 then gives -12288 *
    // 1000 / 24576 = -500.
    const int way = 32768 - still;
    if (value < way) return -(way - value) * 1000 / way;
    if (value > 32768 + still) return (value - still - 32768) * 1000 / way;
    return 0;
}

void ApplyGamepad(const Platform::GamepadState& pad, int deadZone, JoypadDetailedState& state,
                  JoypadXInputState& raw) {
    for (int i = 0; i < 16; ++i) raw.buttons[i] = pad.buttons >> i & 1;
    raw.leftTrigger = pad.leftTrigger, raw.rightTrigger = pad.rightTrigger;
    raw.thumbLeftX = pad.leftX, raw.thumbLeftY = pad.leftY;
    raw.thumbRightX = pad.rightX, raw.thumbRightY = pad.rightY;

    state.x = ScaleThumb(pad.leftX, deadZone);
    // A thumb's y grows upwards, while a negative y in the state means up, as JoypadBits reads it.
    state.y = -ScaleThumb(pad.leftY, deadZone);
    state.rx = ScaleThumb(pad.rightX, deadZone);
    state.ry = -ScaleThumb(pad.rightY, deadZone);
    state.z = ScaleTriggers(pad.leftTrigger, pad.rightTrigger, deadZone);
    std::fill(std::begin(state.buttons), std::end(state.buttons), uint8_t(0));
    for (size_t i = 0; i < std::size(ButtonBits); ++i)
        state.buttons[i] = pad.buttons >> ButtonBits[i] & 1 ? 0x80 : 0;
    std::fill(std::begin(state.hats), std::end(state.hats), -1);
    // These four bits are in another order than `Direction`: up and right are 1 + 8 = 9 here,
    // which gives 4500.
    state.hats[0] = CrossAngles[pad.buttons & 15];
}

void ApplyStick(const Platform::StickState& stick, int deadZone, JoypadDetailedState& state) {
    const auto axis = [&](size_t i, int still) {
        return stick.hasAxis[i] ? ScaleStickAxis(stick.axes[i], still) : 0;
    };
    int32_t* axes[6] = {&state.x, &state.y, &state.z, &state.rx, &state.ry, &state.rz};
    for (size_t i = 0; i < 6; ++i) *axes[i] = axis(i, deadZone);
    // Without a dead zone: sliders don't spring back.
    for (size_t i = 0; i < 2; ++i) state.sliders[i] = axis(6 + i, 0);
    std::copy(stick.hats.begin(), stick.hats.end(), state.hats);
    for (int i = 0; i < 32; ++i) state.buttons[i] = stick.buttons >> i & 1 ? 0x80 : 0;
}

int JoypadBits(const JoypadDetailedState& state) {
    int bits = AxisBits(state.x, Left, Right) | AxisBits(state.y, Up, Down) | HatBits(state.hats[0]);
    // Button i has bit 4 + i, above the four directions, so the 24 buttons end at bit 27.
    for (int i = 0; i < 24; ++i)
        if (state.buttons[i]) bits |= 0x10 << i;
    return bits;
}

uint64_t PushedControls(const JoypadDetailedState& state, uint64_t before) {
    constexpr int HalfWay = 500;
    uint64_t pushed = uint64_t(HatBits(state.hats[0]));
    uint64_t bit = 0x10;
    for (const int axis : {state.x, state.y, state.z, state.rx, state.ry, state.rz}) {
        for (const int way : {axis, -axis}) {
            // Bits 4 to 15 belong to the axes, two for each. An x of -600 sets bit 5; at -200 the
            // bit stays only if `before` has it, and at 0 it goes.
            if (way >= HalfWay || (way > 0 && before & bit)) pushed |= bit;
            bit <<= 1;
        }
    }
    for (const uint8_t button : state.buttons) {
        if (button) pushed |= bit;
        bit <<= 1;
    }
    return pushed;
}

} // namespace ReRuv
