#include "platform/desktop/WindowEvents.h"

#include "platform/desktop/SdlDesktop.h"

#include <SDL2/SDL.h>

#include <algorithm>
#include <cmath>
#include <deque>
#include <mutex>

namespace Platform {
namespace {

using Kind = WindowEvent::Kind;

std::mutex waitingLock;
std::deque<WindowEvent> waiting;

void Add(WindowEvent event) {
    std::lock_guard guard(waitingLock);
    waiting.push_back(std::move(event));
}
void Add(Kind kind) { Add({.kind = kind}); }

// No event reports that the player let go of the frame. So a resize counts as ended when the size has not
// changed for this long and the left mouse button is up.
constexpr Uint64 RestMilliseconds = 200;
Uint64 resizeTime = 0; // time of the last change; 0 when no resize is going on

std::array<int, 4> FrameOf(const WindowPlace& place) {
    return {place.frameLeft, place.frameTop, place.frameRight, place.frameBottom};
}

// Compares the window's old and new place, because some changes cause no event.
void ReportPlace() {
    const WindowPlace before = GetWindowPlace();
    ReadWindowPlace();
    const WindowPlace now = GetWindowPlace();
    const bool otherSize = now.size != before.size;
    if (otherSize) Add({.kind = Kind::SizeChanged, .size = now.size});
    if (FrameOf(now) != FrameOf(before)) Add(Kind::FrameChanged);
    // Asked for a size too soon after full screen, some desktops first answer with the full-screen size. So
    // leaving full screen counts as a resize too.
    if (otherSize || now.width != before.width || now.height != before.height)
        resizeTime = std::max<Uint64>(SDL_GetTicks64(), 1);
}

void ReportRest() {
    if (resizeTime == 0 || SDL_GetTicks64() - resizeTime < RestMilliseconds) return;
    int x = 0, y = 0;
    if (SDL_GetGlobalMouseState(&x, &y) & SDL_BUTTON_LMASK) return;
    resizeTime = 0;
    Add(Kind::ResizeEnded);
}

void AddWindowEvent(const SDL_WindowEvent& event) {
    switch (event.event) {
    case SDL_WINDOWEVENT_CLOSE: Add(Kind::CloseAsked); break;
    case SDL_WINDOWEVENT_FOCUS_GAINED: Add(Kind::Activated); break;
    case SDL_WINDOWEVENT_FOCUS_LOST: Add(Kind::Deactivated); break;
    case SDL_WINDOWEVENT_EXPOSED: Add(Kind::Exposed); break;
    }
}

int ControlCharacter(const SDL_Keysym& key) {
    switch (key.sym) {
    case SDLK_BACKSPACE:
    case SDLK_TAB:
    case SDLK_RETURN:
    case SDLK_ESCAPE: return key.sym; // SDL uses the character itself as the key's symbol
    case SDLK_KP_ENTER: return SDLK_RETURN;
    }
    const bool control = key.mod & KMOD_CTRL && !(key.mod & KMOD_ALT);
    return control && key.sym >= SDLK_a && key.sym <= SDLK_z ? key.sym - SDLK_a + 1 : 0;
}

bool KeypadTypes(Uint16 modifiers) { return bool(modifiers & KMOD_NUM) != bool(modifiers & KMOD_SHIFT); }

void AddComposition(const char* text, int cursor, int selected) {
    Add({.kind = Kind::Composition, .text = text ? text : "", .cursor = cursor, .selected = selected});
}

std::vector<TouchPoint> fingers;

void AddTouch(const SDL_TouchFingerEvent& event) {
    const auto known = std::find_if(fingers.begin(), fingers.end(),
                                    [&](const TouchPoint& finger) { return finger.id == event.fingerId; });
    if (event.type == SDL_FINGERUP) {
        if (known != fingers.end()) fingers.erase(known);
    } else {
        int width = 0, height = 0;
        if (SharedSdlWindow()) SDL_GetWindowSize(SharedSdlWindow(), &width, &height);
        const TouchPoint point{event.fingerId, int(event.x * float(width)), int(event.y * float(height))};
        if (known != fingers.end())
            *known = point;
        else
            fingers.push_back(point);
    }
    Add({.kind = Kind::Touched, .touches = fingers});
}

// The program may have other windows, which watch their own events.
bool BelongsElsewhere(const SDL_Event& event) {
    const auto isOther = [](Uint32 id) { return id != 0 && id != MainWindowId(); };
    switch (event.type) {
    case SDL_WINDOWEVENT: return isOther(event.window.windowID);
    case SDL_KEYDOWN: return isOther(event.key.windowID);
    case SDL_TEXTINPUT: return isOther(event.text.windowID);
    case SDL_TEXTEDITING: return isOther(event.edit.windowID);
    case SDL_MOUSEBUTTONDOWN: return isOther(event.button.windowID);
    case SDL_MOUSEWHEEL: return isOther(event.wheel.windowID);
    }
    return false;
}

uint32_t dialogWindow = 0;

void AddEvent(SDL_Event& event) {
    if (event.type == SDL_KEYDOWN && dialogWindow != 0 && event.key.windowID == dialogWindow)
        PressTextViewKey(event.key.keysym.sym);
    if (BelongsElsewhere(event)) return;
    switch (event.type) {
    case SDL_QUIT: Add(Kind::CloseAsked); break; // the session ends, or a signal asks
    case SDL_WINDOWEVENT: AddWindowEvent(event.window); break;
    case SDL_DISPLAYEVENT: Add(Kind::DisplaysChanged); break;
    case SDL_KEYDOWN:
        Add({.kind = Kind::KeyDown,
             .key = KeyCodeOfScancode(event.key.keysym.scancode),
             .character = ControlCharacter(event.key.keysym),
             .repeated = event.key.repeat != 0,
             .keypadTypes = KeypadTypes(event.key.keysym.mod)});
        break;
    case SDL_TEXTINPUT: Add({.kind = Kind::Text, .text = event.text.text}); break;
    case SDL_TEXTEDITING: AddComposition(event.edit.text, event.edit.start, event.edit.length); break;
    case SDL_TEXTEDITING_EXT:
        AddComposition(event.editExt.text, event.editExt.start, event.editExt.length);
        SDL_free(event.editExt.text);
        break;
    case SDL_MOUSEBUTTONDOWN:
        Add({.kind = Kind::MouseDown, .button = PlaceOfMouseButton(event.button.button)});
        break;
    case SDL_MOUSEWHEEL:
        Add({.kind = Kind::Wheel,
             .x = int(std::lround(event.wheel.preciseX * WheelNotch)),
             .y = int(std::lround(event.wheel.preciseY * WheelNotch))});
        break;
    case SDL_JOYBUTTONDOWN:
    case SDL_CONTROLLERBUTTONDOWN:
        if (const auto pressed = PressedPadButton(event))
            Add({.kind = Kind::PadButtonDown, .button = pressed->place, .number = pressed->pad});
        break;
    case SDL_JOYDEVICEADDED:
    case SDL_JOYDEVICEREMOVED: Add(Kind::DevicesChanged); break;
    case SDL_FINGERDOWN:
    case SDL_FINGERMOTION:
    case SDL_FINGERUP: AddTouch(event.tfinger); break;
    }
}

std::optional<WindowEvent> TakeWaiting() {
    std::lock_guard guard(waitingLock);
    if (waiting.empty()) return std::nullopt;
    std::optional<WindowEvent> event = std::move(waiting.front());
    waiting.pop_front();
    return event;
}

} // namespace

std::optional<WindowEvent> TakeWindowEvent() {
    RevealWindow();
    PlaceWindow();
    if (auto event = TakeWaiting()) return event;
    if (!SDL_WasInit(SDL_INIT_EVENTS)) return std::nullopt;
    SDL_Event event;
    bool anyNews = false;
    for (; SDL_PollEvent(&event); anyNews = true) AddEvent(event);
    if (anyNews) ReportPlace(); // only then, because it asks the desktop
    ReportRest();
    return TakeWaiting();
}

void CollectWindowEvents() {
    if (SDL_WasInit(SDL_INIT_VIDEO)) SDL_PumpEvents();
}

void PostWindowEvent(WindowEvent event) { Add(std::move(event)); }

void SetDialogWindow(uint32_t id) { dialogWindow = id; }

void ForgetWindowEvents() {
    std::lock_guard guard(waitingLock);
    waiting.clear();
    fingers.clear();
    resizeTime = 0;
}

} // namespace Platform
