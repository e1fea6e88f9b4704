// Fonts, and drawing and measuring text with them. Texts are UTF-8; a part of a text is a shorter view of it.
// Font -2 is the default font. Colours are those of `GetScreenColorValue`. Calls return 0, or -1 on failure.
#pragma once

#include "library/text/FormatText.h"

#include <cstdint>
#include <span>
#include <string_view>

namespace ReRuv {

constexpr int DefaultFont = -2;

int Font_Initialize(); // part of the graphics start and end
int Font_Terminate();

// The handle, or -1. An empty name is the default face; -1 for a value is its default: size 16, thickness 6
// (0 to 9), edge 1. Types: 0 plain, 2 smooth, 18, 34 and 50 smoother; one more each with an edge.
int CreateFontFromName(std::string_view face, int size, int thickness, int type, int characterSet = -1,
                       int edgeSize = -1, int italic = 0, int requestedHandle = -1);
// From the content of a font data file. Negative: no edge.
int CreateFontFromData(std::span<const uint8_t> file, int edgeSize = -1, int requestedHandle = -1);
int DeleteAllFontHandles();
int IsFontHandleValid(int font);
int IsFontTextureCached(int font);                                   // 0 in software rendering
int CheckFontNameInstalled(std::string_view face, int characterSet); // 1 or 0
int GetDefaultFontHandle();
int GetFontSize(int font);
int SetFontSpacing(int spacing, int font); // pixels after every character
int SetFontLostFlag(int font, int* lost);  // becomes 1 when the font is deleted; null: none
// A graph that stands for one character of the font; it stays the caller's.
int AddFontImageGlyph(int font, std::string_view character, int graph, int left, int top, int advance);

// The default font; -1 for a value is its default.
int SetDefaultFontName(std::string_view face, int characterSet = -1);
int SetDefaultFontSize(int size);
int SetDefaultFontThickness(int thickness);
int SetDefaultFontType(int type);
int SetDefaultFontCacheCharCount(int count); // for fonts made from now on

int DrawTextWithFont(int x, int y, std::string_view text, uint32_t color, int font = DefaultFont,
                     uint32_t edgeColor = 0, int vertical = 0);
int DrawTextDefaultFont(int x, int y, std::string_view text, uint32_t color, uint32_t edgeColor = 0);
template <class... Arguments> // as `FormatText`
int DrawFormattedTextDefault(int x, int y, uint32_t color, std::string_view format,
                             const Arguments&... arguments) {
    return DrawTextDefaultFont(x, y, FormatText(format, arguments...), color);
}
int DrawTextScaledWithFont(float x, float y, double rateX, double rateY, std::string_view text,
                           uint32_t color, int font = DefaultFont, uint32_t edgeColor = 0, int vertical = 0);
// Turned clockwise by an angle in radians about (x + centerX, y + centerY).
int DrawTextRotatedWithFont(int x, int y, double rateX, double rateY, double centerX, double centerY,
                            double angle, std::string_view text, uint32_t color, int font = DefaultFont,
                            uint32_t edgeColor = 0, int vertical = 0);

// Of the widest line.
int GetTextWidthWithFont(std::string_view text, int font = DefaultFont, int vertical = 0);
int GetTextWidthDefaultFont(std::string_view text, int vertical = 0);

} // namespace ReRuv
