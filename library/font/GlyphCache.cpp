/*
 * Turns text into glyph keys, finds or renders the glyph of a key, and bounds how many glyphs a
 * font keeps. A glyph's coverage stays in the font's map; Font_PrepareGlyphs copies it into the
 * texture just before it is drawn, and can do so again after the texture has dropped it.
 * CreateFontToHandle sets the cell size that Font_ResetGlyphCache then uses. TrimGlyphs stamps the
 * font with the frame that Font_GetGlyph copies into glyphs, and it can delete glyphs, so it has
 * to run before a text collects its glyph pointers, not between that and the drawing.
 */
#include "library/core/Log.h"
#include "library/font/TextCalls.h"
#include "library/font/TextLayout.h"
#include "library/graphics/Graphs.h"
#include "library/graphics/Screen.h"
#include "library/text/CharCodes.h"

#include <algorithm>

namespace ReRuv {
namespace {

constexpr char32_t IdeographicSpace = 0x3000;
constexpr int CellStep = 8;

// For values from 0 up: with step 8, 17 becomes 24 and 16 stays 16.
int RoundedUp(int value, int step) { return (value + step - 1) / step * step; }

bool IsSelector(char32_t code) { return code >= 0xE0100 && code <= 0xE01EF; }

std::optional<GlyphCoverage> Font_ConvertGlyph(const FontRecord& font, const RawGlyph& raw) {
    return (font.texture ? CoverGlyph : CellsOfGlyph)(raw, font.settings.edgeSize, font.edgeBrush);
}

std::optional<GlyphCoverage> Font_Win_RenderGlyph(FontRecord& font, GlyphKey key) {
    using Platform::GlyphDepth;
    RawGlyph raw{SourceOf(font.settings)};
    // Without a texture the glyph becomes cells, and 64 grey levels are then reduced to 16 before
    // the depth is chosen.
    if (raw.source == GlyphSource::Levels64 && !font.texture) raw.source = GlyphSource::Levels16;
    const GlyphDepth depth = raw.source == GlyphSource::Levels64   ? GlyphDepth::Grey64
                             : raw.source == GlyphSource::Levels16 ? GlyphDepth::Grey16
                                                                   : GlyphDepth::Bits;
    Platform::GlyphPicture picture;
    if (!font.outlines->Render(key.character, key.selector, depth, picture)) return std::nullopt;
    raw.width = picture.width;
    raw.height = picture.height;
    raw.pitch = picture.pitch;
    raw.left = picture.left;
    // Turns a height above the baseline into a distance below the top of the line: with ascent 20
    // and picture.top 15, the glyph begins 5 pixels down.
    raw.top = font.outlines->Measures().ascent - picture.top;
    raw.advance = picture.advance;
    // Spaces keep their advance but get no pixels, whatever the face draws for them.
    if (key.character != U' ' && key.character != IdeographicSpace) raw.pixels = picture.pixels;
    return Font_ConvertGlyph(font, raw);
}

// Font data is searched by character alone, so a key with a selector counts as lacking. The buffer
// `unpacked` lives until the conversion is done.
std::optional<GlyphCoverage> CoverPicture(const FontRecord& font, GlyphKey key) {
    std::vector<uint8_t> unpacked;
    const auto raw = key.selector ? std::nullopt : font.data->Find(key.character, unpacked);
    return raw ? Font_ConvertGlyph(font, *raw) : std::nullopt;
}

// Null for a character that the font lacks.
Glyph* Font_AddGlyphsToCache(FontRecord& font, GlyphKey key) {
    // Nothing is stored for a lacking character, so the next request for it searches again.
    auto coverage = font.outlines ? Font_Win_RenderGlyph(font, key) : CoverPicture(font, key);
    if (!coverage) return nullptr;
    Glyph& glyph = font.glyphs[key];
    glyph.coverage = std::move(*coverage);
    return &glyph;
}

size_t TextCacheCellCount(const FontRecord& font) {
    constexpr int CacheArea = 327680, FewestCells = 20;
    // Cells of 16 pixels give 327680 / 16 / 16 = 1280 glyphs; cells of 200 would give 8 and get
    // 20. The upper limit comes after that.
    const int byArea = std::max(FewestCells, CacheArea / font.cellSize / font.cellSize);
    return size_t(
        std::min(font.params.cacheCharCount > 0 ? font.params.cacheCharCount : byArea, MostCachedGlyphs));
}

// How many cells a new texture cache gets; 0: by the size of the screen. Large letters begin with fewer cells
// than were asked for.
int TextureCellCount(const FontRecord& font) {
    constexpr int LargestStart = 1024 * 1024; // pixels
    // Cells of 64 pixels allow 256 at the start, so a wish for 1000 begins with no more than that.
    // A wish of 0 is the smallest of the three and passes through as 0.
    const int byArea = std::max(1, LargestStart / font.cellSize / font.cellSize);
    return std::min({font.params.cacheCharCount, byArea, MostCachedGlyphs});
}

// Called when the glyphs on the screen alone exceed mostGlyphs. On failure mostGlyphs stays as it
// was, and TrimGlyphs empties the map.
bool Grow(FontRecord& font) {
    if (!MakeRoomForCache(font)) return false;
    if (!font.texture) {
        font.mostGlyphs = 2 * font.glyphs.size();
        return true;
    }
    if (!font.texture->Grow(int(font.glyphs.size()))) return false;
    font.mostGlyphs = size_t(font.texture->Shape().cellCount);
    return true;
}

// Enlarges the cells when a glyph doesn't fit: a face can understate its size, and a character that it lacks
// comes from another face.
void MakeRoomFor(FontRecord& font, std::span<const PlacedGlyph> glyphs) {
    TextureCache& cache = *font.texture;
    int side = cache.Shape().cell;
    for (const PlacedGlyph& placed : glyphs) {
        // A stored glyph has already fitted into a cell, so it can't ask for larger ones.
        if (placed.IsImage() || cache.Holds(placed.glyph->ticket)) continue;
        const GlyphCoverage& glyph = placed.glyph->coverage;
        side =
            std::max({side, glyph.width + 2 * TextureCache::Border, glyph.height + 2 * TextureCache::Border});
    }
    if (side == cache.Shape().cell) return;
    font.cellSize = RoundedUp(side, CellStep);
    cache.Font_CreateCacheGraph(font.cellSize, TextureCellCount(font));
    // Both values are read back from the cache, so that they describe the cells it has and not
    // those that were asked for.
    font.cellSize = cache.Shape().cell;
    font.mostGlyphs = size_t(cache.Shape().cellCount);
}

int AddImageGlyph(int font, CodedText character, int graph, int left, int top, int advance) {
    constexpr size_t MostImageGlyphs = 256;
    FontRecord* record = Font_GetRecord(font);
    std::vector<GlyphKey> keys;
    if (record) DecodeGlyphKeys(*record, character, keys);
    if (keys.empty()) return -1;
    // The limit holds for new characters; one that already has a graph can still be given another
    // when the map is full.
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
        // A zero unit ends the text, even when more bytes follow.
        if (length == 0 && text[0] == '\0' && text[unit - 1] == '\0') break;
        // Going on by at least one unit keeps the loop from standing still at invalid input: in
        // UTF-8, "A", the byte FF and "B" give the two keys A and B.
        text.remove_prefix(std::max(size_t(length), unit));
        if (length == 0) continue; // an invalid byte or unit
        // A selector joins the character before it. At the start of the text, or after a character
        // that already has one, it becomes a key of its own.
        if (IsSelector(code) && !keys.empty() && keys.back().selector == 0)
            keys.back().selector = code;
        else
            keys.push_back({code, 0});
    }
}

} // namespace

