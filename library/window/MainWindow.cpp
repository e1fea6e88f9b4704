#include "library/window/MainWindow.h"

namespace ReRuv {

WindowState windowState;

int Window_Initialize() {
    windowState.mainWindow = windowState.active = true;
    return 0;
}

int Window_Terminate() {
    windowState.mainWindow = false;
    windowState.destroyed = true;
    return 0;
}

int ChangeWindowMode(int flag) { return SetWindowModeFlag(flag); }

int SetWindowModeFlag(int flag) {
    windowState.windowModeFlag = flag;
    return 0;
}

int IsWindowedMode() { return windowState.windowModeFlag; }

int SetWindowScaleRate(double x, double y) {
    windowState.scaleX = x > 0 ? x : 1;
    windowState.scaleY = y > 0 ? y : windowState.scaleX;
    return 0;
}

double GetWindowScaleRate(double* x, double* y) {
    if (x) *x = windowState.scaleX;
    if (y) *y = windowState.scaleY;
    return windowState.scaleX;
}

int SetWindowResizable(int resizable, int fit) {
    windowState.resizable = resizable != 0;
    windowState.notFit = fit != 1;
    return 0;
}

int SetWindowStylePreset(int preset) {
    if (preset < 0 || preset > 11) return -1;
    windowState.stylePreset = preset;
    return 0;
}

int ApplyWindowStyleForMode(int) { return 0; }
int SetMainWindowCaption(std::string_view) { return 0; }
int SetMainWindowIconResource(int) { return 0; }
int ProcessWindowResize(int, int) { return 0; }
int GetMainWindow() { return windowState.mainWindow; }
int IsMainWindowClosed() { return windowState.closed; }
int IsWindowCloseRequested(int) { return windowState.closeState == 4; }

int GetMainWindowPosition(int* left, int* top) {
    *left = *top = 0;
    return 0;
}

int GetClientScreenRect(IntRect* rect) {
    *rect = windowState.clientRect;
    return 0;
}

int GetWindowClientSize(int* width, int* height) {
    *width = 640;
    return *height = 480;
}

int GetDesktopState(int* width, int* height, int* bits, int* refreshRate, int* left, int* top, int* dpiX,
                    int* dpiY) {
    const auto give = [](int* out, int value) {
        if (out) *out = value;
    };
    give(width, 640), give(height, 480), give(bits, 32), give(refreshRate, 60);
    give(left, 0), give(top, 0), give(dpiX, 96), give(dpiY, 96);
    return 0;
}

int Window_LogSystemInfo() { return 0; }
int InitializeCom() { return 0; }
int TerminateCom() { return 0; }

int GetMonitorDpi(int* dpiX, int* dpiY, int) {
    *dpiX = *dpiY = 96;
    return 0;
}

int SetAbsoluteForegroundWindow(int) { return 0; }
int EnableDesktopComposition(int) { return 0; }

} // namespace ReRuv
