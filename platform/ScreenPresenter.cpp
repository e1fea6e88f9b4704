/*
 * Shows pictures in the shared SDL window, through one renderer and one texture that is kept while
 * the picture size stays the same. PresentPicture needs a renderer from OpenPresenter, except on a
 * headless desktop, where it reports success without drawing.
 */
#include "platform/ScreenPresenter.h"

#include "platform/SdlDesktop.h"

#include <SDL2/SDL.h>

namespace Platform {
namespace {

SDL_Renderer* renderer = nullptr;
SDL_Texture* texture = nullptr;
int textureWidth = 0, textureHeight = 0;
bool waitsForBlank = false;

void DropTexture() {
    if (texture) SDL_DestroyTexture(texture);
    texture = nullptr;
}

bool PrepareTexture(int width, int height) {
    if (texture && textureWidth == width && textureHeight == height) return true;
    DropTexture();
    texture = SDL_CreateTexture(renderer, SDL_PIXELFORMAT_RGB888, SDL_TEXTUREACCESS_STREAMING, width, height);
    // If the creation failed, the null texture makes the next call try again, whatever size is
    // noted here.
    textureWidth = width, textureHeight = height;
    return texture != nullptr;
}

} // namespace

void OpenPresenter() {
    if (IsDesktopHeadless()) return; // nobody looks
    renderer = SDL_CreateRenderer(SharedSdlWindow(), -1, 0);
    waitsForBlank = false;
    if (!renderer) return;
    SDL_SetRenderDrawColor(renderer, 0, 0, 0, 255);
    SDL_RenderClear(renderer);
    SDL_RenderPresent(renderer);
}

void ClosePresenter() {
    // The texture goes first: destroying the renderer frees its textures too, and the pointer
    // would dangle.
    DropTexture();
    if (renderer) SDL_DestroyRenderer(renderer);
    renderer = nullptr;
}

bool PresentPicture(const PresentedPicture& picture, const PresentedArea& area, bool smooth,
                    bool waitForBlank) {
    if (SharedSdlWindow() && IsDesktopHeadless()) return true;
    if (!renderer || !picture.pixels || !PrepareTexture(picture.width, picture.height)) return false;
    // The renderer was created without vertical sync, which is why `waitsForBlank` starts as
    // false; SDL is called only on a change.
    if (waitForBlank != waitsForBlank) {
        SDL_RenderSetVSync(renderer, waitForBlank);
        waitsForBlank = waitForBlank;
    }
    SDL_SetTextureScaleMode(texture, smooth ? SDL_ScaleModeLinear : SDL_ScaleModeNearest);
    if (SDL_UpdateTexture(texture, nullptr, picture.pixels, picture.pitch) != 0) return false;
    const SDL_Rect target{area.left, area.top, area.right - area.left, area.bottom - area.top};
    // Clears to the black set in OpenPresenter, which leaves bars around a smaller target and a
    // black window for an empty one.
    SDL_RenderClear(renderer);
    if (target.w > 0 && target.h > 0) SDL_RenderCopy(renderer, texture, nullptr, &target);
    SDL_RenderPresent(renderer);
    return true;
}

} // namespace Platform
