// The commands that read, press and switch off the player's devices.
#include "library/start/Library.h"
#include "platform/desktop/WindowEvents.h"
#include "runtime/input/InputState.h"
#include "tests/runtime/interpreter/WholeGame.h"

namespace Tarnel {
namespace {

using namespace TestSupport;

using KeyCommands = WholeGame;

// The device stands above the low eight bits of the options. Below it, the low digit chooses what
// to ask, and the bits from 0x10 on choose buttons or make the command wait.
constexpr int32_t Buttons = 0, Keyboard = 0x100, Pad = 0x200, Mouse = 0x300, Sticks = 0x400, Hat = 0x500,
                  Touch = 0x600;
constexpr int32_t FirstButton = 0x10, SecondButton = 0x20, ThirdButton = 0x40, Waits = 0x80;

// Arguments of command 123, which leaves its answer in variable 1. The operand matters for
// touches, where it chooses the finger.
std::vector<int32_t> Read(int32_t options, int32_t operand = 0) { return {123, V(1), options, operand}; }

TEST_F(KeyCommands, ReadEveryDevice) {
    InputState& input = game.input;
    input.dirHeld[Up] = input.dirHeld[Right] = true;
    // Directions are numbered as on a numeric keypad: 8 is up, 6 is right and 9 lies between them.
    // A direction that is not held answers 0.
    input.dir4 = input.vertical = 8, input.horizontal = 6, input.dir8 = 9;
    ExpectAnswers({{Read(Buttons | 1), 8},
                   {Read(Buttons | 2), 9},
                   {Read(Buttons | 3), 8},
                   {Read(Buttons | 4), 0},
                   {Read(Buttons | 6), 6},
                   {Read(Buttons | 7), 8},
                   {Read(Buttons | 8), 6}});

    // Buttons of the pad begin at 0x10, so shifting by 2 gives the third one, which answers 303.
    input.padBits = 0x10 << 2;
    input.mouseHeld[RightButton] = input.mouseHeld[MiddleButton] = true;
    input.mouseX = 30, input.mouseY = 40, input.wheel = -1;
    // When several buttons are asked for and held, one answer is given: right and middle together
    // give 21, the right one's number.
    ExpectAnswers({{Read(Pad), 303},
                   {Read(Mouse | FirstButton), 0},
                   {Read(Mouse | SecondButton | ThirdButton), 21},
                   {Read(Mouse | ThirdButton), 22},
                   {Read(Mouse | 1), 30},
                   {Read(Mouse | 2), 40},
                   {Read(Mouse | 3), -1}});

    // The 500 below is the length of the right stick, the root of 300² + 400². The trigger is
    // scaled from 255 to 1000, so 51 gives 200.
    input.stickX = 1000, input.stickRX = -300, input.stickRY = 400, input.triggerLeft = 51;
    ExpectAnswers({{Read(Sticks | 2), 1000},
                   {Read(Sticks | 3), 0},
                   {Read(Sticks | 5), 400},
                   {Read(Sticks | 7), 1269},
                   {Read(Sticks | 8), 500},
                   {Read(Sticks | 9), 200},
                   {Read(Hat | 3), 0}});

    // Angles are in hundredths of a degree, clockwise from up. The four-way answer uses the
    // resolved 90 degrees and gives 6, while the eight-way answer uses the raw 45 degrees and
    // gives 9.
    input.povRaw = 4500, input.povResolved = 9000;
    ExpectAnswers({{Read(Hat | 1), 6},
                   {Read(Hat | 2), 9},
                   {Read(Hat | 3), 8},
                   {Read(Hat | 4), 0},
                   {Read(Hat | 5), 0},
                   {Read(Hat | 6), 6},
                   {Read(Hat | 7), 8},
                   {Read(Hat | 8), 6}});
}

TEST_F(KeyCommands, ReadFingersInGamePixels) {
    ASSERT_EQ(ReRuv::InitLibrary(), 0);
    // With a scale of 2 the touch at 300, 100 in the window is at 150, 50 in the game.
    game.values.screenWidth = 640, game.values.screenHeight = 480, game.values.screenScale = 2;
    Platform::PostWindowEvent(
        {.kind = Platform::WindowEvent::Kind::Touched, .touches = {{.id = 7, .x = 300, .y = 100}}});
    // The posted event only takes effect here. The last question below is for a second finger, and
    // -1 means that there is none.
    ReRuv::ProcessWindowMessages();
    ExpectAnswers(
        {{Read(Touch | 1), 150}, {Read(Touch | 2), 50}, {Read(Touch | 3), 7}, {Read(Touch | 1, 1), -1}});
    ReRuv::EndLibrary();
}

TEST_F(KeyCommands, ThatWaitTakeOnlyANewPress) {
    InputState& input = game.input;
    input.keys[0x2C] = input.prevKeys[0x2C] = true; // Z is held
    Run({Command(0, Read(Keyboard | Waits)), Set(0, V(2), 1)});
    RunInterpreter(game.interpreter);
    EXPECT_EQ((*this)[V(1)], 0);
    // Each step stands for a frame: the old state is kept, then the key changes. Only a key that
    // is down now and was up before counts as new.
    input.prevKeys = input.keys;
    input.keys[0x2C] = false;
    RunInterpreter(game.interpreter);
    input.prevKeys = input.keys;
    input.keys[0x2C] = true;
    RunInterpreter(game.interpreter);
    RunInterpreter(game.interpreter);
    // Keys answer 100 plus their code, and 0x2C is 44.
    EXPECT_EQ((*this)[V(1)], 144);
    EXPECT_EQ((*this)[V(2)], 1);

    input.dirHeld[Left] = true;
    Run({Command(0, Read(Buttons | 5 | Waits))});
    RunInterpreter(game.interpreter);
    // Still the answer from before, because holding a direction does not end the wait.
    EXPECT_EQ((*this)[V(1)], 144);
    input.horizontalRepeat = 4;
    RunInterpreter(game.interpreter);
    EXPECT_EQ((*this)[V(1)], 4) << "a pulse of the key repeat must count as a press";
}

TEST_F(KeyCommands, CountButtonsThatRepeatAlsoWhenPressed) {
    InputState& input = game.input;
    game.state.confirmRepeats = 1;
    const CommandList waitForConfirm = {Command(0, Read(FirstButton | Waits))};
    // Once there is a fresh press without a repeat, then a repeat without a press. Either must end
    // the wait with 10.
    for (const bool pressed : {true, false}) {
        game.variables.SetIntVariable(V(1), 0);
        Run(waitForConfirm);
        input.buttonPressed[Confirm] = pressed;
        input.confirmRepeat = !pressed;
        RunInterpreter(game.interpreter);
        EXPECT_EQ((*this)[V(1)], 10) << pressed;
    }

    Scripts().textEntryState = 1; // a text entry takes the keys now
    input.buttonHeld[Confirm] = true;
    Run({Set(0, V(1), 5), Command(0, Read(FirstButton))});
    // The command leaves the variable alone. An answer of 0 would look like a key that is not
    // held.
    EXPECT_EQ((*this)[V(1)], 5);
}

TEST_F(KeyCommands, PressAndSwitchOff) {
    enum : int32_t { OfKeys = 1 << 28, OfMouse = 2 << 28, NotForWalking = 1 << 8, Off = 1 << 9 };
    const InputState& input = game.input;
    Run({Command(0, {125, OfKeys, 1000}), Command(0, {125, OfMouse | 2 | 8, 30, 40}),
         Command(0, {125, OfMouse | 16, -2})});
    // 1000 lies beyond the last key, and the last one is taken for it.
    EXPECT_TRUE(input.forcedKeys[255]);
    // In the options 2 presses the second button, 8 moves the pointer and 16 turns the wheel.
    EXPECT_EQ(input.forcedMouse, (std::array{false, true, false}));
    EXPECT_EQ(std::tuple(input.forcedMouseX, input.forcedMouseY, input.forcedWheel), std::tuple(30, 40, -2));

    // The first command switches off every key and the second switches one on again: 130 less 100
    // is key 30.
    Run({Command(0, {126, OfKeys | 1 << 8, -1}), Command(0, {126, OfKeys, 130}),
         Command(0, {126, NotForWalking | 1 << 7}), Command(0, {126, Off | 1 << 1})});
    EXPECT_EQ(std::ranges::count(input.keyEnabled, true), 1);
    EXPECT_TRUE(input.keyEnabled[30]);
    // The command with Off reaches entry 1 of both lists. The one with NotForWalking changes entry
    // 3 of basicEnabled only.
    EXPECT_EQ(input.inputEnabled, (std::array{true, false, true, true, true, true, true}));
    EXPECT_EQ(input.basicEnabled, (std::array{true, false, true, false, true, true, true}));
}

} // namespace
} // namespace Tarnel
