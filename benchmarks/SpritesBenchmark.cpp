// The processor time for sending 10,000 sprites to OpenGL, next to SDL's own OpenGL renderer on the same
// driver. No pixel is filled: a software driver would do that on this thread whenever its queue is full.
#include "benchmarks/Comparison.h"
#include "library/core/Log.h"
#include "library/graphics/Draws.h"
#include "library/graphics/GraphPixels.h"
#include "library/graphics/GraphicsBackend.h"
#include "library/graphics/Graphs.h"
#include "platform/gpu/RenderDevice.h"

#include <SDL2/SDL.h>
#include <epoxy/gl.h>

#include <cstdlib>
#include <ctime>
#include <malloc.h>

using namespace ReRuv;

namespace {

constexpr int Sprites = 10000, Rounds = 40, Sheets = 8, SheetSide = 64, Side = 8, Width = 640, Height = 480;

struct Load {
    const char* name;
    int run; // sprites drawn before the texture changes
};
constexpr Load Loads[] = {
    {"sprites of one texture", Sprites}, {"new texture every 20", 20}, {"new texture each", 1}};

double ThreadMicroseconds() {
    timespec now;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
    return double(now.tv_sec) * 1e6 + double(now.tv_nsec) / 1e3;
}

// Microseconds of the fastest round, without the wait for the driver to finish.
template <class Draw, class Send, class Wait>
double Measure(const Load& load, const Draw& draw, const Send& send, const Wait& wait) {
    double best = 1e30;
    glEnable(GL_RASTERIZER_DISCARD);
    for (int round = 0; round < Rounds; ++round) {
        const double start = ThreadMicroseconds();
        for (int i = 0; i < Sprites; ++i)
            draw(i / load.run % Sheets, i % 8 * Side, i * 37 % (Width - Side), i * 11 % (Height - Side));
        send();
        best = std::min(best, ThreadMicroseconds() - start);
        wait();
    }
    return best;
}

double Ours(const Load& load) {
    SetScreenMode(Width, Height, 32, 60);
    if (Graphics_Initialize() != 0 || !IsHardwareRendering()) std::abort();
    int sheets[Sheets];
    for (int& sheet : sheets) FillGraph(sheet = MakeGraphOfSize(SheetSide, SheetSide, true), 0x80808080);
    SetBlendModeAndParam(BlendAlpha, 255);
    const double time = Measure(
        load,
        [&](int sheet, int cell, int x, int y) {
            DrawGraphRegion(x, y, cell, 0, Side, Side, sheets[sheet], true, false, false);
        },
        [] { ActiveBackend()->Flush(); }, [] { GetDrawScreenPixel(0, 0); });
    Graphics_Shutdown();
    return time;
}

double Peer(const Load& load) {
    SDL_SetHint(SDL_HINT_RENDER_DRIVER, "opengl");
    SDL_SetHint(SDL_HINT_RENDER_BATCHING, "1");
    SDL_Window* window = SDL_CreateWindow("", 0, 0, Width, Height, SDL_WINDOW_HIDDEN | SDL_WINDOW_OPENGL);
    SDL_Renderer* renderer = SDL_CreateRenderer(window, -1, SDL_RENDERER_ACCELERATED);
    if (!renderer) std::abort();
    const std::vector<uint32_t> grey(SheetSide * SheetSide, 0x80808080);
    SDL_Texture* sheets[Sheets];
    for (SDL_Texture*& sheet : sheets) {
        sheet = SDL_CreateTexture(renderer, SDL_PIXELFORMAT_ARGB8888, SDL_TEXTUREACCESS_STATIC, SheetSide,
                                  SheetSide);
        SDL_UpdateTexture(sheet, nullptr, grey.data(), 4 * SheetSide);
        SDL_SetTextureBlendMode(sheet, SDL_BLENDMODE_BLEND);
    }
    const auto draw = [&](int sheet, int cell, int x, int y) {
        const SDL_Rect from{cell, 0, Side, Side}, to{x, y, Side, Side};
        SDL_RenderCopy(renderer, sheets[sheet], &from, &to);
    };
    const auto wait = [&] {
        constexpr SDL_Rect Corner{0, 0, 1, 1};
        uint32_t pixel;
        SDL_RenderReadPixels(renderer, &Corner, SDL_PIXELFORMAT_ARGB8888, &pixel, sizeof pixel);
    };
    const double time = Measure(
        load, draw, [&] { SDL_RenderFlush(renderer); }, wait);
    SDL_DestroyRenderer(renderer);
    SDL_DestroyWindow(window);
    return time;
}

} // namespace

int main() {
    // Without this, a driver may get memory from the system and return it in every draw.
    constexpr int Plenty = 1 << 30;
    for (const int limit : {M_TRIM_THRESHOLD, M_MMAP_THRESHOLD}) mallopt(limit, Plenty);
    setenv("SDL_VIDEODRIVER", "offscreen", 0);
    setenv("LIBGL_ALWAYS_SOFTWARE", "1", 0);
    SetLogEnabled(false);
    Platform::SetDeviceOpener(Platform::OpenGlDevice); // not opened by default on an offscreen display
    for (const Load& load : Loads) {
        const double ours = Ours(load);
        PrintComparison(load.name, ours, "SDL", Peer(load));
    }
    return 0;
}
