/*
 * Shows text in a second window and collects the player's answer. `OpenTextView` makes the
 * lettering, the window and an event watch, in this order. The watch may run on another thread, so
 * it only notes answers and the need to redraw in two atomics. `TakeTextViewAnswer` does that
 * drawing and hands the answer out, so it has to be called regularly; a new text is drawn at once.
 */
#include "platform/desktop/TextView.h"

#include "platform/desktop/Dialogs.h"
#include "platform/desktop/Lettering.h"
#include "platform/desktop/SdlDesktop.h"

#include <SDL2/SDL.h>

#include <algorithm>
#include <atomic>
#include <optional>
#include <utility>
#include <vector>

namespace Platform {
namespace {

constexpr int FontHeight = 13, FooterHeight = 26, ButtonWidth = 70, Margin = 4;

struct View {
    SDL_Window* window = nullptr;
    std::optional<Lettering> letters;
    TextViewStyle style;
    std::string text;
};
View view;
std::atomic<TextViewAnswer> answer = TextViewAnswer::None; // set by `WatchEvents`, maybe on another thread
std::atomic<bool> mustDraw = false;

// Raises the main window: the game may have paused while it was inactive, and must run to take the answer.
void Answer(TextViewAnswer given) {
    answer = given;
    if (SDL_Window* main = SharedSdlWindow()) SDL_RaiseWindow(main);
}

// In a window of 220 x 480 the button lies at left 146, top 457, and is 70 wide and 20 high.
SDL_Rect ButtonPlace(int width, int height) {
    return {width - ButtonWidth - Margin, height - FooterHeight + 3, ButtonWidth, FooterHeight - 6};
}

// The main window takes all events from the queue, so this window looks at its own as they arrive.
int SDLCALL WatchEvents(void*, SDL_Event* event) {
    if (!view.window) return 1;
    const Uint32 id = SDL_GetWindowID(view.window);
    if (event->type == SDL_WINDOWEVENT && event->window.windowID == id) {
        if (event->window.event == SDL_WINDOWEVENT_CLOSE) Answer(TextViewAnswer::CloseAsked);
        if (event->window.event == SDL_WINDOWEVENT_EXPOSED ||
            event->window.event == SDL_WINDOWEVENT_SIZE_CHANGED)
            mustDraw = true;
    }
    if (event->type == SDL_MOUSEBUTTONUP && event->button.windowID == id) {
        int width = 0, height = 0;
        SDL_GetWindowSize(view.window, &width, &height);
        const SDL_Rect button = ButtonPlace(width, height);
        const SDL_Point place = {event->button.x, event->button.y};
        if (SDL_PointInRect(&place, &button)) Answer(TextViewAnswer::ButtonPressed);
    }
    return 1;
}

void Draw() {
    // Fetched for each drawing, because SDL's surface becomes invalid when the window changes
    // size.
    SDL_Surface* surface = SDL_GetWindowSurface(view.window);
    if (!surface) return;
    Lettering& letters = *view.letters;
    const int bottom = surface->h - FooterHeight;
    DrawPaperAndFooter(*surface, FooterHeight);
    const std::vector<std::u32string> rows = letters.Rows(view.text, surface->w - 2 * Margin);
    // At height 480 the bottom is 454, so rows of 15 pixels would leave room for 30, and the last
    // 30 are drawn. The lower limit of 0 keeps a tiny window from turning a negative count into a
    // huge one.
    const size_t room = size_t(std::max(0, (bottom - Margin) / letters.LineHeight()));
    letters.DrawRows(*surface, Margin, Margin, std::span(rows).last(std::min(rows.size(), room)));
    letters.DrawLabel(*surface, Margin, bottom + 6, view.style.hint);
    letters.DrawButton(*surface, ButtonPlace(surface->w, surface->h), view.style.button);
    SDL_UpdateWindowSurface(view.window);
}

} // namespace

bool OpenTextView(const TextViewStyle& style) {
    if (view.window || !HasDisplay() || !ConnectToDesktop()) return false;
    view.letters = Lettering::Open(FontHeight);
    if (!view.letters) return false;
    SDL_SetHint(SDL_HINT_WINDOW_NO_ACTIVATION_WHEN_SHOWN, "1");
    SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1"); // the button works at the first click
    view.window = SDL_CreateWindow(style.title.c_str(), style.left, style.top, style.width, style.height,
                                   SDL_WINDOW_RESIZABLE | SDL_WINDOW_UTILITY);
    // Back to normal at once, so that the main window still becomes active when it is shown later.
    SDL_SetHint(SDL_HINT_WINDOW_NO_ACTIVATION_WHEN_SHOWN, "0");
    if (!view.window) return false;
    view.style = style;
    view.text.clear();
    answer = TextViewAnswer::None;
    SDL_AddEventWatch(WatchEvents, nullptr);
    Draw();
    return true;
}

void CloseTextView() {
    if (!view.window) return;
    // The watch goes first, so that it doesn't meet a window that is being destroyed.
    SDL_DelEventWatch(WatchEvents, nullptr);
    SDL_DestroyWindow(view.window);
    view = {};
}

uint32_t TextViewId() { return view.window ? SDL_GetWindowID(view.window) : 0; }

void PressTextViewKey(int symbol) {
    if (symbol == SDLK_RETURN || symbol == SDLK_SPACE) Answer(TextViewAnswer::ButtonPressed);
    if (symbol == SDLK_ESCAPE) Answer(TextViewAnswer::CloseAsked);
}

void SetTextViewText(std::string_view text) {
    // For "a\r\n" the last other character is at 0, so one character stays. If there are only line
    // ends, the search gives npos, and adding 1 wraps to 0: an empty text.
    view.text = text.substr(0, text.find_last_not_of("\r\n") + 1);
    if (view.window) Draw();
}

TextViewAnswer TakeTextViewAnswer() {
    // The flag is cleared before the drawing, so an event that arrives meanwhile causes another
    // one.
    if (view.window && mustDraw.exchange(false)) Draw();
    return answer.exchange(TextViewAnswer::None);
}

} // namespace Platform
