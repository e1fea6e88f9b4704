// The record behind a font handle: its settings, the source of its glyphs, and a cache of the glyphs in use.
#pragma once

#include "library/core/HandleTable.h"
#include "library/font/FontContent.h"
#include "library/font/TextureCache.h"
#include "library/graphics/software/SoftwareImage.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace ReRuv {

struct TextColors {
    uint32_t text = 0, edge = 0; // 0x__RRGGBB
    bool operator==(const TextColors&) const = default;
    TextColors DimmedBy(uint32_t bright) const;
    TextColors Inverted() const { return {text ^ 0xFFFFFF, edge ^ 0xFFFFFF}; }
};

// A character in one font.
struct Glyph {
    struct Colored { // the glyph painted in its colours, for fonts without a texture cache
        TextColors colors;
        int graph = -1;      // on a graphics card
        SoftwareImage image; // in software
    };

    GlyphCoverage coverage;
    TextureCache::Ticket ticket = TextureCache::NoTicket;
    std::vector<Colored> colored; // the newest last
    int image = -1;               // the graph that the game has set for this character, if any
    int64_t usedInFrame = 0;

    Glyph() = default;
    Glyph(const Glyph&) = delete;
    ~Glyph();

    Colored* Find(const TextColors& colors);
    Colored& Add(const TextColors& colors); // drops the oldest when there are too many
};

struct GlyphKey { // a character and the variation selector after it
    char32_t character = 0, selector = 0;
    bool operator==(const GlyphKey&) const = default;
};
struct GlyphKeyHash {
    size_t operator()(const GlyphKey& key) const { return key.character ^ size_t(key.selector) << 21; }
};

struct FontRecord : HandleRecord, FontContent {
    int spacing = 0;
    std::optional<int> lineSpacing;
    int charCodeOverride = -1;
    int* lostFlag = nullptr;

    FontCreateParams params;
    int cellSize = 0;
    std::unique_ptr<TextureCache> texture; // null in software, and when the card has no room for one
    std::vector<uint8_t> edgeBrush;
    std::unordered_map<GlyphKey, Glyph, GlyphKeyHash> glyphs;
    size_t mostGlyphs = 20; // grows when a frame shows more
    int64_t usedInFrame = 0;
    std::unordered_map<GlyphKey, Glyph, GlyphKeyHash> imageGlyphs; // graphs that stand for characters

    ~FontRecord() override;
    void Dump() const override;

    int TextHeight() const { return metrics.height - metrics.leading; }
    int LineHeight() const { return lineSpacing.value_or(TextHeight()); }
    int CharCode() const;      // encoding of the 8-bit texts drawn with the font
    size_t CacheBytes() const; // an estimate for the full glyph cache; 0 while it is empty
};

// The font behind a handle, -2 being the default font; null when it is gone.
FontRecord* Font_GetRecord(int font);
int CreateFontFromSettings(const FontCreateParams& params, const FontSettings& settings, int requestedHandle,
                           bool asynchronous);
void ForgetDefaultFont(); // resets the settings of the default font

void CreateFontToHandle(const FontCreateParams& params, FontRecord& font); // makes the font's glyph cache
void Font_ResetGlyphCache(FontRecord& font); // makes an empty cache for the current renderer

// Finds the glyph in the font's cache, or renders it into the cache. Null for an invisible character.
Glyph* Font_GetGlyph(FontRecord& font, GlyphKey key);
// Once a font has more glyphs than its maximum, forgets those that are not on the screen. If the rest is
// still too many, the maximum grows.
void TrimGlyphs(FontRecord& font);
bool IsOnScreen(int64_t usedInFrame); // whether a glyph or font last used in that frame still shows
// Whether this font's cache can double without all caches together taking too much memory. If not, fonts that
// are not on the screen lose theirs first.
bool MakeRoomForCache(const FontRecord& font);
void Font_ReleaseCache(FontRecord& font); // the next text makes a new one

// A text as a caller gave it.
struct CodedText {
    std::string_view bytes;
    bool wide = false; // UTF-16; else in the font's encoding

    CodedText(std::string_view text) : bytes(text) {}
    CodedText(std::u16string_view text)
        : bytes(reinterpret_cast<const char*>(text.data()), text.size() * sizeof(char16_t)), wide(true) {}
};
void DecodeGlyphKeys(const FontRecord& font, CodedText text, std::vector<GlyphKey>& keys);

} // namespace ReRuv
