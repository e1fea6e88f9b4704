/*
 * Shows the end of a text in a second SDL window, with a hint and a button below it. WatchEvents
 * sees the events as they arrive, perhaps on another thread, and only leaves notes in two atomics.
 * The owner has to call TakeTextViewAnswer regularly: it redraws if that was noted, and hands out
 * each answer once. Drawing happens there, on opening and on a new text, never in the watcher.
 */
#include "platform/TextView.h"

#include "platform/CodePages.h"
#include "platform/Dialogs.h"
#include "platform/FontFace.h"
#include "platform/SdlDesktop.h"

#include <SDL2/SDL.h>

#include <algorithm>
#include <atomic>
#include <memory>
#include <utility>
#include <vector>

namespace Platform {
namespace {

constexpr int FontHeight = 13, FooterHeight = 26, ButtonWidth = 70, Margin = 4;
constexpr Uint32 Paper = 0xFFFFFF, Panel = 0xE0E0E0, Ink = 0x000000, Edge = 0x808080;

struct View {
    SDL_Window* window = nullptr;
    std::unique_ptr<FontFace> font;
    TextViewStyle style;
    std::string text;
};
View view;
std::atomic<TextViewAnswer> answer = TextViewAnswer::None; // written where the events arrive
std::atomic<bool> mustDraw = false;

// The game may stand still while its window is inactive; it goes on to hear the answer.
void Answer(TextViewAnswer given) {
    // Replaces an earlier answer that nobody has taken yet.
    answer = given;
    if (SDL_Window* main = SharedSdlWindow()) SDL_RaiseWindow(main);
}

// Shared by Draw and WatchEvents, so that the clickable place is the visible one. A window of
// 400x200 has its button at 326, 177 with a size of 70x20.
SDL_Rect ButtonPlace(int width, int height) {
    return {width - ButtonWidth - Margin, height - FooterHeight + 3, ButtonWidth, FooterHeight - 6};
}

// The main window takes its events from the queue; this one sees its own as they come in.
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
        // Asked for at each click, since the player can resize the window.
        SDL_GetWindowSize(view.window, &width, &height);
        const SDL_Rect button = ButtonPlace(width, height);
        const SDL_Point place = {event->button.x, event->button.y};
        if (SDL_PointInRect(&place, &button)) Answer(TextViewAnswer::ButtonPressed);
    }
    return 1;
}

// Coverage 0 keeps the colour below and 64 gives pure ink. White at coverage 32 becomes 255 - 127
// = 128 in each channel.
Uint32 Mix(Uint32 under, int coverage) { // ink over a colour, 0 to 64
    Uint32 mixed = 0;
    for (const int shift : {0, 8, 16}) {
        const int channel = int(under >> shift & 255), ink = int(Ink >> shift & 255);
        mixed |= Uint32(channel + (ink - channel) * coverage / 64) << shift;
    }
    return mixed;
}

void DrawGlyph(SDL_Surface& surface, int x, int y, const GlyphPicture& glyph) {
    for (int row = 0; row < glyph.height; ++row)
        for (int column = 0; column < glyph.width; ++column) {
            const int atX = x + column, atY = y + row;
            // Clips each pixel by itself, so glyphs may reach over any edge of the surface.
            if (atX < 0 || atY < 0 || atX >= surface.w || atY >= surface.h) continue;
            // The pitch counts bytes, so the row is added to a byte pointer and the column to a
            // pixel pointer. This needs pixels of four bytes, which Draw checks.
            auto* pixel =
                reinterpret_cast<Uint32*>(static_cast<Uint8*>(surface.pixels) + atY * surface.pitch) + atX;
            *pixel = Mix(*pixel, glyph.pixels[size_t(row * glyph.pitch + column)]);
        }
}

void DrawLine(SDL_Surface& surface, int x, int y, std::string_view text) {
    const int ascent = view.font->Measures().ascent;
    const std::u16string units = Utf8ToUtf16(text);
    GlyphPicture glyph;
    for (size_t i = 0; i < units.size() && x < surface.w; ++i) {
        char32_t character = units[i];
        // Joins a surrogate pair into one character: D83D DE00 gives 0x10000 + 0xF400 + 0x200 =
        // 0x1F600. The second unit is used up here by `++i`.
        if (character >= 0xD800 && character < 0xDC00 && i + 1 < units.size())
            character = 0x10000 + ((character & 0x3FF) << 10) + (units[++i] & 0x3FF);
        // Control characters such as tabs, and characters that the font cannot render, take up no
        // room.
        if (character < ' ' || !view.font->Render(character, 0, GlyphDepth::Grey64, glyph)) continue;
        // `y` is the top of the line; adding the ascent gives the baseline, from which `glyph.top`
        // counts upwards.
        DrawGlyph(surface, x + glyph.left, y + ascent - glyph.top, glyph);
        x += glyph.advance;
    }
}

