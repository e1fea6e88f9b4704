/*
 * Collects typed input from window events until GetInputCharUnit takes it. Editing keys and
 * finished text go into one queue in their order of arrival, while the composition and its
 * candidates are kept apart as state that new events replace. TypeKey supplies the control codes
 * and TypeText leaves them out, so the two don't overlap. Composition is off until
 * EnableComposition turns it on.
 */
#include "library/textinput/TypedText.h"

#include "library/core/LibraryState.h"
#include "library/text/Characters.h"
#include "platform/desktop/KeyCodes.h"
#include "platform/desktop/TextInput.h"
#include "platform/desktop/WindowEvents.h"
#include "platform/system/CodePages.h"

#include <algorithm>
#include <deque>
#include <set>
#include <utility>

namespace ReRuv {
namespace {

using Kind = Platform::WindowEvent::Kind;
namespace Key = Platform::Key;

constexpr size_t LongestComposition = 512;

std::deque<char16_t> typed;
Composition composition;
bool compositionEnabled = false;

struct EditingKey {
    Key::Code key, onKeypad;
    EditCode code;
};

constexpr EditingKey EditingKeys[] = {{Key::Delete, Key::KeypadPeriod, EditDelete},
                                      {Key::Left, Key::Keypad4, EditLeft},
                                      {Key::Right, Key::Keypad6, EditRight},
                                      {Key::Up, Key::Keypad8, EditUp},
                                      {Key::Down, Key::Keypad2, EditDown},
                                      {Key::Home, Key::Keypad7, EditHome},
                                      {Key::End, Key::Keypad1, EditEnd},
                                      {Key::PageUp, Key::Keypad9, EditPageUp},
                                      {Key::PageDown, Key::Keypad3, EditPageDown}};

bool IsHighSurrogate(char16_t unit) { return (unit & 0xFC00) == 0xD800; }

void TypeKey(const Platform::WindowEvent& event) {
    // While a composition is open these keys are not queued, so an arrow doesn't also move the
    // editor's cursor. A keypad key counts only when the event says that the keypad does not type.
    for (const auto& [key, onKeypad, code] : EditingKeys)
        if ((event.key == key || (event.key == onKeypad && !event.keypadTypes)) && composition.text.empty())
            StockInputChar(code);
    // Only the listed characters pass. 16, the value of EditDelete, is not among them, so here
    // that code comes from the table above alone.
    switch (event.character) {
    case EditCopy:
    case EditBackspace:
    case EditTab:
    case EditPaste:
    case EditCut:
    case EditEscape: StockInputChar(char16_t(event.character)); break;
    case EditLineFeed:
    case EditEnter: // one that is still held may have closed the message before: it ends nothing
        StockInputChar(event.repeated ? EditLineFeed : EditEnter);
        break;
    }
}

void TypeText(std::string_view text) {
    for (const char16_t unit : Platform::Utf8ToUtf16(text))
        if (unit >= u' ') StockInputChar(unit);
    composition.candidates.clear();
}

void CancelComposition() {
    if (!composition.text.empty()) Platform::CancelComposition();
    composition = {};
}

// The characters that are being converted are a clause of their own, and the cursor stands before them.
void Compose(const Platform::WindowEvent& event) {
    composition.text = ToUtf32(event.text).substr(0, LongestComposition);
    const size_t length = composition.text.size();
    const auto place = [&](int64_t character) {
        return size_t(std::clamp<int64_t>(character, 0, int64_t(length)));
    };
    // In a text of 5, cursor 1 with 2 selected gives the target 1 to 3 and the borders 0, 1, 3 and
    // 5. The sum is made in 64 bits, so it can't overflow before it is clamped.
    const size_t first = place(event.cursor), end = place(int64_t(first) + event.selected);
    // Candidates that were captured for another cursor place, or for a text that is now empty, are
    // dropped.
    if (std::exchange(composition.cursor, first) != first || length == 0) composition.candidates.clear();

    std::set<size_t> borders{0, length};
    if (first < end) borders.insert({first, end});
    for (const int border : event.clauses) borders.insert(place(border));
    composition.clauses.assign(borders.begin(), borders.end());
    composition.target.assign(length, false);
    for (size_t i = first; i < end; ++i) composition.target[i] = true;
}

void CaptureCandidates(const Platform::WindowEvent& event) {
    composition.candidates = event.candidates;
    // A negative selection becomes 0, and so does any selection in an empty list, where it names
    // no entry.
    composition.selection = size_t(std::max(std::min(event.selected, int(event.candidates.size()) - 1), 0));
}

} // namespace

void TextInput_HandleEvent(const Platform::WindowEvent& event) {
    switch (event.kind) {
    case Kind::KeyDown: TypeKey(event); break;
    case Kind::Text: TypeText(event.text); break;
    case Kind::Composition:
    case Kind::Candidates: TextInput_HandleImeMessage(event); break;
    default: break;
    }
}

void TextInput_HandleImeMessage(const Platform::WindowEvent& event) {
    if (event.kind == Kind::Composition) Compose(event);
    if (event.kind == Kind::Candidates) CaptureCandidates(event);
    // Comes after the capture: CancelComposition tells the desktop only when there is text, so
    // leaving early would let the input method go on composing.
    if (!compositionEnabled) CancelComposition();
}

const Composition& GetComposition() { return composition; }

void EnableComposition(bool enabled) {
    compositionEnabled = enabled;
    if (!enabled) CancelComposition();
}

int StockInputChar(char16_t unit) {
    // A full buffer keeps what was typed first and refuses the new unit.
    if (typed.size() >= MostTypedUnits) return -1;
    typed.push_back(unit);
    return 0;
}

std::u16string GetInputCharUnit(bool take) {
    if (typed.empty()) return {};
    // A high surrogate takes the next unit along; when nothing else is waiting it is given alone.
    const size_t length = IsHighSurrogate(typed.front()) && typed.size() > 1 ? 2 : 1;
    std::u16string character(typed.begin(), typed.begin() + long(length));
    if (take) typed.erase(typed.begin(), typed.begin() + long(length));
    return character;
}

int ClearInputCharBuf() {
    // A message step can queue new input, so this repeats until a step brings none or returns
    // something other than 0. The composition is cancelled last, as such a step may also begin
    // one.
    do typed.clear();
    while (ProcessWindowMessagesCore() == 0 && !typed.empty());
    CancelComposition();
    return 0;
}

} // namespace ReRuv