TextColors TextColors::DimmedBy(uint32_t bright) const {
    const auto dim = [bright](uint32_t color) {
        uint32_t dimmed = 0;
        // Works on one channel at a time, rounding down: 200 under a brightness of 128 gives 25600
        // / 255 = 100. The top byte of the colour is dropped.
        for (int shift = 0; shift < 24; shift += 8)
            dimmed |= (color >> shift & 255) * (bright >> shift & 255) / 255 << shift;
        return dimmed;
    };
    return {dim(text), dim(edge)};
}

// Deletes the graphs made for the colourings but not `image`, which belongs to the game.
Glyph::~Glyph() {
    for (const Colored& form : colored)
        if (form.graph != -1) DeleteGraphHandle(form.graph);
}

Glyph::Colored* Glyph::Find(const TextColors& colors) {
    const auto found = std::ranges::find(colored, colors, &Colored::colors);
    return found == colored.end() ? nullptr : &*found;
}

// Doesn't look for an existing entry, so callers try Find first. The fifth colouring drops the
// first one added, however recently it was used. Adding or dropping moves the entries, so
// references from earlier calls end here.
Glyph::Colored& Glyph::Add(const TextColors& colors) {
    constexpr size_t MostColorings = 4; // the text, its shadow, two more
    if (colored.size() >= MostColorings) {
        if (colored.front().graph != -1) DeleteGraphHandle(colored.front().graph);
        colored.erase(colored.begin());
    }
    return colored.emplace_back(Colored{colors});
}

