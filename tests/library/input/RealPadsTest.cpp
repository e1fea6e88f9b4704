// SDL's virtual pads. They take the way of real ones, from SDL's events to the input calls.
#include "library/input/InputCalls.h"
#include "library/start/Library.h"
#include "tests/support/LogFolder.h"

#include <SDL2/SDL.h>
#include <gtest/gtest.h>

namespace ReRuv {
namespace {

constexpr int Right = 4, Button1 = 0x10, Button3 = 0x40;

// SDL finds a joystick by instance id only while it is open, so the library must have processed
// the arrival before a test uses this.
SDL_Joystick* Device(SDL_JoystickID id) { return SDL_JoystickFromInstanceID(id); }

SDL_JoystickID PlugIn(SDL_JoystickType type, int axes, int buttons) {
    // Attaching returns a device index, which shifts as pads come and go; the instance id stays
    // with the pad.
    return SDL_JoystickGetDeviceInstanceID(SDL_JoystickAttachVirtual(type, axes, buttons, 0));
}

// Presses a button and releases it before the library looks.
void Tap(SDL_JoystickID id, int button) {
    for (const Uint8 state : {Uint8(SDL_PRESSED), Uint8(SDL_RELEASED)}) {
        SDL_JoystickSetVirtualButton(Device(id), button, state);
        // Setting a virtual button only notes the state, and the update turns it into an event.
        // Without an update after the press, the release would overwrite it unseen.
        SDL_JoystickUpdate();
    }
    ProcessWindowMessages();
}

struct RealPads : testing::Test {
    void SetUp() override {
        SetUseDirectInput(1);
        ASSERT_EQ(InitLibrary(), 0);
    }
    void TearDown() override {
        EndLibrary();
        SetUseDirectInput(0);
    }
};

TEST_F(RealPads, ComeAndGoWhileTheGameRuns) {
    const SDL_JoystickID stick = PlugIn(SDL_JOYSTICK_TYPE_FLIGHT_STICK, 2, 7);
    ProcessWindowMessages();
    ASSERT_EQ(IsJoypadXInput(1), 0);
    EXPECT_NE(TestSupport::LoggedText().find("ボタンの数は 7 個です"), std::string::npos);

    // The gamepad arrives second but becomes number 1, which moves the stick to number 2.
    const SDL_JoystickID gamepad =
        PlugIn(SDL_JOYSTICK_TYPE_GAMECONTROLLER, SDL_CONTROLLER_AXIS_MAX, SDL_CONTROLLER_BUTTON_MAX);
    ProcessWindowMessages();
    ASSERT_EQ(IsJoypadXInput(1), 1);
    Tap(gamepad, SDL_CONTROLLER_BUTTON_A);
    Tap(stick, 2);
    EXPECT_EQ(GetJoypadInputBits(1), Button1);
    EXPECT_EQ(GetJoypadInputBits(2), Button3);
    // The reads above used up both taps.
    EXPECT_EQ(GetJoypadInputBits(1) | GetJoypadInputBits(2), 0);

    // SDL wants a device index here: the gamepad was attached second, so it is 1. The stick then
    // moves up to number 1, and number 2 no longer exists.
    SDL_JoystickDetachVirtual(1);
    ProcessWindowMessages();
    EXPECT_EQ(IsJoypadXInput(1), 0);
    EXPECT_EQ(IsJoypadXInput(2), -1);
}

TEST_F(RealPads, ThatWereFoundAreNoNewsAndKeepTheirDeadZone) {
    const SDL_JoystickID stick = PlugIn(SDL_JOYSTICK_TYPE_FLIGHT_STICK, 2, 7);
    // Finds the pad before its arrival event is handled. The event that follows must not set it up
    // again, or the rate given below would be lost.
    Input_Win_SetupJoypads(); // as at the library's start
    SetJoypadDeadZoneRate(1, 0.1);
    ProcessWindowMessages();
    // 8000 is about 0.24 of the way: beyond a dead zone of 0.1, but inside one of 0.35, for
    // example.
    SDL_JoystickSetVirtualAxis(Device(stick), 0, 8000);
    EXPECT_EQ(GetJoypadInputBits(1), Right);
}

} // namespace
} // namespace ReRuv
