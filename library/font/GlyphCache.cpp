#include "library/font/FontRecord.h"
#include "library/font/TextCalls.h"
#include "library/graphics/Graphs.h"
#include "library/graphics/software/SoftwareBackend.h"
#include "library/text/CharCodes.h"

#include <algorithm>

namespace ReRuv {
namespace {

constexpr char32_t IdeographicSpace = 0x3000;

bool IsSelector(char32_t code) { return code >= 0xE0100 && code <= 0xE01EF; }

std::optional<GlyphCoverage> Font_ConvertGlyph(const FontRecord& font, const RawGlyph& raw) {
    return (font.textureCached ? CoverGlyph : CellsOfGlyph)(raw, font.settings.edgeSize, font.edgeBrush);
}

std::optional<GlyphCoverage> Font_Win_RenderGlyph(FontRecord& font, GlyphKey key) {
    using Platform::GlyphDepth;
    RawGlyph raw{SourceOf(font.settings)};
    if (raw.source == GlyphSource::Levels64 && !font.textureCached) raw.source = GlyphSource::Levels16;
    const GlyphDepth depth = raw.source == GlyphSource::Levels64   ? GlyphDepth::Grey64
                             : raw.source == GlyphSource::Levels16 ? GlyphDepth::Grey16
                                                                   : GlyphDepth::Bits;
    Platform::GlyphPicture picture;
    if (!font.outlines->Render(key.character, key.selector, depth, picture)) return std::nullopt;
    raw.width = picture.width;
    raw.height = picture.height;
    raw.pitch = picture.pitch;
    raw.left = picture.left;
    raw.top = font.outlines->Measures().ascent - picture.top;
    raw.advance = picture.advance;
    if (key.character != U' ' && key.character != IdeographicSpace) raw.pixels = picture.pixels;
    return Font_ConvertGlyph(font, raw);
}

std::optional<GlyphCoverage> CoverPicture(const FontRecord& font, GlyphKey key) {
    std::vector<uint8_t> unpacked;
    const auto raw = key.selector ? std::nullopt : font.data->Find(key.character, unpacked);
    return raw ? Font_ConvertGlyph(font, *raw) : std::nullopt;
}

int AddImageGlyph(int font, CodedText character, int graph, int left, int top, int advance) {
    constexpr size_t MostImageGlyphs = 256;
    FontRecord* record = Font_GetRecord(font);
    std::vector<GlyphKey> keys;
    if (record) DecodeGlyphKeys(*record, character, keys);
    if (keys.empty()) return -1;
    if (!record->imageGlyphs.contains(keys[0]) && record->imageGlyphs.size() >= MostImageGlyphs) return -1;
    Glyph& glyph = record->imageGlyphs[keys[0]];
    glyph.image = graph;
    glyph.coverage = {.left = left, .top = top, .advance = advance};
    return QueryGraphSize(graph, &glyph.coverage.width, &glyph.coverage.height);
}

void DecodeUnicode(std::string_view text, int charCode, std::vector<GlyphKey>& keys) {
    const size_t unit = charCode == Utf8 ? 1 : 2;
    while (text.size() >= unit) {
        int length = 0;
        const char32_t code = DecodeCharByCode(text, charCode, length);
        if (length == 0 && text[0] == '\0' && text[unit - 1] == '\0') break;
        text.remove_prefix(std::max(size_t(length), unit));
        if (length == 0) continue; // no character begins here
        if (IsSelector(code) && !keys.empty() && keys.back().selector == 0)
            keys.back().selector = code;
        else
            keys.push_back({code, 0});
    }
}

} // namespace

Glyph::~Glyph() {
    for (const Colored& form : colored)
        if (form.graph != -1) DeleteGraphHandle(form.graph);
}

Glyph::Colored* Glyph::Find(const TextColors& colors) {
    const auto found = std::ranges::find(colored, colors, &Colored::colors);
    return found == colored.end() ? nullptr : &*found;
}

Glyph::Colored& Glyph::Add(const TextColors& colors) {
    constexpr size_t MostColorings = 4; // the text, its shadow, two more
    if (colored.size() >= MostColorings) {
        if (colored.front().graph != -1) DeleteGraphHandle(colored.front().graph);
        colored.erase(colored.begin());
    }
    return colored.emplace_back(Colored{colors});
}

void CreateFontToHandle(const FontCreateParams& params, FontRecord& font) {
    constexpr int CacheArea = 327680, FewestGlyphs = 20, MostGlyphs = 2024, CellStep = 8;
    const int edges = 2 * font.settings.edgeSize;
    font.edgeBrush = EdgeBrush(font.settings.edgeSize);
    font.metrics.height = (font.metrics.height + edges + 1) / 2 * 2;
    const int widest = (font.metrics.widestGlyph + edges + CellStep - 1) / CellStep * CellStep;
    const int cell = std::max({widest, font.metrics.height, CellStep});
    const int wanted =
        params.cacheCharCount > 0 ? params.cacheCharCount : std::max(FewestGlyphs, CacheArea / cell / cell);
    font.mostGlyphs = size_t(std::min(wanted, MostGlyphs));
    Font_ResetGlyphCache(font);
}

void Font_ResetGlyphCache(FontRecord& font) {
    font.textureCached = !GetSoftwareTextImages();
    font.glyphs.clear();
    font.glyphOrder.clear();
}

Glyph* Font_GetGlyph(FontRecord& font, GlyphKey key) {
    if (!font.imageGlyphs.empty()) {
        const auto image = font.imageGlyphs.find(key);
        if (image != font.imageGlyphs.end()) return &image->second;
    }
    const auto known = font.glyphs.find(key);
    if (known != font.glyphs.end()) return &known->second;
    auto coverage = font.outlines ? Font_Win_RenderGlyph(font, key) : CoverPicture(font, key);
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

void DecodeGlyphKeys(const FontRecord& font, CodedText text, std::vector<GlyphKey>& keys) {
    keys.clear();
    const int charCode = text.wide ? Utf16Le : font.CharCode();
    if (charCode == Utf8 || charCode == Utf16Le)
        DecodeUnicode(text.bytes, charCode, keys);
    else
        DecodeUnicode(ConvertStringCharCode(text.bytes, charCode, Utf8), Utf8, keys);
}

int AddFontImageGlyph(int font, std::string_view character, int graph, int left, int top, int advance) {
    return AddImageGlyph(font, character, graph, left, top, advance);
}

int AddFontImageGlyphW(int font, std::u16string_view character, int graph, int left, int top, int advance) {
    return AddImageGlyph(font, character, graph, left, top, advance);
}

} // namespace ReRuv
