#include "platform/desktop/ScreenPresenter.h"

#include "platform/desktop/SdlDesktop.h"
#include "platform/desktop/WaylandDesktop.h"

#include <SDL2/SDL.h>
#include <unistd.h>

#include <algorithm>
#include <string>
#include <string_view>

namespace Platform {
namespace {

bool cardIsOfNoUse = false; // cached, because the test is slow and has several callers
SDL_Renderer* renderer = nullptr;
SDL_Texture* texture = nullptr;
int textureWidth = 0, textureHeight = 0;
uint64_t nextBlankWait = 0; // in milliseconds; until then no picture waits for a blank
bool drawsIntoWindow = false, canWaitForBlank = false, waitsForBlank = false;

void DropRenderer() {
    if (renderer) SDL_DestroyRenderer(renderer);
    renderer = nullptr;
}

void DropTexture() {
    if (texture) SDL_DestroyTexture(texture);
    texture = nullptr;
}

bool PrepareTexture(int width, int height) {
    if (texture && textureWidth == width && textureHeight == height) return true;
    DropTexture();
    texture = SDL_CreateTexture(renderer, SDL_PIXELFORMAT_RGB888, SDL_TEXTUREACCESS_STREAMING, width, height);
    textureWidth = width, textureHeight = height;
    return texture != nullptr;
}

// Copies a picture that fills the window exactly straight into the window's pixels. SDL's software renderer
// would clear them first and copy twice.
bool CopyIntoWindow(const PresentedPicture& picture, const SDL_Rect& target) {
    SDL_Surface* window = drawsIntoWindow ? SDL_GetWindowSurface(SharedSdlWindow()) : nullptr;
    const SDL_Rect whole{0, 0, picture.width, picture.height};
    if (!window || window->w != whole.w || window->h != whole.h || !SDL_RectEquals(&target, &whole))
        return false;
    return SDL_ConvertPixels(whole.w, whole.h, SDL_PIXELFORMAT_RGB888, picture.pixels, picture.pitch,
                             window->format->format, window->pixels, window->pitch) == 0 &&
           SDL_UpdateWindowSurface(SharedSdlWindow()) == 0;
}

} // namespace

// Looks for device files, because asking OpenGL takes half a second where Mesa renders in software.
bool HasGraphicsCard() {
    if (cardIsOfNoUse) return false;
    constexpr int FirstNode = 128, Nodes = 8;
    for (int node = FirstNode; node < FirstNode + Nodes; ++node)
        if (access(("/dev/dri/renderD" + std::to_string(node)).c_str(), R_OK | W_OK) == 0) return true;
    return access("/dev/nvidiactl", R_OK | W_OK) == 0;
}

// True when Mesa renders in software because the card's driver can't be used. That takes ten times as long as
// a plain copy.
bool OpenGlDrawsByProcessor() {
    if (!SDL_GL_GetCurrentContext()) return false;
    using GetString = const unsigned char* (*)(unsigned);
    constexpr unsigned RendererName = 0x1F01;
    const auto getString = reinterpret_cast<GetString>(SDL_GL_GetProcAddress("glGetString"));
    const auto text = getString ? reinterpret_cast<const char*>(getString(RendererName)) : nullptr;
    const std::string_view name = text ? text : "";
    constexpr std::string_view SoftwareNames[] = {"llvmpipe", "softpipe", "swrast", "Software Rasterizer"};
    cardIsOfNoUse =
        std::ranges::any_of(SoftwareNames, [&](auto software) { return name.starts_with(software); });
    return cardIsOfNoUse;
}

BlankWait::BlankWait(bool wanted)
    : isOn(wanted && SDL_GetTicks64() >= nextBlankWait), start(SDL_GetTicks64()) {}

BlankWait::~BlankWait() {
    constexpr uint64_t InVain = 40, Pause = 1000; // milliseconds; blanks that come are 17 apart or less
    const uint64_t end = SDL_GetTicks64();
    if (isOn && end - start >= InVain && IsWayland()) nextBlankWait = end + Pause;
}

void OpenPresenter() {
    if (renderer || IsDesktopHeadless()) return;
    SDL_Window* window = SharedSdlWindow();
    if (HasGraphicsCard()) renderer = SDL_CreateRenderer(window, -1, SDL_RENDERER_ACCELERATED);
    if (renderer && OpenGlDrawsByProcessor()) DropRenderer();
    canWaitForBlank = renderer;
    if (!renderer && TakesPlainPixels()) renderer = SDL_CreateRenderer(window, -1, SDL_RENDERER_SOFTWARE);
    drawsIntoWindow = renderer && !canWaitForBlank;
    if (!renderer) renderer = SDL_CreateRenderer(window, -1, 0);
    waitsForBlank = false;
    if (!renderer) return;
    SDL_SetRenderDrawColor(renderer, 0, 0, 0, 255);
    SDL_RenderClear(renderer);
    SDL_RenderPresent(renderer);
}

void ClosePresenter() {
    DropTexture();
    DropRenderer();
}

bool PresentPicture(const PresentedPicture& picture, const PresentedArea& area, bool smooth,
                    bool waitForBlank) {
    if (!SharedSdlWindow() || IsWindowLent()) return false;
    OpenPresenter(); // a render device may have had the window until now
    RevealWindow();
    if (IsDesktopHeadless()) return true; // there is nothing to draw on
    if (!renderer || !picture.pixels) return false;
    const SDL_Rect target{area.left, area.top, area.right - area.left, area.bottom - area.top};
    if (CopyIntoWindow(picture, target)) return true;
    if (!PrepareTexture(picture.width, picture.height)) return false;
    const BlankWait blank(canWaitForBlank && waitForBlank);
    if (blank.isOn != waitsForBlank) SDL_RenderSetVSync(renderer, waitsForBlank = blank.isOn);
    SDL_SetTextureScaleMode(texture, smooth ? SDL_ScaleModeLinear : SDL_ScaleModeNearest);
    if (SDL_UpdateTexture(texture, nullptr, picture.pixels, picture.pitch) != 0) return false;
    SDL_RenderClear(renderer);
    if (target.w > 0 && target.h > 0) SDL_RenderCopy(renderer, texture, nullptr, &target);
    SDL_RenderPresent(renderer);
    return true;
}

} // namespace Platform
