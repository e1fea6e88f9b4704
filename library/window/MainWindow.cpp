/*
 * Opens, changes and closes the main window from the settings in the shared windowState. Setters
 * store their value first, and the start reads what has gathered there. Changes of mode, style or
 * scale end in ApplyWindowStyleForMode, which only marks the form as changed; the next message
 * step sends it to the desktop. Window_Terminate lifts the instance claim and the block on the
 * screen saver that Window_Initialize set up.
 */
#include "library/window/MainWindow.h"

#include "library/core/LibraryState.h"
#include "library/core/Log.h"
#include "library/core/Random.h"
#include "library/core/Time.h"
#include "library/text/Characters.h"
#include "library/window/Cursor.h"
#include "library/window/Displays.h"
#include "library/window/GameIcon.h"
#include "library/window/ScreenScaling.h"
#include "library/window/ScreenServices.h"
#include "library/window/SystemServices.h"
#include "library/window/WindowForm.h"
#include "library/window/WindowProcedure.h"
#include "platform/desktop/SingleInstance.h"
#include "platform/desktop/Window.h"
#include "platform/desktop/WindowEvents.h"
#include "platform/system/CodePages.h"

#include <algorithm>
#include <cmath>

namespace ReRuv {

WindowState windowState;

namespace {

constexpr int AlreadyRunning = 0x01010002, NoWindow = 0x01010003;
constexpr size_t LongestCaption = 255; // UTF-16 units
constexpr int GameIconResource = 100;

// A game that chose no scale gets that of the desktop, like other programs.
void TakeDesktopScale() {
    // With a dpi of one and a half times UsualDpi, a scale of 1 becomes 1.5. SetWindowScaleRate
    // also sets scaleSet, so a later start does not multiply the scale again while that flag
    // stands.
    const int dpi = DisplayInUse().dpi;
    if (!windowState.scaleSet && dpi != UsualDpi)
        SetWindowScaleRate(dpi * windowState.scaleX / UsualDpi, dpi * windowState.scaleY / UsualDpi);
}

// Sets quitReceived, so that a message step after a failed start returns -1 at once instead of
// waiting for a window.
int FailStart(int code, std::string_view text) {
    windowState.quitReceived = true;
    SetLibraryEndFlag();
    return LogTextWithCode(code, text);
}

void ShowIcon() {
    // Any number other than GameIconResource takes the icon away, not only 0.
    if (windowState.iconResource == GameIconResource)
        Platform::SetWindowIcon(GameIcon().data(), GameIconSide, GameIconSide);
    else
        Platform::RemoveWindowIcon();
}

bool OpenMainWindow() {
    LogText("ウインドウクラスを登録します... ");
    LogText("登録に成功しました\n");
    if (windowState.windowText.empty()) windowState.windowText = u"ReRuv";
    LogText(windowState.windowModeFlag ? "ウインドウモード起動用のウインドウを作成します\n"
                                       : "フルスクリーンモード用のウインドウを作成します\n");
    // These settings must stand before CurrentForm reads them: active decides whether a
    // full-screen window stays on top, and the scale decides the client size. The scale also comes
    // before CenterWindow, which computes the corner from the scaled size.
    windowState.active = true;
    windowState.size = StartSize();
    TakeDesktopScale();
    CenterWindow();
    return Platform::OpenWindow(Platform::Utf16ToUtf8(windowState.windowText), CurrentForm());
}

void ShowMainWindow() {
    const IntRect client = ClientRect();
    if (windowState.windowModeFlag)
        LogFormat("ウインドウ矩形 ( %d, %d )-( %d, %d )", client.left, client.top, client.right,
                  client.bottom);
    LogText("ウインドウの作成に成功しました\n");
    LogText("ウインドウを表示します\n");
    Platform::AllowScreenSaver(false);
    ShowIcon();
    if (InRealFullScreen()) LogText("カーソルを不可視にしました\n");
    LogText("ＩＭＥを無効にしました\n");
    SetMouseCursorVisible(windowState.windowModeFlag);
    Platform::RaiseWindow();
}

} // namespace

// Claims the instance name before it opens the window, so a second copy ends without showing one.
// mainWindow becomes true only after the window has opened; until then the setters called here
// store values without restyling anything.
int Window_Initialize() {
    windowState.quitReceived = windowState.closed = windowState.displayChanged = false;
    windowState.activeWait = windowState.formChanged = false;
    windowState.closeState = CloseState::Open;
    windowState.activeWaitStartTime = -1;
    // This name is what the instance check claims. Without a class name the caption serves, so
    // programs with different captions do not block each other.
    if (windowState.className.empty())
        windowState.className = windowState.windowText.empty() ? u"ReRuvWindow" : windowState.windowText;
    ResetWindowProcedure();
    TakeRequestedResolutionMode();
    LogMemory();
    CompareClocks();
    SeedLibraryRandom(uint32_t(GetSystemMilliseconds()));

    LogText("ソフトの二重起動検査... ");
    if (!Platform::ClaimInstance(Platform::Utf16ToUtf8(windowState.className)))
        return FailStart(AlreadyRunning, "二重起動されています、ソフトを終了します\n");
    LogText("二重起動はされていませんでした\n");

    if (!OpenMainWindow()) {
        windowState.active = false;
        // The claim was already taken, and Window_Terminate returns early when no window is open,
        // so it has to be released here.
        Platform::ReleaseInstance();
        LogText(Platform::WhyNoWindow() + "\n");
        return FailStart(NoWindow, "ウインドウの作成に失敗しました\n");
    }
    // From here on WindowScale uses the frame thickness the desktop reports instead of the assumed
    // one, so the centring below can give another place than the one before opening.
    windowState.mainWindow = true;
    CenterWindow(); // a large window may turn out to get no frame, and then fills the display
    // A position requested before the start counts once; later calls centre the window again.
    windowState.positionValid = false;
    ShowMainWindow();
    return 0;
}

// Makes RunPasses give up after EndingPasses passes. It also replaces a close request of the
// player that nobody has fetched yet.
void Window_PrepareEnd() { windowState.closeState = CloseState::LibraryEnding; }

int Window_Terminate() {
    // Without an open window nothing is undone, so a second call is harmless.
    if (!Platform::IsWindowOpen()) return 0;
    LogText("ウィンドウ関連の終了処理... ");
    Platform::AllowScreenSaver(true);
    SetMouseCursorVisible(1);
    Platform::CloseWindow();
    Platform::ReleaseInstance();
    ForgetDisplayList();
    windowState.mainWindow = false;
    // Lets a waiting message step leave its loop and keeps queued activations from being replayed.
    windowState.closed = true;
    LogText("完了\n");
    return 0;
}

// Before the start this stores only the flag. Afterwards the flag has to be set first, because
// LargestSize chooses by it, and size has to be set before the new form is sent. The result is
// that of the graphics, -1 if they have not filled in followWindowMode.
int ChangeWindowMode(int flag) {
    LogText("ChangeWindowMode実行 \n");
    if (flag == windowState.windowModeFlag) return 0;
    windowState.displayChanged = false;
    SetWindowModeFlag(flag);
    if (!windowState.mainWindow) return 0;
    if (!flag) windowState.cursorSetting = 0;
    TakeRequestedResolutionMode();
    windowState.size = flag ? Platform::WindowWish::Size::Normal : LargestSize();
    ApplyWindowStyleForMode(1);
    return screenServices.followWindowMode();
}

int IsWindowedMode() { return windowState.windowModeFlag; }

int SetWindowModeFlag(int flag) {
    windowState.windowModeFlag = flag;
    LogText(flag ? "ウインドウモードフラグが立てられました\n" : "ウインドウモードフラグが倒されました\n");
    return 0;
}

int SetWindowScaleRate(double x, double y) {
    // Written as a negated test so that NaN also takes the value of x. A call with 2 and 0 scales
    // both ways by 2; one with -1 and -1 ends at 1 for both, because the lines below replace what
    // is not positive and finite.
    if (!(y > 0)) y = x;
    if (x == windowState.scaleX && y == windowState.scaleY) return 0;
    windowState.scaleSet = true;
    windowState.scaleX = x > 0 && std::isfinite(x) ? x : 1;
    windowState.scaleY = y > 0 && std::isfinite(y) ? y : 1;
    return ApplyWindowStyleForMode(1);
}

double GetWindowScaleRate(double* x, double* y) {
    auto [rateX, rateY] = WindowScale();
    if (InRealFullScreen()) rateX = rateY = 1;
    // The desktop has given the window another size than asked for, so the rate comes from the
    // real client area. A client of 1281 by 961 for a 640 by 480 screen gives the smaller of 1280
    // / 640 and 960 / 480, which is 2.
    if (windowState.windowModeFlag && !windowState.notFit && !Platform::GetWindowPlace().asWished) {
        int width = 0, height = 0;
        GetWindowClientSize(&width, &height);
        const IntSize client = ClientSize();
        rateX = rateY = std::min((client.width - 1) / double(std::max(width, 1)),
                                 (client.height - 1) / double(std::max(height, 1)));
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
    // HasStyle indexes the preset table without a check of its own, so an outside number must be
    // stopped here.
    if (preset < 0 || preset >= StylePresetCount) return -1;
    windowState.stylePreset = preset;
    // A large window is maximised if its preset has a frame and covers the display if not, so a
    // new preset can change which of the two applies.
    if (windowState.size != Platform::WindowWish::Size::Normal) windowState.size = LargestSize();
    return ApplyWindowStyleForMode(1);
}

// Leaves the form to SendWindowForm, so several setters between two message steps cost one change
// of the window. With replace 0 the window moves only if a requested position is pending.
int ApplyWindowStyleForMode(int replace) {
    if (!windowState.mainWindow) return 0;
    LogText(windowState.windowModeFlag ? "ウインドウスタイルをウインドウモード用に変更します... "
                                       : "ウインドウスタイルをフルスクリーンモード用に変更します... ");
    windowState.formChanged = true;
    if (replace || windowState.positionValid) CenterWindow();
    if (!windowState.windowModeFlag) Platform::RaiseWindow();
    LogText("完了\n");
    return SetMouseCursorVisible(-1);
}

int SetMainWindowCaption(std::string_view text) {
    // The limit counts UTF-16 units, so the text is converted before it is cut, and back to UTF-8
    // for the platform.
    windowState.windowText = Platform::Utf8ToUtf16(FromLibraryCode(text)).substr(0, LongestCaption);
    if (windowState.mainWindow) Platform::SetWindowTitle(Platform::Utf16ToUtf8(windowState.windowText));
    return 0;
}

int SetMainWindowIconResource(int resource) {
    const bool same = resource == windowState.iconResource;
    windowState.iconResource = resource;
    if (windowState.mainWindow && !same) ShowIcon();
    return 0;
}

// The position is that of the outer frame. CenterWindow adds the frame's thickness: 100, 100 with
// a frame 5 wide and 30 high puts the client corner at 105, 130.
int ProcessWindowResize(int x, int y) {
    windowState.positionValid = true;
    windowState.positionX = x;
    windowState.positionY = y;
    CenterWindow();
    // Used up at once when the window exists; before the start it is kept for the opening.
    if (windowState.mainWindow) windowState.positionValid = false;
    return 0;
}

uint32_t GetMainWindow() { return Platform::MainWindowId(); }
uint32_t GetOutputWindowHandle() { return GetMainWindow(); }

int SetDialogWindowForMessages(uint32_t window) {
    Platform::SetDialogWindow(window);
    return 0;
}

int IsMainWindowClosed() { return windowState.closed; }

int IsWindowCloseRequested(int clear) {
    const int requested = windowState.closeState == CloseState::PlayerAsked;
    // Only a request of the player is cleared; the LibraryEnding state stays, since the message
    // step relies on it.
    if (requested && clear) windowState.closeState = CloseState::Open;
    return requested;
}

// Subtracts the frame from the client corner, so the result can be passed to ProcessWindowResize
// unchanged.
int GetMainWindowPosition(int* left, int* top) {
    const Platform::WindowPlace place = Platform::GetWindowPlace();
    *left = place.left - place.frameLeft;
    *top = place.top - place.frameTop;
    return 0;
}

IntRect GetClientScreenRect() { return ClientRect(); }

int GetWindowClientSize(int* width, int* height) {
    const IntSize size =
        windowState.windowModeFlag ? ShownScreenSize() : Graphics_Screen_SelectFullScreenMode();
    *width = size.width;
    return *height = size.height;
}

IntRect GetPictureArea() {
    if (windowState.notFit && windowState.windowModeFlag) { // the window cuts the picture off
        const IntSize picture = ScaledClientSize();
        return {0, 0, picture.width, picture.height};
    }
    // A normal window with different scales is meant to distort the picture. A 640 by 480 screen
    // at scales 2 and 1 fills its 1280 by 480 client area; with its shape kept it would be 640
    // wide with bars of 320 on both sides.
    const bool keepShape = Platform::GetWindowPlace().size != Platform::WindowWish::Size::Normal ||
                           !windowState.windowModeFlag || windowState.scaleX == windowState.scaleY;
    return PictureArea(ClientSize(), ShownScreenSize(), keepShape);
}

} // namespace ReRuv
