// What the player types, on its way from the window to the active line editor: UTF-16 units in which editing
// keys stand as control codes.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace Platform {
struct WindowEvent;
}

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

constexpr size_t MostTypedUnits = 1024;

void TextInput_HandleEvent(const Platform::WindowEvent& event);      // takes keys and finished characters
void TextInput_HandleImeMessage(const Platform::WindowEvent& event); // takes compositions and candidates

int StockInputChar(char16_t unit);          // -1 when the buffer is full
std::u16string GetInputCharUnit(bool take); // the next character, one or two units; empty: none
int ClearInputCharBuf();                    // also drops text that is still on its way from the desktop

// What an input method still composes. Places count in characters.
struct Composition {
    std::u32string text;
    size_t cursor = 0;
    std::vector<size_t> clauses; // where each begins, and the text's end
    std::vector<bool> target;    // for each character: it is being converted
    std::vector<std::string> candidates;
    size_t selection = 0; // one of them
};
const Composition& GetComposition();

void EnableComposition(bool enabled); // while it is off, every composition is cancelled at once

} // namespace ReRuv
