#include "platform/desktop/WaylandDesktop.h"

#include "platform/desktop/SdlDesktop.h"

#include <SDL2/SDL.h>
#include <SDL2/SDL_syswm.h>
#include <wayland-client-core.h>

namespace Platform {
namespace {

wl_proxy* TopLevelOf(SDL_Window* window) {
    SDL_SysWMinfo info{};
    SDL_VERSION(&info.version);
    const bool isWayland =
        window && SDL_GetWindowWMInfo(window, &info) && info.subsystem == SDL_SYSWM_WAYLAND;
    return isWayland ? reinterpret_cast<wl_proxy*>(info.info.wl.xdg_toplevel) : nullptr;
}

} // namespace

void PlaceAboveMainWindow(SDL_Window* window) {
    constexpr uint32_t SetParent = 1; // the second request of the protocol's "xdg_toplevel"
    wl_proxy *child = TopLevelOf(window), *parent = TopLevelOf(SharedSdlWindow());
    if (child && parent) wl_proxy_marshal(child, SetParent, parent);
}

} // namespace Platform
