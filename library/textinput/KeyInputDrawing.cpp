/*
 * Draws a line editor and, if it is the active one, what an input method is composing in it.
 * `DrawKeyInputText` lays the visible text out with `FlowText`, draws the cursor and the
 * characters, then tells the desktop the cursor's place and lets `DrawComposition` draw over the
 * result. Later parts cover earlier ones, so the order of the calls decides what is seen. The
 * colours are one set shared by all editors; `SetKeyInputColors` changes it for the draws that
 * follow.
 */
#include "library/font/TextCalls.h"
#include "library/graphics/DrawSettings.h"
#include "library/graphics/Draws.h"
#include "library/graphics/Screen.h"
#include "library/graphics/ScreenColor.h"
#include "library/text/Characters.h"
#include "library/textinput/KeyInput.h"
#include "library/textinput/KeyInputRecord.h"
#include "library/textinput/TextFlow.h"
#include "library/textinput/TypedText.h"
#include "library/window/MainWindow.h"
#include "library/window/ScreenScaling.h"
#include "platform/desktop/TextInput.h"
#include "platform/system/CodePages.h"

#include <algorithm>

namespace ReRuv {
namespace {

constexpr int CursorWidth = 2;

constexpr ColorLevels White{255, 255, 255}, Black{0, 0, 0}, Red{255, 0, 0}, Yellow{255, 255, 0};

struct CharacterColors {
    ColorLevels text;
    std::optional<ColorLevels> edge; // none: the background's colour
    std::optional<ColorLevels> background;

