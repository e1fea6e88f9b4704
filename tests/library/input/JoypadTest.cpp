/*
 * Drives the joypad and key calls against a fake set of devices, and checks the scaling functions
 * on plain numbers. The fixture registers the fake before it starts the input system, so a test
 * edits the fake's fields and reads the outcome through the library's calls. A pad's state is
 * fetched at most once a millisecond, so a change made after a first read needs NextMoment() to
 * become visible. Tests that need window messages start the whole library on top of the fixture
 * and end it themselves.
 */
#include "library/input/JoypadScaling.h"
#include "library/start/Library.h"
#include "platform/desktop/InputDevices.h"
#include "platform/desktop/WindowEvents.h"
#include "platform/system/Clock.h"

#include <gtest/gtest.h>

namespace ReRuv {
namespace {

constexpr int UsualDeadZone = 22937;

TEST(JoypadScaling, KeepsTheMiddleStillAndReachesBothEnds) {
    struct Case {
        int value, expected;
    };
    // The dead zone counts in 65536ths of the half range, and what lies beyond it is stretched to
    // 0..1000. 22937 cuts off about 11468 of 32767, so 16000 gives (16000 - 11468) * 1000 / (32767
    // - 11468) = 212, and 11000 gives 0.
    for (const auto [value, expected] :
         {Case{16000, 212}, Case{-16000, -212}, Case{11000, 0}, Case{32767, 1000}, Case{-32768, -1000}})
        EXPECT_EQ(ScaleThumb(value, UsualDeadZone), expected) << value;
    // A stick's axis runs from 0 to 65535 with its middle at 32767. 60000 is 27233 away from it,
    // which gives (27233 - 11468) * 1000 / 21300 = 740.
    for (const auto [value, expected] :
         {Case{0, -1000}, Case{32767, 0}, Case{40000, 0}, Case{65535, 1000}, Case{60000, 740}})
        EXPECT_EQ(ScaleStickAxis(value, UsualDeadZone), expected) << value;
    // Two triggers share one axis, so pressing both fully cancels out.
    EXPECT_EQ(ScaleTriggers(255, 255, UsualDeadZone), 0);
    EXPECT_EQ(ScaleTriggers(255, 0, UsualDeadZone), 1000);
    // A dead zone of 65536 covers the whole range and leaves no span to divide by; the result must
    // still be 0.
    EXPECT_EQ(ScaleThumb(20000, 65536), 0);
}

struct FakeDevices : Platform::InputDevices {
    Platform::HeldKeys keys{};
    std::vector<Platform::PadInfo> pads;
    Platform::GamepadState gamepad;
    Platform::StickState stick;
    bool plugged = true;
    int listings = 0;

