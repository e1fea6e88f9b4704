#include "library/textinput/LineEditor.h"
#include "library/text/Characters.h"
#include "library/textinput/TypedText.h"

#include <gtest/gtest.h>

namespace ReRuv {
namespace {

// The text after some keys, with "|" at the cursor. The keys "<" and ">" move the cursor, "{" selects to the
// left, "^" goes a line up.
std::string Typed(LineEditorRules rules, std::string_view start, std::string_view keys) {
    LineEditor editor(rules);
    editor.SetText(ToUtf32(start));
    for (const char32_t key : ToUtf32(keys)) {
        switch (key) {
        case U'<': editor.Take(EditLeft, {}); break;
        case U'>': editor.Take(EditRight, {}); break;
        case U'{': editor.Take(EditLeft, {.shift = true}); break;
        case U'^': editor.Take(EditUp, {}); break;
        default: editor.Take(key, {});
        }
    }
    std::string text = ToUtf8(std::u32string_view(editor.Text()).substr(0, editor.Cursor())) + "|";
    return text + ToUtf8(std::u32string_view(editor.Text()).substr(editor.Cursor()));
}

TEST(LineEditor, EditsByItsRules) {
    const LineEditorRules plain{.maximumLength = 5}, kana{.maximumLength = 6};
    const LineEditorRules digits{.maximumLength = 9, .digitsOnly = true};
    const LineEditorRules lines{.maximumLength = 20, .enterInsertsLineFeed = true};
    struct Case {
        LineEditorRules rules;
        const char *start, *keys, *expected;
    };
    const Case cases[] = {
        {plain, "abcde", "<<<x", "abx|cd"}, // the last letter makes room
        {kana, "", "あいう", "あう|"},      // each letter takes three bytes
        {{.maximumLength = 6, .charCode = ShiftJis}, "", "あいう한", "あいう|"},
        {{.maximumLength = 2}, "", "あa", "a|"},
        {{.maximumLength = 9, .singleByteOnly = true}, "", "aあb", "ab|"},
        {{.maximumLength = 9, .multiByteOnly = true}, "", "aあb", "あ|"},
        {digits, "", "-1.5.-x", "-1.5|"},
        {plain, "abc", "{{\b", "a|"},
        {plain, "abc", "{{z", "az|"},
        {plain, "abc", "<<\x10", "a|c"},
        {plain, "abc", "\x01\x09\x15\x17", "abc|"}, // these control keys do nothing without a rule
        {lines, "abcd\nx\nefgh", "^", "abcd\nx|\nefgh"},
        {lines, "abcd\nx\nefgh", "^^", "a|bcd\nx\nefgh"}, // the short line decides the column
        {lines, "ab", "<\r\n", "a\n\n|b"},                // Enter, and Enter still held
        {lines, "ab\ncd", "^\x19!", "ab!|\ncd"},
    };
    for (const Case& test : cases)
        EXPECT_EQ(Typed(test.rules, test.start, test.keys), test.expected) << test.keys;
}

TEST(LineEditor, EndsByEnterOrEscape) {
    LineEditor editor({.maximumLength = 4}), cancellable({.maximumLength = 4, .cancelAllowed = true});
    editor.Take(EditEscape, {});
    EXPECT_FALSE(editor.HasEnded());
    editor.Take(EditEnter, {});
    EXPECT_TRUE(editor.HasEnded() && !editor.WasCancelled());
    cancellable.Take(EditEscape, {});
    EXPECT_TRUE(cancellable.WasCancelled());
}

} // namespace
} // namespace ReRuv
