#include "platform/desktop/Window.h"

#include "platform/desktop/SdlDesktop.h"
#include "platform/desktop/TextView.h"
#include "platform/desktop/X11Desktop.h"

#include <SDL2/SDL.h>

#include <memory>
#include <optional>
#include <string>
#include <utility>

namespace Platform {
namespace {

SDL_Window* window = nullptr;
WindowWish wanted, applied;
bool revealed = false, lentToOpenGl = false;

struct Position {
    int left = 0, top = 0;
};
std::optional<Position> wantedPosition;

std::string refusal;

std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)> icon(nullptr, SDL_FreeSurface);

void ApplyStyle(const WindowWish& before) {
    if (wanted.frame != before.frame) SDL_SetWindowBordered(window, SDL_bool(wanted.frame));
    if (wanted.resizable != before.resizable) SDL_SetWindowResizable(window, SDL_bool(wanted.resizable));
    if (wanted.frame != before.frame || wanted.minimizeBox != before.minimizeBox ||
        wanted.maximizeBox != before.maximizeBox)
        SetFrameButtons(wanted.frame, wanted.minimizeBox, wanted.maximizeBox);
}

void ApplySize(const WindowWish& before) {
    const bool changed = wanted.size != before.size;
    if (changed && wanted.size == WindowWish::Size::Maximized) SDL_MaximizeWindow(window);
    if (wanted.size != WindowWish::Size::Normal) return;
    if (changed) SDL_RestoreWindow(window);
    if (changed || wanted.width != before.width || wanted.height != before.height)
        SDL_SetWindowSize(window, wanted.width, wanted.height);
}

bool CoversDisplay(const WindowWish& wish) {
    return wish.size == WindowWish::Size::FullScreen || wish.size == WindowWish::Size::ChangedMode;
}

bool ChangeDisplayMode() {
    const SDL_DisplayMode asked{.w = wanted.width, .h = wanted.height};
    SDL_DisplayMode closest{};
    return SDL_GetClosestDisplayMode(SDL_GetWindowDisplayIndex(window), &asked, &closest) &&
           SDL_SetWindowDisplayMode(window, &closest) == 0 &&
           SDL_SetWindowFullscreen(window, SDL_WINDOW_FULLSCREEN) == 0;
}

// A display that refuses the mode is covered as it is.
void CoverDisplay(const WindowWish& before) {
    const bool changesMode = wanted.size == WindowWish::Size::ChangedMode;
    const bool sameSize = wanted.width == before.width && wanted.height == before.height;
    if (wanted.size == before.size && (!changesMode || sameSize)) return;
    if (!changesMode || !ChangeDisplayMode()) SDL_SetWindowFullscreen(window, SDL_WINDOW_FULLSCREEN_DESKTOP);
}

void ApplyChanges() {
    const WindowWish before = std::exchange(applied, wanted);
    if (wanted.alwaysOnTop != before.alwaysOnTop) SetAboveOthers(wanted.alwaysOnTop);
    if (CoversDisplay(wanted)) { // its style doesn't show, and can't be changed
        applied.frame = before.frame;
        applied.minimizeBox = before.minimizeBox;
        applied.maximizeBox = before.maximizeBox;
        applied.resizable = before.resizable;
        return CoverDisplay(before);
    }
    if (CoversDisplay(before)) SDL_SetWindowFullscreen(window, 0);
    ApplyStyle(before);
    ApplySize(before);
}

// On failure the window that was there stays.
bool CreateHiddenWindow(const std::string& title, Uint32 flags) {
    if (wanted.resizable) flags |= SDL_WINDOW_RESIZABLE;
    if (!wanted.frame) flags |= SDL_WINDOW_BORDERLESS;
    if (wanted.toolWindow) flags |= SDL_WINDOW_UTILITY;
    const int left = wantedPosition ? wantedPosition->left : int(SDL_WINDOWPOS_CENTERED);
    const int top = wantedPosition ? wantedPosition->top : int(SDL_WINDOWPOS_CENTERED);
    SDL_Window* made =
        SDL_CreateWindow(title.c_str(), left, top, wanted.width, wanted.height, flags | SDL_WINDOW_HIDDEN);
    if (!made) return false;
    window = made;
    revealed = false;
    wantedPosition.reset();
    applied = wanted;
    applied.size = WindowWish::Size::Normal;
    applied.alwaysOnTop = false;
    if (icon) SDL_SetWindowIcon(window, icon.get());
    return true;
}

const char* Variable(const char* name) {
    const char* value = SDL_getenv(name);
    return value ? value : "";
}

// Where no desktop answers, SDL takes a driver that shows nothing.
bool IsHeadlessUnasked() { return IsDesktopHeadless() && !*Variable("SDL_VIDEODRIVER"); }

} // namespace

