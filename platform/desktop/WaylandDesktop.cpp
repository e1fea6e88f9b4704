#include "platform/desktop/WaylandDesktop.h"

#include "platform/desktop/SdlDesktop.h"
#include "platform/system/LateFunction.h"

#include <SDL2/SDL.h>
#include <SDL2/SDL_syswm.h>
#include <wayland-client-core.h>

#include <cmath>

namespace Platform {
namespace {

constexpr const char* Client = "libwayland-client.so.0"; // SDL has loaded it
LATE_FUNCTION(Client, wl_proxy_marshal);
LATE_FUNCTION(Client, wl_display_roundtrip);

enum TopLevelRequest : uint32_t { SetParent = 1, UnsetMaximized = 10 }; // from the "xdg_toplevel" protocol

struct TopLevel {
    wl_proxy* proxy = nullptr; // null for a window that is not on Wayland, or not shown
    wl_display* display = nullptr;
};

TopLevel TopLevelOf(SDL_Window* window) {
    SDL_SysWMinfo info{};
    SDL_VERSION(&info.version);
    if (!window || !SDL_GetWindowWMInfo(window, &info) || info.subsystem != SDL_SYSWM_WAYLAND) return {};
    return {reinterpret_cast<wl_proxy*>(info.info.wl.xdg_toplevel), info.info.wl.display};
}

// The desktop answers this request with the size that the window shall have, whether it was maximised or not.
void AskForSize(const TopLevel& window) {
    wl_proxy_marshal(window.proxy, UnsetMaximized);
    // The answer may take two round trips.
    for (int i = 0; i < 2; ++i) wl_display_roundtrip(window.display);
}

} // namespace

bool IsWayland() {
    const char* driver = SDL_GetCurrentVideoDriver();
    return driver && SDL_strcmp(driver, "wayland") == 0;
}

std::optional<int> DpiOnWayland(int display) {
    constexpr int FirstPatchOnSdl3 = 50; // such an SDL2 stands on SDL3, which counts in pixels
    SDL_version version{};
    SDL_GetVersion(&version);
    const bool countsPixels = IsWayland() && version.patch >= FirstPatchOnSdl3;
    float dpi = 0;
    if (!countsPixels || SDL_GetDisplayDPI(display, &dpi, nullptr, nullptr) != 0) return std::nullopt;
    return int(std::lround(dpi));
}

void CorrectSizeOnWayland() {
    SDL_Window* window = SharedSdlWindow();
    const TopLevel topLevel = TopLevelOf(window);
    if (!topLevel.proxy) return;

    SDL_Point size{}, drawn{};
    SDL_GetWindowSize(window, &size.x, &size.y);
    SDL_GetWindowSizeInPixels(window, &drawn.x, &drawn.y);
    // If SDL draws the frame itself, it draws in the tile's size but still reports the size that it asked
    // for.
    if (size.x != drawn.x || size.y != drawn.y) return SDL_SetWindowSize(window, drawn.x, drawn.y);

    // SDL accepts the desktop's size for a window of fixed size only when the window is tiled.
    const bool resizable = SDL_GetWindowFlags(window) & SDL_WINDOW_RESIZABLE;
    SDL_SetWindowResizable(window, SDL_FALSE);
    AskForSize(topLevel);
    SDL_SetWindowResizable(window, SDL_bool(resizable));
}

void PlaceAboveMainWindow(SDL_Window* window) {
    const TopLevel child = TopLevelOf(window), parent = TopLevelOf(SharedSdlWindow());
    if (child.proxy && parent.proxy) wl_proxy_marshal(child.proxy, SetParent, parent.proxy);
}

} // namespace Platform
