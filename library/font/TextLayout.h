// Where the characters of a text stand, from its upper left corner on, in pixels of the font.
#pragma once

#include "library/font/FontRecord.h"

#include <vector>

namespace ReRuv {

struct PlacedGlyph {
    Glyph* glyph = nullptr;
    char32_t character = 0;
    int x = 0, y = 0; // of the glyph's upper left pixel

    IntRect Rect() const { return {x, y, x + glyph->coverage.width, y + glyph->coverage.height}; }
};

struct TextLayout {
    std::vector<PlacedGlyph> glyphs; // only those with pixels
    int width = 0;                   // of the widest line
    int height = 0;
    int lines = 1;
};

// The pen moves on by every character's advance and the font's spacing, also after the last one. The layout
// is good until the next call.
const TextLayout& LayOutText(FontRecord& font, CodedText text, int mostCharacters = -1);

// How a layout lies on the screen.
struct TextForm {
    double x = 0, y = 0;
    double rateX = 1, rateY = 1;
    PointF center;
    double angle = 0;
    bool vertical = false;
    int textHeight = 0; // of a line

    bool IsPlain() const { return rateX == 1 && rateY == 1 && angle == 0 && !vertical; }

    // Vertical text is turned by a quarter; its lines go left.
    PointF Upright(double column, double row) const {
        return vertical ? PointF{textHeight - row, column} : PointF{column, row};
    }
    PointF OnScreen(PointF upright) const; // scaled and turned
};

} // namespace ReRuv
