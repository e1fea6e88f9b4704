// The default font is made when it is next needed after a change.
#include "library/font/FontRecord.h"
#include "library/font/TextCalls.h"
#include "library/text/Characters.h"
#include "platform/system/CodePages.h"

#include <algorithm>
#include <utility>

namespace ReRuv {
namespace {

FontCreateParams createParams;
FontSettings wanted;
int wantedSpacing = 0;
int handle = -1; // becomes -1 again when somebody deletes the font
bool changed = false;

// A negative value stands for the usual one. `|=` keeps an earlier change that no font has picked
// up yet.
int Change(int FontSettings::*setting, int value) {
    if (value < 0) value = FontSettings().*setting;
    changed |= std::exchange(wanted.*setting, value) != value;
    return 0;
}

int ChangeFace(const std::string& face, int characterSet) {
    changed |= std::exchange(wanted.face, face) != face;
    return Change(&FontSettings::characterSet, characterSet);
}

// Clears `changed` before creating, but a failure is still retried, as `handle` is then -1. The
// spacing belongs to the handle, so each new font gets it again.
void Font_RebuildDefaultFont() {
    if (handle != -1) DeleteFontHandle(handle);
    changed = false;
    handle = CreateFontFromSettings(createParams, wanted, -1, false);
    if (handle == -1) return;
    SetHandleResetVariable(handle, &handle);
    SetFontSpacing(wantedSpacing, handle);
}

} // namespace

int GetDefaultFontHandle() {
    if (handle == -1 || changed) Font_RebuildDefaultFont();
    return handle;
}

// Leaves `changed` alone: `Font_Terminate` has deleted the fonts by then, so the next request
// makes a new one anyway.
void ForgetDefaultFont() {
    wanted = {};
    wantedSpacing = 0;
}

int SetDefaultFontName(std::string_view face, int characterSet) {
    return ChangeFace(FromLibraryCode(face), characterSet);
}

int SetDefaultFontNameW(std::u16string_view face, int characterSet) {
    return ChangeFace(Platform::Utf16ToUtf8(face), characterSet);
}

int SetDefaultFontSize(int size) { return Change(&FontSettings::size, size); }
int SetDefaultFontThickness(int thickness) { return Change(&FontSettings::thickness, thickness); }
int SetDefaultFontType(int type) { return Change(&FontSettings::type, type); }

int SetDefaultFontSettings(FontSettings settings) {
    // A type of -1 has all bits set, so adding the edge to it would leave -1, which `Change`
    // replaces by the usual type. Starting from 0 keeps the edge.
    if (settings.edgeSize > 1) settings.type = std::max(settings.type, 0) | FontEdge;
    for (const auto number :
         {&FontSettings::size, &FontSettings::thickness, &FontSettings::type, &FontSettings::edgeSize})
        Change(number, settings.*number);
    changed |= std::exchange(wanted.italic, settings.italic) != settings.italic;
    return ChangeFace(settings.face, settings.characterSet);
}

// Spacing doesn't mark a change, because the existing font can take it without being rebuilt.
int SetDefaultFontSpacing(int spacing) {
    wantedSpacing = spacing;
    if (handle != -1) SetFontSpacing(spacing, handle);
    return 0;
}

// Counts for the next font made; it doesn't cause a rebuild.
int SetDefaultFontCacheCharCount(int count) {
    createParams.cacheCharCount = count;
    return 0;
}

FontCreateParams Font_InitCreateParams() { return createParams; }

} // namespace ReRuv
