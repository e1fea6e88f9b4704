/*
 * Places a text's glyphs with a pen that runs along each line, then maps the result to the screen.
 * `LayOutText` works in font pixels; `TextForm` scales and turns points afterwards.
 */
#include "library/font/TextLayout.h"

#include "library/graphics/DrawGeometry.h"

#include <algorithm>
#include <cmath>

namespace ReRuv {

const TextLayout& LayOutText(FontRecord& font, CodedText text, int mostCharacters) {
    // Kept from call to call: games draw their texts character by character.
    static std::vector<GlyphKey> keys;
    // Shared by all fonts and callers, so two threads must not lay out text at once.
    static TextLayout layout;
    DecodeGlyphKeys(font, text, keys);
    // Line breaks count towards the limit too.
    if (mostCharacters >= 0) keys.resize(std::min(keys.size(), size_t(mostCharacters)));
    TrimGlyphs(font);
    layout.glyphs.clear();
    layout.width = 0;
    layout.lines = 1;
    int pen = 0, top = 0;
    for (size_t i = 0; i < keys.size(); ++i) {
        if (keys[i].character == U'\n') {
            pen = 0;
            top += font.LineHeight();
            ++layout.lines;
            continue;
        }
        if (Glyph* glyph = Font_GetGlyph(font, keys[i])) {
            const GlyphCoverage& coverage = glyph->coverage;
            // Blanks aren't placed, but still move the pen.
            if (coverage.width > 0 && coverage.height > 0)
                layout.glyphs.push_back({glyph, pen + coverage.left, top + coverage.top});
            pen += coverage.advance;
        }
        pen += font.spacing;
        if (font.hasKerning && i + 1 < keys.size())
            pen += font.Kerning(keys[i].character, keys[i + 1].character);
        // Taken after each character, because a line break sets the pen back to 0.
        layout.width = std::max(layout.width, pen);
    }
    layout.height = top + font.TextHeight();
    return layout;
}

PointF TextForm::OnScreen(PointF upright) const {
    const PointF point{upright.x * rateX, upright.y * rateY};
    if (angle == 0) return {x + point.x, y + point.y};
    // The centre is subtracted after scaling. With y pointing down, a quarter turn about (0, 0)
    // takes (10, 0) to (0, 10).
    const double fromX = point.x - center.x, fromY = point.y - center.y;
    const double sine = std::sin(angle), cosine = std::cos(angle);
    return {x + center.x + cosine * fromX - sine * fromY, y + center.y + sine * fromX + cosine * fromY};
}

IntRect TextForm::ScreenBox(const IntRect& upright) const {
    const auto corner = [&](int column, int row) { return OnScreen({double(column), double(row)}); };
    const auto [left, top, right, bottom] = upright;
    // Once turned, any corner may be the outermost.
    return BoxAround({corner(left, top), corner(right, top), corner(left, bottom), corner(right, bottom)});
}

} // namespace ReRuv
