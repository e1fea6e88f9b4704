// What the player does. Everything in the game reads its input here; the frame loop fills it once a frame.
// "Held" is now, "pressed" is held now and not in the poll before, "repeat" is pressed or a key-repeat pulse.
// Directions are those of the numeric keypad: 8 up, 2 down, 4 left, 6 right, 7 9 1 3 the diagonals, 0 none.
#pragma once

#include "library/input/InputCalls.h"

#include <array>
#include <cstddef>
#include <cstdint>

namespace Tarnel {

enum DirectionIndex { Up, Down, Left, Right };             // into the arrays of four directions
enum ButtonIndex { Confirm, Cancel, Sub, FourthButton };   // into the arrays of game buttons
enum MouseIndex { LeftButton, RightButton, MiddleButton }; // into the arrays of mouse buttons
enum InputIndex { ConfirmInput, CancelInput, SubInput, UpInput, DownInput, LeftInput, RightInput };

constexpr int NoForcedPosition = -1000;

struct InputState {
    // Directions from keys, pad and recording. Where two oppose each other the one pressed last wins.
    std::array<bool, 4> dirHeld{}, dirPressed{};
    int dir8 = 0, dir8Repeat = 0;
    int dir8Changed = 0; // the new direction in the poll in which it changes, else 0
    int dir4 = 0, dir4Pressed = 0, dir4Repeat = 0;
    int vertical = 0, verticalPressed = 0, verticalRepeat = 0;       // 8, 2 or 0
    int horizontal = 0, horizontalPressed = 0, horizontalRepeat = 0; // 4, 6 or 0

    // The game's buttons, by ButtonIndex.
    std::array<bool, 4> buttonHeld{}, buttonPressed{};
    std::array<bool, 4> deviceHeld{};                 // from the devices, also while a recording plays
    bool confirmRepeat = false, cancelRepeat = false; // only the repeat pulses, not the press
    int confirmHoldFrames = 0, cancelHoldFrames = 0;  // 1 in the first poll, 0 when released

    // The mouse, in game pixels, from 0 to the size of the screen.
    int mouseX = 0, mouseY = 0, mouseDX = 0, mouseDY = 0;
    int prevMouseX = 0, prevMouseY = 0; // set them together with mouseX and mouseY to move without a delta
    int rawMouseX = 0, rawMouseY = 0;   // screen pixels, may lie outside
    int wheel = 0;
    std::array<bool, 3> mouseHeld{}, mousePressed{}, prevMouseHeld{};

    // Keys by key code (KeyCodes.h).
    std::array<bool, 256> keys{}, prevKeys{}; // after the switches and forced presses below
    std::array<bool, 256> rawKeys{};          // as the keyboard has them, also while the window is inactive
    bool ctrlHeld = false, ctrlPressed = false, shiftHeld = false, shiftPressed = false, altHeld = false;
    bool escHeld = false, escPressed = false, enterHeld = false, enterPressed = false;
    bool printHeld = false, printPressed = false; // Print Screen, Scroll Lock or Pause
    bool winKeyHeld = false, winKeyPressed = false;
    std::array<bool, 13> functionHeld{}, functionPressed{}; // F2 to F12 at 2 to 12
    bool f10Released = false;

    // The pad that was used last. Axes -1000 to 1000; hat angles in hundredths of a degree, -1 centred;
    // triggers 0 to 255, -1 on a pad that has none.
    ReRuv::JoypadDetailedState padState; // this and the next as the library gave them
    ReRuv::JoypadXInputState padXState;
    int32_t padBits = 0; // 1 down, 2 left, 4 right, 8 up, button n at 0x10 << (n - 1)
    int stickX = 0, stickY = 0, stickZ = 0, stickRX = 0, stickRY = 0;
    int triggerLeft = 0, triggerRight = 0;
    int povRaw = -1, povOrthogonal = -1; // `povOrthogonal`: the last angle that was no diagonal
    int povResolved = -1;                // like `povRaw`, but never diagonal; valid while `povRaw` is not -1
    bool povTrusted = true;              // the hat was seen centred, so it may steer

    // Presses that scripts force. They last for one poll.
    std::array<bool, 3> forcedButton{}; // by ButtonIndex
    std::array<bool, 4> forcedDir{};    // by DirectionIndex
    std::array<bool, 256> forcedKeys{};
    std::array<bool, 3> forcedMouse{};                                    // by MouseIndex
    int forcedMouseX = NoForcedPosition, forcedMouseY = NoForcedPosition; // screen pixels
    bool forcedWheelOn = false;
    int forcedWheel = NoForcedPosition;
    bool autoInputUsed = false; // a script forced something in this frame
    bool enterForced = false;   // Enter was forced for the poll just made

    // What scripts switch off. By InputIndex, by key code, or as a whole.
    std::array<bool, 7> inputEnabled = {true, true, true, true, true, true, true};
    std::array<bool, 7> basicEnabled = {true, true, true, true, true, true, true}; // for walking and talking
    std::array<bool, 256> keyEnabled;
    bool mouseEnabled = true, padEnabled = true;

    std::array<bool, 4> axisChoice{}, dir4Choice{};  // the directions chosen in the last poll
    int dir8Frames = 0;                              // polls since `dir8` last changed
    bool wasActive = false, wasActiveBefore = false; // whether the window was active at the last two polls

    InputState() { keyEnabled.fill(true); }
};

void InitInput();         // back to the start state; also switches on what scripts switched off
void PollInput();         // one frame of input; waits that run their own loop call it too
void ResetInput();        // forgets the forced presses; every poll ends with it
void CheckPadPovAtRest(); // ignores a hat that reports a direction while nobody touches it

} // namespace Tarnel
