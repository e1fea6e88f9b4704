// Bitmap fonts: font data files, which begin with "FNTF", and the small built-in font for machines without
// any installed font.
#pragma once

#include "library/font/GlyphLevels.h"

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <unordered_map>
#include <vector>

namespace ReRuv {

struct FontMetrics { // in pixels
    int size = 16, height = 18;
    int leading = 0; // lines stand this much closer than `height`
    int ascent = 15;
    int widestGlyph = 16;
    int thickness = 0;
    bool italic = false;
};

struct KerningPair {
    char32_t first = 0, second = 0;
    int amount = 0;
};

struct FontData {
    std::u16string face;
    FontMetrics metrics;
    int type = 0; // a `FontType` without `FontEdge`
    int characterSet = 0, characterCode = -1;
    std::vector<KerningPair> kerning;

    struct Picture {
        RawGlyph glyph; // `pixels` stay empty
        bool packed = false;
        uint64_t offset = 0; // in `file`
    };
    std::unordered_map<char32_t, Picture> pictures;
    std::vector<uint8_t> file;
    uint64_t largestPicture = 0; // in bytes, when unpacked

    // Empty when the character is missing or damaged. The pixels of a packed picture lie in `unpacked`.
    std::optional<RawGlyph> Find(char32_t character, std::vector<uint8_t>& unpacked) const;
};

std::optional<FontData> ReadFontData(std::span<const uint8_t> file);

// 8 x 16 pixels for each ASCII character, enlarged to about the wanted size.
FontData BuiltInFont(int size);

} // namespace ReRuv
