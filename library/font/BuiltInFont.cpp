#include "library/files/archive/EmbeddedPack.h"
#include "library/font/FontData.h"
#include "library/font/packed/FallbackGlyphSheet.txt.h"

#include <algorithm>

namespace ReRuv {
namespace {

constexpr int CellWidth = 8, CellHeight = 16;
constexpr int SheetColumns = 16;
constexpr char32_t FirstGlyph = U' ', LastGlyph = U'~', CodeCount = 128;

// The pixels of the sheet as bits, line by line, eight to a byte. Below its first line the sheet is a drawing
// in "#" and ".".
std::vector<uint8_t> ReadSheet() {
    const std::vector<uint8_t> text = UnpackEmbedded(Packed::FallbackGlyphSheet).value();
    std::vector<uint8_t> rows;
    int pixels = 0;
    for (const uint8_t letter : std::ranges::subrange(std::ranges::find(text, '\n'), text.end())) {
        if (letter != '#' && letter != '.') continue;
        if (pixels++ % CellWidth == 0) rows.push_back(0);
        rows.back() = uint8_t(rows.back() << 1 | (letter == '#'));
    }
    return rows;
}

// Appends the bits of one character, enlarged `scale` times.
void AppendCell(int cell, int scale, std::vector<uint8_t>& file) {
    static const std::vector<uint8_t> sheet = ReadSheet();
    for (int y = 0; y < CellHeight * scale; ++y) {
        const int line = cell / SheetColumns * CellHeight + y / scale;
        const uint8_t bits = sheet[size_t(line * SheetColumns + cell % SheetColumns)];
        const size_t start = file.size();
        file.resize(start + size_t(scale)); // 8 pixels in a row, each `scale` bits wide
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
    for (char32_t character = 0; character < CodeCount; ++character) {
        FontData::Picture& picture = font.pictures[character];
        picture.glyph.advance = CellWidth * scale;
        if (character < FirstGlyph || character > LastGlyph) continue; // a blank
        picture.glyph.width = CellWidth * scale;
        picture.glyph.height = CellHeight * scale;
        picture.glyph.pitch = scale;
        picture.offset = font.file.size();
        AppendCell(int(character - FirstGlyph), scale, font.file);
    }
    return font;
}

} // namespace ReRuv
