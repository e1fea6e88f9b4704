#include "platform/desktop/InputDevices.h"

#include <SDL2/SDL.h>
#include <gtest/gtest.h>

namespace Platform {
namespace {

TEST(Pads, GamepadsComeFirstAndNameTheirButtons) {
    ASSERT_EQ(SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER), 0);
    const int stick = SDL_JoystickAttachVirtual(SDL_JOYSTICK_TYPE_FLIGHT_STICK, 3, 4, 1);
    const int gamepad = SDL_JoystickAttachVirtual(SDL_JOYSTICK_TYPE_GAMECONTROLLER, SDL_CONTROLLER_AXIS_MAX,
                                                  SDL_CONTROLLER_BUTTON_MAX, 0);
    if (stick < 0 || gamepad < 0) GTEST_SKIP() << "SDL was built without virtual pads";
    const std::vector<PadInfo>& pads = Devices().ListPads();
    ASSERT_EQ(pads.size(), 2u);
    EXPECT_TRUE(pads[0].gamepad && !pads[1].gamepad);
    EXPECT_EQ(pads[1].buttonCount, 4);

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
    EXPECT_EQ(state.buttons, 1 << 12 | 1 << 2);
    EXPECT_EQ(state.leftY, 32767);
    EXPECT_EQ(state.leftTrigger, 255);
    StickState stickState;
    ASSERT_TRUE(Devices().ReadStick(1, stickState));
    EXPECT_EQ(stickState.axes[0], 65535);
    EXPECT_EQ(stickState.axes[1], 32767);
    EXPECT_FALSE(stickState.hasAxis[3]);
    EXPECT_EQ(stickState.hats[0], 13500);
    EXPECT_EQ(stickState.buttons, 8u);
    EXPECT_FALSE(Devices().ReadGamepad(1, state) || Devices().ReadStick(7, stickState));

    SDL_JoystickDetachVirtual(gamepad);
    EXPECT_FALSE(Devices().ReadGamepad(0, state));
    Devices().Close();
}

} // namespace
} // namespace Platform
