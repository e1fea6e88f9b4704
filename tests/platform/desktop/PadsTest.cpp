/*
 * Feeds virtual SDL pads with raw values and checks what Devices() makes of them: the order of the
 * list, the scale and sign of axes, and the bits of buttons and hats. ListPads comes first in both
 * tests, because it opens the pads that are then looked up and read by their place in its list.
 * Devices() is shared by the tests, so each one closes it at its end.
 */
#include "platform/desktop/InputDevices.h"

#include <SDL2/SDL.h>
#include <gtest/gtest.h>

namespace Platform {
namespace {

TEST(Pads, GamepadsComeFirstAndNameTheirButtons) {
    ASSERT_EQ(SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER), 0);
    // The stick is attached before the gamepad, so SDL's own order would put it first and the list
    // has to turn the two round.
    const int stick = SDL_JoystickAttachVirtual(SDL_JOYSTICK_TYPE_FLIGHT_STICK, 3, 4, 1);
    const int gamepad = SDL_JoystickAttachVirtual(SDL_JOYSTICK_TYPE_GAMECONTROLLER, SDL_CONTROLLER_AXIS_MAX,
                                                  SDL_CONTROLLER_BUTTON_MAX, 0);
    if (stick < 0 || gamepad < 0) GTEST_SKIP() << "SDL was built without virtual pads";
    const std::vector<PadInfo>& pads = Devices().ListPads();
    ASSERT_EQ(pads.size(), 2u);
    EXPECT_TRUE(pads[0].gamepad && !pads[1].gamepad);
    EXPECT_EQ(pads[1].buttonCount, 4);

    // SDL finds a joystick by its instance id only while it is open, so these lines work only
    // after ListPads.
    SDL_Joystick* first = SDL_JoystickFromInstanceID(SDL_JoystickGetDeviceInstanceID(gamepad));
    SDL_Joystick* second = SDL_JoystickFromInstanceID(SDL_JoystickGetDeviceInstanceID(stick));
    SDL_JoystickSetVirtualAxis(first, SDL_CONTROLLER_AXIS_LEFTY, -32768); // up
    SDL_JoystickSetVirtualAxis(first, SDL_CONTROLLER_AXIS_TRIGGERLEFT, 32767);
    SDL_JoystickSetVirtualButton(first, SDL_CONTROLLER_BUTTON_A, 1);
    SDL_JoystickSetVirtualButton(first, SDL_CONTROLLER_BUTTON_DPAD_LEFT, 1);
    SDL_JoystickSetVirtualAxis(second, 0, 32767);
    SDL_JoystickSetVirtualButton(second, 3, 1);
    SDL_JoystickSetVirtualHat(second, 0, SDL_HAT_RIGHTDOWN);

    GamepadState state;
    ASSERT_TRUE(Devices().ReadGamepad(0, state));
    // Bit 12 is button A and bit 2 is left on the directional pad.
    EXPECT_EQ(state.buttons, 1 << 12 | 1 << 2);
    // Up is negative in SDL and positive here. Negating -32768 gives 32768, which is too large for
    // 16 bits, so the result ends at 32767.
    EXPECT_EQ(state.leftY, 32767);
    EXPECT_EQ(state.leftTrigger, 255);
    StickState stickState;
    ASSERT_TRUE(Devices().ReadStick(1, stickState));
    // Stick axes run from 0 to 65535, and an untouched one reads 32767.
    EXPECT_EQ(stickState.axes[0], 65535);
    EXPECT_EQ(stickState.axes[1], 32767);
    // The stick was attached with three axes, 0 to 2, so axis 3 must be marked as absent.
    EXPECT_FALSE(stickState.hasAxis[3]);
    // Hats are given in hundredths of a degree clockwise from up: right and down is 135 degrees.
    EXPECT_EQ(stickState.hats[0], 13500);
    // Button 3 alone is 1 << 3 = 8.
    EXPECT_EQ(stickState.buttons, 8u);
    // Pad 1 is in the list but is no gamepad, and there is no pad 7.
    EXPECT_FALSE(Devices().ReadGamepad(1, state) || Devices().ReadStick(7, stickState));

    SDL_JoystickDetachVirtual(gamepad);
    // The loss must be noticed by the reading itself, without another ListPads.
    EXPECT_FALSE(Devices().ReadGamepad(0, state));
    Devices().Close();
}

TEST(Pads, AnAxisThatRestsAtAnEndCountsOnceItHasLeftIt) {
    ASSERT_EQ(SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER), 0);
    const int device = SDL_JoystickAttachVirtual(SDL_JOYSTICK_TYPE_WHEEL, 3, 4, 0);
    const SDL_JoystickID id = SDL_JoystickGetDeviceInstanceID(device);
    SDL_Joystick* wheel = SDL_JoystickOpen(device);
    constexpr int Steering = 0, Throttle = 1, Brake = 2;
    // The pedals are put at their lowest end before ListPads first sees the wheel, as pedals that
    // nobody presses.
    for (const int pedal : {Throttle, Brake}) SDL_JoystickSetVirtualAxis(wheel, pedal, -32768);
    SDL_JoystickClose(wheel);

    Devices().ListPads();
    constexpr int Lowest = 0, Middle = 32767, Highest = 65535;
    struct Case {
        int axis;
        Sint16 value;
        int expected;
    };
    // An axis reads as Middle while it rests at its end. The brake's first report, 32767, makes
    // that its resting end, so it counts only when it reaches -32768. The steering started at 0
    // and counts at once. The throttle at -30000 is still too near its end, at 0 it has left it,
    // and after that -32768 is a true Lowest.
    for (const auto [axis, value, expected] :
         {Case{Brake, 32767, Middle}, // the first report corrects the end
          Case{Steering, 32767, Highest}, Case{Throttle, -30000, Middle}, Case{Throttle, 0, Middle},
          Case{Throttle, -32768, Lowest}, Case{Brake, 32767, Middle}, Case{Brake, -32768, Lowest}}) {
        SDL_JoystickSetVirtualAxis(SDL_JoystickFromInstanceID(id), axis, value);
        StickState state;
        ASSERT_TRUE(Devices().ReadStick(0, state));
        EXPECT_EQ(state.axes[size_t(axis)], expected) << axis << " " << value;
        // What is known of each axis must outlast a new listing, since the later cases build on
        // the earlier ones.
        Devices().ListPads(); // as when another pad is plugged in
    }
    Devices().Close();
}

} // namespace
} // namespace Platform
