#include "library/font/TextCalls.h"
#include "library/graphics/DrawSettings.h"
#include "library/graphics/Draws.h"
#include "library/graphics/Screen.h"
#include "library/graphics/ScreenScaling.h"
#include "library/image/ColorValue.h"
#include "library/textinput/KeyInput.h"
#include "library/textinput/KeyInputRecord.h"
#include "library/textinput/TextFlow.h"
#include "library/textinput/TypedText.h"
#include "library/window/MainWindow.h"
#include "platform/desktop/TextInput.h"
#include "platform/system/CodePages.h"

#include <algorithm>

namespace ReRuv {
namespace {

constexpr uint32_t White = GetScreenColorValue(255, 255, 255), Black = GetScreenColorValue(0, 0, 0);
constexpr uint32_t Grey = GetScreenColorValue(128, 128, 128);
constexpr int CursorWidth = 2;

struct EntryColors {
    uint32_t text = White, textEdge = Black, cursor = White;
    uint32_t selectedText = White, selectedEdge = Black, selectionBackground = Grey;
    uint32_t compositionText = Black, compositionBackground = GetScreenColorValue(255, 255, 0);
    std::optional<uint32_t> compositionEdge; // else the background's
    uint32_t compositionCursor = GetScreenColorValue(0, 255, 255), clauseUnderline = White;
    uint32_t targetText = Black, targetBackground = GetScreenColorValue(255, 0, 0);
};
EntryColors colors;

struct CharacterColors {
    uint32_t text = White, edge = Black;
    std::optional<uint32_t> background;
};

void DrawCharacter(const FlowingCharacter& character, int height, const CharacterColors& look) {
    if (character.character == U'\n') return;
    const auto [x, y] = character.at;
    if (look.background) DrawBoxPrimitive(x, y, x + character.width, y + height, *look.background, true);
    DrawTextDefaultFont(x, y, ToUtf8({&character.character, 1}), look.text, look.edge);
}

void DrawCursor(IntPoint at, int height, uint32_t color) {
    DrawBoxPrimitive(at.x, at.y, at.x + CursorWidth, at.y + height, color, true);
}

// Underlines a run of characters on each of its lines.
void Underline(std::span<const FlowingCharacter> run, int fontSize, int thickness) {
    for (size_t first = 0; first < run.size();) {
        size_t end = first;
        while (end < run.size() && run[end].at.y == run[first].at.y) ++end;
        const int top = run[first].at.y + fontSize + std::max(fontSize / 20, 1);
        DrawBoxPrimitive(run[first].at.x, top, run[end - 1].at.x + run[end - 1].width, top + thickness,
                         colors.clauseUnderline, true);
        first = end;
    }
}

// What an input method composes, over the text from the cursor on. It shows its list of candidates itself.
void DrawComposition(TextFlow flow, IntPoint from, int fontSize) {
    const Composition& composition = GetComposition();
    const std::u32string text = ToUtf32(Platform::Utf16ToUtf8(composition.text));
    if (text.empty()) return;
    flow.start = {flow.area.left, from.y};
    std::u32string_view rest = text;
    std::vector<FlowingCharacter> characters; // the first line begins at the cursor, all others at the left
    int x = from.x;
    while (!rest.empty() && x + flow.width(rest[0]) <= flow.area.right) {
        characters.push_back({rest[0], {x, from.y}, flow.width(rest[0])});
        x += characters.back().width;
        rest.remove_prefix(1);
    }
    if (!rest.empty()) {
        flow.start.y += flow.lineHeight;
        for (const FlowingCharacter& character : FlowText(flow, rest)) characters.push_back(character);
    } else {
        characters.push_back({0, {x, from.y}, 0});
    }

    const size_t count = text.size();
    const size_t targetStart = std::min(size_t(std::max(composition.cursor, 0)), count);
    const size_t targetEnd = std::min(targetStart + size_t(std::max(composition.selected, 0)), count);
    for (size_t i = 0; i < count; ++i) {
        const bool target = i >= targetStart && i < targetEnd;
        const uint32_t background = target ? colors.targetBackground : colors.compositionBackground;
        DrawCharacter(characters[i], fontSize,
                      {target ? colors.targetText : colors.compositionText,
                       target ? background : colors.compositionEdge.value_or(background), background});
    }
    DrawCursor(characters[targetStart].at, fontSize, colors.compositionCursor);
    const int thin = std::max(fontSize / 20, 1);
    const std::span all(characters);
    Underline(all.first(targetStart), fontSize, thin);
    Underline(all.subspan(targetStart, targetEnd - targetStart), fontSize, 2 * thin);
    Underline(all.subspan(targetEnd, count - targetEnd), fontSize, thin);
}

// The input method opens its window beside the cursor.
void TellCursorPlace(IntPoint cursor, int fontSize) {
    const IntRect picture = GetPictureArea();
    const IntPoint top = ImagePointToScreen(cursor, picture, GetScreenSize());
    const IntPoint bottom = ImagePointToScreen({cursor.x, cursor.y + fontSize}, picture, GetScreenSize());
    Platform::SetTextInputPlace(top.x, top.y, CursorWidth, bottom.y - top.y);
}

} // namespace

int DrawKeyInputText(int x, int y, int handle, int) {
    KeyInputRecord* record = FindKeyInput(handle);
    const IntRect area = GetDrawArea();
    if (!record || record->editor.HasEnded() || area.IsEmpty()) return -1;
    LineEditor& editor = record->editor;
    const int fontSize = std::max(GetFontSize(DefaultFont), 1);
    TextFlow flow{.area = area, .lineHeight = fontSize + fontSize / 10 * 3};
    flow.start = PointInArea({x, y}, area, flow.lineHeight);
    flow.width = [](char32_t character) { return GetTextWidthDefaultFont(ToUtf8({&character, 1})); };

    editor.firstVisible = FirstVisibleCharacter(flow, editor.Text(), editor.Cursor(), editor.firstVisible);
    const size_t first = editor.firstVisible;
    const auto characters = FlowText(flow, std::u32string_view(editor.Text()).substr(first));
    const IntPoint cursor = characters[editor.Cursor() - first].at;
    const bool active = handle == ActiveKeyInput();
    if (active) DrawCursor(cursor, fontSize, colors.cursor);

    const auto [selectedFirst, selectedEnd] = editor.Selection();
    for (size_t i = 0; i + 1 < characters.size(); ++i) {
        const bool selected = first + i >= selectedFirst && first + i < selectedEnd;
        DrawCharacter(
            characters[i], fontSize,
            selected ? CharacterColors{colors.selectedText, colors.selectedEdge, colors.selectionBackground}
                     : CharacterColors{colors.text, colors.textEdge, std::nullopt});
    }
    if (!active) return 0;
    TellCursorPlace(cursor, fontSize);
    DrawComposition(flow, cursor, fontSize);
    return 0;
}

int SetKeyInputColors(const KeyInputColors& wanted) {
    const auto given = [&](KeyInputColor place) { return wanted[size_t(place)]; };
    const auto change = [&](uint32_t& color, KeyInputColor place) { color = given(place).value_or(color); };
    change(colors.text, KeyInputColor::Text);
    change(colors.cursor, KeyInputColor::Cursor);
    change(colors.compositionBackground, KeyInputColor::CompositionBackground);
    change(colors.compositionCursor, KeyInputColor::CompositionCursor);
    change(colors.clauseUnderline, KeyInputColor::ClauseUnderline);
    change(colors.targetBackground, KeyInputColor::TargetBackground);
    change(colors.textEdge, KeyInputColor::TextEdge);
    change(colors.compositionText, KeyInputColor::CompositionText);
    if (given(KeyInputColor::CompositionEdge)) colors.compositionEdge = given(KeyInputColor::CompositionEdge);
    colors.selectedText = given(KeyInputColor::SelectedText).value_or(White);
    colors.selectedEdge = given(KeyInputColor::SelectedEdge).value_or(Black);
    colors.selectionBackground = given(KeyInputColor::SelectionBackground).value_or(Grey);
    return 0;
}

} // namespace ReRuv
