/*
 * Keeps the one main window and turns differences between wishes into requests to the desktop.
 * `OpenWindow` connects and makes the window hidden; `RevealWindow` shows it and asks for what
 * creation could not give. After that `SetWindowWish` swaps the new wish into `asked` and applies
 * what changed, while `ReadWindowPlace` fills `reported` with what the desktop really did and
 * corrects `asked` where the desktop changed the size state. `CloseWindow` undoes all this and
 * ends the connection.
 */
#include "platform/desktop/Window.h"

#include "platform/desktop/SdlDesktop.h"
#include "platform/desktop/TextView.h"
#include "platform/desktop/WaylandDesktop.h"
#include "platform/desktop/WindowEvents.h"
#include "platform/desktop/X11Desktop.h"

#include <SDL2/SDL.h>

#include <memory>
#include <optional>
#include <string>
#include <utility>

namespace Platform {
namespace {

using Size = WindowWish::Size;

SDL_Window* window = nullptr;
WindowWish asked;     // what we last asked the desktop for
WindowPlace reported; // what the desktop last reported
bool revealed = false, lentToOpenGl = false;

struct Position {
    int left = 0, top = 0;
};
// Waits here until a window is created or `PlaceWindow` can use it; both then clear it.
std::optional<Position> wantedPosition;

std::string refusal;

// Kept so that a window made anew for OpenGL gets the same icon.
std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)> icon(nullptr, SDL_FreeSurface);

void ApplyStyle(const WindowWish& before) {
    if (asked.frame != before.frame) SDL_SetWindowBordered(window, SDL_bool(asked.frame));
    if (asked.frame != before.frame || asked.minimizeBox != before.minimizeBox ||
        asked.maximizeBox != before.maximizeBox)
        SetFrameButtons(asked.frame, asked.minimizeBox, asked.maximizeBox);
}

// Asks for the window's size, then corrects SDL: it believes that the window has this size even if the
// desktop refused it.
void ApplyLengths() {
    SDL_SetWindowSize(window, asked.width, asked.height);
    CorrectPlaceOnX11();
    CorrectSizeOnWayland();
}

bool CoversDisplay(Size size) { return size == Size::FullScreen || size == Size::ChangedMode; }

// Each step needs the one before. Format and refresh rate stay 0 in the wish, which leaves them to
// the desktop's mode. SDL picks no mode smaller than the wish: 800 x 600 becomes 1024 x 768 if
// that is the next larger one, and fails if all are smaller.
bool ChangeDisplayMode() {
    const SDL_DisplayMode wanted{.w = asked.width, .h = asked.height};
    SDL_DisplayMode closest{};
    return SDL_GetClosestDisplayMode(SDL_GetWindowDisplayIndex(window), &wanted, &closest) &&
           SDL_SetWindowDisplayMode(window, &closest) == 0 &&
           SDL_SetWindowFullscreen(window, SDL_WINDOW_FULLSCREEN) == 0;
}

// If the display refuses the mode, the window covers it at its present resolution.
void ApplySize() {
    if (asked.size == Size::ChangedMode && ChangeDisplayMode()) return;
    if (AskX11ForSize(asked.size)) return;
    if (CoversDisplay(asked.size))
        SDL_SetWindowFullscreen(window, SDL_WINDOW_FULLSCREEN_DESKTOP);
    else if (asked.size == Size::Maximized)
        SDL_MaximizeWindow(window);
    else
        SDL_RestoreWindow(window);
}

void ApplyChanges(const WindowWish& before) {
    const bool covers = CoversDisplay(asked.size);
    const bool otherLengths = asked.width != before.width || asked.height != before.height;
    if (asked.alwaysOnTop != before.alwaysOnTop) SetAboveOthers(asked.alwaysOnTop);
    // Full screen must end before the style changes below, since a full-screen window doesn't take
    // them.
    if (!covers && CoversDisplay(before.size)) SDL_SetWindowFullscreen(window, 0);
    if (asked.resizable != before.resizable) SDL_SetWindowResizable(window, SDL_bool(asked.resizable));
    if (covers) { // the frame of a full-screen window is invisible and can't be changed
        // Keeping the old values leaves the difference open. If the frame is wished away in full
        // screen, `asked.frame` stays true, so the next wish for a normal window still differs and
        // `ApplyStyle` removes the frame.
        asked.frame = before.frame;
        asked.minimizeBox = before.minimizeBox;
        asked.maximizeBox = before.maximizeBox;
    } else {
        ApplyStyle(before);
    }
    // New lengths alone matter here only for a changed mode: going from 640 x 480 to 800 x 600
    // needs another display mode. In plain full screen they wait until the window is normal again.
    if (asked.size != before.size || (asked.size == Size::ChangedMode && otherLengths)) ApplySize();
    // At a change of style SDL asks for the size that it knows, which can still be that of full screen.
    const bool otherStyle = asked.frame != before.frame || asked.resizable != before.resizable;
    if (asked.size == Size::Normal && (asked.size != before.size || otherLengths || otherStyle))
        ApplyLengths();
}

Size ReportedSize(Uint32 flags) {
    // This flag contains the bit of `SDL_WINDOW_FULLSCREEN`, so all its bits are compared, and
    // before the single bit is tested. In the other order each full-screen window would count as a
    // changed mode.
    if ((flags & SDL_WINDOW_FULLSCREEN_DESKTOP) == SDL_WINDOW_FULLSCREEN_DESKTOP) return Size::FullScreen;
    if (flags & SDL_WINDOW_FULLSCREEN) return Size::ChangedMode;
    if (IsX11()) return SizeReportedByX11();
    return flags & SDL_WINDOW_MAXIMIZED ? Size::Maximized : Size::Normal;
}

// On failure the old window stays.
bool CreateHiddenWindow(const std::string& title, Uint32 flags) {
    if (asked.resizable) flags |= SDL_WINDOW_RESIZABLE;
    if (!asked.frame) flags |= SDL_WINDOW_BORDERLESS;
    if (asked.toolWindow) flags |= SDL_WINDOW_UTILITY;
    const int left = wantedPosition ? wantedPosition->left : int(SDL_WINDOWPOS_CENTERED);
    const int top = wantedPosition ? wantedPosition->top : int(SDL_WINDOWPOS_CENTERED);
    SDL_Window* made =
        SDL_CreateWindow(title.c_str(), left, top, asked.width, asked.height, flags | SDL_WINDOW_HIDDEN);
    if (!made) return false;
    window = made;
    revealed = false;
    wantedPosition.reset();
    if (icon) SDL_SetWindowIcon(window, icon.get());
    // Starts again from normal size. If the hidden window reads as normal too, `ReadWindowPlace`
    // sees no change and leaves a wish such as `FullScreen` in `asked` for `RevealWindow`.
    reported = {};
    ReadWindowPlace();
    return true;
}

const char* Variable(const char* name) {
    const char* value = SDL_getenv(name);
    return value ? value : "";
}

// If no desktop answers, SDL falls back to a driver that shows nothing.
bool IsHeadlessUnasked() { return IsDesktopHeadless() && !*Variable("SDL_VIDEODRIVER"); }

} // namespace

