#include "library/font/TextCalls.h"
#include "library/graphics/DrawSettings.h"
#include "library/graphics/Draws.h"
#include "library/graphics/Screen.h"
#include "library/image/ColorValue.h"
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

uint32_t White() { return GetScreenColorValue(255, 255, 255); }
uint32_t Black() { return GetScreenColorValue(0, 0, 0); }
uint32_t Red() { return GetScreenColorValue(255, 0, 0); }
uint32_t Yellow() { return GetScreenColorValue(255, 255, 0); }

struct CharacterColors {
    uint32_t text = 0;
    std::optional<uint32_t> edge; // else the background's
    std::optional<uint32_t> background;

    uint32_t Edge() const { return edge.value_or(background.value_or(0)); }
};

struct EntryColors {
    CharacterColors plain, selected, composition, target, candidate, selectedCandidate;
    uint32_t cursor = 0, compositionCursor = 0, clauseUnderline = 0;
    uint32_t candidateFrame = 0, candidateBackground = 0;
    std::array<uint32_t, 2> spare{}; // kept, never drawn
};
EntryColors colors;

EntryColors DefaultColors() {
    return {.plain = {White(), Black()},
            .selected = {White(), Black(), GetScreenColorValue(128, 128, 128)},
            .composition = {.text = Black(), .background = Yellow()},
            .target = {.text = Black(), .background = Red()},
            .candidate = {White(), Black()},
            .selectedCandidate = {Red(), Black()},
            .cursor = White(),
            .compositionCursor = GetScreenColorValue(0, 255, 255),
            .clauseUnderline = White(),
            .candidateFrame = Yellow(),
            .candidateBackground = Black(),
            .spare = {GetScreenColorValue(255, 255, 20), Black()}};
}

std::u16string Wide(char32_t character) { return Platform::Utf8ToUtf16(ToUtf8({&character, 1})); }

void DrawCharacter(const FlowingCharacter& character, int height, const CharacterColors& look) {
    if (character.character == U'\n') return;
    const auto [x, y] = character.at;
    if (look.background) DrawBoxPrimitive(x, y, x + character.width, y + height, *look.background, true);
    DrawTextWithFontW(x, y, Wide(character.character), look.text, DefaultFont, look.Edge());
}

// What crosses the right edge goes on in the next line.
void DrawCursor(const TextFlow& flow, IntPoint at, int height, uint32_t color) {
    DrawBoxPrimitive(at.x, at.y, at.x + CursorWidth, at.y + height, color, true);
    const int beyond = std::min(at.x + CursorWidth - flow.area.right, CursorWidth),
              top = at.y + flow.lineHeight;
    if (beyond > 0) DrawBoxPrimitive(flow.start.x, top, flow.start.x + beyond, top + height, color, true);
}

// On each of its lines; twice as thick under the clause that is being converted.
void UnderlineClause(std::span<const FlowingCharacter> clause, int fontSize, bool target) {
    const int unit = std::max(fontSize / 20, 1);
    int width = 0;
    for (const FlowingCharacter& character : clause) width += character.width;
    if (width <= 4 * unit) return;
    for (size_t first = 0, end = 0; first < clause.size(); first = end) {
        while (end < clause.size() && clause[end].at.y == clause[first].at.y) ++end;
        const int top = clause[first].at.y + fontSize + unit;
        DrawBoxPrimitive(clause[first].at.x, top, clause[end - 1].at.x + clause[end - 1].width,
                         top + (target ? 2 : 1) * unit, colors.clauseUnderline, true);
    }
}

void DrawCandidates(const TextFlow& flow, int fontSize, IntPoint cursor, const Composition& composition) {
    const CandidatePage page =
        LayOutCandidates(flow, fontSize, cursor, composition.candidates, composition.selection);
    const auto [left, top, right, bottom] = page.box;
    DrawBoxPrimitive(left, top, right, bottom, colors.candidateBackground, true);
    DrawBoxPrimitive(left, top, right, bottom, colors.candidateFrame, false);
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

// What an input method composes, over the text from the cursor on. Its further lines begin at the left edge.
void DrawComposition(TextFlow flow, IntPoint from, int fontSize, bool withCandidates) {
    const Composition& composition = GetComposition();
    if (composition.text.empty()) return;
    flow.start = {flow.area.left, from.y};
    const auto characters = FlowText(flow, composition.text, from.x - flow.area.left);
    for (size_t i = 0; i < composition.text.size(); ++i)
        DrawCharacter(characters[i], fontSize, composition.target[i] ? colors.target : colors.composition);

    const IntPoint cursor = characters[composition.cursor].at;
    const bool hasCandidates = !composition.candidates.empty();
    if (hasCandidates) DrawCursor(flow, cursor, fontSize, colors.compositionCursor);
    for (size_t i = 1; i < composition.clauses.size(); ++i) {
        const size_t first = composition.clauses[i - 1], end = composition.clauses[i];
        UnderlineClause(std::span(characters).subspan(first, end - first), fontSize,
                        composition.target[first]);
    }
    if (hasCandidates && withCandidates) DrawCandidates(flow, fontSize, cursor, composition);
}

// The input method opens its window beside the cursor.
void TellCursorPlace(IntPoint cursor, int fontSize) {
    const IntRect picture = GetPictureArea();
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
    TextFlow flow{.area = area, .lineHeight = fontSize + fontSize / 10 * 3};
    flow.start = PointInArea({x, y}, area, flow.lineHeight);
    flow.width = [](char32_t character) { return GetTextWidthWithFontW(Wide(character)); };

    editor.firstVisible = FirstVisibleCharacter(flow, editor.Text(), editor.Cursor(), editor.firstVisible);
    const size_t first = editor.firstVisible;
    const auto characters = FlowText(flow, std::u32string_view(editor.Text()).substr(first));
    const IntPoint cursor = characters[editor.Cursor() - first].at;
    const bool active = handle == ActiveKeyInput();
    if (active) DrawCursor(flow, cursor, fontSize, colors.cursor);

    const auto [selectedFirst, selectedEnd] = editor.Selection();
    for (size_t i = 0; i + 1 < characters.size(); ++i) {
        const bool selected = first + i >= selectedFirst && first + i < selectedEnd;
        DrawCharacter(characters[i], fontSize, selected ? colors.selected : colors.plain);
    }
    if (!active) return 0;
    TellCursorPlace(cursor, fontSize);
    DrawComposition(flow, cursor, fontSize, drawCandidates != 0);
    return 0;
}

void ResetKeyInputColors() { colors = DefaultColors(); }

int SetKeyInputColors(const KeyInputColors& wanted) {
    using enum KeyInputColor;
    const auto change = [&](KeyInputColor place, auto&... settings) {
        if (const auto color = wanted[size_t(place)]) ((settings = *color), ...);
    };
    colors.selected = DefaultColors().selected;
    colors.candidateBackground = DefaultColors().candidateBackground;

    change(Text, colors.plain.text, colors.candidate.text);
    change(Cursor, colors.cursor);
    change(CompositionBackground, colors.composition.background, colors.candidateFrame);
    change(CompositionCursor, colors.compositionCursor);
    change(ClauseUnderline, colors.clauseUnderline);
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
