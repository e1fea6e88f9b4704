// Key codes as games use them. A code stands for a position on the keyboard, whatever is printed on the key.
#pragma once

#include <cstdint>

namespace Platform::Key {

// clang-format off
enum Code : uint8_t {
    None = 0,
    Escape = 1, Digit1, Digit2, Digit3, Digit4, Digit5, Digit6, Digit7, Digit8, Digit9, Digit0, Minus,
    Equals = 13, Backspace, Tab,
    Q = 16, W, E, R, T, Y, U, I, O, P, LeftBracket, RightBracket, Enter, LeftControl,
    A = 30, S, D, F, G, H, J, K, L, Semicolon, Apostrophe, Grave, LeftShift, Backslash,
    Z = 44, X, C, V, B, N, M, Comma, Period, Slash, RightShift, KeypadMultiply, LeftAlt, Space,
    CapsLock = 58,
    F1 = 59, F2, F3, F4, F5, F6, F7, F8, F9, F10, NumLock, ScrollLock,
    Keypad7 = 71, Keypad8, Keypad9, KeypadMinus, Keypad4, Keypad5, Keypad6, KeypadPlus, Keypad1,
    Keypad2 = 80, Keypad3, Keypad0, KeypadPeriod, SecondBackslash = 86, F11, F12,
    F13 = 100, F14, F15, Kana = 112, Ro = 115, Convert = 121, NoConvert = 123,
    Yen = 125, KeypadEquals = 141, Circumflex = 144, At, Colon, Kanji = 148,
    KeypadEnter = 156, RightControl, KeypadComma = 179, KeypadDivide = 181,
    PrintScreen = 183, RightAlt, Pause = 197,
    Home = 199, Up, PageUp, Left = 203, Right = 205, End = 207, Down, PageDown, Insert, Delete,
    LeftSystem = 219, RightSystem, Menu,
};
// clang-format on

} // namespace Platform::Key
