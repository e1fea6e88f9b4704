// A font that is a set of ready pictures in place of outlines: files of the form "FNTF", and the small font
// that is built in for machines without any.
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
    int leading = 0; // part of the height that lines don't take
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
    int type = 0; // as `CreateFontFromName` takes it, without an edge
    int characterSet = 0, characterCode = -1;
    std::vector<KerningPair> kerning;

    struct Picture {
        RawGlyph glyph; // `pixels` stay empty
        bool packed = false;
        uint64_t offset = 0; // in `file`
    };
    std::unordered_map<char32_t, Picture> pictures;
    std::vector<uint8_t> file;
    uint64_t largestPicture = 0; // bytes of an unpacked one

    // Nothing for a missing or damaged one. A packed picture lies in `unpacked` until the next call.
    std::optional<RawGlyph> Find(char32_t character, std::vector<uint8_t>& unpacked) const;
};

std::optional<FontData> ReadFontData(std::span<const uint8_t> file);

// 8 x 16 pixels for each ASCII character, enlarged to about the wanted size.
FontData BuiltInFont(int size);

} // namespace ReRuv
