#include "runtime/presentation/screen/WindowMode.h"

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
#include "runtime/presentation/screen/GraphicsReload.h"
#include "runtime/presentation/state/SystemState.h"

#include <algorithm>

namespace Tarnel {
namespace {

void RefreshCursor() { ReRuv::SetMouseCursorVisible(Game().state.mouseCursorShown); }

// The window opened at the scale of the desktop.
double FirstScale() { return ReRuv::DisplayInUse().dpi / double(ReRuv::UsualDpi); }

void ShowFramed(double scale) {
    ReRuv::SendSystemCommand(ReRuv::RestoreCommand);
    ReRuv::SetWindowStylePreset(FramedWindow);
    ReRuv::SetWindowScaleRate(scale, -1);
}

void FillDesktop() {
    ReRuv::SetWindowStylePreset(BareWindow);
    ReRuv::SendSystemCommand(ReRuv::MaximizeCommand);
}

// Whether the window fits at this scale: between the panels of the desktop, with its title bar.
bool Fits(int scale) {
    const ReRuv::IntRect room = ReRuv::GetDesktopState().freeArea;
    return Game().values.screenWidth * (scale + 0.01) <= room.Width() &&
           Game().values.screenHeight * (scale + 0.01) <= room.Height() - Platform::GetWindowPlace().frameTop;
}

void KeepTitleBarInSight() {
    int left = 0, top = 0;
    ReRuv::GetMainWindowPosition(&left, &top);
    if (top < 0) ReRuv::ProcessWindowResize(left, 0);
}

} // namespace

WindowMode CurrentWindowMode() {
    if (IsFullScreen()) return WindowMode::FullScreen;
    return Game().values.windowMaximized ? WindowMode::FillsDesktop : WindowMode::Framed;
}

void SetWindowMode(WindowMode mode) {
    using enum WindowMode;
    const WindowMode before = CurrentWindowMode();
    Game().settings.windowModeFlag = mode != FullScreen;
    if (mode == FullScreen || before == FullScreen) {
        ReRuv::ChangeWindowMode(mode != FullScreen);
        ReRuv::SetDrawTarget(ReRuv::BackScreen);
        RestoreAfterScreenModeChange();
    }
    if (mode == FillsDesktop) FillDesktop();
    if (mode == Framed && before != Framed) ShowFramed(FirstScale());
    RefreshCursor();
}

void SetWindowPercent(int percent) {
    constexpr int smallest = 25;
    ShowFramed(std::max(percent, smallest) / 100.0);
}

void StepWindowSize() {
    const bool framed = !IsFullScreen();
    const int next = int(ReRuv::GetWindowScaleRate() + 0.01) + 1;
    if (!framed)
        ReRuv::SetWindowScaleRate(1, -1);
    else if (Game().values.windowMaximized)
        ShowFramed(FirstScale());
    else if (Fits(next))
        ShowFramed(next);
    else
        FillDesktop();
    if (!Game().values.windowMaximized) KeepTitleBarInSight();
    if (framed) RefreshCursor();
    Game().mouseConfinement.ConfineMouse(-1);
}

void ToggleFullScreen() {
    using enum WindowMode;
    SetWindowMode(CurrentWindowMode() == Framed ? FillsDesktop : Framed);
}

void RecoverFullScreen() {
    bool& pending = Game().values.winKeyRestorePending;
    if (pending && ReRuv::IsMainWindowActive() && IsFullScreen()) {
        ReRuv::SetWindowScaleRate(1, -1);
        RestoreAfterScreenModeChange();
        RefreshCursor();
        pending = false;
    }
    if (Game().input.winKeyPressed) pending = true;
}

} // namespace Tarnel
