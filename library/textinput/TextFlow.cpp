#include "library/textinput/TextFlow.h"

#include <algorithm>

namespace ReRuv {

std::vector<FlowingCharacter> FlowText(const TextFlow& flow, std::u32string_view text) {
    std::vector<FlowingCharacter> characters;
    characters.reserve(text.size() + 1);
    IntPoint pen = flow.start;
    const auto nextLine = [&] { pen = {flow.start.x, pen.y + flow.lineHeight}; };
    for (const char32_t character : text) {
        const int width = character == U'\n' ? 0 : flow.width(character);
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
    const auto cursorLine = [&](size_t from) {
        return (FlowText(flow, text.substr(from, cursor - from)).back().at.y - flow.start.y) /
               flow.lineHeight;
    };
    while (first < cursor && cursorLine(first) >= lines) ++first;
    return first;
}

} // namespace ReRuv
