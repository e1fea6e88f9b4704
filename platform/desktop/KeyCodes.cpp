/*
 * Translates SDL scancodes and Linux kernel key numbers into the `Key::Code` values that games
 * use. Constant tables hold the pairs and two functions look them up. A scancode goes through a
 * table that a Japanese layout can overrule, and SDL is asked for that layout on demand. Kernel
 * numbers pass unchanged up to F12 and go through a list beyond it, without a look at the layout.
 * Both functions give `Key::None` for a number they can't translate, and every result fits in a
 * byte, so it can index `HeldKeys`.
 */
#include "platform/desktop/KeyCodes.h"

#include "platform/desktop/SdlDesktop.h"

#include <SDL2/SDL.h>
#include <linux/input-event-codes.h>

#include <array>
#include <utility>

namespace Platform {
namespace {

// One row of the scancode tables. Several scancodes may share a code, but a scancode should stand
// only once in a table: `KeyCodes` is copied row by row, so the last of two would win, while the
// search through `JapaneseKeyCodes` stops at the first.
struct KeyPair {
    SDL_Scancode scancode;
    Key::Code code;
};

// Rows may stand in any order, because `KeyCodeOfScancode` spreads them over an array indexed by
// scancode. `SDL_SCANCODE_BACKSLASH` and `SDL_SCANCODE_NONUSHASH` both give `Key::Backslash`, so
// the code doesn't tell which of them was pressed.
constexpr KeyPair KeyCodes[] = {
    {SDL_SCANCODE_ESCAPE, Key::Escape},
    {SDL_SCANCODE_1, Key::Digit1},
    {SDL_SCANCODE_2, Key::Digit2},
    {SDL_SCANCODE_3, Key::Digit3},
    {SDL_SCANCODE_4, Key::Digit4},
    {SDL_SCANCODE_5, Key::Digit5},
    {SDL_SCANCODE_6, Key::Digit6},
    {SDL_SCANCODE_7, Key::Digit7},
    {SDL_SCANCODE_8, Key::Digit8},
    {SDL_SCANCODE_9, Key::Digit9},
    {SDL_SCANCODE_0, Key::Digit0},
    {SDL_SCANCODE_MINUS, Key::Minus},
    {SDL_SCANCODE_EQUALS, Key::Equals},
    {SDL_SCANCODE_BACKSPACE, Key::Backspace},
    {SDL_SCANCODE_TAB, Key::Tab},
    {SDL_SCANCODE_Q, Key::Q},
    {SDL_SCANCODE_W, Key::W},
    {SDL_SCANCODE_E, Key::E},
    {SDL_SCANCODE_R, Key::R},
    {SDL_SCANCODE_T, Key::T},
    {SDL_SCANCODE_Y, Key::Y},
    {SDL_SCANCODE_U, Key::U},
    {SDL_SCANCODE_I, Key::I},
    {SDL_SCANCODE_O, Key::O},
    {SDL_SCANCODE_P, Key::P},
    {SDL_SCANCODE_LEFTBRACKET, Key::LeftBracket},
    {SDL_SCANCODE_RIGHTBRACKET, Key::RightBracket},
    {SDL_SCANCODE_RETURN, Key::Enter},
    {SDL_SCANCODE_LCTRL, Key::LeftControl},
    {SDL_SCANCODE_A, Key::A},
    {SDL_SCANCODE_S, Key::S},
    {SDL_SCANCODE_D, Key::D},
    {SDL_SCANCODE_F, Key::F},
    {SDL_SCANCODE_G, Key::G},
    {SDL_SCANCODE_H, Key::H},
    {SDL_SCANCODE_J, Key::J},
    {SDL_SCANCODE_K, Key::K},
    {SDL_SCANCODE_L, Key::L},
    {SDL_SCANCODE_SEMICOLON, Key::Semicolon},
    {SDL_SCANCODE_APOSTROPHE, Key::Apostrophe},
    {SDL_SCANCODE_GRAVE, Key::Grave},
    {SDL_SCANCODE_LSHIFT, Key::LeftShift},
    {SDL_SCANCODE_BACKSLASH, Key::Backslash},
    {SDL_SCANCODE_NONUSHASH, Key::Backslash},
    {SDL_SCANCODE_Z, Key::Z},
    {SDL_SCANCODE_X, Key::X},
    {SDL_SCANCODE_C, Key::C},
    {SDL_SCANCODE_V, Key::V},
    {SDL_SCANCODE_B, Key::B},
    {SDL_SCANCODE_N, Key::N},
    {SDL_SCANCODE_M, Key::M},
    {SDL_SCANCODE_COMMA, Key::Comma},
    {SDL_SCANCODE_PERIOD, Key::Period},
    {SDL_SCANCODE_SLASH, Key::Slash},
    {SDL_SCANCODE_RSHIFT, Key::RightShift},
    {SDL_SCANCODE_KP_MULTIPLY, Key::KeypadMultiply},
    {SDL_SCANCODE_LALT, Key::LeftAlt},
    {SDL_SCANCODE_SPACE, Key::Space},
    {SDL_SCANCODE_CAPSLOCK, Key::CapsLock},
    {SDL_SCANCODE_F1, Key::F1},
    {SDL_SCANCODE_F2, Key::F2},
    {SDL_SCANCODE_F3, Key::F3},
    {SDL_SCANCODE_F4, Key::F4},
    {SDL_SCANCODE_F5, Key::F5},
    {SDL_SCANCODE_F6, Key::F6},
    {SDL_SCANCODE_F7, Key::F7},
    {SDL_SCANCODE_F8, Key::F8},
    {SDL_SCANCODE_F9, Key::F9},
    {SDL_SCANCODE_F10, Key::F10},
    {SDL_SCANCODE_NUMLOCKCLEAR, Key::NumLock},
    {SDL_SCANCODE_SCROLLLOCK, Key::ScrollLock},
    {SDL_SCANCODE_KP_7, Key::Keypad7},
    {SDL_SCANCODE_KP_8, Key::Keypad8},
    {SDL_SCANCODE_KP_9, Key::Keypad9},
    {SDL_SCANCODE_KP_MINUS, Key::KeypadMinus},
    {SDL_SCANCODE_KP_4, Key::Keypad4},
    {SDL_SCANCODE_KP_5, Key::Keypad5},
    {SDL_SCANCODE_KP_6, Key::Keypad6},
    {SDL_SCANCODE_KP_PLUS, Key::KeypadPlus},
    {SDL_SCANCODE_KP_1, Key::Keypad1},
    {SDL_SCANCODE_KP_2, Key::Keypad2},
    {SDL_SCANCODE_KP_3, Key::Keypad3},
    {SDL_SCANCODE_KP_0, Key::Keypad0},
    {SDL_SCANCODE_KP_PERIOD, Key::KeypadPeriod},
    {SDL_SCANCODE_NONUSBACKSLASH, Key::SecondBackslash},
    {SDL_SCANCODE_F11, Key::F11},
    {SDL_SCANCODE_F12, Key::F12},
    {SDL_SCANCODE_F13, Key::F13},
    {SDL_SCANCODE_F14, Key::F14},
    {SDL_SCANCODE_F15, Key::F15},
    {SDL_SCANCODE_INTERNATIONAL2, Key::Kana},
    {SDL_SCANCODE_INTERNATIONAL1, Key::Ro},
    {SDL_SCANCODE_INTERNATIONAL4, Key::Convert},
    {SDL_SCANCODE_INTERNATIONAL5, Key::NoConvert},
    {SDL_SCANCODE_INTERNATIONAL3, Key::Yen},
    {SDL_SCANCODE_KP_EQUALS, Key::KeypadEquals},
    {SDL_SCANCODE_LANG5, Key::Kanji},
    {SDL_SCANCODE_KP_ENTER, Key::KeypadEnter},
    {SDL_SCANCODE_RCTRL, Key::RightControl},
    {SDL_SCANCODE_KP_COMMA, Key::KeypadComma},
    {SDL_SCANCODE_KP_DIVIDE, Key::KeypadDivide},
    {SDL_SCANCODE_PRINTSCREEN, Key::PrintScreen},
    {SDL_SCANCODE_SYSREQ, Key::PrintScreen},
    {SDL_SCANCODE_RALT, Key::RightAlt},
    {SDL_SCANCODE_PAUSE, Key::Pause},
    {SDL_SCANCODE_HOME, Key::Home},
    {SDL_SCANCODE_UP, Key::Up},
    {SDL_SCANCODE_PAGEUP, Key::PageUp},
    {SDL_SCANCODE_LEFT, Key::Left},
    {SDL_SCANCODE_RIGHT, Key::Right},
    {SDL_SCANCODE_END, Key::End},
    {SDL_SCANCODE_DOWN, Key::Down},
    {SDL_SCANCODE_PAGEDOWN, Key::PageDown},
    {SDL_SCANCODE_INSERT, Key::Insert},
    {SDL_SCANCODE_DELETE, Key::Delete},
    {SDL_SCANCODE_LGUI, Key::LeftSystem},
    {SDL_SCANCODE_RGUI, Key::RightSystem},
    {SDL_SCANCODE_APPLICATION, Key::Menu},
};

// Japanese keyboards have other keys at these places, with codes of their own.
constexpr KeyPair JapaneseKeyCodes[] = {
    {SDL_SCANCODE_GRAVE, Key::Kanji},
    {SDL_SCANCODE_EQUALS, Key::Circumflex},
    {SDL_SCANCODE_LEFTBRACKET, Key::At},
    {SDL_SCANCODE_APOSTROPHE, Key::Colon},
    {SDL_SCANCODE_RIGHTBRACKET, Key::LeftBracket},
    {SDL_SCANCODE_BACKSLASH, Key::RightBracket},
    {SDL_SCANCODE_NONUSHASH, Key::RightBracket},
};

// Judges by the characters that the current layout gives two keys; a US layout has '=' and '['
// there. One character alone would not be enough, since another layout may have '^' or '@' at one
// of these places.
bool IsJapaneseKeyboard() {
    return SDL_GetKeyFromScancode(SDL_SCANCODE_EQUALS) == '^' &&
           SDL_GetKeyFromScancode(SDL_SCANCODE_LEFTBRACKET) == '@';
}

// Keys whose kernel number differs from our code. Up to F12 both are the same.
constexpr std::pair<int, Key::Code> LaterKernelKeys[] = {
    {KEY_RO, Key::Ro},
    {KEY_HENKAN, Key::Convert},
    {KEY_KATAKANAHIRAGANA, Key::Kana},
    {KEY_MUHENKAN, Key::NoConvert},
    {KEY_KPENTER, Key::KeypadEnter},
    {KEY_RIGHTCTRL, Key::RightControl},
    {KEY_KPSLASH, Key::KeypadDivide},
    {KEY_SYSRQ, Key::PrintScreen},
    {KEY_RIGHTALT, Key::RightAlt},
    {KEY_HOME, Key::Home},
    {KEY_UP, Key::Up},
    {KEY_PAGEUP, Key::PageUp},
    {KEY_LEFT, Key::Left},
    {KEY_RIGHT, Key::Right},
    {KEY_END, Key::End},
    {KEY_DOWN, Key::Down},
    {KEY_PAGEDOWN, Key::PageDown},
    {KEY_INSERT, Key::Insert},
    {KEY_DELETE, Key::Delete},
    {KEY_PAUSE, Key::Pause},
    {KEY_YEN, Key::Yen},
    {KEY_LEFTMETA, Key::LeftSystem},
    {KEY_RIGHTMETA, Key::RightSystem},
    {KEY_COMPOSE, Key::Menu},
};

} // namespace

// The order is range check, Japanese exceptions, usual table. With a Japanese layout
// `SDL_SCANCODE_LEFTBRACKET` gives `Key::At`, 145, and with others `Key::LeftBracket`, 26.
int KeyCodeOfScancode(int scancode) {
    // Built at the first call and kept, so that later calls only index it.
    static const auto usual = [] {
        // The braces set each entry to 0, which is `Key::None`; scancodes without a row keep it.
        std::array<Key::Code, SDL_NUM_SCANCODES> codes{};
        for (const KeyPair& key : KeyCodes) codes[key.scancode] = key.code;
        return codes;
    }();
    // Must come before the lookup at the end, which indexes the array without a check of its own.
    if (scancode < 0 || scancode >= SDL_NUM_SCANCODES) return Key::None;
    // The scancode is compared first, so SDL is asked for the layout only for the few keys in this
    // list. The answer isn't kept, so a new layout counts from the next call on.
    for (const KeyPair& key : JapaneseKeyCodes)
        if (key.scancode == scancode && IsJapaneseKeyboard()) return key.code;
    return usual[size_t(scancode)];
}

// `KEY_F12` and `Key::F12` are both 88, so that number returns as it is. `KEY_UP` is 103 but
// `Key::Up` is 200, so the list has to translate it.
int KeyCodeOfKernelKey(int key) {
    // 0 passes here too and is already `Key::None`. Negative numbers match no row below and end as
    // `Key::None`.
    if (key >= 0 && key <= KEY_F12) return key;
    for (const auto& [kernelKey, code] : LaterKernelKeys)
        if (kernelKey == key) return code;
    return Key::None;
}

} // namespace Platform