// Searches from the end, so the cost depends on the lines shown and not on the whole text. From
// "a\nb\nc\n" with a count of 2 it drops the last newline, collects c and b, and reverses them.
// The results point into `text` and must not outlive it.
std::vector<std::string_view> LastLines(std::string_view text, size_t count) {
    std::vector<std::string_view> lines;
    if (text.ends_with('\n')) text.remove_suffix(1);
    while (lines.size() < count && !text.empty()) {
        const size_t end = text.rfind('\n');
        lines.push_back(end == std::string_view::npos ? text : text.substr(end + 1));
        text = text.substr(0, end == std::string_view::npos ? 0 : end);
    }
    std::reverse(lines.begin(), lines.end());
    return lines;
}

void Draw() {
    SDL_Surface* surface = SDL_GetWindowSurface(view.window);
    if (!surface || surface->format->BytesPerPixel != 4) return;
    const int lineHeight = view.font->Measures().height + 1, bottom = surface->h - FooterHeight;
    const SDL_Rect footer = {0, bottom, surface->w, FooterHeight},
                   button = ButtonPlace(surface->w, surface->h);
    // One pixel smaller on each side, so that the edge colour below remains as a border.
    const SDL_Rect face = {button.x + 1, button.y + 1, button.w - 2, button.h - 2};
    SDL_FillRect(surface, nullptr, Paper);
    int y = Margin;
    // With a height of 200 the footer starts at 174, and lines of 17 pixels fit (174 - 4) / 17 =
    // 10 times. In a very low window the difference is negative; without the maximum it would
    // become a huge `size_t`.
    for (const std::string_view line :
         LastLines(view.text, size_t(std::max(0, (bottom - Margin) / lineHeight)))) {
        DrawLine(*surface, Margin, y, line);
        y += lineHeight;
    }
    // Painted after the text, to cover glyphs that reach into the footer.
    SDL_FillRect(surface, &footer, Panel);
    DrawLine(*surface, Margin, bottom + 6, view.style.hint);
    SDL_FillRect(surface, &button, Edge);
    SDL_FillRect(surface, &face, Panel);
    DrawLine(*surface, button.x + 8, button.y + 3, view.style.button);
    SDL_UpdateWindowSurface(view.window);
}

} // namespace

bool OpenTextView(const TextViewStyle& style) {
    if (view.window || !HasDisplay() || !ConnectToDesktop()) return false;
    // Opened before the window, so that a missing font leaves no window behind.
    view.font = FontFace::Open({.height = FontHeight});
    if (!view.font) return false;
    SDL_SetHint(SDL_HINT_WINDOW_NO_ACTIVATION_WHEN_SHOWN, "1");
    SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1"); // the button works at the first click
    view.window = SDL_CreateWindow(style.title.c_str(), style.left, style.top, style.width, style.height,
                                   SDL_WINDOW_RESIZABLE | SDL_WINDOW_UTILITY);
    // The hint holds for the whole program; it is reset so that later windows are activated as
    // usual.
    SDL_SetHint(SDL_HINT_WINDOW_NO_ACTIVATION_WHEN_SHOWN, "0");
    if (!view.window) return false;
    view.style = style;
    view.text.clear();
    // Drops an answer left over from an earlier view before the watcher can give a new one.
    answer = TextViewAnswer::None;
    SDL_AddEventWatch(WatchEvents, nullptr);
    Draw();
    return true;
}

void CloseTextView() {
    if (!view.window) return;
    // The watcher goes before the window, as it uses the window's handle on each event.
    SDL_DelEventWatch(WatchEvents, nullptr);
    SDL_DestroyWindow(view.window);
    view = {};
}

void SetTextViewText(std::string_view text) {
    // Opening a view clears the text, so a text has to be set after OpenTextView.
    view.text = text;
    if (view.window) Draw();
}

TextViewAnswer TakeTextViewAnswer() {
    // The flag is cleared before drawing, so an expose event that arrives meanwhile causes another
    // redraw.
    if (view.window && mustDraw.exchange(false)) Draw();
    return answer.exchange(TextViewAnswer::None);
}

} // namespace Platform
