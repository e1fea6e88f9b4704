/*
 * Keeps the table of font handles and offers the calls that create, query, change and delete
 * fonts. Each kind of creation ends in `LoadFont`, which passes two steps to the loader: one opens
 * the content without touching a handle, the other moves it into the font's record. Setters go
 * through `Change` and queries through `Font_GetRecord`, which also resolves the default font. The
 * device listener resets the glyph caches when the device is restored and deletes all fonts at the
 * end.
 */
#include "library/core/Log.h"
#include "library/core/loading/LoadIntoHandle.h"
#include "library/font/FontRecord.h"
#include "library/font/TextCalls.h"
#include "library/graphics/DeviceLoss.h"
#include "library/graphics/GraphicsBackend.h"
#include "library/text/CharCodes.h"
#include "library/text/Characters.h"
#include "library/window/ActiveWait.h"
#include "platform/system/CodePages.h"

namespace ReRuv {
namespace {

constexpr int MostFonts = 256;
constexpr size_t MostCacheBytes = 128 << 20; // for all fonts together

HandleTable<FontRecord> fonts;

constexpr DeviceListener Listener{.restored = [] { Font_ReloadAllHandles(); },
                                  .ending = [] { Font_Terminate(); }};

// The edge goes before the size, as in `RV_FONTTYPE_ANTIALIASING_EDGE_4X4`. A plain font with an
// edge has a name of its own, not a suffix.
std::string TypeName(int type) {
    const std::string edge = type & FontEdge ? "_EDGE" : "";
    switch (type & ~FontEdge) {
    case PlainFont: return edge.empty() ? "RV_FONTTYPE_NORMAL" : "RV_FONTTYPE_EDGE";
    case SmoothFont: return "RV_FONTTYPE_ANTIALIASING" + edge;
    case SmoothFont4x4: return "RV_FONTTYPE_ANTIALIASING" + edge + "_4X4";
    case SmoothFont8x8: return "RV_FONTTYPE_ANTIALIASING" + edge + "_8X8";
    case SmoothFont16x16: return "RV_FONTTYPE_ANTIALIASING" + edge + "_16X16";
    default: return "Null";
    }
}

int Font_SetupHandle(const FontCreateParams& params, FontRecord& font, FontContent content) {
    // Replaces just the `FontContent` part, so the spacing, the lost flag and other fields of the
    // record itself stay.
    static_cast<FontContent&>(font) = std::move(content);
    CreateFontToHandle(params, font);
    return 0;
}

// Copies the file, because the caller may free it before a loader thread reads it.
auto Font_AsyncLoadDataBody(std::span<const uint8_t> file, int edgeSize) {
    return [copy = std::vector(file.begin(), file.end()), edgeSize] {
        return Font_LoadFontDataImage(copy, edgeSize);
    };
}

template <class Open>
int LoadFont(const FontCreateParams& params, Open open, int requestedHandle, bool asynchronous) {
    // Makes the table on first use. Once it exists, the call returns -1 and changes nothing, so
    // the result is ignored.
    if (ActiveBackend()) Font_Initialize();
    // Holds `params` by value, because an asynchronous load may install the font after the caller
    // has returned.
    const auto install = [params](FontRecord& font, FontContent content) {
        return Font_SetupHandle(params, font, std::move(content));
    };
    return LoadIntoHandle(fonts, std::move(open), install, {asynchronous, {.wantedHandle = requestedHandle}});
}

int Font_ResetAllHandles() {
    LogText("フォントの初期化を行います\n");
    const int result = fonts.IsRegistered() ? fonts.DeleteAll() : 0;
    LogText("フォントの初期化は正常に終了しました\n");
    return result;
}

template <class Member, class Value>
int Change(int font, Member FontRecord::*setting, Value value) {
    FontRecord* record = Font_GetRecord(font);
    if (!record) return -1;
    record->*setting = value;
    return 0;
}

} // namespace

FontRecord::~FontRecord() {
    // The flag must outlive the font. To give it up earlier, pass null to `SetFontLostFlag`.
    if (lostFlag) *lostFlag = 1;
}

void FontRecord::Dump() const {
    LogFormat("Handle:0x%08x IsFontFile:%s FontName:%s FontType:%s Size:%d Thickness:%d Height:%d", handle,
              data ? "true " : "false", settings.face, TypeName(settings.type), metrics.size,
              settings.thickness, metrics.height);
}

int FontRecord::CharCode() const {
    // The handle's own encoding comes first, then the font's, then the library's; -1 means not
    // set.
    return charCodeOverride != -1 ? charCodeOverride : charCode != -1 ? charCode : GetCharCodeFormat();
}

size_t FontRecord::CacheBytes() const {
    // On a card, body and edge each take 1 byte of coverage, 4 in the texture and 4 in its copy in memory. In
    // software, the coverage and four coloured pictures take about as much.
    constexpr size_t PixelBytes = 18;
    // For example, 128 glyphs in cells of 32 take 128 * 32 * 32 * 18 bytes, or 2.25 MiB.
    return glyphs.empty() ? 0 : mostGlyphs * size_t(cellSize) * size_t(cellSize) * PixelBytes;
}

// Gives false if the limit can't be kept. Caches are released only when space is short, and those
// of fonts still on screen are kept. `font` itself isn't exempt, so it may lose its cache too.
bool MakeRoomForCache(const FontRecord& font) {
    const auto isRoom = [&] {
        size_t bytes = font.CacheBytes(); // counted twice, as the cache may double
        fonts.ForEach([&](const FontRecord& each) { bytes += each.CacheBytes(); });
        return bytes <= MostCacheBytes;
    };
    if (isRoom()) return true;
    fonts.ForEach([](FontRecord& each) {
        if (!IsOnScreen(each.usedInFrame)) Font_ReleaseCache(each);
    });
    return isRoom();
}

// Null for an unknown handle. Asking for the default font makes or rebuilds it if needed, so even
// a query can create a font.
FontRecord* Font_GetRecord(int font) {
    return fonts.Find(font == DefaultFont ? GetDefaultFontHandle() : font);
}

int Font_Initialize() {
    if (fonts.IsRegistered()) return -1;
    fonts.Register({HandleType::Font, MostFonts, "Font"});
    AddDeviceListener(Listener);
    return Font_ResetAllHandles();
}

int Font_Terminate() {
    if (!fonts.IsRegistered()) return -1;
    // The fonts go first, while the table is still registered. This also resets the default font's
    // handle, so `ForgetDefaultFont` needs to clear only the wanted settings.
    Font_ResetAllHandles();
    ForgetDefaultFont();
    return fonts.Unregister();
}

int Font_ReloadAllHandles() {
    if (!fonts.IsRegistered()) return -1;
    fonts.ForEach(Font_ResetGlyphCache);
    return 0;
}

int CreateFontFromSettings(const FontCreateParams& params, const FontSettings& settings, int requestedHandle,
                           bool asynchronous) {
    // The request is built right here, when the capture is initialised; just `Font_AsyncSetupBody`
    // is left to the loader.
    return LoadFont(
        params, [request = RequestFor(settings)] { return Font_AsyncSetupBody(request); }, requestedHandle,
        asynchronous);
}

int CreateFontFromName(std::string_view face, int size, int thickness, int type, int characterSet,
                       int edgeSize, int italic, int requestedHandle) {
    return CreateFontFromNameW(Font_InitCreateParams(), Platform::Utf8ToUtf16(FromLibraryCode(face)), size,
                               thickness, type, characterSet, edgeSize, italic, requestedHandle,
                               IsAsyncLoadMode());
}

int CreateFontFromNameW(const FontCreateParams& params, std::u16string_view face, int size, int thickness,
                        int type, int characterSet, int edgeSize, int italic, int requestedHandle,
                        bool asynchronous) {
    WaitUntilActive();
    // Filled by position, so it must follow the field order of `FontSettings`. Negative numbers
    // pass through and are replaced in `RequestFor`.
    const FontSettings settings{
        Platform::Utf16ToUtf8(face), size, thickness, type, characterSet, edgeSize, italic != 0};
    return CreateFontFromSettings(params, settings, requestedHandle, asynchronous);
}

int CreateFontFromData(const FontCreateParams& params, std::span<const uint8_t> file, int edgeSize,
                       int requestedHandle, bool asynchronous) {
    WaitUntilActive();
    return LoadFont(params, Font_AsyncLoadDataBody(file, edgeSize), requestedHandle, asynchronous);
}

int DeleteFontHandle(int font) { return fonts.Delete(font); }

int DeleteAllFontHandles() { return Font_ResetAllHandles(); }

int IsFontHandleValid(int font) { return Font_GetRecord(font) != nullptr; }

int IsFontTextureCached(int font) {
    const FontRecord* record = Font_GetRecord(font);
    return record ? record->texture != nullptr : -1;
}

// The size of the actual font, which can differ from `settings.size` when the built-in font stands
// in.
int GetFontSize(int font) {
    const FontRecord* record = Font_GetRecord(font);
    return record ? record->metrics.size : -1;
}

std::optional<FontSettings> GetFontState(int font) {
    const FontRecord* record = Font_GetRecord(font);
    return record ? std::optional(record->settings) : std::nullopt;
}

int SetFontSpacing(int spacing, int font) { return Change(font, &FontRecord::spacing, spacing); }

int GetFontSpacing(int font) {
    const FontRecord* record = Font_GetRecord(font);
    return record ? record->spacing : -1;
}

int SetFontLineSpacing(int spacing, int font) { return Change(font, &FontRecord::lineSpacing, spacing); }

// A format of -1 removes the handle's own encoding again.
int SetFontCharCodeFormat(int format, int font) {
    return format == -1 || GetCodeUnitSize(format) > 0 ? Change(font, &FontRecord::charCodeOverride, format)
                                                       : -1;
}

int GetFontCharCodeFormat(int font) {
    const FontRecord* record = Font_GetRecord(font);
    return record ? record->CharCode() : -1;
}

int SetFontLostFlag(int font, int* lost) {
    const int result = Change(font, &FontRecord::lostFlag, lost);
    // Cleared only if the font exists, so a failed call leaves the caller's variable alone.
    if (result == 0 && lost) *lost = 0;
    return result;
}

} // namespace ReRuv