bool ConnectToDesktop() {
    if (SDL_WasInit(SDL_INIT_VIDEO)) return true;
    SDL_SetHint(SDL_HINT_QUIT_ON_LAST_WINDOW_CLOSE, "0"); // the window's own close event is enough
    SDL_SetHint(SDL_HINT_JOYSTICK_ALLOW_BACKGROUND_EVENTS, "1");
    SDL_SetHint(SDL_HINT_IME_SHOW_UI, "1");
    SDL_SetHint(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1");
    SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0");
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) return false;
    if (IsHeadlessUnasked()) {
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
        // Set after the shutdown, so that this is the message which `OpenWindow` copies.
        SDL_SetError("No display answers: DISPLAY=%s WAYLAND_DISPLAY=%s", Variable("DISPLAY"),
                     Variable("WAYLAND_DISPLAY"));
        return false;
    }
    if (IsX11()) SurviveX11Errors();
    if (TakesPlainPixels()) SDL_SetHint(SDL_HINT_FRAMEBUFFER_ACCELERATION, "0"); // SDL would use OpenGL
    SDL_EventState(SDL_SYSWMEVENT, SDL_ENABLE); // on X11 some window changes cause no other event
    SDL_StopTextInput(); // SDL starts it at once, and it would take keys away from the game
    return true;
}

bool IsDesktopHeadless() {
    const char* driver = SDL_GetCurrentVideoDriver();
    return driver && (SDL_strcmp(driver, "offscreen") == 0 || SDL_strcmp(driver, "dummy") == 0);
}

bool TakesPlainPixels() { return IsX11() || IsDesktopHeadless(); }

SDL_Window* SharedSdlWindow() { return window; }

bool OpenWindow(std::string_view title, const WindowWish& wish) {
    if (window) return false;
    asked = wish;
    const bool opened = ConnectToDesktop() && CreateHiddenWindow(std::string(title), 0);
    refusal = opened ? "" : SDL_GetError();
    return opened;
}

const std::string& WhyNoWindow() { return refusal; }

void RevealWindow() {
    if (!window || std::exchange(revealed, true)) return;
    if (!lentToOpenGl) OpenPresenter();
    SetFrameButtons(asked.frame, asked.minimizeBox, asked.maximizeBox);
    SDL_ShowWindow(window);
    SDL_RaiseWindow(window);
    // Describes the window as it was created: lengths, frame and resizing are already as wished,
    // but it is neither enlarged nor on top. So `ApplyChanges` asks just for a wished size state
    // and for staying on top.
    WindowWish made = asked;
    made.size = Size::Normal;
    made.alwaysOnTop = false;
    ApplyChanges(made);
    PlaceWindow();
    PostWindowEvent({.kind = WindowEvent::Kind::FrameChanged}); // also when there turns out to be none
}

