/*
 * Collects what SDL knows about the displays, anew with each call. The list and the search under
 * the cursor connect to the desktop first, whereas the search by window needs one that is already
 * open.
 */
#include "platform/desktop/Displays.h"

#include "platform/desktop/SdlDesktop.h"
#include "platform/desktop/WaylandDesktop.h"
#include "platform/desktop/X11Desktop.h"

#include <SDL2/SDL.h>

namespace Platform {
namespace {

DisplayMode ModeOf(const SDL_DisplayMode& mode) {
    constexpr int UsualRate = 60;
    // Whole bytes count, so a format with 24 bits of colour stored in four bytes gives 32. SDL
    // reports a rate of 0 when it knows none.
    return {mode.w, mode.h, int(SDL_BYTESPERPIXEL(mode.format)) * 8,
            mode.refresh_rate > 0 ? mode.refresh_rate : UsualRate};
}

void ReadModes(int index, Display& display) {
    SDL_DisplayMode mode{};
    // When this fails, the display keeps its defaults of 32 bits and 60 Hz.
    if (SDL_GetDesktopDisplayMode(index, &mode) == 0) {
        display.bits = ModeOf(mode).bits;
        display.refreshRate = ModeOf(mode).refreshRate;
    }
    for (int i = 0; i < SDL_GetNumDisplayModes(index); ++i)
        if (SDL_GetDisplayMode(index, i, &mode) == 0) display.modes.push_back(ModeOf(mode));
}

} // namespace

std::vector<Display> ListDisplays() {
    std::vector<Display> displays;
    if (!ConnectToDesktop()) return displays;
    const std::optional<int> dpi = DesktopDpi();
    for (int i = 0; i < SDL_GetNumVideoDisplays(); ++i) {
        SDL_Rect area{}, usable{};
        if (SDL_GetDisplayBounds(i, &area) != 0) continue;
        // Desktops that name only the free part of one display leave SDL with nothing for the others.
        if (SDL_GetDisplayUsableBounds(i, &usable) != 0 || SDL_RectEmpty(&usable)) usable = area;
        Display& display = displays.emplace_back();
        display.left = area.x, display.top = area.y;
        display.width = area.w, display.height = area.h;
        display.usableLeft = usable.x, display.usableTop = usable.y;
        display.usableWidth = usable.w, display.usableHeight = usable.h;
        // The value for the whole desktop goes before that of the single display; with neither,
        // the usual 96 stays.
        display.dpi = dpi.value_or(DpiOnWayland(i).value_or(display.dpi));
        ReadModes(i, display);
    }
    return displays;
}

int DisplayUnderCursor() {
    if (!ConnectToDesktop()) return 0;
    SDL_Point cursor{};
    SDL_GetGlobalMouseState(&cursor.x, &cursor.y);
    // SDL answers with a negative number on failure, which becomes display 0.
    return SDL_max(SDL_GetPointDisplayIndex(&cursor), 0);
}

int DisplayOfWindow() {
    SDL_Window* window = SharedSdlWindow();
    return window ? SDL_max(SDL_GetWindowDisplayIndex(window), 0) : 0;
}

} // namespace Platform
