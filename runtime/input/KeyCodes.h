// The numbers by which games and saves name keys and pad buttons, and the keys of the three game buttons.
// A key code is a position on the keyboard (0 to 255). Scripts use keyboard codes, key code + 100, and pad
// codes, 301 to 315 for the buttons 1 to 15 of the pad.
#pragma once

#include <string>

namespace Tarnel {

struct InterfaceSettings;

constexpr int KeyboardBase = 100, KeyCount = 256;
constexpr bool IsKeyboardCode(int code) { return code >= KeyboardBase && code < KeyboardBase + KeyCount; }

enum KeyCode {
    KeyEscape = 0x01,
    KeyBackspace = 0x0E,
    KeyEnter = 0x1C,
    KeyLeftCtrl = 0x1D,
    KeyLeftShift = 0x2A,
    KeyRightShift = 0x36,
    KeyLeftAlt = 0x38,
    KeySpace = 0x39,
    KeyCapsLock = 0x3A,
    KeyF1 = 0x3B,
    KeyScrollLock = 0x46,
    KeyPad8 = 0x48,
    KeyPad4 = 0x4B,
    KeyPad6 = 0x4D,
    KeyPad2 = 0x50,
    KeyPad0 = 0x52,
    KeyF11 = 0x57,
    KeyF12 = 0x58,
    KeyKana = 0x70,
    KeyKanji = 0x94,
    KeyPadEnter = 0x9C,
    KeyRightCtrl = 0x9D,
    KeySysRq = 0xB7,
    KeyRightAlt = 0xB8,
    KeyPause = 0xC5,
    KeyUp = 0xC8,
    KeyLeft = 0xCB,
    KeyRight = 0xCD,
    KeyDown = 0xD0,
    KeyInsert = 0xD2,
    KeyLeftWindows = 0xDB,
    KeyRightWindows = 0xDC
};

// The key that is pressed, as a keyboard code, or 0. A code of 100 to 355 asks for that key alone.
// `rememberedKey` is what the waiting command keeps between its calls; `initialise` marks its first one.
int GetKeyboardInputCode(bool initialise, bool newPressesOnly, int& rememberedKey, int code);
// The same for pad codes; a code of 300 to 320 asks for one button.
int GetPadInputCode(bool initialise, bool keepRemembered, int& rememberedCode, int code);

// The keys of the game buttons (0 confirm, 1 cancel, 2 sub). When a button gets the key of another one, the
// two are swapped.
void SetKeyConfig(int code, int button, bool keyboard, InterfaceSettings& state);
int GetKeyConfig(int button, bool keyboard, const InterfaceSettings& state);

std::string KeyName(int keyCode);
std::string PadButtonName(int button, bool keyboard); // the key or pad button set for a game button

} // namespace Tarnel