void CreateFontToHandle(const FontCreateParams& params, FontRecord& font) {
    const int edges = 2 * font.settings.edgeSize;
    font.params = params;
    font.edgeBrush = EdgeBrush(font.settings.edgeSize);
    // Changes the metrics in place, so a second call needs freshly measured ones. Height 17 with
    // an edge of 1 gives 19, rounded up to 20.
    font.metrics.height = RoundedUp(font.metrics.height + edges, 2);
    // Some fonts have a few glyphs as wide as four letters. They get larger cells only when they are drawn.
    const int widest = std::min(font.metrics.widestGlyph + edges, font.metrics.height * 5 / 4);
    // With that height of 20, a widest glyph of 40 + 2 is limited to 25, and the cell becomes 32.
    font.cellSize = std::max({RoundedUp(widest, CellStep), font.metrics.height, CellStep});
    Font_ResetGlyphCache(font);
}

void Font_ResetGlyphCache(FontRecord& font) {
    // The old glyphs go first, because their coverage may be of the kind that the new state of
    // font.texture can't use.
    font.glyphs.clear();
    // Called for its effect on the caches of other fonts; the cache is made whatever the answer.
    MakeRoomForCache(font);
    font.texture = std::make_unique<TextureCache>(font.settings);
    if (!font.texture->Font_CreateCacheGraph(font.cellSize, TextureCellCount(font))) {
        if (IsHardwareRendering()) LogText("テクスチャ文字キャッシュの作成に失敗しました\n");
        // From here on a null texture makes Font_ConvertGlyph produce cells.
        font.texture.reset();
    }
    font.mostGlyphs = font.texture ? size_t(font.texture->Shape().cellCount) : TextCacheCellCount(font);
}

void Font_ReleaseCache(FontRecord& font) {
    font.glyphs.clear();
    font.mostGlyphs = TextCacheCellCount(font);
    // The TextureCache object stays, so glyphs rendered later still get coverage for a texture.
    if (font.texture) font.texture->Release();
}

// Returns how many glyphs from the front can be drawn now. If storing the seventh would drop one
// of the first six, the result is 6; the caller draws those and calls again with the rest. The
// font must have a texture.
size_t Font_PrepareGlyphs(FontRecord& font, std::span<const PlacedGlyph> glyphs) {
    TextureCache& cache = *font.texture;
    MakeRoomFor(font, glyphs);

    // Stands for "none needed yet" until the first glyph is ready.
    TextureCache::Ticket oldestNeeded = INT64_MAX;
    size_t ready = 0;
    for (; ready < glyphs.size(); ++ready) {
        if (glyphs[ready].IsImage()) continue;
        Glyph& glyph = *glyphs[ready].glyph;
        if (!cache.Holds(glyph.ticket)) {
            if (cache.StoringDrops(oldestNeeded)) break;
            glyph.ticket = cache.Store(glyph.coverage);
        }
        oldestNeeded = std::min(oldestNeeded, glyph.ticket);
    }
    // Comes after the last Store and before the caller draws, so that one flush serves the whole
    // batch.
    cache.Font_FlushCacheImage();
    return ready;
}

Glyph* Font_GetGlyph(FontRecord& font, GlyphKey key) {
    if (!font.imageGlyphs.empty()) {
        // A graph set by the game wins over the font's own glyph. TrimGlyphs doesn't touch this
        // map, so its entries need no frame stamp.
        const auto image = font.imageGlyphs.find(key);
        if (image != font.imageGlyphs.end()) return &image->second;
    }
    const auto known = font.glyphs.find(key);
    Glyph* glyph = known != font.glyphs.end() ? &known->second : Font_AddGlyphsToCache(font, key);
    if (glyph) glyph->usedInFrame = font.usedInFrame;
    return glyph;
}

// Counts the current frame and the one before: at flip 100, glyphs used in frame 99 or later.
bool IsOnScreen(int64_t usedInFrame) { return usedInFrame >= GetGraphicsState().flipCount - 1; }

void TrimGlyphs(FontRecord& font) {
    font.usedInFrame = GetGraphicsState().flipCount;
    if (font.glyphs.size() <= font.mostGlyphs) return;
    std::erase_if(font.glyphs, [](const auto& entry) { return !IsOnScreen(entry.second.usedInFrame); });
    // When the cache can't grow, even visible glyphs go, and they are rendered again as texts ask
    // for them.
    if (font.glyphs.size() > font.mostGlyphs && !Grow(font)) font.glyphs.clear();
}

void DecodeGlyphKeys(const FontRecord& font, CodedText text, std::vector<GlyphKey>& keys) {
    keys.clear();
    const int charCode = text.wide ? Utf16Le : font.CharCode();
    // The other encodings are converted to UTF-8 first, so selectors and invalid input are handled
    // in one place.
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
