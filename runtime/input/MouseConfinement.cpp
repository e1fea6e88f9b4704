#include "runtime/input/MouseConfinement.h"

#include "library/window/ActiveWait.h"
#include "library/window/MainWindow.h"
#include "platform/desktop/InputDevices.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/GameIni.h"

#include <algorithm>

namespace Tarnel {

void MouseConfinement::ConfineMouse(int newMode) {
    if (newMode != -1) mode = std::clamp(newMode, 0, 1);

    bool confine = !IsFullScreen() && mode == 1 && allowed;
    double rate = confine ? ReRuv::GetWindowScaleRate() : 0;
    int width = int(Game().values.screenWidth * rate), height = int(Game().values.screenHeight * rate);
    if (width == confinedWidth && height == confinedHeight) return;
    Platform::Devices().ConfineCursor(confinedWidth = width, confinedHeight = height);
}

void MouseConfinement::Update() {
    if (ReRuv::IsMainWindowActive()) ConfineMouse(-1);
}

void MouseConfinement::Reset() {
    allowed = 0;
    mode = 1;
}

} // namespace Tarnel
