#include "library/font/TextLayout.h"

#include <algorithm>

namespace ReRuv {

TextLayout LayOutText(FontRecord& font, std::string_view text) {
    const std::vector<GlyphKey> keys = DecodeGlyphKeys(text);
    TrimGlyphs(font);
    TextLayout layout;
    layout.glyphs.reserve(keys.size());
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
        if (!font.kerning.empty() && i + 1 < keys.size())
            pen += font.Kerning(keys[i].character, keys[i + 1].character);
        layout.width = std::max(layout.width, pen);
    }
    layout.height = top + font.metrics.height - font.metrics.leading;
    return layout;
}

} // namespace ReRuv
