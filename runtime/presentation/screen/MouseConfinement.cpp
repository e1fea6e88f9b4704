/*
 * Confines the mouse cursor to the game's area, at its scaled size, when running in a window with
 * confinement both chosen and allowed.
 */
#include "library/window/MainWindow.h"
#include "platform/desktop/InputDevices.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/GameIni.h"
#include "runtime/presentation/state/WindowTransitionState.h"

#include <algorithm>

namespace Tarnel {

void WindowTransitionState::ConfineMouse(int mode) {
    // -1 keeps the chosen mode and only works out the area again.
    if (mode != -1) mouseConfinementMode = std::clamp(mode, 0, 1);

    bool confine =
        Game().settings.windowModeFlag != 0 && mouseConfinementMode == 1 && mouseConfinementAllowed;
    // A rate of 0 makes the size 0 by 0, which stands for no confinement.
    double rate = confine ? ReRuv::GetWindowScaleRate() : 0;
    int width = int(Game().values.screenWidth * rate), height = int(Game().values.screenHeight * rate);
    if (width == confinedWidth && height == confinedHeight) return;
    Platform::Devices().ConfineCursor(confinedWidth = width, confinedHeight = height);
}

} // namespace Tarnel
