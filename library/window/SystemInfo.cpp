// What the log says about the machine, and the desktop as games ask for it.
#include "platform/SystemInfo.h"
#include "library/core/Log.h"
#include "library/graphics/Screen.h"
#include "library/window/MainWindow.h"
#include "library/window/WindowWishes.h"
#include "platform/Window.h"

#include <algorithm>

namespace ReRuv {
namespace {

constexpr const char* LibraryVersion = "3.24a";
bool comStarted = false;

const DisplayInfo* FindDisplay(int index) {
    Graphics_Win_SetupDisplayList();
    const GraphicsState& graphics = GetGraphicsState();
    // -1 stands for the chosen display, or the first one if none is chosen.
    if (index == -1) index = std::max(graphics.chosenDisplay, 0);
    // The result points into the list of the graphics state, so it must not be kept across a
    // change of that list. An empty list or an index outside it gives null.
    return index >= 0 && size_t(index) < graphics.displays.size() ? &graphics.displays[size_t(index)]
                                                                  : nullptr;
}

} // namespace

int Window_LogSystemInfo() {
    LogText("システムの情報を出力します\n");
    LogIndentIn();
    LogFormat("ReRuvライブラリ Ver%s", LibraryVersion);
    // Stored as well as logged, so the count in windowState is set by this call.
    windowState.processorCount = Platform::ProcessorCount();
    LogFormat("論理プロセッサの数 : %d", windowState.processorCount);
    LogText("ＯＳ  Linux\n");
    LogIndentOut();
    return 0;
}

// There is none here; callers only see that a second start fails.
int InitializeCom() {
    // A repeated start fails and leaves the state as it was, so one end is still enough.
    if (comStarted) return -1;
    comStarted = true;
    return 0;
}

int TerminateCom() {
    if (!comStarted) return -1;
    comStarted = false;
    return 0;
}

int GetDesktopState(int* width, int* height, int* bits, int* refreshRate, int* left, int* top, int* dpiX,
                    int* dpiY) {
    const DisplayInfo* found = FindDisplay(-1);
    // Falls back to the display in use when the list has no entry for the chosen one, so this call
    // always has values to give.
    const DisplayInfo display = found ? *found : DisplayInfo{DisplayInUse()};
    const auto give = [](int* out, int value) {
        // Callers pass null for values they do not want.
        if (out) *out = value;
    };
    give(width, display.area.Width()), give(height, display.area.Height());
    give(bits, display.bits), give(refreshRate, display.refreshRate);
    give(left, display.area.left), give(top, display.area.top);
    give(dpiX, display.dpi), give(dpiY, display.dpi);
    return 0;
}

int GetMonitorDpi(int* dpiX, int* dpiY, int display) {
    const DisplayInfo* found = FindDisplay(display);
    // An unknown index fails and leaves both outputs untouched. Only -1 goes on without a display
    // and then reports 96.
    if (!found && display != -1) return -1;
    *dpiX = *dpiY = found ? found->dpi : 96;
    return 0;
}

// The argument is ignored; the window is just raised.
int SetAbsoluteForegroundWindow(int) {
    Platform::RaiseWindow();
    return 0;
}

// The desktop composes its windows as it likes.
int EnableDesktopComposition(int) { return 0; }

} // namespace ReRuv
