#include "library/core/Log.h"
#include "library/font/FontRecord.h"
#include "library/font/TextCalls.h"
#include "library/graphics/Screen.h"
#include "library/text/CharCodes.h"
#include "library/window/ActiveWait.h"
#include "platform/system/CodePages.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace ReRuv {
namespace {

constexpr int MostFonts = 256;
constexpr int LargestFont = 2048; // pixels; a script can ask for any size

HandleTable<FontRecord> fonts;
bool running = false;
int cacheCharCount = 0;

// The default font is made when it is next needed after a change.
FontSettings defaultSettings;
int defaultHandle = -1;
bool defaultChanged = false;

// By the index of a character set.
constexpr std::array Scripts = {Platform::Script::Any,
                                Platform::Script::Japanese,
                                Platform::Script::Korean,
                                Platform::Script::TraditionalChinese,
                                Platform::Script::SimplifiedChinese,
                                Platform::Script::Latin,
                                Platform::Script::Latin,
                                Platform::Script::Any};

Platform::Script ScriptOf(int characterSet) {
    const bool known = characterSet >= 0 && size_t(characterSet) < Scripts.size();
    return Scripts[size_t(known ? characterSet : GetCharSetIndex())];
}

int OrDefault(int value, int usual) { return value < 0 ? usual : value; }

FontSettings Completed(FontSettings settings) {
    const FontSettings usual;
    settings.size = std::clamp(OrDefault(settings.size, usual.size), 1, LargestFont);
    settings.thickness = OrDefault(settings.thickness, usual.thickness);
    settings.type = OrDefault(settings.type, usual.type);
    settings.edgeSize = settings.HasEdge() ? std::min(OrDefault(settings.edgeSize, usual.edgeSize), 64) : 0;
    return settings;
}

// Asks for a line so high that the letters alone get the wanted size.
int HeightForLetters(const Platform::FontMeasures& measures, int wanted) {
    const float leading = float(measures.internalLeading + measures.externalLeading);
    const float share = leading / float(std::max(measures.height, 1)) - 1.0f;
    return share < 0 ? int(-float(wanted) / share) : wanted;
}

bool OpenOutlines(FontRecord& font) {
    const FontSettings& settings = font.settings;
    const int oversize = OversizeOf(SourceOf(settings));
    const int wanted = oversize * settings.size;
    font.outlines = Platform::FontFace::Open({.face = settings.face,
                                              .height = wanted,
                                              .weight = settings.thickness * 100,
                                              .italic = settings.italic,
                                              .script = ScriptOf(settings.characterSet)});
    if (!font.outlines) return false;
    const Platform::FontMeasures first = font.outlines->Measures();
    int leading = 0;
    if (first.internalLeading + first.externalLeading > 0) {
        font.outlines->SetHeight(HeightForLetters(first, wanted));
        leading = (font.outlines->Measures().height - first.height) / oversize;
    }
    const Platform::FontMeasures& measures = font.outlines->Measures();
    font.metrics = {.size = settings.size,
                    .height = measures.height / oversize + 1,
                    .leading = leading,
                    .ascent = (measures.ascent + oversize / 2) / oversize,
                    .widestGlyph = measures.widestGlyph / oversize + 4,
                    .thickness = settings.thickness,
                    .italic = settings.italic};
    return true;
}

uint64_t KerningOrder(const KerningPair& pair) { return uint64_t(pair.first) << 32 | pair.second; }

void FinishSetup(FontRecord& font) {
    std::ranges::stable_sort(font.kerning, {}, KerningOrder);
    const int edge = font.settings.edgeSize;
    font.edgeBrush = EdgeBrush(edge);
    font.metrics.height = (font.metrics.height + 2 * edge + 1) / 2 * 2;
    const int cell = std::max((font.metrics.widestGlyph + 2 * edge + 7) / 8 * 8, font.metrics.height);
    constexpr int CacheArea = 327680, FewestGlyphs = 20, MostGlyphs = 2024;
    const int wanted =
        cacheCharCount > 0 ? cacheCharCount : std::max(FewestGlyphs, CacheArea / (cell * cell));
    font.mostGlyphs = size_t(std::min(wanted, MostGlyphs));
}

int CreateFont(const FontSettings& settings, int requestedHandle) {
    const int handle = fonts.Create({.wantedHandle = requestedHandle});
    FontRecord* font = fonts.Find(handle);
    if (!font) return -1;
    font->settings = Completed(settings);
    if (!OpenOutlines(*font)) { // a machine without fonts
        LogText("フォントの作成に失敗しました\n");
        font->data = BuiltInFont(font->settings.size);
        font->metrics = font->data->metrics;
    }
    FinishSetup(*font);
    return handle;
}

template <class Value>
int ChangeDefault(Value& setting, Value value) {
    if (setting == value) return 0;
    setting = std::move(value);
    defaultChanged = true;
    return 0;
}

} // namespace

