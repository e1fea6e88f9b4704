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

enum GraphicsApi { SoftwareApi = 0, Direct3D9Api = 1, Direct3D11Api = 2 }; // the last that starts is taken

struct GraphicsState {
    // chosen before the start
    bool softwareRequested = false, direct3D11Forbidden = false;
    bool separateAlphaFile = false; // "face.png" takes its alpha from "face_a.png"
    bool smoothScaling = true;      // how the flip scales
    ScreenMode requested;
    int requestedRefreshRate = 60;
    uint32_t backgroundColor = 0; // 0xRRGGBB; of the window without a screen, and of what is cleared
    bool emulate320x240 = false;  // a screen of that size is shown at twice the size

    // while running
    int activeApi = SoftwareApi;
    int drawCallCount = 0; // calls that reached the graphics card
    ScreenMode screen{{640, 480}, 32};
    bool internalFlip = false; // the flip or the start shows the screen right now
    bool waitForBlank = true;
    void (*restoreCallback)() = nullptr;
    bool drawnSincePresent = false; // to the front screen
    int64_t lastPresentMs = 0;
    int64_t flipCount = 0;
};

const GraphicsState& GetGraphicsState();

// Choices for the start; -1 once the graphics run.
int SetUseHardwareRendering(bool use); // a wish: without a graphics card the software renderer draws
int SetUseDirect3D11(bool use);
int SelectDirect3DVersion(int kind); // 1 and 2 leave the newer back end out; 0 and 3 allow it
// While running it changes the screen.
int SetScreenMode(int width, int height, int colorBits, int refreshRate);
int SetFullScreenScaling(int mode); // 0 smooth, else nearest
int SetLoadSeparateAlphaImage(bool load);
// Fills the graphs again after a device was lost. Without one they are loaded from where they came.
int SetGraphicsRestoreCallback(void (*callback)());
bool HasGraphicsRestoreCallback();
// Accepted for older callers: palettes always become colours, and loading converts in one way only.
inline int SetUsePaletteGraphs(bool) { return 0; }
inline int SetGraphLoadConvertFlag(bool) { return 0; }

// Of the window.
int SetBackgroundColor(int red, int green, int blue);
int SetEmulation320x240(bool emulate);
void ServeMainWindow(); // from now on the window knows the screen

// Start and end, as the library's own start, step and end call them.
int Graphics_Initialize();
int Graphics_Shutdown();
void Graphics_ReleaseIdleCaches();

// A value of -1 stays as it is. Graphs, settings and fonts stay alive. -1: the old screen is kept.
int Graphics_Screen_ChangeMode(int width, int height, int colorBits, bool force, int refreshRate);

IntSize GetScreenSize(); // before the start the requested size
int GetScreenColorBits();
ScreenMode GetScreenWidthHeightBits();
bool IsHardwareRendering();
int GetShaderModelVersion(); // times 100; 0 without shaders
// Callers never shift anything by half a pixel: a back end that needs it does it itself.
constexpr bool GetNoHalfPixelOffset() { return true; }

int FlipScreen();
int RepaintScreen(); // shows the last picture again without waiting
int SetVSyncWaitFlag(bool wait);
bool GetVSyncWaitFlag();

// What is drawn into: a graph made for it, or a screen. Anything else selects the screen and gives -1.
int SetDrawTarget(int target);
int GetDrawTarget();
// Slot 0 is the draw target, here also a face of a cube map or a smaller level. Shaders write to the others;
// -1 empties one.
int Graphics_SetRenderTargetSlot(int slot, int graph, int face = 0, int level = 0);
int ClearDrawTarget(); // to the background colour, whatever the draw settings say
int ClearDrawTargetArea(const IntRect& area);
int64_t GetDrawScreenPixel(int x, int y); // 0xFFRRGGBB, -1 outside

} // namespace ReRuv
