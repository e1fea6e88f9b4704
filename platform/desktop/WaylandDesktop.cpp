#include "platform/desktop/WaylandDesktop.h"

#include "platform/desktop/SdlDesktop.h"
#include "platform/system/LateFunction.h"

#include <SDL2/SDL.h>
#include <SDL2/SDL_syswm.h>
#include <wayland-client-core.h>

namespace Platform {
namespace {

constexpr const char* Client = "libwayland-client.so.0"; // SDL has loaded it
LATE_FUNCTION(Client, wl_proxy_marshal);
LATE_FUNCTION(Client, wl_display_roundtrip);

// The desktop answers this request with the size that the window shall have, whether it was maximised or not.
void AskForSize(const SDL_SysWMinfo& info) {
    constexpr uint32_t UnsetMaximized = 10; // number of the request in xdg_toplevel
    wl_proxy_marshal(reinterpret_cast<wl_proxy*>(info.info.wl.xdg_toplevel), UnsetMaximized);
    // The answer may come only with the second round.
    for (int i = 0; i < 2; ++i) wl_display_roundtrip(info.info.wl.display);
}

} // namespace

void CorrectSizeOnWayland() {
    SDL_Window* window = SharedSdlWindow();
    SDL_SysWMinfo info{};
    SDL_VERSION(&info.version);
    if (!SDL_GetWindowWMInfo(window, &info) || info.subsystem != SDL_SYSWM_WAYLAND) return;
    if (!info.info.wl.xdg_toplevel) return;

    SDL_Point size{}, drawn{};
    SDL_GetWindowSize(window, &size.x, &size.y);
    SDL_GetWindowSizeInPixels(window, &drawn.x, &drawn.y);
    // Where SDL makes the frame itself, it knows of tiles, and only forgets to correct the size.
    if (size.x != drawn.x || size.y != drawn.y) return SDL_SetWindowSize(window, drawn.x, drawn.y);

    // While a window has a fixed size, SDL takes another one from the desktop only in a tile.
    const bool resizable = SDL_GetWindowFlags(window) & SDL_WINDOW_RESIZABLE;
    SDL_SetWindowResizable(window, SDL_FALSE);
    AskForSize(info);
    SDL_SetWindowResizable(window, SDL_bool(resizable));
}

} // namespace Platform
