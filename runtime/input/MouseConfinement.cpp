/*
 * Works out the area the cursor may move in and hands it to the platform only when it has changed.
 */
#include "runtime/input/MouseConfinement.h"

#include "library/window/ActiveWait.h"
#include "library/window/MainWindow.h"
#include "platform/desktop/InputDevices.h"
#include "runtime/base/GameIni.h"

#include <algorithm>

namespace Tarnel {

void MouseConfinement::ConfineMouse(int newMode) {
    if (newMode != -1) mode = std::clamp(newMode, 0, 1);

    const bool confine = !IsFullScreen() && mode == 1 && allowed;
    const ReRuv::IntRect picture = confine ? ReRuv::GetPictureArea() : ReRuv::IntRect();
    const ReRuv::IntRect client = confine ? ReRuv::GetClientScreenRect() : ReRuv::IntRect();
    // Update comes here every active frame, so an unchanged area ends the call. Both rectangles
    // are empty when the cursor is free, which makes release a change too.
    if (picture == confinedTo && client == confinedIn) return;
    confinedTo = picture;
    confinedIn = client;
    Platform::Devices().ConfineCursor(picture.left, picture.top, picture.Width(), picture.Height());
}

void MouseConfinement::Update() {
    if (ReRuv::IsMainWindowActive()) ConfineMouse(-1);
}

// Changes only the wishes; the cursor itself follows at the next ConfineMouse.
void MouseConfinement::Reset() {
    allowed = 0;
    mode = 1;
}

} // namespace Tarnel
