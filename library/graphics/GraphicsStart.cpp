// The settings for the start, the start itself and the end of the graphics.
#include "library/graphics/DeviceLoss.h"
#include "library/graphics/FrontEnd.h"
#include "library/graphics/ScreenUsers.h"
#include "library/window/MainWindow.h"

namespace ReRuv {
namespace {

constexpr int MaximumScreenSide = 8192;
constexpr int MaximumGraphs = 262144;

// The backend pointer doubles as the running flag. Graphics_Shutdown resets it last among the
// teardown steps that need a backend, so those steps still count as running.
bool IsRunning() { return Front().backend != nullptr; }

bool IsPossibleSide(int side) { return side >= 1 && side <= MaximumScreenSide; }

// Clears first, so that the repaint shows an empty picture. internalFlip is up for the length of
// RepaintScreen alone and has to drop again before the function returns.
void ShowEmptyScreen() {
    ClearDrawTarget();
    Front().state.internalFlip = true;
    RepaintScreen();
    Front().state.internalFlip = false;
}

} // namespace

// Built at the first call, so code that runs before main can use it too. Settings stored here
// outlive a shutdown and apply to the next start.
FrontEnd& Front() {
    static FrontEnd frontEnd;
    return frontEnd;
}

const GraphicsState& GetGraphicsState() { return Front().state; }
GraphicsBackend* ActiveBackend() { return Front().backend.get(); }
bool IsHardwareRendering() { return Front().state.activeApi != SoftwareApi; }
int GetShaderModelVersion() { return IsRunning() ? Front().backend->Caps().shaderModel : 0; }

int SetUseHardwareRendering(bool use) {
    if (IsRunning()) return -1;
    Front().state.softwareRequested = !use;
    return 0;
}

int SetUseDirect3D11(bool use) {
    if (IsRunning()) return -1;
    Front().state.direct3D11Forbidden = !use;
    return 0;
}

// Kinds 0 and 3 allow Direct3D 11, 1 and 2 forbid it. Another kind returns -1 and changes nothing.
int SelectDirect3DVersion(int kind) {
    return kind < 0 || kind > 3 ? -1 : SetUseDirect3D11(kind == 0 || kind == 3);
}

int SetScreenMode(int width, int height, int colorBits, int refreshRate) {
    // One bad side replaces both: 9000 x 600 becomes 640 x 480. A width or height of -1 therefore
    // never reaches Graphics_Screen_ChangeMode from here as "keep".
    if (!IsPossibleSide(width) || !IsPossibleSide(height)) width = 640, height = 480;
    if (IsRunning()) return Graphics_Screen_ChangeMode(width, height, colorBits, false, refreshRate);
    ServeMainWindow();
    Front().state.requested = {{width, height}, colorBits};
    Front().state.requestedRefreshRate = refreshRate;
    return 0;
}

int SetFullScreenScaling(int mode) {
    Front().state.smoothScaling = mode == 0;
    return 0;
}

int SetLoadSeparateAlphaImage(bool load) {
    Front().state.separateAlphaFile = load;
    return 0;
}

int SetGraphicsRestoreCallback(void (*callback)()) {
    Front().state.restoreCallback = callback;
    return 0;
}

bool HasGraphicsRestoreCallback() { return Front().state.restoreCallback != nullptr; }

// Takes ownership at once, so a backend whose Start fails is destroyed on return. IsRunning stays
// false then, and another start can be tried with a new backend.
int Graphics_InitializeWith(std::unique_ptr<GraphicsBackend> backend) {
    FrontEnd& front = Front();
    if (IsRunning() || !backend) return -1;
    ResetDrawSettings();
    if (!backend->Start(front.state.requested)) return -1;
    front.graphs.Register({HandleType::Graph, MaximumGraphs, "Graph"}, [](GraphRecord& record) {
        LeaveTarget(record.handle);
        if (record.lostFlag) *record.lostFlag = 1;
        return false;
    });
    RegisterDeviceObjects();
    // Once a backend is in use, GetScreenWidthHeightBits answers from screen and no longer from
    // requested, so screen is filled before UseBackend.
    front.state.screen = front.state.requested;
    UseBackend(std::move(backend));
    SetDrawTarget(BackScreen);
    ResetDrawSettings();
    ShowEmptyScreen();
    return 0;
}

int Graphics_Shutdown() {
    FrontEnd& front = Front();
    if (!IsRunning()) return -1;
    // The plane goes while the backend still exists, because DeleteMaskPlane calls ReleaseMask
    // only when there is one.
    DeleteMaskPlane();
    DeleteAllMaskHandles();
    DeleteHandlesOfScreenUsers();
    for (const DeviceListener* listener : front.deviceListeners)
        if (listener->ending) listener->ending();
    SetDrawTarget(BackScreen);
    front.graphs.Unregister();
    UnregisterDeviceObjects();
    front.deviceListeners.clear();
    front.backend->End();
    front.backend.reset();
    front.state.activeApi = SoftwareApi;
    return 0;
}

// A -1 keeps the present value: at 640 x 480 with 32 bits, width 800 and -1 for the rest asks for
// 800 x 480 with 32 bits. Impossible sides are refused before anything is deleted or changed.
int Graphics_Screen_ChangeMode(int width, int height, int colorBits, bool force, int refreshRate) {
    FrontEnd& front = Front();
    if (!IsRunning()) return -1;
    GraphicsState& state = front.state;
    ScreenMode wanted = state.screen;
    if (width != -1) wanted.size.width = width;
    if (height != -1) wanted.size.height = height;
    if (colorBits != -1) wanted.bits = colorBits;
    const int wantedRate = refreshRate == -1 ? state.requestedRefreshRate : refreshRate;
    if (wanted == state.screen && wantedRate == state.requestedRefreshRate && !force) return 0;
    if (!IsPossibleSide(wanted.size.width) || !IsPossibleSide(wanted.size.height)) return -1;

    DeleteHandlesOfScreenUsers();
    ApplyWindowStyleForMode(1);
    // A call with force, or with just a new refresh rate, skips this block: the handles are still
    // deleted and the target reset, but the backend keeps its screen.
    if (wanted != state.screen) {
        FinishMaskedDraw();
        if (!front.backend->ChangeScreen(wanted)) return -1;
        state.screen = wanted;
        // The plane only grows. One of 800 x 600 stays that large when the screen shrinks to 640 x
        // 480.
        if (!front.mask.bytes.empty()) ResizeMaskPlane(wanted.size.width, wanted.size.height);
    }
    state.requestedRefreshRate = wantedRate;
    return SetDrawTarget(BackScreen);
}

IntSize GetScreenSize() { return GetScreenWidthHeightBits().size; }
int GetScreenColorBits() { return GetScreenWidthHeightBits().bits; }
ScreenMode GetScreenWidthHeightBits() { return IsRunning() ? Front().state.screen : Front().state.requested; }

} // namespace ReRuv
