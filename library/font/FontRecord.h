// What stands behind a font handle: its settings, the source of its glyphs, and those that were drawn before.
#pragma once

#include "library/core/HandleTable.h"
#include "library/font/FontData.h"
#include "platform/font/FontFace.h"

#include <cstdint>
#include <deque>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace ReRuv {

struct FontSettings {
    std::string face; // empty: the default face
    int size = 16, thickness = 6;
    int type = 0; // bit 0 edge, bit 1 smooth, bits 4 and 5 how smooth
    int characterSet = 0;
    int edgeSize = 1;
    bool italic = false;

    bool HasEdge() const { return type & 1; }
    bool operator==(const FontSettings&) const = default;
};

GlyphSource SourceOf(const FontSettings& settings); // how the outlines of such a font are drawn

// A character in one font, and the graphs that show it in the colours in which it was drawn.
struct Glyph {
    struct Colored {
        uint32_t text = 0, edge = 0; // 0x__RRGGBB
        int graph = -1;
    };

    GlyphCoverage coverage;
    std::vector<Colored> colored; // the newest last
    int image = -1;               // a graph of the game's own that stands for the character

    Glyph() = default;
    Glyph(const Glyph&) = delete;
    ~Glyph();
};

struct GlyphKey { // a character and the variation selector after it
    char32_t character = 0, selector = 0;
    bool operator==(const GlyphKey&) const = default;
};
struct GlyphKeyHash {
    size_t operator()(const GlyphKey& key) const { return key.character ^ size_t(key.selector) << 21; }
};

struct FontRecord : HandleRecord {
    FontSettings settings;
    FontMetrics metrics;
    int spacing = 0;
    int* lostFlag = nullptr;

    std::unique_ptr<Platform::FontFace> outlines; // or
    std::optional<FontData> data;
    std::vector<KerningPair> kerning; // sorted by both characters
    std::vector<uint8_t> edgeBrush;

    std::unordered_map<GlyphKey, Glyph, GlyphKeyHash> glyphs;
    std::deque<GlyphKey> glyphOrder; // the oldest first
    size_t mostGlyphs = 20;
    std::unordered_map<GlyphKey, Glyph, GlyphKeyHash> imageGlyphs; // graphs that stand for characters

    ~FontRecord() override;

    int LineHeight() const { return metrics.height - metrics.leading; }
    int Kerning(char32_t first, char32_t second) const;
};

// The font behind a handle, -2 being the default font; null when it is gone.
FontRecord* Font_GetRecord(int font);

// Draws nothing: brings the glyph into the font's cache. Null for a character that leaves no trace.
Glyph* Font_GetGlyph(FontRecord& font, GlyphKey key);
// Forgets the oldest glyphs beyond the font's maximum. Glyphs are only lost here.
void TrimGlyphs(FontRecord& font);

void DecodeGlyphKeys(std::string_view text, std::vector<GlyphKey>& keys);

} // namespace ReRuv
