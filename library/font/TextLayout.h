// Where the characters of a text stand, from its upper left corner on, in pixels of the font.
#pragma once

#include "library/font/FontRecord.h"

#include <vector>

namespace ReRuv {

struct PlacedGlyph {
    Glyph* glyph = nullptr;
    int x = 0, y = 0; // the glyph's upper left pixel

    bool IsImage() const { return glyph->image != -1; }
    IntRect Rect() const { return {x, y, x + glyph->coverage.width, y + glyph->coverage.height}; }
};

struct TextLayout {
    std::vector<PlacedGlyph> glyphs; // only those with pixels
    int width = 0;                   // the widest line
    int height = 0;
    int lines = 1;
};

// The pen moves on by every character's advance and the font's spacing, also after the last one. The layout
// is good until the next call.
const TextLayout& LayOutText(FontRecord& font, CodedText text, int mostCharacters = -1);

// Brings the first glyphs into the font's texture cache, as many as it can hold together, and gives their
// number. They stay there until the next call.
size_t Font_PrepareGlyphs(FontRecord& font, std::span<const PlacedGlyph> glyphs);

// How a layout lies on the screen.
struct TextForm {
    double x = 0, y = 0;
    double rateX = 1, rateY = 1;
    PointF center;
    double angle = 0;
    bool vertical = false;
    int textHeight = 0; // height of one line

    bool IsPlain() const { return rateX == 1 && rateY == 1 && angle == 0 && !vertical; }

    // Vertical text is the horizontal layout turned clockwise by 90 degrees: later lines stand further left.
    PointF Upright(double column, double row) const {
        return vertical ? PointF{textHeight - row, column} : PointF{column, row};
    }
    IntRect Upright(const IntRect& rect) const {
        return vertical ? IntRect{textHeight - rect.bottom, rect.left, textHeight - rect.top, rect.right}
                        : rect;
    }
    PointF OnScreen(PointF upright) const;           // scaled and turned
    IntRect ScreenBox(const IntRect& upright) const; // the pixels that it may touch
};

} // namespace ReRuv
