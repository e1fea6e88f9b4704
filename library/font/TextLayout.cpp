#include "library/font/TextLayout.h"

#include <algorithm>

namespace ReRuv {

const TextLayout& LayOutText(FontRecord& font, std::string_view text) {
    // Kept from call to call: games draw their texts character by character.
    static std::vector<GlyphKey> keys;
    static TextLayout layout;
    DecodeGlyphKeys(text, keys);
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
            if (coverage.width > 0 && coverage.height > 0)
                layout.glyphs.push_back({glyph, keys[i].character, pen + coverage.left, top + coverage.top});
            pen += coverage.advance;
        }
        pen += font.spacing;
        if (i + 1 < keys.size()) pen += font.Kerning(keys[i].character, keys[i + 1].character);
        layout.width = std::max(layout.width, pen);
    }
    layout.height = top + font.metrics.height - font.metrics.leading;
    return layout;
}

} // namespace ReRuv
