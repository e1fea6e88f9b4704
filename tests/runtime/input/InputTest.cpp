/*
 * Feeds directions, keys and pads into the input code and checks what the game gets to see.
 * Directions are the digits of a number pad: 8 is up, 2 down, 4 left, 6 right, and the corners are
 * diagonals. Key codes are 100 plus the number of the key, and pad codes start at 301. The pad
 * tests attach virtual SDL pads, whose state PollInput brings into the input of TestGame.
 */
#include "library/start/Library.h"
#include "platform/system/Clock.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/input/Directions.h"
#include "runtime/input/InputState.h"
#include "runtime/input/KeyCodes.h"
#include "runtime/presentation/state/SystemState.h"
#include "tests/support/TestGame.h"

#include <SDL2/SDL.h>
#include <gtest/gtest.h>

using namespace Tarnel;

namespace {

constexpr int RepeatDelay = 16, RepeatInterval = 5;

// Stands for one poll. The directions held before are kept aside first, because only the
// difference between the two shows what was newly pressed.
void Hold(InputState& input, std::initializer_list<DirectionIndex> directions) {
    const auto before = input.dirHeld;
    input.dirHeld = {};
    for (const DirectionIndex direction : directions) input.dirHeld[direction] = true;
    ResolveDirections(input, before, RepeatDelay, RepeatInterval);
}

} // namespace

TEST(Directions, TheLastPressWinsAndTheOlderOneComesBack) {
    InputState input;
    Hold(input, {Up});
    EXPECT_EQ(input.vertical, 8);
    Hold(input, {Up, Down});
    EXPECT_EQ(input.vertical, 2);
    EXPECT_EQ(input.dir8, 2);
    Hold(input, {Up, Down, Left});
    EXPECT_EQ(input.dir8, 1);
    EXPECT_EQ(input.dir4, 4);
    EXPECT_EQ(input.dir4Pressed, 4);
    Hold(input, {Up, Left});
    EXPECT_EQ(input.dir8, 7);
    Hold(input, {Up});
    EXPECT_EQ(input.dir4, 8);
    Hold(input, {});
    EXPECT_EQ(input.dir8, 0);
    EXPECT_EQ(input.dir4, 0);
}

TEST(Directions, RepeatAfterADelay) {
    InputState input;
    std::vector<int> pulses;
    for (int poll = 1; poll <= 30; ++poll) {
        Hold(input, {Right});
        if (input.dir8Repeat == 6) pulses.push_back(poll);
    }
    // The first pulse comes with the press, the second 16 polls later at 17, then one after every
    // 5 polls: 22 and 27.
    EXPECT_EQ(pulses, (std::vector{1, 17, 22, 27}));
}

TEST(Directions, ADiagonalHatTurnsToTheNewAxis) {
    struct Case {
        int angle, before, resolved;
    };
    // 4500 lies between 0 and 9000, and the one that was not held before wins: 0 turns to 9000 and
    // 9000 to 0. With neither of the two neighbours before, as with -1 or with 18000 for 31500,
    // the result is 0.
    for (const Case& hat :
         {Case{4500, 0, 9000}, Case{4500, 9000, 0}, Case{4500, -1, 0}, Case{13500, 9000, 18000},
          Case{13500, 18000, 9000}, Case{22500, 18000, 27000}, Case{22500, 27000, 18000},
          Case{31500, 27000, 0}, Case{31500, 0, 27000}, Case{31500, 18000, 0}})
        EXPECT_EQ(ResolveHatAngle(hat.angle, hat.before), hat.resolved) << hat.angle << " " << hat.before;
}

TEST(KeyConfig, AButtonSwapsItsKeyWithTheOneThatHadIt) {
    TestSupport::TestGame test;
    SystemState state;
    SetKeyConfig(145, 0, true, state);
    EXPECT_EQ(GetKeyConfig(0, true, state), 145);
    // Button 1 had 145 and takes over 144, the former key of button 0, so the two do not share a
    // key.
    EXPECT_EQ(GetKeyConfig(1, true, state), 144);
    SetKeyConfig(303, 0, false, state);
    EXPECT_EQ(GetKeyConfig(0, false, state), 303);
    EXPECT_EQ(GetKeyConfig(2, false, state), 301);
    SetKeyConfig(318, 1, false, state); // another code of button 7
    EXPECT_EQ(GetKeyConfig(1, false, state), 307);

    test.game.values.testPlayFlag = true;
    // These codes are out of range. They are reported and leave the assignments as they were.
    for (const int code : {99, 356, -5}) SetKeyConfig(code, 0, true, state);
    for (const int code : {300, 321}) SetKeyConfig(code, 0, false, state);
    EXPECT_EQ(test.reports.size(), 5u);
    EXPECT_EQ(GetKeyConfig(0, true, state), 145);
    EXPECT_EQ(GetKeyConfig(3, true, state), 0);
}

