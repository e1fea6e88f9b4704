// The keys that change the size of the window.
#include "library/graphics/Screen.h"
#include "library/input/InputCalls.h"
#include "library/window/ActiveWait.h"
#include "library/window/MainWindow.h"
#include "library/window/WindowProcedure.h"
#include "platform/desktop/Window.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/GameIni.h"
#include "runtime/input/InputState.h"
#include "runtime/input/MouseConfinement.h"
#include "runtime/presentation/state/SystemState.h"
#include "runtime/shell/GraphicsReload.h"
#include "runtime/shell/HotKeys.h"

namespace Tarnel {
namespace {

void RefreshCursor() { ReRuv::SetMouseCursorVisible(Game().state.mouseCursorShown); }

// Restoring comes first, so that the style and the scale are given to a window that is no longer
// maximized.
void ShowFramed(double scale) {
    ReRuv::SendSystemCommand(ReRuv::RestoreCommand);
    ReRuv::SetWindowStylePreset(FramedWindow);
    ReRuv::SetWindowScaleRate(scale, -1);
}

void FillDesktop() {
    ReRuv::SetWindowStylePreset(BareWindow);
    ReRuv::SendSystemCommand(ReRuv::MaximizeCommand);
}

// That size has room between the panels of the desktop, below the title bar.
bool Fits(int scale) {
    const ReRuv::IntRect room = ReRuv::GetDesktopState().freeArea;
    // The extra 0.01 asks for slightly more room than the picture needs. On a free area of 1920 by
    // 1040 with a frameTop of 30, a 640 by 480 game fits at scale 2 (1286.4 by 964.8), but not at
    // scale 3, which is 1926.4 wide.
    return Game().values.screenWidth * (scale + 0.01) <= room.Width() &&
           Game().values.screenHeight * (scale + 0.01) <= room.Height() - Platform::GetWindowPlace().frameTop;
}

void KeepTitleBarInSight() {
    int left = 0, top = 0;
    ReRuv::GetMainWindowPosition(&left, &top);
    if (top < 0) ReRuv::ProcessWindowResize(left, 0);
}

} // namespace

void StepWindowSize() {
    const bool framed = Game().settings.windowModeFlag > 0;
    // The next whole step above the present rate: 1.5 gives 2, and 2 gives 3. Adding 0.01 before
    // the cut keeps a rate a hair below 2 from counting as 1.
    const int next = int(ReRuv::GetWindowScaleRate() + 0.01) + 1;
    if (!framed)
        ReRuv::SetWindowScaleRate(1, -1);
    else if (Game().values.windowMaximized)
        ShowFramed(1);
    else if (Fits(next))
        ShowFramed(next);
    else
        FillDesktop();
    if (!Game().values.windowMaximized) KeepTitleBarInSight();
    if (framed) RefreshCursor();
    Game().mouseConfinement.ConfineMouse(-1);
}

void ToggleFullScreen() {
    int& windowMode = Game().settings.windowModeFlag;
    const bool wasRealFullScreen = windowMode <= 0;
    windowMode = 1;
    // After the mode change the draw target is set again and the restore step runs before the
    // window gets its frame. While the flag stays 1, later calls just switch between the framed
    // window and the one that fills the desktop.
    if (wasRealFullScreen) {
        ReRuv::ChangeWindowMode(1);
        ReRuv::SetDrawTarget(ReRuv::BackScreen);
        RestoreAfterScreenModeChange();
        RefreshCursor();
    }
    if (wasRealFullScreen || Game().values.windowMaximized)
        ShowFramed(1);
    else
        FillDesktop();
}

// The key is noted in the last line, after the check, so recovery waits for a later call in which
// the window is active and windowModeFlag is 0. Until then the note is kept.
void RecoverFullScreen() {
    bool& pending = Game().values.windowsKeyPressed;
    if (pending && ReRuv::IsMainWindowActive() && Game().settings.windowModeFlag == 0) {
        ReRuv::SetWindowScaleRate(1, -1);
        RestoreAfterScreenModeChange();
        RefreshCursor();
        pending = false;
    }
    if (Game().input.winKeyPressed) pending = true;
}

} // namespace Tarnel
