/*
 * Passes texts to and from SDL's clipboard while the shared window exists. Without one, both
 * functions use a single variable, and a text kept there isn't handed to SDL when a window appears
 * later.
 */
#include "platform/desktop/Clipboard.h"

#include "platform/desktop/SdlDesktop.h"

#include <SDL2/SDL.h>

namespace Platform {
namespace {

std::optional<std::string> kept; // the text while there is no desktop

} // namespace

std::optional<std::string> GetClipboardText() {
    if (!SharedSdlWindow()) return kept;
    if (!SDL_HasClipboardText()) return std::nullopt;
    char* text = SDL_GetClipboardText();
    std::optional<std::string> result;
    if (text) result = text;
    SDL_free(text);
    return result;
}

bool SetClipboardText(std::string_view text) {
    if (SharedSdlWindow()) return SDL_SetClipboardText(std::string(text).c_str()) == 0;
    kept = text;
    return true;
}

} // namespace Platform
