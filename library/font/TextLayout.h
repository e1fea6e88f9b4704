// Where the characters of a text stand, from its upper left corner on, in pixels of the font.
#pragma once

#include "library/font/FontRecord.h"

#include <string_view>
#include <vector>

namespace ReRuv {

struct PlacedGlyph {
    Glyph* glyph = nullptr;
    char32_t character = 0;
    int x = 0, y = 0; // of the glyph's upper left pixel
};

struct TextLayout {
    std::vector<PlacedGlyph> glyphs; // only those with pixels
    int width = 0;                   // of the widest line
    int height = 0;
    int lines = 1;
};

// The pen moves on by every character's advance and the font's spacing, also after the last one. The layout
// is good until the next call.
const TextLayout& LayOutText(FontRecord& font, std::string_view text);

} // namespace ReRuv
