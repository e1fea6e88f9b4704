#include "platform/desktop/Displays.h"

#include "platform/desktop/SdlDesktop.h"

#include <SDL2/SDL.h>

namespace Platform {

std::vector<Display> ListDisplays() {
    std::vector<Display> displays;
    if (!ConnectToDesktop()) return displays;
    for (int i = 0; i < SDL_GetNumVideoDisplays(); ++i) {
        SDL_Rect area{}, usable{};
        if (SDL_GetDisplayBounds(i, &area) != 0) continue;
        if (SDL_GetDisplayUsableBounds(i, &usable) != 0) usable = area;
        Display display;
        display.left = area.x, display.top = area.y;
        display.width = area.w, display.height = area.h;
        display.usableLeft = usable.x, display.usableTop = usable.y;
        display.usableWidth = usable.w, display.usableHeight = usable.h;
        SDL_DisplayMode mode{};
        if (SDL_GetDesktopDisplayMode(i, &mode) == 0 && mode.refresh_rate > 0)
            display.refreshRate = mode.refresh_rate;
        displays.push_back(display);
    }
    return displays;
}

int DisplayUnderCursor() {
    if (!ConnectToDesktop()) return 0;
    SDL_Point cursor{};
    SDL_GetGlobalMouseState(&cursor.x, &cursor.y);
    return SDL_max(SDL_GetPointDisplayIndex(&cursor), 0);
}

} // namespace Platform
