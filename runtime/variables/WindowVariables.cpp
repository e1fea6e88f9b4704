#include "runtime/variables/SystemVariables.h"

#include "library/graphics/Screen.h"
#include "library/input/InputCalls.h"
#include "library/window/ActiveWait.h"
#include "library/window/MainWindow.h"
#include "library/window/WindowProcedure.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/GameIni.h"
#include "runtime/input/InputState.h"
#include "runtime/presentation/state/SystemState.h"
#include "runtime/shell/GraphicsReload.h"
#include "runtime/shell/WindowTitle.h"

#include "runtime/base/Session.h"
#include "runtime/input/MouseConfinement.h"
#include <algorithm>

namespace Tarnel {

namespace {

enum WindowVariable {
    ConfinementAllowed = 69,
    ConfinementMode = 70,
    MouseX = 71,
    MouseY = 72,
    WindowPercent = 137,
    WindowMode = 138
};
enum { NormalWindow, MaximisedWindow, FullScreen };

void SetFrameAndScale(double first, double second) {
    for (double scale : {first, second}) {
        ReRuv::SetWindowStylePreset(FramedWindow);
        ReRuv::SetWindowScaleRate(scale, -1);
    }
}

void SetWindowPercent(int32_t percent) {
    const GameValues& values = Game().values;
    const ReRuv::IntRect room = ReRuv::GetDesktopState().freeArea;
    percent = std::min(percent, room.Width() * 100 / std::max(values.screenWidth, 1));
    percent = std::min(percent, room.Height() * 100 / std::max(values.screenHeight, 1));
    percent = std::max(percent, 25);
    ReRuv::SendSystemCommand(ReRuv::RestoreCommand);
    // Two different sizes, so that the window surely takes the new one.
    SetFrameAndScale(percent / 100.0 + 0.01, percent / 100.0);
}

int32_t ReadWindowMode() {
    if (Game().settings.windowModeFlag == 0) return FullScreen;
    return Game().values.windowMaximized ? MaximisedWindow : NormalWindow;
}

void SetWindowMode(int32_t mode) {
    if (mode < NormalWindow || mode > FullScreen) return;
    const int32_t before = ReadWindowMode();
    double scale = ReRuv::GetWindowScaleRate();
    if (scale <= 0.01 || before != NormalWindow) scale = 1;

    Game().settings.windowModeFlag = mode != FullScreen;
    ReRuv::ChangeWindowMode(mode != FullScreen);
    ReRuv::SetDrawTarget(ReRuv::BackScreen);
    if (mode == MaximisedWindow) {
        ReRuv::SetWindowStylePreset(BareWindow);
        ReRuv::SendSystemCommand(ReRuv::MaximizeCommand);
    }
    if (mode == NormalWindow) ReRuv::SendSystemCommand(ReRuv::RestoreCommand);
    ReRuv::SetMouseCursorVisible(Game().state.mouseCursorShown);
    if (mode == FullScreen || before == FullScreen) RestoreAfterScreenModeChange();
    if (mode == NormalWindow) SetFrameAndScale(scale, scale);
}

void MoveMouse(bool isX, int32_t value) {
    InputState& input = Game().input;
    (isX ? input.mouseX : input.mouseY) = value;
    (isX ? input.prevMouseX : input.prevMouseY) = value;
    const int scale = Game().values.screenScale;
    ReRuv::SetMouseCursorPosition(input.mouseX * scale, input.mouseY * scale);
}

} // namespace

bool IsWindowVariable(int32_t number) {
    return (number >= ConfinementAllowed && number <= MouseY) || number == WindowPercent ||
           number == WindowMode;
}

int32_t ReadWindowVariable(int32_t number) {
    switch (number) {
    case ConfinementAllowed: return Game().mouseConfinement.allowed;
    case ConfinementMode: return Game().mouseConfinement.mode;
    case MouseX: return Game().input.mouseX;
    case MouseY: return Game().input.mouseY;
    case WindowPercent: return static_cast<int32_t>((ReRuv::GetWindowScaleRate() + 0.001) * 100);
    case WindowMode: return ReadWindowMode();
    default: return -1;
    }
}

void WriteWindowVariable(int32_t number, int32_t value) {
    switch (number) {
    case ConfinementAllowed:
        Game().mouseConfinement.allowed = value;
        Game().mouseConfinement.ConfineMouse(-1);
        Game().session.titleInfoMode = ComposeTitle;
        break;
    case ConfinementMode:
        Game().mouseConfinement.ConfineMouse(std::clamp(value, 0, 1));
        Game().session.titleInfoMode = ComposeTitle;
        break;
    case MouseX:
    case MouseY: MoveMouse(number == MouseX, value); break;
    case WindowPercent: SetWindowPercent(value); break;
    case WindowMode: SetWindowMode(value); break;
    default: break;
    }
}

void ShowMouseCursorAsSet() {
    if (Game().input.rawMouseY < 0) return; // over the window's own frame
    ReRuv::SetMouseCursorVisible(ReRuv::IsMainWindowActive() == 0 || Game().state.mouseCursorShown);
}

} // namespace Tarnel
