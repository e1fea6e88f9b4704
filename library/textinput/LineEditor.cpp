/*
 * Edits a text held as whole code points, so that one cursor step never splits a surrogate pair.
 * Take turns a code into a move, an erasure or an insertion, while Paste feeds Insert directly.
 * Erase and Insert end in MoveTo, which keeps firstVisible from standing behind the cursor. A
 * change of the text must also change bytes, since Insert measures the free room by it.
 */
#include "library/textinput/LineEditor.h"

#include "library/text/Characters.h"
#include "library/textinput/TypedText.h"

#include <algorithm>

namespace ReRuv {

// The length in the editor's encoding; a character that it lacks counts 0.
int LineEditor::BytesOf(std::u32string_view characters) const {
    const std::string utf8 = ToUtf8(characters);
    return int(rules.charCode == Utf8 ? utf8.size()
                                      : ConvertStringCharCode(utf8, Utf8, rules.charCode).size());
}

void LineEditor::SetText(std::u32string_view newText) {
    // A character above 0xFFFF counts two: with a maximum of 3, the second of two such characters
    // is left out.
    size_t length = 0, units = 0; // counted as UTF-16
    while (length < newText.size()) {
        units += newText[length] >= 0x10000 ? 2 : 1;
        if (units > size_t(rules.maximumLength)) break;
        ++length;
    }
    text = newText.substr(0, length);
    bytes = BytesOf(text);
    cursor = text.size();
    firstVisible = std::min(firstVisible, text.size());
    anchor.reset();
}

void LineEditor::Restart() { ended = cancelled = false; }

std::pair<size_t, size_t> LineEditor::Selection() const {
    const size_t other = anchor.value_or(cursor);
    return {std::min(other, cursor), std::max(other, cursor)};
}

size_t LineEditor::LineStart(size_t from) const {
    while (from > 0 && text[from - 1] != U'\n') --from;
    return from;
}

size_t LineEditor::LineEnd(size_t from) const { return std::min(text.find(U'\n', from), text.size()); }

void LineEditor::MoveTo(size_t place, bool select) {
    // The first selecting move fixes the anchor at the old cursor, so this comes before the cursor
    // changes.
    if (!select)
        anchor.reset();
    else if (!anchor)
        anchor = cursor;
    cursor = place;
    if (cursor < firstVisible) firstVisible = LineStart(cursor);
}

void LineEditor::MoveLine(int direction, bool select) {
    const size_t start = LineStart(cursor), end = LineEnd(cursor);
    const size_t column = cursor - start;
    if (direction < 0 ? start == 0 : end == text.size()) {
        if (!select) anchor.reset();
        return;
    }
    // With the lines abcd and ef, down from place 3 aims at 5 + 3 and is held at 7, the end of the
    // shorter line.
    const size_t target = direction < 0 ? LineStart(start - 1) : end + 1;
    MoveTo(std::min(target + column, LineEnd(target)), select);
}

void LineEditor::Erase(size_t first, size_t end) {
    // Measured while the characters are still there.
    bytes -= BytesOf(std::u32string_view(text).substr(first, end - first));
    text.erase(first, end - first);
    MoveTo(first, false);
}

bool LineEditor::EraseSelection() {
    const auto [first, end] = Selection();
    if (first == end) return false;
    Erase(first, end);
    return true;
}

std::u32string LineEditor::SelectedText() const {
    const auto [first, end] = Selection();
    return text.substr(first, end - first);
}

// Leaves out control characters: in pasted text they are not editing keys.
void LineEditor::Paste(std::u32string_view pasted) {
    // Each character passes the rules by itself. With room for 3 bytes, pasting abcde into an
    // empty text leaves abe, as each one beyond the limit replaces the last.
    for (const char32_t character : pasted.substr(0, MostTypedUnits))
        if (character >= U' ' || (character == U'\n' && rules.enterInsertsLineFeed)) Insert(character);
}

void LineEditor::Insert(char32_t character) {
    EraseSelection();
    if (rules.digitsOnly) {
        const bool minus = character == U'-' && cursor == 0;
        const bool point = character == U'.' && text.find(U'.') == text.npos;
        if (!minus && !point && (character < U'0' || character > U'9')) return;
    }
    const int length = BytesOf({&character, 1});
    // 0 means that the encoding lacks the character. One longer than the maximum would empty the
    // text in the loop below and still not fit.
    if (length == 0 || length > rules.maximumLength) return;
    if ((rules.singleByteOnly && length != 1) || (rules.multiByteOnly && length == 1)) return;
    // Room is made at the end of the text, not at the cursor: with a maximum of 4, x typed after
    // the a of abcd gives axbc.
    for (bytes += length; bytes > rules.maximumLength; text.pop_back()) bytes -= BytesOf({&text.back(), 1});
    cursor = std::min(cursor, text.size());
    text.insert(cursor, 1, character);
    MoveTo(cursor + 1, false);
}

void LineEditor::Take(char32_t code, HeldModifiers held) {
    if (ended) return;
    switch (code) {
    case EditBackspace:
        if (!EraseSelection() && cursor > 0) Erase(cursor - 1, cursor);
        break;
    // Where Enter inserts no line feed, only EditEnter ends the editing; EditLineFeed, as which a
    // repeated Enter arrives, does nothing.
    case EditLineFeed:
    case EditEnter:
        if (rules.enterInsertsLineFeed)
            Insert(U'\n');
        else
            ended = code == EditEnter;
        break;
    case EditDelete:
        if (!EraseSelection() && cursor < text.size()) Erase(cursor, cursor + 1);
        break;
    // Only erases: whoever wants the cut text takes SelectedText first.
    case EditCut: EraseSelection(); break;
    case EditEnd: MoveTo(held.control ? text.size() : LineEnd(cursor), held.shift); break;
    case EditHome: MoveTo(held.control ? 0 : LineStart(cursor), held.shift); break;
    case EditEscape: ended = cancelled = rules.cancelAllowed; break;
    case EditRight: MoveTo(std::min(cursor + 1, text.size()), held.shift); break;
    case EditLeft: MoveTo(cursor - (cursor > 0), held.shift); break;
    case EditUp: MoveLine(-1, held.shift); break;
    case EditDown: MoveLine(1, held.shift); break;
    default:
        // Codes without a case of their own, such as EditTab and EditPageUp, lie below the space
        // and change nothing.
        if (code >= U' ') Insert(code);
    }
}

} // namespace ReRuv