bool ConnectToDesktop() {
    if (SDL_WasInit(SDL_INIT_VIDEO)) return true;
    SDL_SetHint(SDL_HINT_QUIT_ON_LAST_WINDOW_CLOSE, "0"); // the window's own event says it
    SDL_SetHint(SDL_HINT_JOYSTICK_ALLOW_BACKGROUND_EVENTS, "1");
    SDL_SetHint(SDL_HINT_IME_SHOW_UI, "1");
    SDL_SetHint(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1");
    SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0");
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) return false;
    if (IsHeadlessUnasked()) {
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
        SDL_SetError("No display answers: DISPLAY=%s WAYLAND_DISPLAY=%s", Variable("DISPLAY"),
                     Variable("WAYLAND_DISPLAY"));
        return false;
    }
    if (IsX11()) SurviveX11Errors();
    if (TakesPlainPixels()) SDL_SetHint(SDL_HINT_FRAMEBUFFER_ACCELERATION, "0"); // else OpenGL carries them
    SDL_StopTextInput(); // runs from the start otherwise, and takes keys away from the game
    return true;
}

bool IsDesktopHeadless() {
    const char* driver = SDL_GetCurrentVideoDriver();
    return driver && (SDL_strcmp(driver, "offscreen") == 0 || SDL_strcmp(driver, "dummy") == 0);
}

bool TakesPlainPixels() { return IsX11() || IsDesktopHeadless(); }

SDL_Window* SharedSdlWindow() { return window; }

void ApplyWindowWish() {
    if (!revealed) return RevealWindow();
    if (wanted != applied) ApplyChanges();
    if (wantedPosition && applied.size == WindowWish::Size::Normal) {
        SDL_SetWindowPosition(window, wantedPosition->left, wantedPosition->top);
        wantedPosition.reset();
    }
}

bool OpenWindow(std::string_view title, const WindowWish& wish) {
    if (window) return false;
    wanted = wish;
    const bool opened = ConnectToDesktop() && CreateHiddenWindow(std::string(title), 0);
    refusal = opened ? "" : SDL_GetError();
    return opened;
}

const std::string& WhyNoWindow() { return refusal; }

void RevealWindow() {
    if (!window || std::exchange(revealed, true)) return;
    if (!lentToOpenGl) OpenPresenter();
    SetFrameButtons(applied.frame, applied.minimizeBox, applied.maximizeBox);
    SDL_ShowWindow(window);
    SDL_RaiseWindow(window);
    ApplyWindowWish();
}

// SDL decides when it makes a window whether OpenGL may draw into it. Usually nobody has seen it yet.
SDL_Window* LendWindowToOpenGl() {
    ClosePresenter();
    if (!(SDL_GetWindowFlags(window) & SDL_WINDOW_OPENGL)) {
        SDL_Window* old = window;
        if (const WindowPlace place = GetWindowPlace(); !wantedPosition) MoveWindow(place.left, place.top);
        if (!CreateHiddenWindow(SDL_GetWindowTitle(old), SDL_WINDOW_OPENGL)) return nullptr;
        SDL_DestroyWindow(old);
    }
    lentToOpenGl = true;
    return window;
}

void TakeWindowBack() { lentToOpenGl = false; }
bool IsWindowLent() { return lentToOpenGl; }

void CloseWindow() {
    CloseTextView(); // it would go with the connection
    if (window) {
        ClosePresenter();
        SDL_DestroyWindow(window);
        window = nullptr;
    }
    revealed = false;
    icon.reset();
    wantedPosition.reset();
    ForgetWindowEvents();
    ForgetPads();
    if (SDL_WasInit(SDL_INIT_VIDEO)) SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

bool IsWindowOpen() { return window != nullptr; }

uint32_t MainWindowId() { return window ? SDL_GetWindowID(window) : 0; }

void SetWindowWish(const WindowWish& wish) { wanted = wish; }

void MoveWindow(int left, int top) { wantedPosition = {left, top}; }

WindowPlace GetWindowPlace() {
    WindowPlace place;
    if (!window) return place;
    SDL_GetWindowPosition(window, &place.left, &place.top);
    SDL_GetWindowSize(window, &place.width, &place.height);
    if (SDL_GetWindowBordersSize(window, &place.frameTop, &place.frameLeft, &place.frameBottom,
                                 &place.frameRight) != 0)
        place.frameTop = place.frameLeft = place.frameBottom = place.frameRight = 0;
    return place;
}

void SetWindowTitle(std::string_view title) {
    if (window) SDL_SetWindowTitle(window, std::string(title).c_str());
}

void SetWindowIcon(const uint32_t* argb, int width, int height) {
    if (!window || !argb || width <= 0 || height <= 0) return;
    const std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)> surface(
        SDL_CreateRGBSurfaceWithFormatFrom(const_cast<uint32_t*>(argb), width, height, 32, width * 4,
                                           SDL_PIXELFORMAT_ARGB8888),
        SDL_FreeSurface);
    icon.reset(surface ? SDL_DuplicateSurface(surface.get()) : nullptr);
    if (icon) SDL_SetWindowIcon(window, icon.get());
}

void RemoveWindowIcon() {
    icon.reset();
    ForgetIcon();
}

void RaiseWindow() {
    if (window) SDL_RaiseWindow(window);
}

void MinimizeWindow() {
    if (window) SDL_MinimizeWindow(window);
}

void AllowCompositing(bool allowed) { SetBypassCompositor(!allowed); }

void AllowScreenSaver(bool allowed) {
    if (!SDL_WasInit(SDL_INIT_VIDEO)) return;
    if (allowed)
        SDL_EnableScreenSaver();
    else
        SDL_DisableScreenSaver();
}

} // namespace Platform
