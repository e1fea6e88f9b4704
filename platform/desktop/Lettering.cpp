/*
 * Draws text, footers and buttons in grey into SDL surfaces. UTF-8 text is first turned into whole
 * characters, then measured, wrapped or drawn with glyph pictures from one cache in `Lettering`.
 * The paper and footer must be painted before the text, because letters are blended with an
 * assumed ground, not with what the surface holds.
 */
#include "platform/desktop/Lettering.h"

#include "platform/system/CodePages.h"

#include <SDL2/SDL.h>

namespace Platform {
namespace {

constexpr int FullCoverage = 64;

// Grey levels: 0 is black, 255 is white.
constexpr Uint8 Paper = 255, Panel = 224, ButtonFace = 244, Edge = 128, ChosenEdge = 48;

void Fill(SDL_Surface& surface, const SDL_Rect& area, Uint8 grey) {
    SDL_FillRect(&surface, &area, SDL_MapRGB(surface.format, grey, grey, grey));
}

// Blends from the ground towards black: on a ground of 255, coverage 32 gives 255 - 127 = 128 and
// coverage 64 gives 0. `ground` must be the grey that already lies there, or the letters get a
// visible fringe.
void DrawGlyph(SDL_Surface& surface, int x, int y, const GlyphPicture& glyph, Uint8 ground) {
    for (int row = 0; row < glyph.height; ++row)
        for (int column = 0; column < glyph.width; ++column)
            if (const int coverage = glyph.pixels[size_t(row * glyph.pitch + column)])
                Fill(surface, {x + column, y + row, 1, 1}, Uint8(ground - ground * coverage / FullCoverage));
}

std::u32string Characters(std::string_view text) {
    std::u32string characters;
    const std::u16string units = Utf8ToUtf16(text);
    for (size_t i = 0; i < units.size(); ++i) {
        // Joins a UTF-16 surrogate pair: 0xD83D and 0xDE00 give 0x10000 + 0xF400 + 0x200 =
        // 0x1F600. A first half at the very end of the text is kept as it is.
        const bool isPair = units[i] >= 0xD800 && units[i] < 0xDC00 && i + 1 < units.size();
        characters += isPair ? 0x10000 + ((units[i] & 0x3FF) << 10) + (units[i + 1] & 0x3FF) : units[i];
        i += isPair;
    }
    return characters;
}

} // namespace

void DrawPaperAndFooter(SDL_Surface& surface, int footerHeight) {
    Fill(surface, {0, 0, surface.w, surface.h}, Paper);
    Fill(surface, {0, surface.h - footerHeight, surface.w, footerHeight}, Panel);
}

std::optional<Lettering> Lettering::Open(int fontHeight) {
    Lettering letters;
    letters.font = FontFace::Open({.height = fontHeight});
    // The other methods use `font` without a check, so no object without one may leave here.
    if (!letters.font) return std::nullopt;
    return letters;
}

// Renders a character at its first use; control characters such as '\n' keep a default entry. The
// reference stays valid while more glyphs are added, as `std::unordered_map` doesn't move its
// elements.
const GlyphPicture& Lettering::Glyph(char32_t character) {
    const auto [glyph, isNew] = glyphs.try_emplace(character);
    if (isNew && character >= ' ') font->Render(character, 0, GlyphDepth::Grey64, glyph->second);
    return glyph->second;
}

int Lettering::Width(std::u32string_view row) {
    int width = 0;
    for (const char32_t character : row) width += Glyph(character).advance;
    return width;
}

std::vector<std::u32string> Lettering::Rows(std::string_view text, int width) {
    std::vector<std::u32string> rows(1);
    int x = 0;
    for (const char32_t character : Characters(text)) {
        const int advance = Glyph(character).advance;
        if (character == '\n' || x + advance > width) {
            // At width 40 with characters 10 wide, "ab cde" becomes "ab " and "cde": the begun
            // word moves down. Without a blank, or at '\n', nothing moves. The test for `npos`
            // matters, since `npos + 1` is 0 and would move the whole row.
            const size_t blank = character == '\n' ? std::u32string::npos : rows.back().rfind(' ');
            const std::u32string word = blank == std::u32string::npos ? U"" : rows.back().substr(blank + 1);
            rows.back().resize(rows.back().size() - word.size());
            rows.push_back(word);
            x = Width(word);
        }
        rows.back() += character;
        x += advance;
    }
    return rows;
}

void Lettering::DrawRow(SDL_Surface& surface, int x, int y, std::u32string_view row, uint8_t ground) {
    for (const char32_t character : row) {
        const GlyphPicture& glyph = Glyph(character);
        // `y` is the top of the row; the ascent leads down to the baseline, from which `glyph.top`
        // counts upwards.
        DrawGlyph(surface, x + glyph.left, y + font->Measures().ascent - glyph.top, glyph, ground);
        x += glyph.advance;
    }
}

void Lettering::DrawRows(SDL_Surface& surface, int x, int y, std::span<const std::u32string> rows) {
    for (const std::u32string& row : rows) {
        DrawRow(surface, x, y, row, Paper);
        y += LineHeight();
    }
}

void Lettering::DrawLabel(SDL_Surface& surface, int x, int y, std::string_view text) {
    DrawRow(surface, x, y, Characters(text), Panel);
}

void Lettering::DrawButton(SDL_Surface& surface, const SDL_Rect& place, std::string_view text, bool chosen) {
    const int edge = chosen ? 2 : 1;
    Fill(surface, place, chosen ? ChosenEdge : Edge);
    Fill(surface, {place.x + edge, place.y + edge, place.w - 2 * edge, place.h - 2 * edge}, ButtonFace);
    const std::u32string label = Characters(text);
    DrawRow(surface, place.x + (place.w - Width(label)) / 2,
            place.y + (place.h - font->Measures().height) / 2, label, ButtonFace);
}

} // namespace Platform
