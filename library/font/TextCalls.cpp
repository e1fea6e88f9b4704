/*
 * Answers part of the calls in `TextCalls.h` with fixed values: no font is ever made, nothing is
 * drawn and no state is kept. The drawing and measuring calls here have the same signatures as
 * those in `TextDraw.cpp`, so one program can link only one of the two.
 */
#include "library/font/TextCalls.h"

namespace ReRuv {

int Font_Initialize() { return 0; }
int Font_Terminate() { return 0; }
int Font_ReloadAllHandles() { return 0; }
// Failing here agrees with `IsFontHandleValid`, which accepts no handle.
int CreateFontFromName(std::string_view, int, int, int, int, int, int, int) { return -1; }
int DeleteAllFontHandles() { return 0; }
int IsFontHandleValid(int) { return 0; }
int IsFontTextureCached(int) { return -1; }
int CheckFontNameInstalled(std::string_view, int) { return 0; }
int GetDefaultFontHandle() { return -1; }
int GetFontSize(int) { return -1; }
int GetFontSpacing(int) { return -1; }
int SetFontSpacing(int, int) { return -1; }
int SetFontLineSpacing(int, int) { return -1; }
// The setters for the default font report success, though nothing is stored.
int SetDefaultFontName(std::string_view, int) { return 0; }
int SetDefaultFontSize(int) { return 0; }
int SetDefaultFontThickness(int) { return 0; }
int SetDefaultFontType(int) { return 0; }
int SetDefaultFontSpacing(int) { return 0; }
int SetDefaultFontCacheCharCount(int) { return 0; }
int DrawTextWithFont(int, int, std::string_view, uint32_t, int, uint32_t, int) { return -1; }
int DrawTextDefaultFont(int, int, std::string_view, uint32_t, uint32_t) { return -1; }

int DrawTextScaledWithFont(float, float, double, double, std::string_view, uint32_t, int, uint32_t, int) {
    return -1;
}

int DrawTextRotatedWithFont(int, int, double, double, double, double, double, std::string_view, uint32_t, int,
                            uint32_t, int) {
    return -1;
}

// The width is -1, not 0, so callers must test it before computing positions.
int GetTextWidthWithFont(std::string_view, int, int) { return -1; }
int GetTextWidthDefaultFont(std::string_view, int) { return -1; }

} // namespace ReRuv
