/*
 * Turns buttons, keys, mouse, pad and touch into one number for a script variable, and lets two
 * more commands press inputs or switch them on and off. CmdKeyInput decodes an option word and
 * either writes what ReadInput returns at once or sets waitingForKeyInput. In the second case
 * WaitKeyInput repeats the read and writes the first value that isn't 0. The interpreter keeps the
 * mask and the keyboard and pad states between those polls, so CmdKeyInput has to run first. The
 * other two commands only change the shared InputState.
 */
#include "library/input/InputCalls.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/input/InputState.h"
#include "runtime/input/KeyCodes.h"
#include "runtime/interpreter/Arithmetic.h"
#include "runtime/interpreter/Commands.h"
#include "runtime/interpreter/Interpreter.h"
#include "runtime/interpreter/Operands.h"
#include "runtime/interpreter/ScriptState.h"
#include "runtime/presentation/state/SystemState.h"

#include <algorithm>
#include <cstdlib>

namespace Tarnel {
namespace {

// Four bits of the option word select the device, so values up to 15 can arrive. ReadInput answers
// 0 for those without a name here.
enum Device { BasicButtons, Keyboard, Pad, Mouse, PadAnalog, PadHat, Touch };

// What a command can ask of each device. The basic buttons and the hat share the first list.
enum DirectionItem { FourWays = 1, EightWays, OnlyUp, OnlyDown, OnlyLeft, OnlyRight, UpOrDown, LeftOrRight };
// Counts from 0, unlike the other item lists, so an item of 0 means the mouse buttons.
enum MouseItem { MouseButtons, MouseX, MouseY, MouseWheel };
enum StickItem {
    LeftStickY = 1,
    LeftStickX,
    LeftStickAngle,
    LeftStickDistance,
    RightStickY,
    RightStickX,
    RightStickAngle,
    RightStickDistance,
    LeftTrigger,
    RightTrigger,
    StickZ
};
enum TouchItem { TouchX = 1, TouchY, TouchId };

// What a button writes into the variable.
enum ButtonCode {
    // These start at 10 to stay apart from the direction numbers 1 to 9, since either kind can end
    // up in the same variable.
    ConfirmCode = 10,
    CancelCode,
    SubCode,
    LeftButtonCode = 20,
    RightButtonCode,
    MiddleButtonCode
};

// Splits the option word into its bit fields. For example, 0xB1 gives item 1 (four ways), the
// first and second buttons, waiting on, and device 0, the basic buttons.
struct InputOptions {
    explicit InputOptions(int32_t word)
        : item(word & 15), first(word >> 4 & 1), second(word >> 5 & 1), third(word >> 6 & 1),
          waits(word >> 7 & 1), device(word >> 8 & 15), filtered(word >> 12 & 1) {}