FontRecord::~FontRecord() {
    if (lostFlag) *lostFlag = 1;
}

int FontRecord::Kerning(char32_t first, char32_t second) const {
    if (outlines) {
        const int oversize = OversizeOf(SourceOf(settings));
        return outlines->HasKerning() ? (outlines->Kerning(first, second) + oversize / 4) / oversize : 0;
    }
    const auto pair = std::ranges::lower_bound(kerning, KerningOrder({first, second}), {}, KerningOrder);
    return pair != kerning.end() && pair->first == first && pair->second == second ? pair->amount : 0;
}

FontRecord* Font_GetRecord(int font) {
    return fonts.Find(font == DefaultFont ? GetDefaultFontHandle() : font);
}

int Font_Initialize() {
    if (running) return -1;
    running = true;
    return fonts.Register({HandleType::Font, MostFonts, "Font"});
}

int Font_Terminate() {
    if (!running) return -1;
    running = false;
    defaultHandle = -1;
    return fonts.Unregister();
}

int CreateFontFromName(std::string_view face, int size, int thickness, int type, int characterSet,
                       int edgeSize, int italic, int requestedHandle) {
    WaitUntilActive();
    return CreateFont({.face = std::string(face),
                       .size = size,
                       .thickness = thickness,
                       .type = type,
                       .characterSet = characterSet,
                       .edgeSize = edgeSize,
                       .italic = italic != 0},
                      requestedHandle);
}

int CreateFontFromData(std::span<const uint8_t> file, int edgeSize, int requestedHandle) {
    WaitUntilActive();
    auto data = ReadFontData(file);
    const int handle = data ? fonts.Create({.wantedHandle = requestedHandle}) : -1;
    FontRecord* font = fonts.Find(handle);
    if (!font) return -1;
    font->metrics = data->metrics;
    font->kerning = data->kerning;
    font->settings = {.face = Platform::Utf16ToUtf8(data->face),
                      .size = data->metrics.size,
                      .thickness = data->metrics.thickness,
                      .type = data->type | int(edgeSize > 0),
                      .characterSet = data->characterSet,
                      .edgeSize = std::clamp(edgeSize, 0, 64),
                      .italic = data->metrics.italic};
    font->data = std::move(data);
    FinishSetup(*font);
    return handle;
}

int DeleteAllFontHandles() {
    LogText("フォントの初期化を行います\n");
    defaultHandle = -1;
    const int result = fonts.IsRegistered() ? fonts.DeleteAll() : 0;
    LogText("フォントの初期化は正常に終了しました\n");
    return result;
}

int GetDefaultFontHandle() {
    if (!running) return -1;
    if (defaultHandle != -1 && !defaultChanged) return defaultHandle;
    if (defaultHandle != -1) fonts.Delete(defaultHandle);
    defaultChanged = false;
    defaultHandle = CreateFont(defaultSettings, -1);
    fonts.SetResetVariable(defaultHandle, &defaultHandle);
    return defaultHandle;
}

int IsFontHandleValid(int font) { return Font_GetRecord(font) != nullptr; }

int IsFontTextureCached(int font) { return Font_GetRecord(font) ? int(IsHardwareRendering()) : -1; }

int CheckFontNameInstalled(std::string_view face, int characterSet) {
    return !face.starts_with('@') && Platform::IsFaceInstalled(face, ScriptOf(characterSet));
}

int GetFontSize(int font) {
    const FontRecord* record = Font_GetRecord(font);
    return record ? record->metrics.size : -1;
}

int SetFontSpacing(int spacing, int font) {
    FontRecord* record = Font_GetRecord(font);
    if (!record) return -1;
    record->spacing = spacing;
    return 0;
}

int SetFontLostFlag(int font, int* lost) {
    FontRecord* record = Font_GetRecord(font);
    if (!record) return -1;
    record->lostFlag = lost;
    if (lost) *lost = 0;
    return 0;
}

int SetDefaultFontName(std::string_view face, int characterSet) {
    ChangeDefault(defaultSettings.face, std::string(face));
    return ChangeDefault(defaultSettings.characterSet, characterSet);
}

int SetDefaultFontSize(int size) { return ChangeDefault(defaultSettings.size, OrDefault(size, 16)); }
int SetDefaultFontThickness(int thickness) {
    return ChangeDefault(defaultSettings.thickness, OrDefault(thickness, 6));
}
int SetDefaultFontType(int type) { return ChangeDefault(defaultSettings.type, OrDefault(type, 0)); }

int SetDefaultFontCacheCharCount(int count) {
    cacheCharCount = count;
    return 0;
}

} // namespace ReRuv
