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
    int charCode = -1; // of its 8-bit texts; -1: that of the library

    std::unique_ptr<Platform::FontFace> outlines; // or
    std::optional<FontData> data; // of a file, or the built-in ones on a machine without fonts
    bool hasKerning = false;

    int Kerning(char32_t first, char32_t second) const;
};

GlyphSource SourceOf(const FontSettings& settings); // how the outlines of such a font are drawn

// What depends on the library's settings of this moment, for the main thread to work out.
struct FontRequest {
    FontSettings settings;  // without negative numbers
    bool checkFace = false; // the character set is the library's, and the face may not write it
};
FontRequest RequestFor(FontSettings settings);

std::optional<FontContent> Font_AsyncSetupBody(const FontRequest& request);
std::optional<FontContent> Font_LoadFontDataImage(std::span<const uint8_t> file, int edgeSize);

} // namespace ReRuv