    int item;
    bool first, second, third; // which of the three buttons count
    bool waits;
    int device;
    bool filtered;
};

// The keypad's numbers, by DirectionIndex.
constexpr std::array<int, 4> DirectionNumbers = {8, 2, 4, 6};

// Without waiting this reports what is held, otherwise fresh presses and key repeats. Items
// without a name give 0. OnlyDown becomes index 1 and number 2, and when waiting it answers 2 if
// down was just pressed or the vertical repeat is 2.
int Direction(const InputState& input, int item, bool waits) {
    switch (item) {
    case FourWays: return waits ? input.dir4Repeat : input.dir4;
    case EightWays: return waits ? input.dir8Repeat : input.dir8;
    case UpOrDown: return waits ? input.verticalRepeat : input.vertical;
    case LeftOrRight: return waits ? input.horizontalRepeat : input.horizontal;
    }
    if (item < OnlyUp || item > OnlyRight) return 0;
    const int direction = item - OnlyUp, number = DirectionNumbers[direction];
    if (!waits) return input.dirHeld[direction] ? number : 0;
    const int repeated = direction <= Down ? input.verticalRepeat : input.horizontalRepeat;
    return input.dirPressed[direction] || repeated == number ? number : 0;
}

// Buttons go before directions, and confirm before cancel before sub, because only one number can
// be returned.
int BasicInput(const InputOptions& options) {
    const InputState& input = Game().input;
    const bool confirmRepeats = Game().state.confirmRepeats == 1,
               cancelRepeats = Game().state.cancelRepeats == 1;
    if (!options.waits) {
        if (options.first && input.buttonHeld[Confirm]) return ConfirmCode;
        if (options.second && input.buttonHeld[Cancel]) return CancelCode;
        if (options.third && input.buttonHeld[Sub]) return SubCode;
        return Direction(input, options.item, false);
    }
    if (options.first && (input.buttonPressed[Confirm] || (confirmRepeats && input.confirmRepeat)))
        return ConfirmCode;
    if (options.second && (input.buttonPressed[Cancel] || (cancelRepeats && input.cancelRepeat)))
        return CancelCode;
    if (options.third && input.buttonPressed[Sub]) return SubCode;
    // A held button that may repeat silences the directions between its repeats, whether or not
    // the command asks for that button.
    const bool buttonHeld =
        (confirmRepeats && input.buttonHeld[Confirm]) || (cancelRepeats && input.buttonHeld[Cancel]);
    return buttonHeld ? 0 : Direction(input, options.item, true);
}

int MouseInput(const InputOptions& options) {
    const InputState& input = Game().input;
    switch (options.item) {
    case MouseButtons: {
        const auto& buttons = options.waits ? input.mousePressed : input.mouseHeld;
        if (options.first && buttons[LeftButton]) return LeftButtonCode;
        if (options.second && buttons[RightButton]) return RightButtonCode;
        return options.third && buttons[MiddleButton] ? MiddleButtonCode : 0;
    }
    case MouseX: return input.mouseX;
    case MouseY: return input.mouseY;
    case MouseWheel: return input.wheel;
    default: return 0;
    }
}

// Tenths of a degree: right 0, down 900, left 1800, up 2700.
int StickAngle(int x, int y) {
    if (x == 0 && y == 0) return 0;
    // The quotient lies between -1800 and 1800, so the remainder is taken of 900 to 4500 and is
    // never negative. For x = 1000, y = 1000 it is -1350, which gives 4050 and then 450, halfway
    // between right and down.
    return (2700 - int(std::atan2(double(x), double(-y)) / -ScriptPi * 1800)) % 3600;
}

int StickDistance(int x, int y) { return int(std::sqrt(double(x * x + y * y))); }

int StickInput(int item) {
    const InputState& input = Game().input;
    switch (item) {
    case LeftStickY: return input.stickY;
    case LeftStickX: return input.stickX;
    case LeftStickAngle: return StickAngle(input.stickX, input.stickY);
    case LeftStickDistance: return StickDistance(input.stickX, input.stickY);
    case RightStickY: return input.stickRY;
    case RightStickX: return input.stickRX;
    case RightStickAngle: return StickAngle(input.stickRX, input.stickRY);
    case RightStickDistance: return StickDistance(input.stickRX, input.stickRY);
    // Scales 0 to 255 up to 0 to 1000, rounding down: 128 becomes 501.
    case LeftTrigger: return input.triggerLeft * 1000 / 255;
    case RightTrigger: return input.triggerRight * 1000 / 255;
    case StickZ: return input.stickZ;
    default: return 0;
    }
}

// `fourWay` and `eightWay` in hundredths of a degree, -1 centred.
int HatInput(int item, int fourWay, int eightWay) {
    constexpr std::array<int, 8> Around = {8, 9, 6, 3, 2, 1, 4, 7};
    // Only exact multiples of 45 degrees have a number: 9000 picks entry 2, which is 6 for right.
    // The remainder by 8 brings 36000 back to up.
    const auto numberAt = [&](int angle) {
        return angle >= 0 && angle % 4500 == 0 ? Around[angle / 4500 % 8] : 0;
    };
    if (eightWay < 0) return 0;
    // The sectors include both their ends, so a diagonal belongs to two of them. At 4500 OnlyUp
    // gives 8 and OnlyRight gives 6.
    const int up = eightWay <= 4500 || eightWay >= 31500 ? 8 : 0;
    const int down = eightWay >= 13500 && eightWay <= 22500 ? 2 : 0;
    const int left = eightWay >= 22500 && eightWay <= 31500 ? 4 : 0;
    const int right = eightWay >= 4500 && eightWay <= 13500 ? 6 : 0;
    switch (item) {
    case FourWays: return fourWay % 9000 == 0 ? numberAt(fourWay) : 0;
    case EightWays: return numberAt(eightWay);
    case OnlyUp: return up;
    case OnlyDown: return down;
    case OnlyLeft: return left;
    case OnlyRight: return right;
    case UpOrDown: return down ? down : up;
    case LeftOrRight: return left ? left : right;
    default: return 0;
    }
}

// Gives -1 when no such touch point exists, because 0 is a valid coordinate. Positions are divided
// by the screen scale, taken as at least 1 to avoid a division by zero, and then kept within the
// scaled screen.
int TouchInput(int item, int index) {
    const GameValues& values = Game().values;
    const int scale = std::max(values.screenScale, 1);
    int x = 0, y = 0, id = 0;
    if (index < 0 || index >= ReRuv::GetTouchPointCount() ||
        ReRuv::GetTouchPoint(index, &x, &y, &id, nullptr, nullptr) == -1)
        return -1;
    switch (item) {
    case TouchX: return std::clamp(x / scale, 0, values.screenWidth / scale);
    case TouchY: return std::clamp(y / scale, 0, values.screenHeight / scale);
    case TouchId: return std::abs(id);
    default: return -1;
    }
}

int ReadInput(Game_Interpreter& self, const EventCommand& command, const InputOptions& options) {
    switch (options.device) {
    case BasicButtons: return BasicInput(options);
    case Keyboard:
        return GetKeyboardInputCode(false, options.waits, self.keyInputKeyboardState, self.keyInputMask);
    case Pad: return GetPadInputCode(false, options.waits, self.keyInputPadState, self.keyInputMask);
    case Mouse: return MouseInput(options);
    case PadAnalog: return StickInput(options.item);
    case PadHat: return HatInput(options.item, Game().input.povResolved, Game().input.povRaw);
    case Touch: return TouchInput(options.item, ReadIntOperand(self, command.arg(3)));
    default: return 0;
    }
}

// What the two commands that press inputs and switch them on and off can name.
enum PressedDevice { PressedButtons, PressedKey, PressedMouse };
enum SwitchedInput { SwitchedButtons, SwitchedDevices };
enum SwitchedDevice { OneKey, MouseAlone, PadAlone, EveryDevice }; // OneKey with -1 in place of a key: all

// Bits by which these two commands name the buttons and directions.
constexpr std::array<int, 3> ButtonBits = {0, 1, 2};            // by ButtonIndex
constexpr std::array<int, 4> DirectionBits = {7, 4, 5, 6};      // by DirectionIndex
constexpr std::array<int, 7> InputBits = {0, 1, 2, 7, 4, 5, 6}; // by InputIndex

// Scripts get no input while the player types into a text entry.
bool IsInputTaken() { return Game().values.gameLoadedThisFrame || Scripts().textEntryState == 1; }

int KeyOperand(const Game_Interpreter& self, int32_t operand) {
    // Key numbers in scripts start at 100, so 130 means key 30. Subtracting in 64 bits keeps very
    // low values from overflowing, and the clamp keeps the result a valid index: 50 gives 0 and
    // 400 gives 255.
    return int(std::clamp<int64_t>(int64_t(ReadIntOperand(self, operand)) - 100, 0, 255));
}

} // namespace

bool CmdKeyInput(Game_Interpreter& self, const EventCommand& command) {
    const InputOptions options(command.arg(2));
    // Has to be set before the calls below and before the later polls, which all use it.
    self.keyInputMask =
        options.filtered && command.argCount() >= 4 ? ReadIntOperand(self, command.arg(3)) : 0;
    if (!options.waits) {
        // While input is taken the variable keeps its old value; no 0 is written.
        if (!IsInputTaken()) WriteIntVariableTraced(self, command.arg(1), ReadInput(self, command, options));
        return true;
    }
    self.waitingForKeyInput = true;
    // What is held now must be released before it counts.
    if (options.device == Keyboard)
        GetKeyboardInputCode(true, true, self.keyInputKeyboardState, self.keyInputMask);
    if (options.device == Pad) GetPadInputCode(true, true, self.keyInputPadState, self.keyInputMask);
    return true;
}

// Polls for a waiting CmdKeyInput. The command is the one before `line`, and its operands are read
// anew on each poll. If the list is gone or the line lies outside it, the wait ends without a
// write.
void WaitKeyInput(Game_Interpreter& self) {
    if (IsInputTaken()) return;
    const SharedCommands list = self.IsRunning() ? self.list->source : nullptr;
    if (!list || self.line < 1 || size_t(self.line) > list->size()) {
        self.waitingForKeyInput = false;
        return;
    }
    const EventCommand& command = (*list)[self.line - 1];
    const int value = ReadInput(self, command, InputOptions(command.arg(2)));
    if (value == 0) return;
    self.waitingForKeyInput = false;
    WriteIntVariableTraced(self, command.arg(1), value);
}

// The top four bits choose the device; the word is unsigned so that shifting brings in no sign
// bits. Buttons and directions are added with |=, so several commands in a row can press them
// together. For the buttons, 0x81 presses button 0 and up.
bool CmdAutoKeyInput(Game_Interpreter& self, const EventCommand& command) {
    InputState& input = Game().input;
    const uint32_t word = uint32_t(command.arg(1));
    const auto asked = [&](int bit) { return word >> bit & 1; };
    input.autoInputUsed = true;
    switch (word >> 28) {
    case PressedButtons:
        for (size_t i = 0; i < ButtonBits.size(); ++i) input.forcedButton[i] |= asked(ButtonBits[i]);
        for (size_t i = 0; i < DirectionBits.size(); ++i) input.forcedDir[i] |= asked(DirectionBits[i]);
        break;
    case PressedKey: input.forcedKeys[KeyOperand(self, command.arg(2))] = true; break;
    case PressedMouse:
        for (int i = 0; i < 3; ++i) input.forcedMouse[i] |= asked(i);
        if (asked(3)) {
            input.forcedMouseX = ReadIntOperand(self, command.arg(2));
            input.forcedMouseY = ReadIntOperand(self, command.arg(3));
        }
        if (asked(4)) {
            input.forcedWheel = ReadIntOperand(self, command.arg(2));
            input.forcedWheelOn = true;
        }
        break;
    }
    return true;
}

// For buttons, bit 9 switches the named inputs off entirely, while bit 8 alone clears basicEnabled
// but leaves inputEnabled set. Inputs that aren't named keep their state. For devices only bit 8
// counts.
bool CmdKeyInputControl(Game_Interpreter& self, const EventCommand& command) {
    InputState& input = Game().input;
    const uint32_t word = uint32_t(command.arg(1));
    const bool offForPlayer = word >> 8 & 1, off = word >> 9 & 1;
    if (word >> 28 == SwitchedButtons) {
        for (size_t i = 0; i < InputBits.size(); ++i) {
            if (!(word >> InputBits[i] & 1)) continue;
            input.inputEnabled[i] = !off;
            input.basicEnabled[i] = !off && !offForPlayer;
        }
    }
    if (word >> 28 == SwitchedDevices) {
        const bool on = !offForPlayer;
        const int item = word & 15;
        // The -1 is compared with the operand as written. A variable that holds -1 doesn't mean
        // all keys: KeyOperand turns it into key 0.
        if (item == EveryDevice || (item == OneKey && command.arg(2) == -1))
            input.keyEnabled.fill(on);
        else if (item == OneKey)
            input.keyEnabled[KeyOperand(self, command.arg(2))] = on;
        if (item == MouseAlone || item == EveryDevice) input.mouseEnabled = on;
        if (item == PadAlone || item == EveryDevice) input.padEnabled = on;
    }
    return true;
}

} // namespace Tarnel