// SDL decides at a window's creation whether OpenGL may draw into it, so the window may have to be made anew.
// Usually it hasn't been shown yet.
SDL_Window* LendWindowToOpenGl() {
    ClosePresenter();
    if (!(SDL_GetWindowFlags(window) & SDL_WINDOW_OPENGL)) {
        SDL_Window* old = window;
        // The new window shall appear where the old one was, unless a move is already waiting.
        if (const WindowPlace place = GetWindowPlace(); !wantedPosition) MoveWindow(place.left, place.top);
        if (!CreateHiddenWindow(SDL_GetWindowTitle(old), SDL_WINDOW_OPENGL)) return nullptr;
        // Destroyed only once its successor exists; if creation fails, `window` still points to
        // the old one.
        SDL_DestroyWindow(old);
    }
    lentToOpenGl = true;
    return window;
}

void TakeWindowBack() { lentToOpenGl = false; }
bool IsWindowLent() { return lentToOpenGl; }

// Goes from the users of the connection to the connection itself: the presenter before its window,
// and SDL's video part last. This also ends a connection that was made without a window, as
// `ClaimInstance` may do.
void CloseWindow() {
    CloseTextView(); // the end of the connection would destroy its window
    if (window) {
        ClosePresenter();
        SDL_DestroyWindow(window);
        window = nullptr;
    }
    revealed = false;
    reported = {};
    icon.reset();
    wantedPosition.reset();
    ForgetWindowEvents();
    ForgetPads();
    if (SDL_WasInit(SDL_INIT_VIDEO)) SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

bool IsWindowOpen() { return window != nullptr; }

uint32_t MainWindowId() { return window ? SDL_GetWindowID(window) : 0; }

void SetWindowWish(const WindowWish& wish) {
    if (!window) return;
    // Applies the wish from the opening first, so that the comparison below starts from a window
    // that is already shown.
    RevealWindow();
    const WindowWish before = std::exchange(asked, wish);
    if (asked != before) ApplyChanges(before);
}

void MoveWindow(int left, int top) { wantedPosition = {left, top}; }

void PlaceWindow() {
    // A maximised or full-screen window keeps the position waiting for its return to normal size.
    if (!window || !wantedPosition || asked.size != Size::Normal) return;
    SDL_SetWindowPosition(window, wantedPosition->left, wantedPosition->top);
    CorrectPlaceOnX11();
    wantedPosition.reset();
}

void ReadWindowPlace() {
    if (!window) return;
    WindowPlace now;
    SDL_GetWindowPosition(window, &now.left, &now.top);
    SDL_GetWindowSize(window, &now.width, &now.height);
    SDL_GetWindowBordersSize(window, &now.frameTop, &now.frameLeft, &now.frameBottom, &now.frameRight);
    const Uint32 flags = SDL_GetWindowFlags(window);
    now.minimized = flags & SDL_WINDOW_MINIMIZED;
    now.size = ReportedSize(flags);
    // Follows only a change in the reports, so a request that the desktop hasn't answered yet
    // isn't lost. If the player maximises the window, `asked.size` becomes `Maximized`, and a
    // later wish for `Normal` counts as a difference and restores it.
    if (now.size != reported.size) asked.size = now.size;
    reported = now;
}

WindowPlace GetWindowPlace() {
    WindowPlace place = reported;
    // With 640 x 480 asked, a report of 800 x 600 gives false, and so does any maximised or
    // full-screen window, even a wished one.
    place.asWished =
        !window || (place.size == Size::Normal && place.width == asked.width && place.height == asked.height);
    return place;
}

void SetWindowTitle(std::string_view title) {
    if (window) SDL_SetWindowTitle(window, std::string(title).c_str());
}

void SetWindowIcon(const uint32_t* argb, int width, int height) {
    if (!window || !argb || width <= 0 || height <= 0) return;
    // This surface only borrows the caller's pixels, at 4 bytes each: a row of 32 takes 128 bytes.
    // The duplicate below owns its pixels, so the caller may free the picture afterwards.
    const std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)> surface(
        SDL_CreateRGBSurfaceWithFormatFrom(const_cast<uint32_t*>(argb), width, height, 32, width * 4,
                                           SDL_PIXELFORMAT_ARGB8888),
        SDL_FreeSurface);
    icon.reset(surface ? SDL_DuplicateSurface(surface.get()) : nullptr);
    if (icon) SDL_SetWindowIcon(window, icon.get());
}

void RemoveWindowIcon() {
    // Without its copy here, a window made anew doesn't get the old icon back.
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
