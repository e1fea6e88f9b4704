// A text that is being typed: the rules of editing without keyboard, clipboard, window or drawing.
#pragma once

#include "library/text/CharCodes.h"

#include <cstddef>
#include <optional>
#include <string>
#include <utility>

namespace ReRuv {

struct LineEditorRules {
    int maximumLength = 0; // bytes; what is typed beyond it replaces the end of the text
    int charCode = Utf8;   // the encoding in which bytes are counted
    bool cancelAllowed = false;
    bool singleByteOnly = false, multiByteOnly = false;
    bool digitsOnly = false; // with a minus at the start and one point
    bool enterInsertsLineFeed = false;
};

struct HeldModifiers {
    bool shift = false, control = false;
};

class LineEditor {
public:
    explicit LineEditor(const LineEditorRules& rules = {}) : rules(rules) {}

    // A typed character, or one of the codes of `EditCode`.
    void Take(char32_t code, HeldModifiers held);
    void Paste(std::u32string_view pasted); // at most `MostTypedUnits` characters
    void SetText(std::u32string_view text);
    void Restart(); // edits again after the end, with the same text
    void ClearSelection() { anchor.reset(); }

    const std::u32string& Text() const { return text; }
    size_t Cursor() const { return cursor; }
    std::pair<size_t, size_t> Selection() const; // first and end; equal for none
    std::u32string SelectedText() const;
    const LineEditorRules& Rules() const { return rules; }
    bool HasEnded() const { return ended; }
    bool WasCancelled() const { return cancelled; }

    size_t firstVisible = 0; // where the drawing starts

private:
    int BytesOf(std::u32string_view characters) const;
    size_t LineStart(size_t from) const;
    size_t LineEnd(size_t from) const;
    void MoveTo(size_t place, bool select);
    void MoveLine(int direction, bool select);
    void Insert(char32_t character);
    void Erase(size_t first, size_t end);
    bool EraseSelection(); // false when there was none

    LineEditorRules rules;
    std::u32string text;
    int bytes = 0; // length of `text`
    size_t cursor = 0;
    std::optional<size_t> anchor; // other end of the selection
    bool ended = false, cancelled = false;
};

} // namespace ReRuv
