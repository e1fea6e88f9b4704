// Start and end of the graphics, the screen picture and the draw target.
// The screen is a picture of our own: it survives a flip, and may be captured at any time.
#pragma once

#include "library/core/GraphicsTypes.h"
#include "library/graphics/DrawSettings.h"
#include "library/window/Displays.h"

#include <cstdint>

namespace ReRuv {

struct ScreenMode {
    IntSize size{640, 480};
    int bits = 16;
    bool operator==(const ScreenMode&) const = default;
};

enum GraphicsApi { SoftwareApi = 0, Direct3D9Api = 1, Direct3D11Api = 2 }; // the start prefers the last

struct GraphicsState {
    // chosen before the start
    bool softwareRequested = false, direct3D11Forbidden = false;
    bool separateAlphaFile = false; // "face.png" takes its alpha from "face_a.png"
    bool smoothScaling = true;      // when the flip scales the picture to the window
    ScreenMode requested;
    int requestedRefreshRate = 60;
    uint32_t backgroundColor = 0; // 0xRRGGBB; fills cleared targets, and the window while no screen is open
    bool emulate320x240 = false;  // a screen of that size is shown at twice the size

    // while running
    int activeApi = SoftwareApi;
    int drawCallCount = 0; // calls that reached the graphics card
    ScreenMode screen{{640, 480}, 32};
    bool internalFlip = false; // true while the flip or the start shows the screen
    bool waitForBlank = true;
    void (*restoreCallback)() = nullptr;
    bool drawnSincePresent = false; // a front screen that was drawn to is shown by the next upkeep
    int64_t lastPresentMs = 0;
    int64_t flipCount = 0;
};

const GraphicsState& GetGraphicsState();

// Choices for the start; -1 once the graphics run.
int SetUseHardwareRendering(bool use); // without a graphics card, the software renderer draws all the same
int SetUseDirect3D11(bool use);
int SelectDirect3DVersion(int kind); // 1 and 2 leave the newer back end out; 0 and 3 allow it
// Also allowed while the graphics run; it changes the screen then.
int SetScreenMode(int width, int height, int colorBits, int refreshRate);
int SetFullScreenScaling(int mode); // 0 smooth, else nearest
int SetLoadSeparateAlphaImage(bool load);
// The callback fills the graphs again after the device was lost. Without a callback they get back the
// pictures that they were made from.
int SetGraphicsRestoreCallback(void (*callback)());
bool HasGraphicsRestoreCallback();
// Accepted for older callers: palettes always become colours, and loading converts in one way only.
inline int SetUsePaletteGraphs(bool) { return 0; }
inline int SetGraphLoadConvertFlag(bool) { return 0; }

// The window.
int SetBackgroundColor(int red, int green, int blue);
int SetEmulation320x240(bool emulate);
void ServeMainWindow(); // lets the window ask for the screen's size and picture

// Called by the library's own start, message step and end.
int Graphics_Initialize();
int Graphics_Shutdown();
void Graphics_ReleaseIdleCaches();

// An argument of -1 leaves that value as it is. Graphs, settings and fonts stay alive. Returns -1 when the
// old screen had to be kept.
int Graphics_Screen_ChangeMode(int width, int height, int colorBits, bool force, int refreshRate);

IntSize GetScreenSize(); // before the start, the requested size
int GetScreenColorBits();
ScreenMode GetScreenWidthHeightBits();
bool IsHardwareRendering();
int GetShaderModelVersion(); // times 100; 0 without shaders
// Always true: callers never shift draws by half a pixel, because a back end that needs it does so itself.
constexpr bool GetNoHalfPixelOffset() { return true; }

int FlipScreen();
int RepaintScreen(); // shows the last picture again without waiting
int SetVSyncWaitFlag(bool wait);
bool GetVSyncWaitFlag();

// Selects a render target graph or a `DrawTarget` to draw into. Anything else selects the back screen and
// returns -1.
int SetDrawTarget(int target);
int GetDrawTarget();
// Slot 0 is the draw target; this call can also select a face of a cube map or a smaller mip level. Shaders
// can write to the other slots as well; a graph of -1 clears a slot.
int Graphics_SetRenderTargetSlot(int slot, int graph, int face = 0, int level = 0);
int ClearDrawTarget(); // to the background colour, whatever the draw settings say
int ClearDrawTargetArea(const IntRect& area);
int64_t GetDrawScreenPixel(int x, int y); // 0xFFRRGGBB, -1 outside

} // namespace ReRuv
