/*
 * Shows a box with wrapped text and a row of buttons, and runs its own event loop until it is
 * answered or closed. `ShowMessageBox` looks for a letter size at which the `Box` fits the
 * display, then `Ask` opens the window, pumps events and draws on demand. Input arrives through an
 * SDL event watch, whose handlers share `chosen`, `mustDraw`, `ended` and `pressed` with the loop.
 */
#include "platform/desktop/MessageBox.h"

#include "platform/desktop/Displays.h"
#include "platform/desktop/Lettering.h"
#include "platform/desktop/SdlDesktop.h"
#include "platform/desktop/WaylandDesktop.h"
#include "platform/desktop/Window.h"

#include <SDL2/SDL.h>

#include <algorithm>
#include <utility>

namespace Platform {
namespace {

// In pixels at the usual scale.
constexpr int FontHeight = 16, Margin = 20, NarrowestText = 280, WidestText = 600, TitleBar = 30;
constexpr int FooterHeight = 50, ButtonWidth = 96, ButtonHeight = 30, ButtonGap = 10;
constexpr size_t MostRows = 30; // longer texts are cut off; the terminal shows them whole
constexpr Uint32 PollMilliseconds = 10;

int AtDpi(int measure, int dpi) { return measure * dpi / UsualDpi; }

class Box {
public:
    // Fixes the layout. At the usual scale the box is at least 280 + 2 * 20 = 320 pixels wide;
    // three rows with a line height of 20 make it 60 + 40 + 50 = 150 high.
    Box(Lettering& letters, int dpi, const std::string& text, const std::vector<std::string>& buttons)
        : letters(letters), dpi(dpi), buttons(buttons), rows(letters.Rows(text, Scaled(WidestText))) {
        rows.resize(std::min(rows.size(), MostRows));
        for (const std::u32string& row : rows) width = std::max(width, letters.Width(row));
        width += 2 * Scaled(Margin);
        height = int(rows.size()) * letters.LineHeight() + 2 * Scaled(Margin) + Scaled(FooterHeight);
    }

    // The title bar is added because the height of an SDL window covers only its client area.
    bool FitsOn(const Display& display) const {
        return width <= display.usableWidth && height + Scaled(TitleBar) <= display.usableHeight;
    }

    std::optional<size_t> Ask(const std::string& caption) {
        const int center = int(SDL_WINDOWPOS_CENTERED_DISPLAY(DisplayOfWindow()));
        window = SDL_CreateWindow(caption.c_str(), center, center, width, height,
                                  SDL_WINDOW_HIDDEN | SDL_WINDOW_ALWAYS_ON_TOP);
        if (!window) return std::nullopt;
        if (SDL_Window* main = SharedSdlWindow()) SDL_SetWindowModalFor(window, main);
        const int cursorWasShown = SDL_ShowCursor(SDL_QUERY);
        SDL_ShowCursor(SDL_ENABLE);
        SDL_AddEventWatch(Watch, this); // leaves the events in the queue
        // Shown only now, with the watch in place, so that its first events are heard.
        SDL_ShowWindow(window);
        PlaceAboveMainWindow(window);
        for (; !ended; SDL_PumpEvents()) {
            if (std::exchange(mustDraw, false)) Draw();
            SDL_Delay(PollMilliseconds);
        }
        // The watch must go before the window and this object do, because `Hear` uses both.
        SDL_DelEventWatch(Watch, this);
        SDL_FlushEvent(SDL_KEYDOWN); // keys that the main window received were meant for the box
        SDL_FlushEvent(SDL_TEXTINPUT);
        SDL_ShowCursor(cursorWasShown);
        SDL_DestroyWindow(window);
        return pressed;
    }

private:
    static int SDLCALL Watch(void* box, SDL_Event* event) {
        static_cast<Box*>(box)->Hear(*event);
        return 1;
    }

    void Hear(const SDL_Event& event) {
        const Uint32 id = SDL_GetWindowID(window);
        // The box ends without an answer, while the event itself stays in the queue.
        if (event.type == SDL_QUIT) ended = true;
        if (event.type == SDL_WINDOWEVENT && event.window.windowID == id) {
            ended |= event.window.event == SDL_WINDOWEVENT_CLOSE;
            mustDraw = true;
        }
        // Some desktops keep the keyboard focus on a main window in full screen.
        const bool isKey = event.type == SDL_KEYDOWN || event.type == SDL_KEYUP;
        if (isKey && (event.key.windowID == id || event.key.windowID == MainWindowId())) HearKey(event.key);
        if (event.type == SDL_MOUSEBUTTONUP && event.button.windowID == id &&
            event.button.button == SDL_BUTTON_LEFT)
            HearClick({event.button.x, event.button.y});
    }

