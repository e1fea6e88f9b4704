#include "library/textinput/TypedText.h"

#include "library/core/LibraryState.h"
#include "platform/desktop/TextInput.h"
#include "platform/system/CodePages.h"

#include <deque>
#include <utility>

namespace ReRuv {
namespace {

constexpr size_t MostUnits = 1024;

std::deque<char16_t> typed;
Composition composition;

constexpr std::pair<int, EditCode> EditingKeys[] = {
    {211, EditDelete}, {203, EditLeft}, {205, EditRight},  {200, EditUp},      {208, EditDown},
    {199, EditHome},   {207, EditEnd},  {201, EditPageUp}, {209, EditPageDown}};

bool IsHighSurrogate(char16_t unit) { return (unit & 0xFC00) == 0xD800; }

} // namespace

void TypeKey(int key) {
    for (const auto& [editingKey, code] : EditingKeys)
        if (editingKey == key) StockInputChar(code);
}

void TypeControlCharacter(int character) {
    switch (character) {
    case EditCopy:
    case EditBackspace:
    case EditTab:
    case EditPaste:
    case EditCut:
    case EditEscape: StockInputChar(char16_t(character)); break;
    case EditLineFeed:
    case EditEnter: StockInputChar(EditEnter); break;
    }
}

void TypeText(std::string_view text) {
    for (const char16_t unit : Platform::Utf8ToUtf16(text))
        if (unit >= 32) StockInputChar(unit);
}

void SetComposition(std::string_view text, int cursor, int selected) {
    composition = {Platform::Utf8ToUtf16(text), cursor, selected};
}

const Composition& GetComposition() { return composition; }

int StockInputChar(char16_t unit) {
    if (typed.size() >= MostUnits) return -1;
    typed.push_back(unit);
    return 0;
}

std::u16string GetInputCharUnit(bool take) {
    if (typed.empty()) return {};
    const size_t length = IsHighSurrogate(typed.front()) && typed.size() > 1 ? 2 : 1;
    std::u16string character(typed.begin(), typed.begin() + long(length));
    if (take) typed.erase(typed.begin(), typed.begin() + long(length));
    return character;
}

int ClearInputCharBuf() {
    do typed.clear();
    while (ProcessWindowMessagesCore() == 0 && !typed.empty());
    if (!composition.text.empty()) Platform::CancelComposition();
    composition = {};
    return 0;
}

} // namespace ReRuv