TEST(KeyConfig, NamesKeysAndButtons) {
    const TestSupport::TestGame test;
    struct Case {
        int key;
        const char* name;
    };
    for (const Case& key :
         {Case{2, "1"}, Case{11, "0"}, Case{44, "Z"}, Case{59, "F1"}, Case{68, "F10"}, Case{125, "\\"},
          Case{200, "↑"}, Case{0x94, "???"}, Case{0, "???"}, Case{-100, "???"}, Case{13, "???"}})
        EXPECT_EQ(KeyName(key.key), key.name) << key.key;
    EXPECT_EQ(PadButtonName(2, true), "C");
    test.game.language.index = 0;
    EXPECT_EQ(PadButtonName(2, false), "ボタン3");
    EXPECT_EQ(PadButtonName(9, true), "");
    test.game.state.buttonPadBits[0] = 12345; // as from a damaged save
    EXPECT_EQ(PadButtonName(0, false), "");
}

TEST(KeyInput, FindsThePressedKeyButNotTheOneRemembered) {
    const TestSupport::TestGame test;
    InputState& input = test.game.input;
    int remembered = 0;
    input.keys[KeyEnter] = input.keys[KeyUp] = true;
    EXPECT_EQ(GetKeyboardInputCode(false, false, remembered, 0), 0); // Enter and arrows are system keys
    // A code in the last place asks for just this key, so a system key counts too: Up is 200 and
    // has the code 300.
    EXPECT_EQ(GetKeyboardInputCode(false, false, remembered, 300), 300);

    input.keys[30] = true;
    // The first flag remembers the key found. The second passes over a remembered key, but only
    // once: the next search with it finds 130 again.
    EXPECT_EQ(GetKeyboardInputCode(true, false, remembered, 0), 130);
    EXPECT_EQ(GetKeyboardInputCode(false, true, remembered, 0), 0);
    EXPECT_EQ(GetKeyboardInputCode(false, true, remembered, 0), 130);
    input.prevKeys[30] = true;
    // Key 30 was also down in the poll before, so the second flag does not take it for a new
    // press.
    EXPECT_EQ(GetKeyboardInputCode(false, true, remembered, 0), 0);
    EXPECT_EQ(GetKeyboardInputCode(false, false, remembered, 0), 130);
}

TEST(KeyInput, FindsPadButtonsInOrder) {
    const TestSupport::TestGame test;
    // Bits 4 and 5 are the codes 301 and 302; the lower one is found first. Code 316 is not held
    // and gives 0.
    test.game.input.padBits = 0x30;
    int remembered = 0;
    EXPECT_EQ(GetPadInputCode(true, false, remembered, 0), 301);
    EXPECT_EQ(GetPadInputCode(false, true, remembered, 0), 0); // the search stops at the remembered button
    EXPECT_EQ(GetPadInputCode(false, false, remembered, 302), 302);
    EXPECT_EQ(GetPadInputCode(false, false, remembered, 316), 0);
}

TEST(PadInput, HearsASmallPushAlsoFromAPadThatIsPluggedInLater) {
    const TestSupport::TestGame test;
    ASSERT_EQ(ReRuv::InitLibrary(), 0);
    CheckPadPovAtRest();
    const int pad = SDL_JoystickAttachVirtual(SDL_JOYSTICK_TYPE_FLIGHT_STICK, 2, 7, 0);
    ReRuv::ProcessWindowMessages();
    constexpr int QuarterOfTheWay = 8192;
    SDL_JoystickSetVirtualAxis(SDL_JoystickFromInstanceID(SDL_JoystickGetDeviceInstanceID(pad)), 0,
                               QuarterOfTheWay);
    PollInput();
    EXPECT_GT(test.game.input.stickX, 0);
    ReRuv::EndLibrary();
}

TEST(PadInput, AStickThatLeansALittleUpStillLeadsSideways) {
    const TestSupport::TestGame test;
    ASSERT_EQ(ReRuv::InitLibrary(), 0);
    SDL_JoystickAttachVirtual(SDL_JOYSTICK_TYPE_WHEEL, 3, 0, 0); // the first pad, but nobody uses it
    const int pad = SDL_JoystickAttachVirtual(SDL_JOYSTICK_TYPE_FLIGHT_STICK, 2, 7, 0);
    ReRuv::ProcessWindowMessages();
    PollInput();
    SDL_Joystick* stick = SDL_JoystickFromInstanceID(SDL_JoystickGetDeviceInstanceID(pad));
    struct Case {
        Sint16 x, y;
        int direction;
    };
    // The smaller push counts only if it is large enough beside the larger: 14000 against 32000 is
    // dropped, 20000 against 32000 makes a diagonal. A negative y points up.
    for (const auto [x, y, direction] :
         {Case{32000, -14000, 6}, Case{23000, -23000, 9}, Case{20000, -32000, 9}, Case{-14000, 32000, 2},
          Case{-32000, 20000, 1}}) {
        SDL_JoystickSetVirtualAxis(stick, 0, x);
        SDL_JoystickSetVirtualAxis(stick, 1, y);
        Platform::SleepNanoseconds(1'100'000); // a pad is asked once a millisecond
        PollInput();
        EXPECT_EQ(test.game.input.dir8, direction) << x << " " << y;
    }
    ReRuv::EndLibrary();
}
