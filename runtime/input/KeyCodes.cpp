/*
 * Answers scripts that wait for a key or pad button, and sets, reads and names the keys of the
 * three game buttons. The input functions read what the last poll left in `Game().input`; what
 * they answered already is kept in the caller's variable between calls. A keyboard setting is
 * stored as its code but a pad setting as its bit in `padBits`, so pad values pass through
 * PadBitOf going in and PadCodeOf coming out.
 */
#include "runtime/input/KeyCodes.h"

#include "runtime/base/GameGlobals.h"
#include "runtime/base/InterfaceSettings.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/input/InputState.h"

#include <algorithm>
#include <array>
#include <utility>

namespace Tarnel {
namespace {

// The search for any key ends here, so the arrow keys (200 to 208) answer only when asked for by
// their own code.
constexpr int LastSearchedKey = 146;
constexpr int PadBase = 300, PadButtonCount = 15, LastPadCode = 320;

// Keys that don't count when a script asks for any key.
constexpr int SystemKeys[] = {KeyEscape,     KeyBackspace, KeyEnter,    KeyLeftShift,
                              KeyRightShift, KeySpace,     KeyCapsLock, KeyKana};

// Codes above 315 come from older games: some mean a button that also has a code up to 315.
int PadBitOf(int code) {
    switch (code) {
    case 316: return 0x80000;
    case 317: return 0x100000;
    // This is also the bit of 307, and the next one that of 310. The formula below gives 0x10 <<
    // 2, or 0x40, for 303.
    case 318: return 0x400;
    case 319: return 0x2000;
    case 320: return 0x400000;
    default: return 0x10 << (code - PadBase - 1);
    }
}

// The first code with this bit wins, so a button set as 318 comes back as 307. A bit past button
// 15, such as that of 316, gives 0.
int PadCodeOf(int bit) {
    for (int code = PadBase + 1; code <= PadBase + PadButtonCount; ++code)
        if (PadBitOf(code) == bit) return code;
    return 0;
}

// When a first call answers 303, `remembered` becomes 303 and the held button gives 0 from then
// on, until a call finds no button and clears it. Later calls remember nothing, so their answers
// can repeat while the button is held.
int AnswerPad(bool initialise, int& remembered, int code) {
    if (code == remembered) return 0;
    remembered = initialise ? code : 0;
    return code;
}

std::string_view TranslatedKeyName(int keyCode) {
    switch (keyCode) {
    case 29: return GetMessageText("左Ctrl");
    case 39: return GetMessageText(";");
    case 42: return GetMessageText("左Shift");
    case 51: return GetMessageText(",");
    case 54: return GetMessageText("右Shift");
    case 56: return GetMessageText("左Alt");
    case 146: return GetMessageText(":");
    case 157: return GetMessageText("右Ctrl");
    case 184: return GetMessageText("右Alt");
    case 200: return GetMessageText("↑");
    case 203: return GetMessageText("←");
    case 205: return GetMessageText("→");
    case 208: return GetMessageText("↓");
    default: return {};
    }
}

struct NamedKey {
    int code;
    const char* name;
};
constexpr NamedKey NamedKeys[] = {
    {1, "ESC"},     {11, "0"},     {12, "-"},       {14, "BS"},     {15, "TAB"},        {26, "["},
    {27, "]"},      {28, "Enter"}, {43, "\\"},      {52, "."},      {53, "/"},          {55, "Num *"},
    {57, "SPACE"},  {58, "Caps"},  {69, "NumLock"}, {70, "Scroll"}, {71, "Num 7"},      {72, "Num 8"},
    {73, "Num 9"},  {74, "Num -"}, {75, "Num 4"},   {76, "Num 5"},  {77, "Num 6"},      {78, "Num +"},
    {79, "Num 1"},  {80, "Num 2"}, {81, "Num 3"},   {82, "Num 0"},  {83, "Num ."},      {87, "F11"},
    {88, "F12"},    {125, "\\"},   {144, "^"},      {145, "@"},     {156, "Num Enter"}, {181, "Num /"},
    {197, "Pause"}, {199, "HOME"}, {201, "PageUp"}, {207, "END"},   {209, "PageDown"},  {211, "DEL"}};

// Keys that lie side by side and have names of one letter.
struct KeyRow {
    int firstKey;
    std::string_view letters;
};
// The distance from the first key is the place in the string: 18 is 16 + 2 and names E.
constexpr KeyRow KeyRows[] = {{2, "123456789"}, {16, "QWERTYUIOP"}, {30, "ASDFGHJKL"}, {44, "ZXCVBNM"}};

std::string_view PadName(int button) {
    constexpr MessageKey names[] = {"ボタン1",  "ボタン2",  "ボタン3",  "ボタン4",  "ボタン5",
                                    "ボタン6",  "ボタン7",  "ボタン8",  "ボタン9",  "ボタン10",
                                    "ボタン11", "ボタン12", "ボタン13", "ボタン14", "ボタン15"};
    return GetMessageText(names[button - 1]);
}

} // namespace

int GetKeyboardInputCode(bool initialise, bool newPressesOnly, int& rememberedKey, int code) {
    const InputState& input = Game().input;
    if (initialise) rememberedKey = 0;
    // A key asked for by code answers as long as it is held, even a system key; `newPressesOnly`
    // has no effect on it.
    if (IsKeyboardCode(code)) return input.keys[size_t(code - KeyboardBase)] ? code : 0;

    for (int key = 2; key <= LastSearchedKey; ++key) {
        if (!input.keys[size_t(key)] ||
            std::find(std::begin(SystemKeys), std::end(SystemKeys), key) != std::end(SystemKeys))
            continue;
        if (!initialise && !newPressesOnly) return key + KeyboardBase;
        // A key that was down in the poll before is not new. The remembered key covers a second
        // call made before the next poll, when `prevKeys` does not show it yet.
        if (key == rememberedKey || input.prevKeys[size_t(key)]) continue;
        rememberedKey = initialise ? key : 0;
        return key + KeyboardBase;
    }
    rememberedKey = 0;
    return 0;
}

int GetPadInputCode(bool initialise, bool keepRemembered, int& rememberedCode, int code) {
    const int held = Game().input.padBits;
    // A first call keeps the old value, unlike the one for keys, so a button remembered from
    // before and still held is not answered again.
    if (!initialise && !keepRemembered) rememberedCode = 0;
    const bool one = code >= PadBase && code <= LastPadCode;
    const int first = one ? code : PadBase + 1, last = one ? code : PadBase + PadButtonCount;
    // The lowest held button decides alone: while 301 is held and remembered, 303 gets no answer.
    for (int candidate = first; candidate <= last; ++candidate)
        if (candidate > PadBase && candidate <= PadBase + PadButtonCount && (held & PadBitOf(candidate)))
            return AnswerPad(initialise, rememberedCode, candidate);
    rememberedCode = 0;
    return 0;
}

void SetKeyConfig(int code, int button, bool keyboard, InterfaceSettings& state) {
    if (keyboard ? !IsKeyboardCode(code) : code <= PadBase || code > LastPadCode) {
        if (!Game().values.testPlayFlag) return;
        ShowRuntimeError(
            keyboard ? GetMessageText("ERROR:キー設定(キーボード)で範囲外(100～355外)の値を与えました")
                     : GetMessageText("ERROR:キー設定(パッド)で範囲外(301～308外)の値を与えました"));
        return;
    }
    if (button < 0 || button > 2) return;
    const int value = keyboard ? code : PadBitOf(code);
    auto& slots = keyboard ? state.buttonKeys : state.buttonPadBits;
    // With confirm on Z and cancel on X, setting confirm to X makes `old` Z, which cancel then
    // gets, so three different values stay different. Pad slots compare by bit, so 318 swaps with
    // a slot set as 307.
    const int old = std::exchange(slots[size_t(button)], value);
    for (int other = 0; other < 3; ++other)
        if (other != button && slots[size_t(other)] == value) slots[size_t(other)] = old;
}

int GetKeyConfig(int button, bool keyboard, const InterfaceSettings& state) {
    if (button < 0 || button > 2) return 0;
    const int value = keyboard ? state.buttonKeys[button] : state.buttonPadBits[button];
    return keyboard ? value : PadCodeOf(value);
}

std::string KeyName(int keyCode) {
    if (const std::string_view name = TranslatedKeyName(keyCode); !name.empty()) return std::string(name);
    for (const NamedKey& key : NamedKeys)
        if (key.code == keyCode) return key.name;
    // Only F1 to F10 (59 to 68) lie side by side; F11 and F12 come from NamedKeys.
    if (keyCode >= KeyF1 && keyCode < KeyF1 + 10) return "F" + std::to_string(keyCode - KeyF1 + 1);
    for (const KeyRow& row : KeyRows)
        if (keyCode >= row.firstKey && keyCode < row.firstKey + int(row.letters.size()))
            return std::string(1, row.letters[size_t(keyCode - row.firstKey)]);
    return "???";
}

std::string PadButtonName(int button, bool keyboard) {
    const int code = GetKeyConfig(button, keyboard, Game().interface);
    if (keyboard) return button < 0 || button > 2 ? std::string() : KeyName(code - KeyboardBase);
    // PadName takes 1 to 15 without a check, so the 0 for no button must not reach it.
    return code == 0 ? std::string() : std::string(PadName(code - PadBase));
}

} // namespace Tarnel
