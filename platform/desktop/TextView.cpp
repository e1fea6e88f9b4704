#include "platform/desktop/TextView.h"

#include "platform/desktop/Dialogs.h"
#include "platform/desktop/SdlDesktop.h"
#include "platform/font/FontFace.h"
#include "platform/system/CodePages.h"

#include <SDL2/SDL.h>

#include <algorithm>
#include <atomic>
#include <memory>
#include <unordered_map>
#include <utility>
#include <vector>

namespace Platform {
namespace {

constexpr int FontHeight = 13, FooterHeight = 26, ButtonWidth = 70, Margin = 4;
constexpr Uint32 Paper = 0xFFFFFF, Panel = 0xE0E0E0, Ink = 0x000000, Edge = 0x808080;

struct View {
    SDL_Window* window = nullptr;
    std::unique_ptr<FontFace> font;
    std::unordered_map<char32_t, GlyphPicture> glyphs; // that were drawn before
    TextViewStyle style;
    std::string text;
};
View view;
std::atomic<TextViewAnswer> answer = TextViewAnswer::None; // written where the events arrive
std::atomic<bool> mustDraw = false;

// The game may stand still while its window is inactive; it goes on to hear the answer.
void Answer(TextViewAnswer given) {
    answer = given;
    if (SDL_Window* main = SharedSdlWindow()) SDL_RaiseWindow(main);
}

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
        SDL_GetWindowSize(view.window, &width, &height);
        const SDL_Rect button = ButtonPlace(width, height);
        const SDL_Point place = {event->button.x, event->button.y};
        if (SDL_PointInRect(&place, &button)) Answer(TextViewAnswer::ButtonPressed);
    }
    return 1;
}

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
            if (atX < 0 || atY < 0 || atX >= surface.w || atY >= surface.h) continue;
            auto* pixel =
                reinterpret_cast<Uint32*>(static_cast<Uint8*>(surface.pixels) + atY * surface.pitch) + atX;
            *pixel = Mix(*pixel, glyph.pixels[size_t(row * glyph.pitch + column)]);
        }
}

const GlyphPicture& Glyph(char32_t character) {
    const auto [glyph, isNew] = view.glyphs.try_emplace(character);
    if (isNew && character >= ' ') view.font->Render(character, 0, GlyphDepth::Grey64, glyph->second);
    return glyph->second;
}

// Lines that are too long go on in the next row.
std::vector<std::u32string> Rows(std::string_view text, int width) {
    std::vector<std::u32string> rows(1);
    const std::u16string units = Utf8ToUtf16(text);
    int x = 0;
    for (size_t i = 0; i < units.size(); ++i) {
        char32_t character = units[i];
        if (character >= 0xD800 && character < 0xDC00 && i + 1 < units.size())
            character = 0x10000 + ((character & 0x3FF) << 10) + (units[++i] & 0x3FF);
        const int advance = Glyph(character).advance;
        if (character == '\n' || x + advance > width) rows.emplace_back(), x = 0;
        rows.back() += character;
        x += advance;
    }
    return rows;
}

void DrawRow(SDL_Surface& surface, int x, int y, std::u32string_view row) {
    const int ascent = view.font->Measures().ascent;
    for (const char32_t character : row) {
        const GlyphPicture& glyph = Glyph(character);
        DrawGlyph(surface, x + glyph.left, y + ascent - glyph.top, glyph);
        x += glyph.advance;
    }
}

void DrawLabel(SDL_Surface& surface, int x, int y, std::string_view text) {
    DrawRow(surface, x, y, Rows(text, surface.w - x).front());
}

void Draw() {
    SDL_Surface* surface = SDL_GetWindowSurface(view.window);
    if (!surface || surface->format->BytesPerPixel != 4) return;
    const int lineHeight = view.font->Measures().height + 1, bottom = surface->h - FooterHeight;
    const SDL_Rect footer = {0, bottom, surface->w, FooterHeight},
                   button = ButtonPlace(surface->w, surface->h);
    const SDL_Rect face = {button.x + 1, button.y + 1, button.w - 2, button.h - 2};
    SDL_FillRect(surface, nullptr, Paper);
    const std::vector<std::u32string> rows = Rows(view.text, surface->w - 2 * Margin);
    const size_t room = size_t(std::max(0, (bottom - Margin) / lineHeight));
    int y = Margin;
    for (size_t i = rows.size() - std::min(rows.size(), room); i < rows.size(); ++i, y += lineHeight)
        DrawRow(*surface, Margin, y, rows[i]);
    SDL_FillRect(surface, &footer, Panel);
    DrawLabel(*surface, Margin, bottom + 6, view.style.hint);
    SDL_FillRect(surface, &button, Edge);
    SDL_FillRect(surface, &face, Panel);
    DrawLabel(*surface, button.x + 8, button.y + 3, view.style.button);
    SDL_UpdateWindowSurface(view.window);
}

} // namespace

bool OpenTextView(const TextViewStyle& style) {
    if (view.window || !HasDisplay() || !ConnectToDesktop()) return false;
    view.font = FontFace::Open({.height = FontHeight});
    if (!view.font) return false;
    SDL_SetHint(SDL_HINT_WINDOW_NO_ACTIVATION_WHEN_SHOWN, "1");
    SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1"); // the button works at the first click
    view.window = SDL_CreateWindow(style.title.c_str(), style.left, style.top, style.width, style.height,
                                   SDL_WINDOW_RESIZABLE | SDL_WINDOW_UTILITY);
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
    view.text = text.substr(0, text.find_last_not_of("\r\n") + 1);
    if (view.window) Draw();
}

TextViewAnswer TakeTextViewAnswer() {
    if (view.window && mustDraw.exchange(false)) Draw();
    return answer.exchange(TextViewAnswer::None);
}

} // namespace Platform