    FakeDevices() { Platform::SetDevices(this); }
    ~FakeDevices() override { Platform::SetDevices(nullptr); }
    Platform::HeldKeys Keys() override { return keys; }
    Platform::MouseState Mouse() override { return {}; }
    void MoveMouse(int, int) override {}
    void ShowCursor(bool) override {}
    void ConfineCursor(int, int, int, int) override {}
    const std::vector<Platform::PadInfo>& ListPads() override { return ++listings, pads; }
    // The state is filled in even when the pad is unplugged, so the library has to go by the
    // returned flag. The pad's index is ignored: all gamepads in the list share one state.
    bool ReadGamepad(int, Platform::GamepadState& state) override { return state = gamepad, plugged; }
    bool ReadStick(int, Platform::StickState& state) override { return state = stick, plugged; }
    void StopRumble(int) override {}
    void Close() override {}
};

struct Joypads : testing::Test {
    // Being a member, the fake is registered before SetUp() runs and stays so until TearDown() is
    // done.
    FakeDevices devices;
    void SetUp() override {
        devices.pads = {{"a gamepad", true, 16}, {"a stick", false, 12}};
        InitializeInputSystem();
    }
    void TearDown() override { TerminateInputSystem(); }
    static void NextMoment() { Platform::SleepNanoseconds(1'100'000); } // a pad is asked once a millisecond
};

TEST_F(Joypads, StayStillInsideTheirDeadZone) {
    devices.gamepad = {.leftX = 16000};
    constexpr int Right = 4;
    // 16000 is about 0.49 of the way, so it passes a rate of 0.4 but not 0.5. Rates outside 0..1
    // act like the nearest end: -3.0 like no dead zone, 1.5 like a full one.
    for (const auto& [rate, bits] : {std::pair{0.4, Right}, {0.5, 0}, {-3.0, Right}, {1.5, 0}}) {
        SetJoypadDeadZoneRate(1, rate);
        NextMoment();
        EXPECT_EQ(GetJoypadInputBits(1), bits) << rate;
    }
}

TEST_F(Joypads, GiveDirectionsAndButtons) {
    devices.gamepad = {.buttons = 1 << 0 | 1 << 3 | 1 << 12,
                       .leftY = 32767}; // cross up and right, A, stick up
    devices.stick.hats[0] = 1000;       // 10 degrees: not a direction of the cross
    devices.stick.buttons = 1u << 23 | 1u << 24;
    // Up is 8 and right is 4, together 0xC; up from the cross and up from the stick merge into one
    // bit. A is the first button, 0x10.
    EXPECT_EQ(GetJoypadInputBits(1), 0xC | 0x10);
    // Button 23 still has a bit, the one at 0x10 << 23, while button 24 must leave none.
    EXPECT_EQ(GetJoypadInputBits(2), 0x10 << 23);
    JoypadDetailedState state;
    EXPECT_EQ(GetJoypadDetailedState(1, state), 0);
    EXPECT_EQ(state.y, -1000) << "up must be negative";
    // Hats count in hundredths of a degree, so up and right together are 45 degrees, 4500.
    EXPECT_EQ(state.hats[0], 4500);
    JoypadXInputState raw;
    EXPECT_EQ(ReadJoypadXInputState(1, raw), 0);
    EXPECT_EQ(ReadJoypadXInputState(2, raw), -1);
}

TEST_F(Joypads, AnUnpluggedOneLetsGoOfItsCross) {
    devices.gamepad = {.buttons = 1, .leftX = 32767};
    EXPECT_EQ(GetJoypadInputBits(1), 8 | 4);
    devices.plugged = false;
    NextMoment();
    // Up (8) came from the cross and is dropped, while right (4) came from the thumb stick and
    // stays.
    EXPECT_EQ(GetJoypadInputBits(1), 4)
        << "the stick must stay where it was until the pads are looked for again";
}

TEST_F(Joypads, ATappedButtonIsDownOnceAndSlidersNeedDirectInput) {
    ASSERT_EQ(InitLibrary(), 0);
    // The fake's own state shows no button, so the press can come from the event alone. The first
    // read uses it up, and the second finds nothing.
    Platform::PostWindowEvent(
        {.kind = Platform::WindowEvent::Kind::PadButtonDown, .button = 12, .number = 0});
    ProcessWindowMessages();
    EXPECT_EQ(GetJoypadInputBits(1), 0x10);
    EXPECT_EQ(GetJoypadInputBits(1), 0);

    devices.stick.hasAxis[7] = true;
    devices.stick.axes[7] = 65535;
    for (const int direct : {1, 0}) {
        SetUseDirectInput(direct);
        // The pads are taken anew so that the changed setting applies to them. The loop ends with
        // 0, which leaves DirectInput off for later tests.
        Input_Win_ReacquireDevices();
        JoypadDetailedState state;
        GetJoypadDetailedState(2, state);
        EXPECT_EQ(state.sliders[1], direct * 1000);
    }
    EndLibrary();
}

TEST_F(Joypads, AWaitForAnyKeyIgnoresTheOneThatIsStillHeld) {
    ASSERT_EQ(InitLibrary(), 0);
    // Statics let the lambda work without captures. They outlive a run, so they are set again
    // before use.
    static Platform::HeldKeys* keys;
    static int pauses;
    keys = &devices.keys;
    pauses = 0;
    devices.keys[44] = 1;
    // Key 44 is held for two rounds and let go in the third; key 28 goes down in the sixth. The
    // wait must pass over the first and return 28.
    const auto releaseThenPress = [] {
        ++pauses;
        NextMoment();
        (*keys)[44] = pauses < 3;
        (*keys)[28] = pauses >= 6;
        return ProcessWindowMessages() == 0;
    };
    EXPECT_EQ(WaitAnyKey(releaseThenPress), 28);
    // A callback that returns false ends the wait with 0, although key 28 is still down here.
    EXPECT_EQ(WaitAnyKey([] { return false; }), 0);
    EndLibrary();
}

TEST_F(Joypads, KeysStandForTheFirstOne) {
    devices.keys[44] = devices.keys[200] = 1; // Z, up
    EXPECT_EQ(GetJoypadInputBits(1), 0);
    EXPECT_EQ(GetJoypadInputBits(1 | WithAssignedKeys), 0x18);
    // With no pad number beside it, the flag alone still reads the keys.
    EXPECT_EQ(GetJoypadInputBits(WithAssignedKeys), 0x18);
    for (const int pad : {3, 3 | WithAssignedKeys, 900 | WithAssignedKeys, -5})
        EXPECT_EQ(GetJoypadInputBits(pad), 0);
}

TEST_F(Joypads, TheOneUsedLastIsFoundAlsoWhenItsNumberChanges) {
    devices.pads = {{.name = "a gamepad", .gamepad = true, .id = 1}, {.name = "a stick", .id = 2}};
    devices.stick.hasAxis[0] = true;
    // The stick is already at its end when the pads are set up, so this position is its starting
    // point and no use of it.
    devices.stick.axes[0] = 65535;
    Input_Win_SetupJoypads();
    const auto find = [] {
        NextMoment();
        return FindLastUsedJoypad();
    };
    EXPECT_EQ(find(), 1) << "nobody has moved the stick";
    // At UsualDeadZone 45000 scales to just 35 and 43000 to 0. Trembling across the edge of the
    // dead zone must not count as a push.
    for (const int trembling : {32767, 45000, 43000, 45000}) {
        devices.stick.axes[0] = trembling;
        EXPECT_EQ(find(), 1) << trembling;
    }
    devices.stick.buttons = 1;
    EXPECT_EQ(find(), 2);
    // The stick's button stays down from here on, but a held button is no new use, so the gamepad
    // wins.
    devices.gamepad.leftX = 32767;
    EXPECT_EQ(find(), 1);
    devices.stick.axes[0] = 32767;
    EXPECT_EQ(find(), 1);
    devices.stick.axes[0] = 0;
    EXPECT_EQ(find(), 2);
    devices.gamepad.buttons = 1;
    EXPECT_EQ(find(), 1);
    devices.stick.axes[0] = 65535;
    EXPECT_EQ(find(), 2) << "a swing to the other side is a new push";

    // The stick moves from number 2 to 3 and must be recognised by its id. The new gamepad reads
    // the same held button and pushed thumb, which must not count as a use either.
    devices.pads.insert(devices.pads.begin(), {.name = "another gamepad", .gamepad = true, .id = 3});
    Input_Win_SetupJoypads();
    EXPECT_EQ(find(), 3);
}

TEST_F(Joypads, AnyInputIsFoundWithoutOpeningThePadsAnew) {
    ASSERT_EQ(InitLibrary(), 0);
    const int listings = devices.listings;
    devices.keys[58] = 1; // Caps Lock
    EXPECT_EQ(CheckAnyInput(1 | 2), 0);
    devices.stick.buttons = 1;
    NextMoment();
    EXPECT_EQ(CheckAnyInput(1 | 2), -1);
    devices.keys[44] = 1;
    // A key takes precedence over the pad button that is still down, and its code is returned
    // instead of -1.
    EXPECT_EQ(CheckAnyInput(1 | 2), 44);
    EXPECT_EQ(devices.listings, listings);
    EndLibrary();
}

} // namespace
} // namespace ReRuv
