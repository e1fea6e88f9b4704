/*
 * Computes positions for typed text and for a box of candidates, and draws nothing. FlowText wraps
 * the characters at the right edge, and FirstVisibleCharacter reads the cursor's line from the
 * last entry that it gives. Widths come from the caller's flow.width, so results hold only for the
 * font that it measures. lineHeight and fontSize are divisors and must not be 0.
 */
#include "library/textinput/TextFlow.h"
#include "library/text/Characters.h"
#include "library/text/FormatText.h"

#include <algorithm>

namespace ReRuv {
namespace {

int WidthOf(const TextFlow& flow, std::u32string_view text) {
    int width = 0;
    for (const char32_t character : text) width += flow.width(character);
    return width;
}

IntRect PlaceCandidateBox(const IntRect& area, int fontSize, IntPoint cursor, IntSize size) {
    // With a font of 16 and the cursor at 100 the box begins at 124. If it is 80 high and the area
    // ends at 200, it goes above, to 20.
    int top = cursor.y + fontSize + fontSize / 2;
    if (top + size.height > area.bottom) top = cursor.y - size.height;
    if (top < area.top) top = std::max(area.bottom - size.height, area.top); // no room above either
    const int left = std::max(std::min(cursor.x, area.right - size.width), area.left);
    return {left, top, left + size.width, top + size.height};
}

} // namespace

std::vector<FlowingCharacter> FlowText(const TextFlow& flow, std::u32string_view text, int indent) {
    std::vector<FlowingCharacter> characters;
    characters.reserve(text.size() + 1);
    IntPoint pen{flow.start.x + indent, flow.start.y};
    const auto nextLine = [&] { pen = {flow.start.x, pen.y + flow.lineHeight}; };
    for (const char32_t character : text) {
        const int width = character == U'\n' ? 0 : flow.width(character);
        // A character wider than the line stays at the line's start; without the second test it
        // would leave an empty line before it.
        if (pen.x + width > flow.area.right && pen.x > flow.start.x) nextLine();
        characters.push_back({character, pen, width});
        pen.x += width;
        if (character == U'\n') nextLine();
    }
    characters.push_back({0, pen, 0});
    return characters;
}

IntPoint PointInArea(IntPoint point, const IntRect& area, int lineHeight) {
    point = {std::max(point.x, area.left), std::max(point.y, area.top)};
    // In an area from 10 to 110, a point at 250 becomes 50, two lines further down. Without any
    // width the loop would never end.
    while (point.x > area.right && !area.IsEmpty()) {
        point.x -= area.Width();
        point.y += lineHeight;
    }
    return point;
}

size_t FirstVisibleCharacter(const TextFlow& flow, std::u32string_view text, size_t cursor, size_t first) {
    if (FlowText(flow, text).back().at.y <= flow.area.bottom - flow.lineHeight) return 0;
    if (cursor <= first) return cursor;
    const int lines = std::max((flow.area.bottom - flow.start.y) / flow.lineHeight, 1);
    // Flows the text as if it began at from, because leaving out characters at the front can shift
    // every line break.
    const auto cursorLine = [&](size_t from) {
        return (FlowText(flow, text.substr(from, cursor - from)).back().at.y - flow.start.y) /
               flow.lineHeight;
    };
    while (first < cursor && cursorLine(first) >= lines) ++first;
    return first;
}

CandidatePage LayOutCandidates(const TextFlow& flow, int fontSize, IntPoint cursor,
                               std::span<const std::string> candidates, size_t selection) {
    constexpr int MostEntries = 5;
    const int margin = fontSize / 3;
    // One line is kept back for the count below the entries: a height of 100 with a font of 16
    // gives 90 / 16 - 1 = 4 entries.
    const size_t entries =
        size_t(std::clamp((flow.area.Height() - 2 * margin) / fontSize - 1, 1, MostEntries));
    // With 4 entries to a page, selection 6 is on the page that begins at 4 and is its third line.
    const size_t first = selection - selection % entries;

    CandidatePage page;
    for (size_t i = first; i < std::min(first + entries, candidates.size()); ++i)
        page.lines.push_back({.text = ToUtf32(FormatText("%d:%s", int(i - first + 1), candidates[i])),
                              .selected = i == selection});
    page.lines.push_back({ToUtf32(FormatText("%d/%d", int(selection + 1), int(candidates.size())))});

    int widest = 0;
    for (const CandidatePage::Line& line : page.lines) widest = std::max(widest, WidthOf(flow, line.text));
    const IntSize size{widest + 2 * margin, int(page.lines.size()) * fontSize + 2 * margin};
    page.box = PlaceCandidateBox(flow.area, fontSize, cursor, size);
    for (size_t i = 0; i < page.lines.size(); ++i)
        page.lines[i].at = {page.box.left + margin, page.box.top + margin + int(i) * fontSize};
    page.lines.back().at.x += widest - WidthOf(flow, page.lines.back().text);
    return page;
}

} // namespace ReRuv
