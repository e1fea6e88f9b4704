/*
 * Passes text-entry requests on to SDL only while the main window is open; without one, each call
 * does nothing, so callers need no check of their own.
 */
#include "platform/desktop/TextInput.h"

#include "platform/desktop/SdlDesktop.h"

#include <SDL2/SDL.h>

namespace Platform {

void StartTextInput() {
    if (SharedSdlWindow()) SDL_StartTextInput();
}

void StopTextInput() {
    if (SharedSdlWindow()) SDL_StopTextInput();
}

void CancelComposition() {
    if (SharedSdlWindow()) SDL_ClearComposition();
}

void SetTextInputPlace(int x, int y, int width, int height) {
    const SDL_Rect place{x, y, width, height};
    if (SharedSdlWindow()) SDL_SetTextInputRect(&place);
}

} // namespace Platform
