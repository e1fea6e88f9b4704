// Where a font's glyphs come from. Opening a font touches no handle, so a loader thread may do it.
#pragma once

#include "library/font/FontData.h"
#include "library/font/FontSettings.h"
#include "platform/font/FontFace.h"

#include <memory>
#include <optional>

namespace ReRuv {

struct FontContent {
    FontSettings settings;
    FontMetrics metrics;
    int charCode = -1; // encoding of the 8-bit texts drawn with the font; -1: the library's

    // One of the two is set: an installed face, or the bitmaps of a font data file or of the built-in font.
    std::unique_ptr<Platform::FontFace> outlines;
    std::optional<FontData> data;
    bool hasKerning = false;

    int Kerning(char32_t first, char32_t second) const;
};

GlyphSource SourceOf(const FontSettings& settings); // how the outlines of such a font are drawn

// A font's settings, completed from the library's current ones. The main thread makes the request, so that a
// loader thread needn't read those.
struct FontRequest {
    FontSettings settings;  // negative numbers are already replaced
    bool checkFace = false; // the character set is only the library's default, so the face may lack it
};
FontRequest RequestFor(FontSettings settings);

std::optional<FontContent> Font_AsyncSetupBody(const FontRequest& request);
std::optional<FontContent> Font_LoadFontDataImage(std::span<const uint8_t> file, int edgeSize);

} // namespace ReRuv
