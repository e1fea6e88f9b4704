/*
 * Polls keyboard, pad and mouse into the shared input record of the game, or takes directions and
 * buttons from a recording instead. PollInput reads pad and keys first, because directions,
 * buttons and named keys are worked out from them. It then compares the new held flags with copies
 * of the old ones to get presses, hold counts and repeats. Forced input is mixed in along the way
 * and cleared at the end, so it lasts for one poll.
 */
#include "runtime/input/InputState.h"

#include "library/input/InputCalls.h"
#include "library/start/Library.h"
#include "library/window/ActiveWait.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/InterfaceSettings.h"
#include "runtime/base/StandIn.h"
#include "runtime/input/Directions.h"
#include "runtime/input/KeyCodes.h"
#include "runtime/input/ReplayRecorder.h"

#include <algorithm>
#include <utility>

namespace Tarnel {
namespace {

constexpr double PadDeadZone = 0.15;
constexpr int StickThreshold = 50, TriggerThreshold = 10;
// ReadPad adds these to the pad's own bits, so that a trigger can be matched like a button.
constexpr int LeftTriggerBit = 0x4000, RightTriggerBit = 0x8000;

// The order matters: `held` still has the state of the last poll when `pressed` is worked out.
void SetEdge(bool now, bool& held, bool& pressed) {
    pressed = now && !held;
    held = now;
}

bool AnyKey(const InputState& input, std::initializer_list<int> keyCodes) {
    return std::any_of(keyCodes.begin(), keyCodes.end(), [&](int code) { return input.keys[size_t(code)]; });
}

// `code` may come from a damaged save, so it may be no key at all.
bool IsConfiguredKeyHeld(const InputState& input, int code) {
    return IsKeyboardCode(code) && input.keys[size_t(code - KeyboardBase)];
}

std::array<bool, 256> ReadKeyboard() {
    std::array<uint8_t, 256> state{};
    ReRuv::GetKeyboardStateAll(state);
    std::array<bool, 256> keys{};
    for (size_t i = 0; i < keys.size(); ++i) keys[i] = state[i] != 0;
    return keys;
}

void ReadPad(InputState& input, bool use) {
    ReRuv::JoypadDetailedState& state = input.padState;
    state = {};
    input.padBits = 0;
    // Stays -1 when the pad isn't used or the XInput read fails, which differs from 0 for a
    // trigger that is let go.
    input.triggerLeft = input.triggerRight = -1;
    if (use) {
        const int pad = ReRuv::FindLastUsedJoypad();    // the first may be a keyboard that looks like a pad
        ReRuv::SetJoypadDeadZoneRate(pad, PadDeadZone); // a pad that was plugged in has the library's own
        input.padBits = ReRuv::GetJoypadInputBits(pad);
        ReRuv::GetJoypadDetailedState(pad, state);
        if (ReRuv::ReadJoypadXInputState(pad, input.padXState) == 0) {
            input.triggerLeft = input.padXState.leftTrigger;
            input.triggerRight = input.padXState.rightTrigger;
            if (input.triggerLeft >= TriggerThreshold) input.padBits |= LeftTriggerBit;
            if (input.triggerRight >= TriggerThreshold) input.padBits |= RightTriggerBit;
        }
        // Until the hat has been seen at rest, ReadDirections ignores its angle. Later polls here
        // never take the trust back.
        if (state.hats[0] == -1) input.povTrusted = true;
    }
    input.stickX = state.x;
    input.stickY = state.y;
    input.stickZ = state.z;
    input.stickRX = state.rx;
    input.stickRY = state.ry;

    // A straight angle is remembered in `povOrthogonal`; a diagonal is resolved against it and
    // leaves it alone. After 0, the diagonal 4500 therefore gives 9000 for as long as the hat
    // stays there.
    input.povRaw = state.hats[0];
    if (!use)
        input.povOrthogonal = input.povResolved = -1;
    else if (input.povRaw >= 0 && input.povRaw % QuarterTurn == 0)
        input.povOrthogonal = input.povResolved = input.povRaw;
    else if (input.povRaw >= 0 && input.povRaw % QuarterTurn == QuarterTurn / 2)
        input.povResolved = ResolveHatAngle(input.povRaw, input.povOrthogonal);
}

void ReadKeys(InputState& input, bool active) {
    input.prevKeys = input.keys;
    input.rawKeys = ReadKeyboard();
    // `rawKeys` keeps what the keyboard reports, while `keys` drops disabled keys and those of an
    // inactive window. A forced key passes both tests.
    for (size_t i = 0; i < input.keys.size(); ++i)
        input.keys[i] = (active && input.rawKeys[i] && input.keyEnabled[i]) || input.forcedKeys[i];
    // Noted here because ResetInput clears the forced keys at the end of the poll.
    input.enterForced = input.forcedKeys[KeyEnter];
}

// The keys and the hat angle that steer one direction.
struct DirectionSource {
    int arrowKey, keypadKey;
    InputIndex enableIndex;
    int hatAngle;
};
// In the order of `dirHeld`, since ReadDirections uses one index for both. Hat angles run
// clockwise from up.
constexpr DirectionSource DirectionSources[] = {{KeyUp, KeyPad8, UpInput, 0},
                                                {KeyDown, KeyPad2, DownInput, 2 * QuarterTurn},
                                                {KeyLeft, KeyPad4, LeftInput, 3 * QuarterTurn},
                                                {KeyRight, KeyPad6, RightInput, QuarterTurn}};

bool HatPointsTo(int hat, int angle) {
    if (hat < 0) return false;
    // The shorter way round the circle counts. A hat at 31500 is 4500 away from up (0) as well as
    // from left (27000), so a diagonal holds both directions.
    const int difference = std::abs(hat - angle) % (4 * QuarterTurn);
    return std::min(difference, 4 * QuarterTurn - difference) <= QuarterTurn / 2;
}

void ReadDirections(InputState& input, bool active) {
    const InterfaceSettings& state = Game().interface;
    // Nobody tilts a stick exactly sideways: a small share of up or down isn't meant.
    const int x = 2 * std::abs(input.stickX) < std::abs(input.stickY) ? 0 : input.stickX;
    // Compares the raw values, not the corrected `x`. With 300 sideways and 100 down, 200 is less
    // than 300, so the 100 is dropped although it passes the threshold.
    const int y = 2 * std::abs(input.stickY) < std::abs(input.stickX) ? 0 : input.stickY;
    const std::array stickPushed = {y <= -StickThreshold, y >= StickThreshold, x <= -StickThreshold,
                                    x >= StickThreshold};
    for (size_t i = 0; i < input.dirHeld.size(); ++i) {
        // Source, pushed stick and result share the index `i`: up, down, left, right.
        const DirectionSource& source = DirectionSources[i];
        const bool byStickOrKey = (state.stickGivesDirections && stickPushed[i]) ||
                                  AnyKey(input, {source.arrowKey, source.keypadKey});
        const bool byHat =
            input.povTrusted && state.hatGivesDirections && HatPointsTo(input.povRaw, source.hatAngle);
        input.dirHeld[i] =
            input.forcedDir[i] || (active && input.inputEnabled[source.enableIndex] && byStickOrKey) || byHat;
    }
}

// Hides the cursor over the picture when the game wants it hidden; above it, on the title bar, it shows.
void UpdateCursor(const InputState& input, bool active) {
    if (Game().interface.mouseCursorShown) return;
    const bool shown = ReRuv::GetMouseCursorVisibleSetting() != 0;
    // The row at -1 belongs to neither case and leaves the cursor as it is.
    if (!active || (input.rawMouseY <= -2 && !shown))
        ReRuv::SetMouseCursorVisible(1);
    else if (input.rawMouseY >= 0 && shown)
        ReRuv::SetMouseCursorVisible(0);
}

void ReadMouse(InputState& input, bool active) {
    const GameValues& values = Game().values;
    const bool use = active && input.mouseEnabled;
    const bool forcedX = input.forcedMouseX != NoForcedPosition,
               forcedY = input.forcedMouseY != NoForcedPosition;
    // A coordinate that is neither read nor forced stays as it was.
    int x = input.mouseX * values.screenScale, y = input.mouseY * values.screenScale;
    // From here to the clamping, `x` and `y` are in window pixels; `mouseX` and `mouseY` are those
    // divided by the screen scale. Forced positions are in window pixels too.
    if (use) ReRuv::GetMouseCursorPosition(&x, &y);
    if (forcedX) x = input.forcedMouseX;
    if (forcedY) y = input.forcedMouseY;

    // Tested before the clamping below, which would make every position count as inside.
    const bool inside = x >= 0 && x <= values.screenWidth && y >= 0 && y <= values.screenHeight;
    const int bits = use ? ReRuv::GetMouseButtonBits() : 0;
    constexpr int buttonBits[] = {1, 2, 4}; // left, right, middle
    input.prevMouseHeld = input.mouseHeld;
    for (size_t i = 0; i < input.mouseHeld.size(); ++i) { // a press counts inside only, a drag may leave
        const bool pressed = (bits & buttonBits[i]) != 0 && (inside || input.prevMouseHeld[i]);
        input.mouseHeld[i] = input.forcedMouse[i] || pressed;
        input.mousePressed[i] = input.mouseHeld[i] && !input.prevMouseHeld[i];
    }

    input.wheel = 0;
    if (input.forcedWheelOn) {
        input.wheel = input.forcedWheel;
    } else if (use) { // drops what was turned while the window was inactive
        // Taken even when it is then dropped. `wasActive` and `wasActiveBefore` still describe the
        // two polls before this one, so the wheel counts from the third active poll in a row.
        const int turned = ReRuv::TakeMouseWheelRotation(1);
        if (input.wasActive && input.wasActiveBefore) input.wheel = turned;
    }

    // Kept without clamping, and set before UpdateCursor, which needs negative values to notice
    // the title bar.
    input.rawMouseX = x;
    input.rawMouseY = y;
    UpdateCursor(input, active);
    // With a width of 1280 and a scale of 2, 1300 is clamped to 1280 and gives 640.
    if (use || forcedX) input.mouseX = std::clamp(x, 0, values.screenWidth) / values.screenScale;
    if (use || forcedY) input.mouseY = std::clamp(y, 0, values.screenHeight) / values.screenScale;
    // The exchange also stores the present position as the start of the next movement.
    input.mouseDX = input.mouseX - std::exchange(input.prevMouseX, input.mouseX);
    input.mouseDY = input.mouseY - std::exchange(input.prevMouseY, input.mouseY);
}

void ReadNamedKeys(InputState& input, bool active) {
    SetEdge(active && AnyKey(input, {KeyLeftCtrl, KeyRightCtrl}), input.ctrlHeld, input.ctrlPressed);
    SetEdge(active && AnyKey(input, {KeyLeftShift, KeyRightShift}), input.shiftHeld, input.shiftPressed);
    SetEdge(active && AnyKey(input, {KeySysRq, KeyScrollLock, KeyPause}), input.printHeld,
            input.printPressed);
    input.altHeld = active && AnyKey(input, {KeyLeftAlt, KeyRightAlt});
    SetEdge(input.keys[KeyEnter], input.enterHeld, input.enterPressed);
    SetEdge(input.keys[KeyEscape], input.escHeld, input.escPressed);
    // Read from `rawKeys`, so these count even when the window is inactive or the key is disabled.
    SetEdge(input.rawKeys[KeyLeftWindows] || input.rawKeys[KeyRightWindows], input.winKeyHeld,
            input.winKeyPressed);
}

void ReadFunctionKeys(InputState& input, bool active) {
    constexpr int lastInRow = 10;
    // Cleared first, since the loop sets it only when it reaches F10.
    input.f10Released = false;
    for (size_t number = 2; number < input.functionHeld.size(); ++number) {
        // F11 and F12 don't follow F10 in the key codes: number 10 gives KeyF1 + 9, number 11
        // gives KeyF11.
        const size_t code = number <= lastInRow ? KeyF1 + number - 1 : KeyF11 + number - lastInRow - 1;
        const bool wasHeld = input.functionHeld[number];
        SetEdge(active && input.keys[code], input.functionHeld[number], input.functionPressed[number]);
        // A key that seems to go up because the window became inactive isn't a release.
        if (number == lastInRow) input.f10Released = active && wasHeld && !input.functionHeld[number];
    }
}

bool IsButtonHeld(const InputState& input, int button, std::initializer_list<int> fixedKeys) {
    const InterfaceSettings& state = Game().interface;
    // One shared bit is enough, so a button may have several pad bits. The fixed keys work
    // whatever the settings say.
    return (input.padBits & state.buttonPadBits[button]) != 0 ||
           IsConfiguredKeyHeld(input, state.buttonKeys[button]) || AnyKey(input, fixedKeys);
}

void ReadButtons(InputState& input, bool active) {
    // In the order Confirm, Cancel, Sub: the position is also the index into `inputEnabled`,
    // `forcedButton` and `deviceHeld`.
    const std::array held = {
        IsButtonHeld(input, Confirm, {KeyEnter, KeySpace, KeyPadEnter}),
        IsButtonHeld(input, Cancel, {KeyPad0, KeyInsert, KeyEscape, KeyBackspace}),
        IsButtonHeld(input, Sub, {KeyLeftShift, KeyRightShift}),
    };
    for (size_t i = 0; i < held.size(); ++i)
        input.deviceHeld[i] = input.forcedButton[i] || (input.inputEnabled[i] && held[i]);
    // Comes from the left trigger alone; forced and disabled buttons have no say here.
    input.deviceHeld[FourthButton] = active && (input.padBits & LeftTriggerBit) != 0;
}

void ReadDevices(InputState& input, bool active) {
    ReadDirections(input, active);
    ReadMouse(input, active);
    ReadNamedKeys(input, active);
    ReadButtons(input, active);
    input.buttonHeld = input.deviceHeld;
    // Must follow ReadMouse, which still needs the activity of the earlier polls.
    input.wasActiveBefore = std::exchange(input.wasActive, active);
    // Records the result after forced and disabled input was applied, so the playback needs
    // neither.
    Game().replay.RecordFrame({input.dirHeld, input.buttonHeld});
}

// The recording plays the game. The devices only steer the playback: scripts can't hold that back.
void ReadRecording(InputState& input) {
    input.deviceHeld = {IsButtonHeld(input, Confirm, {KeyEnter, KeySpace}),
                        IsButtonHeld(input, Cancel, {KeyPad0, KeyInsert, KeyKanji, KeyEscape, KeyBackspace}),
                        IsButtonHeld(input, Sub, {KeyLeftShift, KeyRightShift}), false};
    // ReadNamedKeys doesn't run during the playback, so these would otherwise keep their last live
    // state.
    input.ctrlHeld = input.shiftHeld = input.escHeld = false;
    input.ctrlPressed = input.shiftPressed = input.escPressed = false;
    const ReplayFrame frame = Game().replay.PlayFrame();
    input.dirHeld = frame.directions;
    input.buttonHeld = frame.buttons;
}

} // namespace

void InitInput() {
    InputState& input = Game().input;
    // What isn't copied back below falls to the defaults of the record.
    const InputState before = std::exchange(input, InputState());
    // What is held through a return to the title was not pressed anew.
    input.dirHeld = before.dirHeld;
    input.buttonHeld = before.buttonHeld;
    input.functionHeld = before.functionHeld;
    input.mouseHeld = before.mouseHeld;
    input.ctrlHeld = before.ctrlHeld;
    input.shiftHeld = before.shiftHeld;
    input.enterHeld = before.enterHeld;
    input.winKeyHeld = before.winKeyHeld;
    // Both positions are set alike, so the next poll reports no jump of the mouse.
    input.mouseX = input.prevMouseX = before.mouseX;
    input.mouseY = input.prevMouseY = before.mouseY;
}

// Whoever forces input must do so again for each poll, because PollInput ends with this call.
void ResetInput() {
    InputState& input = Game().input;
    input.forcedButton = {};
    input.forcedDir = {};
    input.forcedKeys = {};
    input.forcedMouse = {};
    input.forcedWheelOn = input.autoInputUsed = false;
    input.forcedMouseX = input.forcedMouseY = input.forcedWheel = NoForcedPosition;
}

void PollInput() {
    GameGlobals& game = Game();
    // Runs before anything is read, so input that it forces counts in this same poll.
    if (game.standIn.beforePoll) game.standIn.beforePoll();
    InputState& input = game.input;

    // Copies, not references: reading the devices or the recording overwrites both arrays.
    const auto directionsBefore = input.dirHeld;
    const auto buttonsBefore = input.buttonHeld;
    const bool active = ReRuv::IsMainWindowActive() != 0;
    ReadPad(input, active && input.padEnabled);
    ReadKeys(input, active);
    if (game.values.replayPlayback && !game.values.replayPlaybackEnd)
        ReadRecording(input);
    else
        ReadDevices(input, active);

    // Worked out after either source, so a recorded press behaves like a live one.
    for (size_t i = 0; i < input.buttonHeld.size(); ++i)
        input.buttonPressed[i] = input.buttonHeld[i] && !buttonsBefore[i];
    // The first held poll counts as 1, unlike `dir8Frames`, which starts at 0.
    input.confirmHoldFrames = input.buttonHeld[Confirm] ? input.confirmHoldFrames + 1 : 0;
    input.cancelHoldFrames = input.buttonHeld[Cancel] ? input.cancelHoldFrames + 1 : 0;

    // At least 1, as the integer division may give 0: an interval of 3 with a factor of 4 does.
    // IsRepeatPulse would then divide by zero, and a delay of 0 would fire with nothing held.
    const int delay = std::max(1, game.interface.keyRepeatDelay / game.values.frameFactor);
    const int interval = std::max(1, game.interface.keyRepeatInterval / game.values.frameFactor);
    input.confirmRepeat = IsRepeatPulse(input.confirmHoldFrames, delay, interval);
    input.cancelRepeat = IsRepeatPulse(input.cancelHoldFrames, delay, interval);
    ResolveDirections(input, directionsBefore, delay, interval);
    ReadFunctionKeys(input, active);
    ResetInput();
}

// Judges the hat afresh and, unlike ReadPad, can also withdraw the trust: a hat that shows an
// angle now is ignored until ReadPad sees it at rest.
void CheckPadPovAtRest() {
    ReRuv::ProcessWindowMessages();
    ReRuv::JoypadDetailedState state;
    ReRuv::GetJoypadDetailedState(ReRuv::FindLastUsedJoypad(), state);
    Game().input.povTrusted = state.hats[0] == -1;
}

} // namespace Tarnel