    // Without an edge of its own a character blends into its background: composed text, black on
    // yellow, gets a yellow edge.
    ColorLevels Edge() const { return edge.value_or(background.value_or(Black)); }
};

struct EntryColors {
    CharacterColors plain{White, Black}, selected{White, Black, ColorLevels{128, 128, 128}};
    CharacterColors composition{.text = Black, .background = Yellow},
        target{.text = Black, .background = Red};
    CharacterColors candidate{White, Black}, selectedCandidate{Red, Black};
    ColorLevels cursor = White, compositionCursor{0, 255, 255}, clauseUnderline = White;
    ColorLevels candidateFrame = Yellow, candidateBackground = Black;
    std::array<ColorLevels, 2> spare{{{255, 255, 20}, Black}}; // kept, never drawn
};
constexpr EntryColors DefaultColors;
// Has to be reset by `ResetKeyInputColors` to undo earlier changes, as `SetKeyInputColors`
// restores only a few defaults.
EntryColors colors;

void DrawBox(const IntRect& box, const ColorLevels& color, bool filled = true) {
    DrawBoxPrimitive(box.left, box.top, box.right, box.bottom, GetScreenColorValue(color), filled);
}

// Gives two units for a character above U+FFFF, so the result is a string and not one char16_t.
std::u16string Wide(char32_t character) { return Platform::Utf8ToUtf16(ToUtf8({&character, 1})); }

void DrawCharacter(const FlowingCharacter& character, int height, const CharacterColors& look) {
    // A line feed has a place in the flow but nothing to show, not even a background when it is
    // selected.
    if (character.character == U'\n') return;
    const auto [x, y] = character.at;
    if (look.background) DrawBox({x, y, x + character.width, y + height}, *look.background);
    DrawTextWithFontW(x, y, Wide(character.character), GetScreenColorValue(look.text), DefaultFont,
                      GetScreenColorValue(look.Edge()));
}

// A part that crosses the right edge continues in the next line.
void DrawCursor(const TextFlow& flow, IntPoint at, int height, const ColorLevels& color) {
    DrawBox({at.x, at.y, at.x + CursorWidth, at.y + height}, color);
    // With the right edge at 640 and the cursor at 639, 639 + 2 - 640 = 1 pixel goes to the next
    // line. The minimum keeps that part from growing wider than the cursor itself.
    const int beyond = std::min(at.x + CursorWidth - flow.area.right, CursorWidth),
              top = at.y + flow.lineHeight;
    if (beyond > 0) DrawBox({flow.start.x, top, flow.start.x + beyond, top + height}, color);
}

// Underlines a clause on each of its lines, twice as thick if it is being converted.
void UnderlineClause(std::span<const FlowingCharacter> clause, int fontSize, bool target) {
    // At a font size of 40 the unit is 2: the line begins 42 pixels below the top of the
    // characters and is 2 high, or 4 for a target. A clause of 8 pixels or less gets none.
    const int unit = std::max(fontSize / 20, 1);
    int width = 0;
    for (const FlowingCharacter& character : clause) width += character.width;
    if (width <= 4 * unit) return;
    // Each round takes the characters that share one height, so a clause broken over two lines
    // gets two underlines. `end` moves at least one step, as the first character matches itself.
    for (size_t first = 0, end = 0; first < clause.size(); first = end) {
        while (end < clause.size() && clause[end].at.y == clause[first].at.y) ++end;
        const int top = clause[first].at.y + fontSize + unit;
        DrawBox({clause[first].at.x, top, clause[end - 1].at.x + clause[end - 1].width,
                 top + (target ? 2 : 1) * unit},
                colors.clauseUnderline);
    }
}

void DrawCandidates(const TextFlow& flow, int fontSize, IntPoint cursor, const Composition& composition) {
    const CandidatePage page =
        LayOutCandidates(flow, fontSize, cursor, composition.candidates, composition.selection);
    DrawBox(page.box, colors.candidateBackground);
    // The frame is drawn after the filled box, which would otherwise hide it.
    DrawBox(page.box, colors.candidateFrame, false);
    for (const CandidatePage::Line& line : page.lines) {
        IntPoint pen = line.at;
        for (const char32_t character : line.text) {
            const int width = flow.width(character);
            DrawCharacter({character, pen, width}, fontSize,
                          line.selected ? colors.selectedCandidate : colors.candidate);
            pen.x += width;
        }
    }
}

// Draws the text that an input method composes, over the editor's text from the cursor on. Its further lines
// begin at the left edge.
void DrawComposition(TextFlow flow, IntPoint from, int fontSize, bool withCandidates) {
    const Composition& composition = GetComposition();
    if (composition.text.empty()) return;
    // `flow` is a copy, so moving its start leaves the caller's layout alone. The distance passed
    // to `FlowText` makes the first line begin at the cursor all the same.
    flow.start = {flow.area.left, from.y};
    const auto characters = FlowText(flow, composition.text, from.x - flow.area.left);
    for (size_t i = 0; i < composition.text.size(); ++i)
        DrawCharacter(characters[i], fontSize, composition.target[i] ? colors.target : colors.composition);

    // The cursor may stand behind the last character; `FlowText` gives one place more than there
    // are characters for this.
    const IntPoint cursor = characters[composition.cursor].at;
    const bool hasCandidates = !composition.candidates.empty();
    if (hasCandidates) DrawCursor(flow, cursor, fontSize, colors.compositionCursor);
    // The entries are borders, not clauses: 0, 2, 5 means characters 0 to 1 and 2 to 4. The first
    // character of a clause decides whether all of it is underlined as a target.
    for (size_t i = 1; i < composition.clauses.size(); ++i) {
        const size_t first = composition.clauses[i - 1], end = composition.clauses[i];
        UnderlineClause(std::span(characters).subspan(first, end - first), fontSize,
                        composition.target[first]);
    }
    if (hasCandidates && withCandidates) DrawCandidates(flow, fontSize, cursor, composition);
}

// Tells the desktop where the cursor is: the input method opens its window beside it.
void TellCursorPlace(IntPoint cursor, int fontSize) {
    const IntRect picture = GetPictureArea();
    // The top and bottom are converted separately, so that the height follows the scaling of the
    // picture. The width is passed on as it is.
    const IntPoint top = ImagePointToScreen(cursor, picture, GetScreenSize());
    const IntPoint bottom = ImagePointToScreen({cursor.x, cursor.y + fontSize}, picture, GetScreenSize());
    Platform::SetTextInputPlace(top.x, top.y, CursorWidth, bottom.y - top.y);
}

} // namespace

int DrawKeyInputText(int x, int y, int handle, int drawCandidates) {
    KeyInputRecord* record = FindKeyInput(handle);
    const IntRect area = GetDrawArea();
    if (!record || record->editor.HasEnded() || area.IsEmpty()) return -1;
    LineEditor& editor = record->editor;
    const int fontSize = std::max(GetFontSize(DefaultFont), 1);
    // The division comes first: size 16 gives 16 + 16 / 10 * 3 = 19, and sizes below 10 leave no
    // gap between lines.
    TextFlow flow{.area = area, .lineHeight = fontSize + fontSize / 10 * 3};
    flow.start = PointInArea({x, y}, area, flow.lineHeight);
    flow.width = [](char32_t character) { return GetTextWidthWithFontW(Wide(character)); };

    // Drawing scrolls the editor: the result is stored in it and is the starting point of the next
    // call. It must not lie behind the cursor, because it is subtracted from the cursor's index
    // below.
    editor.firstVisible = FirstVisibleCharacter(flow, editor.Text(), editor.Cursor(), editor.firstVisible);
    const size_t first = editor.firstVisible;
    const auto characters = FlowText(flow, std::u32string_view(editor.Text()).substr(first));
    const IntPoint cursor = characters[editor.Cursor() - first].at;
    const bool active = handle == ActiveKeyInput();
    // Drawn before the text, so the background of a selected character can cover it.
    if (active) DrawCursor(flow, cursor, fontSize, colors.cursor);

    const auto [selectedFirst, selectedEnd] = editor.Selection();
    // The last entry is only the place after the text, so it is left out.
    for (size_t i = 0; i + 1 < characters.size(); ++i) {
        // `i` counts from the first visible character, the selection from the start of the text.
        // With `first` at 10, a selection from 12 up to 14 marks `i` 2 and 3.
        const bool selected = first + i >= selectedFirst && first + i < selectedEnd;
        DrawCharacter(characters[i], fontSize, selected ? colors.selected : colors.plain);
    }
    if (!active) return 0;
    TellCursorPlace(cursor, fontSize);
    DrawComposition(flow, cursor, fontSize, drawCandidates != 0);
    return 0;
}

void ResetKeyInputColors() { colors = DefaultColors; }

int SetKeyInputColors(const KeyInputColors& wanted) {
    using enum KeyInputColor;
    // One entry may set several colours, and an empty one touches none of them.
    const auto change = [&](KeyInputColor place, auto&... settings) {
        if (const auto color = wanted[size_t(place)]) ((settings = SplitScreenColorValue(*color)), ...);
    };
    // These go back to their defaults before the entries are applied, so that an empty entry means
    // the default.
    colors.selected = DefaultColors.selected;
    colors.candidateBackground = DefaultColors.candidateBackground;

    change(Text, colors.plain.text, colors.candidate.text);
    change(Cursor, colors.cursor);
    // Also sets the frame of the candidates, so it must come before `CandidateFrame`, which then
    // overrides it.
    change(CompositionBackground, colors.composition.background, colors.candidateFrame);
    change(CompositionCursor, colors.compositionCursor);
    change(ClauseUnderline, colors.clauseUnderline);
    // The selected candidate's text has no entry of its own and follows this one.
    change(TargetBackground, colors.target.background, colors.selectedCandidate.text);
    change(Spare1, colors.spare[0]);
    change(TextEdge, colors.plain.edge, colors.candidate.edge);
    change(SelectedCandidateEdge, colors.selectedCandidate.edge);
    change(Spare2, colors.spare[1]);
    change(CandidateFrame, colors.candidateFrame);
    change(CandidateBackground, colors.candidateBackground);
    change(SelectedText, colors.selected.text);
    change(SelectedEdge, colors.selected.edge);
    change(SelectionBackground, colors.selected.background);
    change(CompositionText, colors.composition.text);
    change(CompositionEdge, colors.composition.edge);
    return 0;
}

} // namespace ReRuv