    // A key acts when it is released, so that the game doesn't receive it too. A key that was held before the
    // box opened is ignored.
    void HearKey(const SDL_KeyboardEvent& event) {
        const SDL_Keycode key = event.keysym.sym;
        if (event.type == SDL_KEYDOWN) {
            // A key held since before the box opened sends only repeats, so it doesn't become
            // `keyDown` and its release does nothing.
            if (!event.repeat) keyDown = key;
            if (key == SDLK_LEFT || key == SDLK_RIGHT || key == SDLK_TAB)
                chosen = (chosen + 1) % buttons.size();
            mustDraw = true;
            return;
        }
        if (key != keyDown) return;
        if (key == SDLK_RETURN || key == SDLK_KP_ENTER || key == SDLK_SPACE) Press(chosen);
        if (key == SDLK_ESCAPE) ended = true;
    }

    void HearClick(SDL_Point point) {
        for (size_t button = 0; button < buttons.size(); ++button)
            if (const SDL_Rect place = PlaceOf(button); SDL_PointInRect(&point, &place)) Press(button);
    }

    void Press(size_t button) {
        // The first answer stands: once the box has ended, a further click or key from the same
        // pump changes nothing.
        if (!std::exchange(ended, true)) pressed = button;
    }

    int Scaled(int measure) const { return AtDpi(measure, dpi); }

    // Buttons are lined up from the right edge. At the usual scale the first of two starts at
    // width - 2 * 106, and the last ends 10 pixels before the edge. Vertically, height - 80 / 2
    // leaves 10 pixels above and below in the footer of 50.
    SDL_Rect PlaceOf(size_t button) const {
        return {width - int(buttons.size() - button) * Scaled(ButtonWidth + ButtonGap),
                height - Scaled(FooterHeight + ButtonHeight) / 2, Scaled(ButtonWidth), Scaled(ButtonHeight)};
    }

    void Draw() {
        // Fetched for each drawing, as SDL replaces the surface when the window changes size.
        SDL_Surface* surface = SDL_GetWindowSurface(window);
        ended |= !surface; // an invisible box can't be answered
        if (!surface) return;
        DrawPaperAndFooter(*surface, Scaled(FooterHeight));
        letters.DrawRows(*surface, Scaled(Margin), Scaled(Margin), rows);
        for (size_t button = 0; button < buttons.size(); ++button)
            letters.DrawButton(*surface, PlaceOf(button), buttons[button], button == chosen);
        SDL_UpdateWindowSurface(window);
    }

    // The order of these members matters: `rows` and `width` are initialised with `Scaled`, which
    // reads `dpi`, and `rows` also needs `letters`.
    Lettering& letters;
    const int dpi;
    const std::vector<std::string>& buttons;
    std::vector<std::u32string> rows;
    int width = Scaled(NarrowestText), height = 0;

    SDL_Window* window = nullptr;
    size_t chosen = 0;
    SDL_Keycode keyDown = SDLK_UNKNOWN;
    bool mustDraw = true, ended = false;
    std::optional<size_t> pressed;
};

} // namespace

std::optional<size_t> ShowMessageBox(const std::string& caption, const std::string& text,
                                     const std::vector<std::string>& buttons) {
    if (!ConnectToDesktop() || IsDesktopHeadless()) return std::nullopt;
    SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1"); // a button works at the first click
    const std::vector<Display> displays = ListDisplays();
    const size_t index = size_t(DisplayOfWindow());
    // The cast turns a negative index into a huge one, which gets a default `Display` like any
    // index past the end.
    const Display display = index < displays.size() ? displays[index] : Display();
    // A text that is too long for the display gets smaller letters, down to the usual ones.
    for (int dpi = std::max(display.dpi, UsualDpi);; dpi = std::max(dpi * 7 / 8, UsualDpi)) {
        std::optional<Lettering> letters = Lettering::Open(AtDpi(FontHeight, dpi));
        if (!letters) return std::nullopt;
        Box box(*letters, dpi, text, buttons);
        // At `UsualDpi` the box is shown even if it doesn't fit, which also ends the loop. Until
        // then each round takes off an eighth, such as 192, 168, 147.
        if (dpi == UsualDpi || box.FitsOn(display)) return box.Ask(caption);
    }
}

} // namespace Platform
