#include "library/font/FontRecord.h"
#include "library/font/TextCalls.h"
#include "library/graphics/Graphs.h"
#include "library/text/CharCodes.h"

#include <algorithm>

namespace ReRuv {
namespace {

constexpr char32_t IdeographicSpace = 0x3000;

bool IsSelector(char32_t code) { return code >= 0xE0100 && code <= 0xE01EF; }

std::optional<GlyphCoverage> Cover(const FontRecord& font, const RawGlyph& raw) {
    const int radius = font.settings.HasEdge() ? font.settings.edgeSize : 0;
    return CoverGlyph(raw, radius, font.edgeBrush);
}

std::optional<GlyphCoverage> CoverOutline(FontRecord& font, GlyphKey key) {
    RawGlyph raw;
    raw.source = SourceOf(font.settings);
    const bool smooth = raw.source == GlyphSource::Levels64 && font.outlines->HasOutlines();
    const auto depth = smooth ? Platform::GlyphDepth::Grey64 : Platform::GlyphDepth::Bits;
    if (!smooth && raw.source == GlyphSource::Levels64) raw.source = GlyphSource::Bits;
    Platform::GlyphPicture picture;
    if (!font.outlines->Render(key.character, key.selector, depth, picture)) return std::nullopt;
    raw.width = picture.width;
    raw.height = picture.height;
    raw.pitch = picture.pitch;
    raw.left = picture.left;
    raw.top = font.outlines->Measures().ascent - picture.top;
    raw.advance = picture.advance;
    if (key.character != U' ' && key.character != IdeographicSpace) raw.pixels = picture.pixels;
    return Cover(font, raw);
}

std::optional<GlyphCoverage> CoverPicture(const FontRecord& font, GlyphKey key) {
    std::vector<uint8_t> unpacked;
    const auto raw = key.selector ? std::nullopt : font.data->Find(key.character, unpacked);
    return raw ? Cover(font, *raw) : std::nullopt;
}

} // namespace

GlyphSource SourceOf(const FontSettings& settings) {
    constexpr int LargestPicture = 4096; // pixels; large letters are smooth with less
    const auto fits = [&](GlyphSource source) {
        return OversizeOf(source) * settings.size <= LargestPicture;
    };
    if (!(settings.type & 2)) return GlyphSource::Bits;
    const int level = settings.type >> 4 & 3;
    if (level >= 3 && fits(GlyphSource::Bits16x16)) return GlyphSource::Bits16x16;
    if (level >= 2 && fits(GlyphSource::Bits8x8)) return GlyphSource::Bits8x8;
    if (level >= 1 && fits(GlyphSource::Bits4x4)) return GlyphSource::Bits4x4;
    return GlyphSource::Levels64;
}

Glyph::~Glyph() {
    for (const Colored& form : colored) DeleteGraphHandle(form.graph);
}

Glyph* Font_GetGlyph(FontRecord& font, GlyphKey key) {
    if (!font.imageGlyphs.empty()) {
        const auto image = font.imageGlyphs.find(key);
        if (image != font.imageGlyphs.end()) return &image->second;
    }
    const auto known = font.glyphs.find(key);
    if (known != font.glyphs.end()) return &known->second;
    auto coverage = font.outlines ? CoverOutline(font, key)
                    : font.data   ? CoverPicture(font, key)
                                  : std::nullopt;
    if (!coverage) return nullptr;
    Glyph& glyph = font.glyphs[key];
    glyph.coverage = std::move(*coverage);
    font.glyphOrder.push_back(key);
    return &glyph;
}

void TrimGlyphs(FontRecord& font) {
    while (font.glyphOrder.size() > font.mostGlyphs) {
        font.glyphs.erase(font.glyphOrder.front());
        font.glyphOrder.pop_front();
    }
}

void DecodeGlyphKeys(std::string_view text, std::vector<GlyphKey>& keys) {
    keys.clear();
    while (!text.empty()) {
        int length = 0;
        const char32_t code = DecodeCharByCode(text, Utf8, length);
        if (length == 0 && text[0] == '\0') break;
        text.remove_prefix(size_t(std::max(length, 1)));
        if (length == 0) continue; // no character begins here
        if (IsSelector(code) && !keys.empty() && keys.back().selector == 0)
            keys.back().selector = code;
        else
            keys.push_back({code, 0});
    }
}

int AddFontImageGlyph(int font, std::string_view character, int graph, int left, int top, int advance) {
    FontRecord* record = Font_GetRecord(font);
    std::vector<GlyphKey> keys;
    DecodeGlyphKeys(character, keys);
    constexpr size_t MostImageGlyphs = 256;
    if (!record || keys.empty()) return -1;
    if (!record->imageGlyphs.contains(keys[0]) && record->imageGlyphs.size() >= MostImageGlyphs) return -1;
    Glyph& glyph = record->imageGlyphs[keys[0]];
    glyph.image = graph;
    glyph.coverage.left = left;
    glyph.coverage.top = top;
    glyph.coverage.advance = advance;
    return QueryGraphSize(graph, &glyph.coverage.width, &glyph.coverage.height);
}

} // namespace ReRuv
