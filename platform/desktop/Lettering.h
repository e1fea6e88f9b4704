// Draws plain text and buttons on the small windows of this layer, in the same fonts as games. Only .cpp
// files of this folder include this.
#pragma once

#include "platform/font/FontFace.h"

#include <optional>
#include <span>
#include <string_view>
#include <unordered_map>

struct SDL_Rect;
struct SDL_Surface;

namespace Platform {

void DrawPaperAndFooter(SDL_Surface& surface, int footerHeight);

class Lettering {
public:
    static std::optional<Lettering> Open(int fontHeight); // nothing on a machine without fonts

    int LineHeight() const { return font->Measures().height + 1; }
    int Width(std::u32string_view row);

    // Splits a text into rows. A line that is too wide continues in the next row, after its last blank if it
    // has one.
    std::vector<std::u32string> Rows(std::string_view text, int width);

    void DrawRows(SDL_Surface& surface, int x, int y, std::span<const std::u32string> rows); // on the paper
    void DrawLabel(SDL_Surface& surface, int x, int y, std::string_view text);               // on the footer
    void DrawButton(SDL_Surface& surface, const SDL_Rect& place, std::string_view text, bool chosen = false);

private:
    const GlyphPicture& Glyph(char32_t character);
    void DrawRow(SDL_Surface& surface, int x, int y, std::u32string_view row, uint8_t ground);

    std::unique_ptr<FontFace> font;
    std::unordered_map<char32_t, GlyphPicture> glyphs; // the glyphs drawn so far
};

} // namespace Platform
