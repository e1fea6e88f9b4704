#include "library/font/BuiltInGlyphs.h"
#include "library/font/FontData.h"

#include <algorithm>

namespace ReRuv {
namespace {

constexpr int CellWidth = 8, CellHeight = 16;

// Appends a cell whose pixels are squares of `scale` pixels.
void AppendCell(const uint64_t (&cell)[2], int scale, std::vector<uint8_t>& file) {
    for (int y = 0; y < CellHeight * scale; ++y) {
        const int row = y / scale;
        const uint8_t bits = uint8_t(cell[row / 8] >> (56 - row % 8 * 8));
        const size_t start = file.size();
        file.resize(start + size_t(scale)); // eight pixels each
        for (int x = 0; x < CellWidth * scale; ++x)
            if (bits >> (7 - x / scale) & 1) file[start + size_t(x / 8)] |= uint8_t(0x80 >> x % 8);
    }
}

} // namespace

FontData BuiltInFont(int size) {
    const int scale = std::clamp((size + CellHeight / 2) / CellHeight, 1, 16);
    FontData font;
    font.face = u"ＭＳ ゴシック";
    font.metrics = {.size = 16 * scale, .height = 18 * scale, .ascent = 15 * scale, .widestGlyph = 8 * scale};
    char32_t character = FirstBuiltInGlyph;
    for (const auto& cell : BuiltInGlyphs) {
        FontData::Picture picture;
        picture.glyph = {.width = CellWidth * scale,
                         .height = CellHeight * scale,
                         .pitch = scale,
                         .advance = CellWidth * scale};
        picture.offset = font.file.size();
        AppendCell(cell, scale, font.file);
        font.pictures[character++] = picture;
    }
    return font;
}

} // namespace ReRuv
