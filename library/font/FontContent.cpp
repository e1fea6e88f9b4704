/*
 * Turns wanted font settings into the content of a font: an installed face opened through the
 * platform, the built-in bitmaps if that fails, or the bitmaps of a font data file. `RequestFor`
 * first replaces defaults and limits sizes, reading the library's state; `Font_AsyncSetupBody`
 * then works from that request and opens the face. Outlines may be measured at an enlarged height,
 * and the metrics are scaled back to pixels. Kerning and searches for installed faces are answered
 * here as well.
 */
#include "library/font/FontContent.h"

#include "library/core/Log.h"
#include "library/font/TextCalls.h"
#include "library/graphics/Screen.h"
#include "library/text/CharCodes.h"
#include "library/text/Characters.h"
#include "platform/system/CodePages.h"

#include <algorithm>

namespace ReRuv {
namespace {

constexpr int LargestFont = 2048, LargestEdge = 64; // pixels; a script can ask for any size
constexpr const char* DefaultFace = "ＭＳ ゴシック";

struct CharacterSet {
    Platform::Script script;
    int charCode;
};
// Indexed by `FontSettings::characterSet`, so the order matters. A `charCode` of -1 leaves the
// encoding to the library.
constexpr CharacterSet CharacterSets[] = {{Platform::Script::Any, -1},
                                          {Platform::Script::Japanese, ShiftJis},
                                          {Platform::Script::Korean, Uhc},
                                          {Platform::Script::TraditionalChinese, Big5},
                                          {Platform::Script::SimplifiedChinese, Gbk},
                                          {Platform::Script::Latin, Windows1252},
                                          {Platform::Script::Latin, Iso8859_15},
                                          {Platform::Script::Any, Utf8}};

// The cast turns negative numbers into huge ones, so one comparison covers both ends.
bool IsCharacterSet(int index) { return size_t(index) < std::size(CharacterSets); }

int OrDefault(int value, int usual) { return value < 0 ? usual : value; }

// One number that sorts by the first character, then by the second. Sorting and lookup must both
// use it.
uint64_t KerningOrder(const KerningPair& pair) { return uint64_t(pair.first) << 32 | pair.second; }

// The line height to ask for, so that the letters alone, without leading, get the wanted size.
int HeightForLetters(const Platform::FontMeasures& measures, int wanted) {
    constexpr float SmallestShare = 0.25f; // of letters in a line, whatever the font claims
    const float leading = float(measures.internalLeading + measures.externalLeading);
    const float share = 1.0f - leading / float(std::max(measures.height, 1));
    // A line of 64 with 16 of leading has a share of 0.75, so letters of 48 need a height of 64.
    // The smallest share keeps the result within four times the wanted height.
    return share > 0 ? int(float(wanted) / std::max(share, SmallestShare)) : wanted;
}

bool Font_Win_CreateFont(FontContent& font) {
    FontSettings& settings = font.settings;
    font.outlines = Platform::FontFace::Open({.face = settings.face,
                                              .height = settings.size,
                                              .weight = settings.thickness * 100,
                                              .italic = settings.italic,
                                              .script = CharacterSets[settings.characterSet].script});
    if (!font.outlines) return false;
    if (!font.outlines->HasOutlines()) settings.type &= FontEdge; // bitmap faces are not smooth
    // Must follow the line above, because dropping the smoothing can also change the oversize.
    const int oversize = OversizeOf(SourceOf(settings));
    const int wanted = oversize * settings.size;
    font.outlines->SetHeight(wanted);
    // Copied before the height changes again, since `leading` below is the difference between the
    // two heights.
    const Platform::FontMeasures first = font.outlines->Measures();
    if (first.internalLeading + first.externalLeading > 0)
        font.outlines->SetHeight(HeightForLetters(first, wanted));

    const Platform::FontMeasures& measures = font.outlines->Measures();
    // Italic letters get 1.35 times the upright result: for a widest glyph of 64 and an oversize
    // of 4, 27 instead of 20.
    const int widest = settings.italic ? (measures.widestGlyph * 135 / oversize + 540) / 100
                                       : measures.widestGlyph / oversize + 4;
    font.metrics = {.size = settings.size,
                    .height = measures.height / oversize + 1,
                    .leading = (measures.height - first.height) / oversize,
                    .ascent = (measures.ascent + oversize / 2) / oversize,
                    .widestGlyph = widest,
                    .thickness = settings.thickness,
                    .italic = settings.italic};
    font.hasKerning = font.outlines->HasKerning();
    return true;
}

} // namespace

int FontContent::Kerning(char32_t first, char32_t second) const {
    if (outlines) {
        const int oversize = OversizeOf(SourceOf(settings));
        return (outlines->Kerning(first, second) + oversize / 4) / oversize;
    }
    // Finds the first of equal pairs, and the stable sort on loading keeps those in file order, so
    // the first in the file counts.
    const auto pair =
        std::ranges::lower_bound(data->kerning, KerningOrder({first, second}), {}, KerningOrder);
    return pair != data->kerning.end() && pair->first == first && pair->second == second ? pair->amount : 0;
}

// Picks the finest sampling that both the type and the picture limit allow, trying coarser ones in
// turn. With an oversize of 16, sizes up to 256 fit, as 16 * 256 = 4096.
GlyphSource SourceOf(const FontSettings& settings) {
    constexpr int LargestPicture = 4096; // pixels; large letters need less oversampling
    const auto serves = [&](FontType from, GlyphSource source) {
        return (settings.type & SmoothFont16x16) >= from &&
               OversizeOf(source) * settings.size <= LargestPicture;
    };
    if (!settings.IsSmooth()) return GlyphSource::Bits;
    if (serves(SmoothFont16x16, GlyphSource::Bits16x16)) return GlyphSource::Bits16x16;
    if (serves(SmoothFont8x8, GlyphSource::Bits8x8)) return GlyphSource::Bits8x8;
    if (serves(SmoothFont4x4, GlyphSource::Bits4x4)) return GlyphSource::Bits4x4;
    return GlyphSource::Levels64;
}

FontRequest RequestFor(FontSettings settings) {
    const FontSettings usual;
    const bool checkFace = !IsCharacterSet(settings.characterSet);
    if (checkFace) settings.characterSet = GetCharSetIndex();
    settings.size = std::clamp(OrDefault(settings.size, usual.size), 1, LargestFont);
    settings.thickness = OrDefault(settings.thickness, usual.thickness);
    settings.type = OrDefault(settings.type, usual.type);
    if (GetScreenColorBits() == 8) settings.type &= ~SmoothFont;
    // Needs the completed type from above. Without an edge the edge size is 0, whatever was asked.
    settings.edgeSize =
        settings.HasEdge() ? std::min(OrDefault(settings.edgeSize, usual.edgeSize), LargestEdge) : 0;
    return {std::move(settings), checkFace};
}

std::optional<FontContent> Font_AsyncSetupBody(const FontRequest& request) {
    FontContent font{request.settings};
    FontSettings& settings = font.settings;
    // Skips a leading '@', as `Font_Win_EnumFontNames` finds nothing for such names and the check
    // below would fail for each of them.
    const std::string_view name = std::string_view(settings.face).substr(settings.face.starts_with('@'));
    // Only a character set that was asked for fixes the encoding of texts. A default one gives way
    // to 0, which is any script, if the face isn't found for it.
    if (!request.checkFace)
        font.charCode = CharacterSets[settings.characterSet].charCode;
    else if (!name.empty() && Font_CountFontsWithName(name, settings.characterSet) == 0)
        settings.characterSet = 0;

    if (!Font_Win_CreateFont(font)) {
        LogText(settings.face.empty() ? "フォントの作成に失敗しました\n"
                                      : "指定のフォントの作成に失敗しました\n");
        // The built-in font comes in multiples of 16: size 20 gives 16, size 24 gives 32.
        // `metrics` holds that real size, `settings` the wanted one. Its pictures have one bit per
        // pixel, so the smoothing is dropped below.
        font.data = BuiltInFont(settings.size);
        font.metrics = font.data->metrics;
        settings.type &= FontEdge;
    }
    if (settings.face.empty()) settings.face = DefaultFace;
    return font;
}

std::optional<FontContent> Font_LoadFontDataImage(std::span<const uint8_t> file, int edgeSize) {
    std::optional<FontData> data = ReadFontData(file);
    if (!data) return std::nullopt;
    std::ranges::stable_sort(data->kerning, {}, KerningOrder);
    // Taken now, because `data` is moved away before `hasKerning` is initialised.
    const bool hasKerning = !data->kerning.empty();
    return FontContent{.settings = {.face = Platform::Utf16ToUtf8(data->face),
                                    .size = data->metrics.size,
                                    .thickness = data->metrics.thickness,
                                    .type = data->type | (edgeSize > 0 ? FontEdge : PlainFont),
                                    .characterSet = data->characterSet,
                                    .edgeSize = std::clamp(edgeSize, 0, LargestEdge),
                                    .italic = data->metrics.italic},
                       .metrics = data->metrics,
                       .charCode = GetCodeUnitSize(data->characterCode) > 0 ? data->characterCode : -1,
                       .data = std::move(data),
                       .hasKerning = hasKerning};
}

std::vector<std::string> Font_Win_EnumFontNames(std::string_view face, int characterSet) {
    if (face.starts_with('@')) return {};
    return Platform::ListFaces(
        face, CharacterSets[IsCharacterSet(characterSet) ? characterSet : GetCharSetIndex()].script);
}

int Font_CountFontsWithName(std::string_view face, int characterSet) {
    return int(Font_Win_EnumFontNames(face, characterSet).size());
}

int CheckFontNameInstalled(std::string_view face, int characterSet) {
    // An empty name is answered without a search.
    return !face.empty() && Font_CountFontsWithName(FromLibraryCode(face), characterSet) > 0;
}

} // namespace ReRuv
