// How typed text runs inside an area: from a start point to the right, on the next line from the same column.
#pragma once

#include "library/core/GraphicsTypes.h"

#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace ReRuv {

struct TextFlow {
    IntRect area;
    IntPoint start;
    int lineHeight = 16;
    std::function<int(char32_t)> width;
};

struct FlowingCharacter {
    char32_t character = 0;
    IntPoint at;
    int width = 0;
};

// Gives one entry more than there are characters: the last holds the position after them. The first line may
// be indented.
std::vector<FlowingCharacter> FlowText(const TextFlow& flow, std::u32string_view text, int indent = 0);

// Moves a start point into the area. A point beyond the right edge goes on to the next lines.
IntPoint PointInArea(IntPoint point, const IntRect& area, int lineHeight);

// The first character to draw, so that the line of the cursor is seen.
size_t FirstVisibleCharacter(const TextFlow& flow, std::u32string_view text, size_t cursor, size_t first);

// One page of an input method's candidates in its box, and below them which one of how many is selected.
struct CandidatePage {
    struct Line {
        std::u32string text;
        IntPoint at;
        bool selected = false;
    };
    IntRect box;
    std::vector<Line> lines;
};
// Below the composition's cursor, or where there is room. The selection is one of the candidates.
CandidatePage LayOutCandidates(const TextFlow& flow, int fontSize, IntPoint cursor,
                               std::span<const std::string> candidates, size_t selection);

} // namespace ReRuv
