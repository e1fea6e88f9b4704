#include "platform/desktop/X11Desktop.h"

#include "platform/desktop/SdlDesktop.h"

#include <SDL2/SDL.h>
#include <SDL2/SDL_syswm.h>
#include <X11/Xatom.h>
#include <X11/Xlib.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <memory>
#include <span>

namespace Platform {
namespace {

struct NativeWindow {
    ::Display* display = nullptr;
    ::Window window = 0;

    Atom Named(const char* name) const { return XInternAtom(display, name, False); }

    void SetProperty(const char* name, Atom type, std::span<const long> values) const {
        XChangeProperty(display, window, Named(name), type, 32, PropModeReplace,
                        reinterpret_cast<const unsigned char*>(values.data()), int(values.size()));
        XFlush(display);
    }

    void AskForState(bool on, const char* name, const char* second = nullptr) const {
        XEvent request{.xclient = {.type = ClientMessage,
                                   .window = window,
                                   .message_type = Named("_NET_WM_STATE"),
                                   .format = 32,
                                   .data = {.l = {on, long(Named(name)), second ? long(Named(second)) : 0}}}};
        XSendEvent(display, DefaultRootWindow(display), False,
                   SubstructureNotifyMask | SubstructureRedirectMask, &request);
        XFlush(display);
    }
};

constexpr const char *FullScreenState = "_NET_WM_STATE_FULLSCREEN",
                     *WidestState = "_NET_WM_STATE_MAXIMIZED_HORZ",
                     *HighestState = "_NET_WM_STATE_MAXIMIZED_VERT";

std::optional<NativeWindow> MainNativeWindow() {
    SDL_SysWMinfo info{};
    SDL_VERSION(&info.version);
    if (!IsX11() || !SharedSdlWindow() || !SDL_GetWindowWMInfo(SharedSdlWindow(), &info)) return std::nullopt;
    return NativeWindow{info.info.x11.display, info.info.x11.window};
}

// Prints the error and goes on. An OpenGL driver that fails to load causes such errors, sometimes later.
int ReportError(::Display* display, XErrorEvent* error) {
    char text[256] = {};
    XGetErrorText(display, error->error_code, text, sizeof text);
    std::fprintf(stderr, "X11: %s (request %d.%d)\n", text, error->request_code, error->minor_code);
    return 0;
}

} // namespace

bool IsX11() {
    const char* driver = SDL_GetCurrentVideoDriver();
    return driver && SDL_strcmp(driver, "x11") == 0;
}

void SurviveX11Errors() { XSetErrorHandler(ReportError); }

// Needs a connection of its own, because there is no window yet.
std::optional<int> DesktopDpi() {
    constexpr int Least = 48, Most = 960;
    ::Display* display = IsX11() ? XOpenDisplay(nullptr) : nullptr;
    if (!display) return std::nullopt;
    const char* resources = XResourceManagerString(display);
    const char* entry = resources ? SDL_strstr(resources, "Xft.dpi:") : nullptr;
    const long dpi = entry ? std::strtol(SDL_strchr(entry, ':') + 1, nullptr, 10) : 0;
    XCloseDisplay(display);
    return dpi >= Least && dpi <= Most ? std::optional(int(dpi)) : std::nullopt;
}

void SetFrameButtons(bool frame, bool minimizeBox, bool maximizeBox) {
    enum : long { NamesFunctions = 1, NamesDecorations = 2 };
    enum : long { Resize = 2, Move = 4, Minimize = 8, Maximize = 16, Close = 32 };
    const auto native = MainNativeWindow();
    if (!native) return;
    const long functions =
        Resize | Move | Close | (minimizeBox ? Minimize : 0L) | (maximizeBox ? Maximize : 0L);
    const long hints[5] = {NamesDecorations | (frame ? NamesFunctions : 0L), functions, frame};
    native->SetProperty("_MOTIF_WM_HINTS", native->Named("_MOTIF_WM_HINTS"), hints);
}

void SetAboveOthers(bool above) {
    if (const auto native = MainNativeWindow()) native->AskForState(above, "_NET_WM_STATE_ABOVE");
}

// Asks the desktop directly: SDL would end the full screen of a minimised window, and do nothing if the
// desktop has changed the state itself.
bool AskX11ForSize(WindowWish::Size size) {
    const auto native = MainNativeWindow();
    if (!native) return false;
    const bool covers = size == WindowWish::Size::FullScreen;
    if (!covers) native->AskForState(size == WindowWish::Size::Maximized, WidestState, HighestState);
    native->AskForState(covers, FullScreenState);
    return true;
}

WindowWish::Size SizeReportedByX11() {
    const auto native = MainNativeWindow();
    if (!native) return WindowWish::Size::Normal;
    constexpr long MostStates = 64;
    Atom type = 0;
    int format = 0;
    unsigned long count = 0, rest = 0;
    unsigned char* data = nullptr;
    XGetWindowProperty(native->display, native->window, native->Named("_NET_WM_STATE"), 0, MostStates, False,
                       XA_ATOM, &type, &format, &count, &rest, &data);
    const std::unique_ptr<unsigned char, decltype(&XFree)> owner(data, XFree);
    const std::span states(reinterpret_cast<const Atom*>(data), type == XA_ATOM ? count : 0);
    const auto has = [&](const char* name) {
        return std::ranges::find(states, native->Named(name)) != states.end();
    };
    if (has(FullScreenState)) return WindowWish::Size::FullScreen;
    return has(WidestState) && has(HighestState) ? WindowWish::Size::Maximized : WindowWish::Size::Normal;
}

void CorrectPlaceOnX11() {
    constexpr int MostReports = 5; // the desktop may change the window again while SDL is told
    const auto native = MainNativeWindow();
    for (int reports = 0; native && reports < MostReports; ++reports) {
        SDL_Rect known{}, real{};
        SDL_GetWindowPosition(SharedSdlWindow(), &known.x, &known.y);
        SDL_GetWindowSize(SharedSdlWindow(), &known.w, &known.h);
        XWindowAttributes attributes{};
        ::Window child = 0;
        XGetWindowAttributes(native->display, native->window, &attributes);
        XTranslateCoordinates(native->display, native->window, attributes.root, 0, 0, &real.x, &real.y,
                              &child);
        real.w = attributes.width, real.h = attributes.height;
        if (SDL_RectEquals(&known, &real)) return;
        for (const int change : {1, 0}) { // SDL ignores a report that equals the last one
            XEvent report{.xconfigure = {.type = ConfigureNotify,
                                         .event = native->window,
                                         .window = native->window,
                                         .x = real.x + change,
                                         .y = real.y,
                                         .width = real.w + change,
                                         .height = real.h}};
            XSendEvent(native->display, native->window, False, NoEventMask, &report);
        }
        XSync(native->display, False);
        SDL_PumpEvents();
    }
}

void SetBypassCompositor(bool bypass) {
    const long value[] = {bypass};
    if (const auto native = MainNativeWindow())
        native->SetProperty("_NET_WM_BYPASS_COMPOSITOR", XA_CARDINAL, value);
}

void ForgetIcon() {
    const auto native = MainNativeWindow();
    if (native) XDeleteProperty(native->display, native->window, native->Named("_NET_WM_ICON"));
}

std::vector<int> HeldKernelKeys() {
    constexpr int FirstKey = 8; // X11 adds this to the kernel's numbers
    char bits[32] = {};
    if (const auto native = MainNativeWindow()) XQueryKeymap(native->display, bits);
    std::vector<int> keys;
    for (int key = FirstKey; key < 256; ++key)
        if (bits[key / 8] >> key % 8 & 1) keys.push_back(key - FirstKey);
    return keys;
}

} // namespace Platform
