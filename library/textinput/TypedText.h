// What the player types, on its way from the window to the active line editor: UTF-16 units in which editing
// keys stand as control codes.
#pragma once

#include <string>
#include <string_view>

namespace ReRuv {

enum EditCode : char16_t {
    EditCopy = 3,
    EditBackspace = 8,
    EditTab = 9,
    EditLineFeed = 10,
    EditEnter = 13,
    EditDelete = 16,
    EditPageDown = 21,
    EditPaste = 22,
    EditPageUp = 23,
    EditCut = 24,
    EditEnd = 25,
    EditHome = 26,
    EditEscape = 27,
    EditRight = 28,
    EditLeft = 29,
    EditUp = 30,
    EditDown = 31
};

// From the window.
void TypeKey(int key); // a key code; only editing keys count
void TypeControlCharacter(int character);
void TypeText(std::string_view text); // finished characters
void SetComposition(std::string_view text, int cursor, int selected);

int StockInputChar(char16_t unit);          // -1 when the buffer is full
std::u16string GetInputCharUnit(bool take); // the next character, one or two units; empty: none
int ClearInputCharBuf();                    // also of what is on its way

// What an input method still composes. The selected part is being converted.
struct Composition {
    std::u16string text;
    int cursor = 0, selected = 0; // in characters
};
const Composition& GetComposition();

} // namespace ReRuv
