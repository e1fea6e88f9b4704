#include "library/window/MainWindow.h"

#include "library/core/LibraryState.h"
#include "library/core/Log.h"
#include "library/core/Math.h"
#include "library/graphics/Screen.h"
#include "library/graphics/ScreenScaling.h"
#include "library/input/InputCalls.h"
#include "library/window/GameIcon.h"
#include "library/window/WindowGeometry.h"
#include "library/window/WindowWishes.h"
#include "platform/desktop/Displays.h"
#include "platform/desktop/SingleInstance.h"
#include "platform/desktop/Window.h"
#include "platform/system/CodePages.h"
#include "platform/system/SystemInfo.h"

#include <algorithm>
#include <cmath>

namespace ReRuv {

WindowState windowState;
bool maximizeWanted = false;

namespace {

constexpr int AlreadyRunning = 0x01010002, NoWindow = 0x01010003;
constexpr size_t LongestCaption = 255; // UTF-16 units
constexpr int GameIconResource = 100;

struct StylePreset {
    bool frame = true; // caption and border
    bool startsMaximized = false;
};

constexpr StylePreset StylePresets[] = {
    {true}, {false}, {false}, {true}, {false}, {true}, {true}, {true}, {true, true}, {true}, {true}, {true},
};

IntSize ClientSize() { return {windowState.clientRect.Width(), windowState.clientRect.Height()}; }

// A game that chose no scale opens as large as the desktop's other programs.
void TakeDesktopScale() {
    constexpr int UsualDpi = 96;
    const int dpi = DisplayInUse().dpi;
    if (!windowState.scaleSet && dpi != UsualDpi)
        SetWindowScaleRate(dpi * windowState.scaleX / UsualDpi, dpi * windowState.scaleY / UsualDpi);
}

Platform::WindowWish CurrentForm() {
    const StylePreset& preset = StylePresets[windowState.stylePreset];
    IntSize client = ScaledClientSize();
    if (windowState.notFit && windowState.mainWindow) client = CuttingClientSize(ClientSize(), client);
    Platform::WindowWish form;
    form.width = client.width;
    form.height = client.height;
    form.frame = preset.frame;
    form.resizable = windowState.resizable;
    // A window without a frame covers the whole display when it is maximised.
    using Size = Platform::WindowWish::Size;
    if (!windowState.windowModeFlag)
        form.size = Size::FullScreen;
    else if (maximizeWanted)
        form.size = preset.frame ? Size::Maximized : Size::FullScreen;
    return form;
}

// Of the display in use, without panels and bars.
IntRect FreeArea() {
    const std::vector<Platform::Display> displays = Platform::ListDisplays();
    const size_t index = size_t(std::max(GetGraphicsState().chosenDisplay, 0));
    if (index >= displays.size()) return DisplayInUse().area;
    const Platform::Display& display = displays[index];
    return {display.usableLeft, display.usableTop, display.usableLeft + display.usableWidth,
            display.usableTop + display.usableHeight};
}

int FailStart(int code, std::string_view text) {
    windowState.quitReceived = true;
    SetLibraryEndFlag();
    return LogTextWithCode(code, text);
}

void LogMemory() {
    constexpr double Megabyte = 1048576;
    LogFormat("メモリ総量:%.2fMB  空きメモリ領域:%.2fMB ", double(Platform::TotalMemory()) / Megabyte,
              double(Platform::AvailableMemory()) / Megabyte);
}

void ShowIcon() {
    if (windowState.iconResource == GameIconResource)
        Platform::SetWindowIcon(GameIcon().data(), GameIconSide, GameIconSide);
}

} // namespace

IntSize ScaledClientSize() {
    int width = 0, height = 0;
    GetWindowClientSize(&width, &height);
    constexpr double Rounding = 1e-6; // 701 / 640 * 640 is 701
    return {std::max(TruncateToInt(width * windowState.scaleX + Rounding), 1),
            std::max(TruncateToInt(height * windowState.scaleY + Rounding), 1)};
}

const DisplayInfo& DisplayInUse() {
    static constexpr DisplayInfo Unknown{{0, 0, 640, 480}};
    Graphics_Win_SetupDisplayList();
    const GraphicsState& graphics = GetGraphicsState();
    const size_t index = size_t(std::max(graphics.chosenDisplay, 0));
    return index < graphics.displays.size() ? graphics.displays[index] : Unknown;
}

void SendWindowForm() { Platform::SetWindowWish(CurrentForm()); }

// A window that covers the display takes the place when it is small again.
void CenterWindow() {
    const Platform::WindowPlace place = Platform::GetWindowPlace();
    const IntRect frame{place.frameLeft, place.frameTop, place.frameRight, place.frameBottom};
    IntPoint corner = CenteredClientCorner(FreeArea(), ScaledClientSize(), frame);
    if (windowState.positionValid)
        corner = {windowState.positionX + frame.left, windowState.positionY + frame.top};
    Platform::MoveWindow(corner.x, corner.y);
}

void ReadWindowPlace() {
    const Platform::WindowPlace place = Platform::GetWindowPlace();
    windowState.clientRect = {place.left, place.top, place.left + place.width, place.top + place.height};
}

void FollowPlayerSize() {
    static IntSize corrected; // a desktop that insists on this size is not asked again
    const IntSize client = ClientSize(), before = ScaledClientSize();
    if (client == before) corrected = {};
    const bool inFrame = windowState.windowModeFlag && !windowState.maximised && !windowState.minimised;
    if (!inFrame || !windowState.resizable || client == before || client == corrected) return;
    corrected = client;
    if (!windowState.notFit) {
        IntSize screen;
        GetWindowClientSize(&screen.width, &screen.height);
        const IntRect& display = DisplayInUse().area;
        const IntSize size = FittingClientSize(before, client, screen, {display.Width(), display.Height()});
        windowState.scaleSet = true;
        windowState.scaleX = windowState.scaleY =
            std::max(double(size.width) / screen.width, double(size.height) / screen.height);
    }
    SendWindowForm();
}

int Window_Initialize() {
    windowState.minimised = windowState.maximised = windowState.repaintPending = false;
    windowState.activationRead = windowState.activationCount = 0;
    if (windowState.className.empty())
        windowState.className = windowState.windowText.empty() ? u"ReRuvWindow" : windowState.windowText;
    LogMemory();

    LogText("ソフトの二重起動検査... ");
    if (!Platform::ClaimInstance(Platform::Utf16ToUtf8(windowState.className)))
        return FailStart(AlreadyRunning, "二重起動されています、ソフトを終了します\n");
    LogText("二重起動はされていませんでした\n");

    windowState.beingCreated = true;
    if (windowState.windowText.empty()) windowState.windowText = u"ReRuv";
    LogText(windowState.windowModeFlag ? "ウインドウモード起動用のウインドウを作成します\n"
                                       : "フルスクリーンモード用のウインドウを作成します\n");
    maximizeWanted = windowState.windowModeFlag && StylePresets[windowState.stylePreset].startsMaximized;
    TakeDesktopScale();
    CenterWindow();
    if (!Platform::OpenWindow(Platform::Utf16ToUtf8(windowState.windowText), CurrentForm())) {
        windowState.beingCreated = false;
        Platform::ReleaseInstance();
        return FailStart(NoWindow, "ウインドウの作成に失敗しました\n");
    }
    LogText("ウインドウの作成に成功しました\n");
    windowState.mainWindow = windowState.active = true;
    windowState.closed = windowState.destroyed = false;
    windowState.closeState = 0;
    Platform::AllowScreenSaver(false);
    ShowIcon();
    SetMouseCursorVisible(windowState.windowModeFlag);
    Platform::RaiseWindow();
    ReadWindowPlace();
    windowState.positionValid = windowState.beingCreated = false;
    return 0;
}

int Window_Terminate() {
    if (!Platform::IsWindowOpen()) return 0;
    LogText("ウィンドウ関連の終了処理... ");
    Platform::AllowScreenSaver(true);
    SetMouseCursorVisible(1);
    Platform::CloseWindow();
    Platform::ReleaseInstance();
    windowState.mainWindow = false;
    windowState.closed = windowState.destroyed = true;
    LogText("完了\n");
    return 0;
}

void CloseMainWindow() {
    LogText("ウインドウを閉じようとしています\n");
    if (windowState.closeState == 0) windowState.closeState = 4;
    windowState.closed = windowState.destroyed = windowState.quitReceived = true;
    SetLibraryEndFlag();
    LogText("ソフトを終了する準備が整いました\n");
}

int ChangeWindowMode(int flag) {
    LogText("ChangeWindowMode実行 \n");
    if (flag == windowState.windowModeFlag) return 0;
    SetWindowModeFlag(flag);
    if (!windowState.mainWindow) return 0;
    maximizeWanted = windowState.maximised = false;
    ApplyWindowStyleForMode(1);
    return Graphics_Screen_ChangeMode(-1, -1, -1, true, -1);
}

int SetWindowModeFlag(int flag) {
    windowState.windowModeFlag = flag;
    LogText(flag ? "ウインドウモードフラグが立てられました\n" : "ウインドウモードフラグが倒されました\n");
    return 0;
}

int SetWindowScaleRate(double x, double y) {
    if (!(y > 0)) y = x;
    if (x == windowState.scaleX && y == windowState.scaleY) return 0;
    windowState.scaleSet = true;
    windowState.scaleX = x > 0 && std::isfinite(x) ? x : 1;
    windowState.scaleY = y > 0 && std::isfinite(y) ? y : 1;
    return ApplyWindowStyleForMode(1);
}

double GetWindowScaleRate(double* x, double* y) {
    double rateX = windowState.scaleX, rateY = windowState.scaleY;
    if (windowState.maximised && !windowState.notFit) {
        int width = 0, height = 0;
        GetWindowClientSize(&width, &height);
        rateX = rateY = std::min((windowState.clientRect.Width() - 1) / double(std::max(width, 1)),
                                 (windowState.clientRect.Height() - 1) / double(std::max(height, 1)));
    }
    if (x) *x = rateX;
    if (y) *y = rateY;
    return rateX;
}

int SetWindowResizable(int resizable, int fit) {
    if (windowState.resizable == (resizable != 0) && windowState.notFit == (fit != 1)) return 0;
    windowState.resizable = resizable != 0;
    windowState.notFit = fit != 1;
    return ApplyWindowStyleForMode(1);
}

int SetWindowStylePreset(int preset) {
    if (preset < 0 || preset > 11) return -1;
    windowState.stylePreset = preset;
    return ApplyWindowStyleForMode(1);
}

int ApplyWindowStyleForMode(int replace) {
    if (!windowState.mainWindow) return 0;
    SendWindowForm();
    if (replace || windowState.positionValid) CenterWindow();
    if (!windowState.windowModeFlag) Platform::RaiseWindow();
    return SetMouseCursorVisible(-1);
}

int SetMainWindowCaption(std::string_view text) {
    windowState.windowText = Platform::Utf8ToUtf16(text).substr(0, LongestCaption);
    if (windowState.mainWindow) Platform::SetWindowTitle(Platform::Utf16ToUtf8(windowState.windowText));
    return 0;
}

int SetMainWindowIconResource(int resource) {
    const bool same = resource == windowState.iconResource;
    windowState.iconResource = resource;
    if (windowState.mainWindow && !same) ShowIcon();
    return 0;
}

int ProcessWindowResize(int x, int y) {
    windowState.positionValid = true;
    windowState.positionX = x;
    windowState.positionY = y;
    CenterWindow();
    if (windowState.mainWindow) windowState.positionValid = false;
    return 0;
}

int IsMainWindowClosed() { return windowState.closed; }

int IsWindowCloseRequested(int clear) {
    const int requested = windowState.closeState == 4;
    if (requested && clear) windowState.closeState = 0;
    return requested;
}

int GetMainWindowPosition(int* left, int* top) {
    const Platform::WindowPlace place = Platform::GetWindowPlace();
    *left = place.left - place.frameLeft;
    *top = place.top - place.frameTop;
    return 0;
}

int GetWindowClientSize(int* width, int* height) {
    IntSize size = GetScreenSize();
    if (!windowState.windowModeFlag) size = Graphics_Screen_SelectFullScreenMode();
    if (size.width <= 0 || size.height <= 0) size = {640, 480};
    *width = size.width;
    return *height = size.height;
}

IntRect GetPictureArea() {
    const bool largest = windowState.maximised || !windowState.windowModeFlag;
    return PictureArea(ClientSize(), GetScreenSize(), largest || windowState.scaleX == windowState.scaleY);
}

} // namespace ReRuv
