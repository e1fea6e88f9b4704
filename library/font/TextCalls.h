// Fonts, and drawing and measuring text with them. An 8-bit text is in the encoding of its font, which is
// UTF-8 unless somebody chose another; calls that end in W take UTF-16. Font -2 is the default font. Colours
// are those of `GetScreenColorValue`. Calls return 0, or -1 on failure.
#pragma once

#include "library/core/GraphicsTypes.h"
#include "library/font/FontSettings.h"
#include "library/text/FormatText.h"

#include <cstdint>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

namespace ReRuv {

constexpr int DefaultFont = -2;

// Fonts need the graphics: they start with the first font that is made, and end with the graphics.
int Font_Initialize();
int Font_Terminate();
int Font_ReloadAllHandles(); // after the graphics lost their images: every font draws its glyphs anew

// These return the font's handle, or -1. The values are those of `FontSettings`. An asynchronous font is made
// on a loader thread, and can be used at once. Calls without `FontCreateParams` and `asynchronous` take both
// from the library's settings.
FontCreateParams Font_InitCreateParams();
int CreateFontFromName(std::string_view face, int size, int thickness, int type, int characterSet = -1,
                       int edgeSize = -1, int italic = 0, int requestedHandle = -1);
int CreateFontFromNameW(const FontCreateParams& params, std::u16string_view face, int size, int thickness,
                        int type, int characterSet, int edgeSize, int italic, int requestedHandle,
                        bool asynchronous);
// From the content of a font data file. Negative: no edge.
int CreateFontFromData(const FontCreateParams& params, std::span<const uint8_t> file, int edgeSize = -1,
                       int requestedHandle = -1, bool asynchronous = false);
int DeleteFontHandle(int font);
int DeleteAllFontHandles();

int IsFontHandleValid(int font);
int IsFontTextureCached(int font); // 0 in software rendering
int GetFontSize(int font);
std::optional<FontSettings> GetFontState(int font); // as the font really is
int SetFontSpacing(int spacing, int font);          // pixels after every character
int GetFontSpacing(int font);
int SetFontLineSpacing(int spacing, int font);   // pixels from line to line
int SetFontCharCodeFormat(int format, int font); // -1: by its character set again
int GetFontCharCodeFormat(int font);
int SetFontLostFlag(int font, int* lost); // becomes 1 when the font is deleted; null: none
// A graph that stands for one character of the font; it stays the caller's.
int AddFontImageGlyph(int font, std::string_view character, int graph, int left, int top, int advance);
int AddFontImageGlyphW(int font, std::u16string_view character, int graph, int left, int top, int advance);

// The faces of that name, or all for an empty one, that can write a character set. Names are UTF-8 here.
std::vector<std::string> Font_Win_EnumFontNames(std::string_view face, int characterSet);
int Font_CountFontsWithName(std::string_view face, int characterSet);
int CheckFontNameInstalled(std::string_view face,
                           int characterSet); // 1 or 0; the name in the library's encoding

// The default font. What is set before the start survives it; the end forgets it.
int GetDefaultFontHandle();
int SetDefaultFontName(std::string_view face, int characterSet = -1);
int SetDefaultFontNameW(std::u16string_view face, int characterSet = -1);
int SetDefaultFontSize(int size);
int SetDefaultFontThickness(int thickness);
int SetDefaultFontType(int type);
int SetDefaultFontSettings(FontSettings settings); // an edge size above 1 gives it an edge
int SetDefaultFontSpacing(int spacing);
int SetDefaultFontCacheCharCount(int count); // for all fonts made from now on

int DrawTextWithFont(int x, int y, std::string_view text, uint32_t color, int font = DefaultFont,
                     uint32_t edgeColor = 0, int vertical = 0);
int DrawTextWithFontW(int x, int y, std::u16string_view text, uint32_t color, int font = DefaultFont,
                      uint32_t edgeColor = 0, int vertical = 0);
int DrawTextDefaultFont(int x, int y, std::string_view text, uint32_t color, uint32_t edgeColor = 0);
template <class... Arguments> // as `FormatText`
int DrawFormattedTextDefault(int x, int y, uint32_t color, std::string_view format,
                             const Arguments&... arguments) {
    constexpr size_t Longest = 2047;
    return DrawTextDefaultFont(x, y, FormatText(format, arguments...).substr(0, Longest), color);
}

int DrawTextScaledWithFont(float x, float y, double rateX, double rateY, std::string_view text,
                           uint32_t color, int font = DefaultFont, uint32_t edgeColor = 0, int vertical = 0);
int DrawTextScaledWithFontW(float x, float y, double rateX, double rateY, std::u16string_view text,
                            uint32_t color, int font = DefaultFont, uint32_t edgeColor = 0, int vertical = 0);
int DrawTextScaledWithFontIntW(int x, int y, double rateX, double rateY, std::u16string_view text,
                               uint32_t color, int font = DefaultFont, uint32_t edgeColor = 0,
                               int vertical = 0);

// Turned clockwise by an angle in radians about (x + centerX, y + centerY).
int DrawTextRotatedWithFont(int x, int y, double rateX, double rateY, double centerX, double centerY,
                            double angle, std::string_view text, uint32_t color, int font = DefaultFont,
                            uint32_t edgeColor = 0, int vertical = 0);
int DrawTextRotatedWithFontW(int x, int y, double rateX, double rateY, double centerX, double centerY,
                             double angle, std::u16string_view text, uint32_t color, int font = DefaultFont,
                             uint32_t edgeColor = 0, int vertical = 0);

// The length of the longest line, whichever way it runs, in a text's first `maximum` characters (negative:
// all).
int GetTextWidthWithFont(std::string_view text, int font = DefaultFont, int maximum = -1);
int GetTextWidthDefaultFont(std::string_view text, int maximum = -1);
int GetTextWidthWithFontW(std::u16string_view text, int font = DefaultFont, int maximum = -1);
int GetTextWidthScaledW(double rate, std::u16string_view text, int font = DefaultFont, int maximum = -1);

struct TextExtent {
    IntSize size; // on the screen
    int lines = 1;
};
std::optional<TextExtent> GetTextExtent(std::string_view text, int font = DefaultFont, int vertical = 0);

} // namespace ReRuv
