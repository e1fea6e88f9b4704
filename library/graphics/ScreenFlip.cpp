// Shows the screen picture in the window.
#include "library/core/LibraryState.h"
#include "library/core/Time.h"
#include "library/graphics/DeviceLoss.h"
#include "library/graphics/FrontEnd.h"
#include "library/window/ActiveWait.h"
#include "library/window/MainWindow.h"

namespace ReRuv {
namespace {

// The least time between the last present of either kind and a showing of the front screen by the
// upkeep.
constexpr int64_t FrontScreenPeriodMs = 32;
constexpr int SlowestBlankRate = 59; // waiting for a slower display would slow the game down

// Fails only without a back end. An empty picture area skips the drawing but still counts as
// shown, so the upkeep doesn't try again at each call.
int Present(bool wait) {
    FrontEnd& front = Front();
    if (!front.backend) return -1;
    const IntRect area = GetPictureArea();
    if (!area.IsEmpty()) front.backend->Present(area, front.state.smoothScaling, wait);
    front.state.drawnSincePresent = false;
    front.state.lastPresentMs = int64_t(GetSystemMicroseconds() / 1000);
    return 0;
}

bool IsBlankFastEnough() { return DisplayInUse().refreshRate >= SlowestBlankRate; }

} // namespace

int FlipScreen() {
    WaitUntilActive();
    if (IsLibraryEndFlagSet()) return 0;
    FrontEnd& front = Front();
    FinishMaskedDraw();
    if (Graphics_Hardware_CheckDeviceLost()) return 0; // the picture is lost too
    ++front.state.flipCount;
    front.state.internalFlip = true;
    // Waiting needs the setting, a main window and a display of at least 59 Hz: at 50 Hz the flip
    // goes ahead without a wait.
    const int result = Present(front.state.waitForBlank && GetMainWindow() && IsBlankFastEnough());
    front.state.internalFlip = false;
    return result;
}

int RepaintScreen() { return Present(false); }

void Graphics_ReleaseIdleCaches() {
    FrontEnd& front = Front();
    if (!front.backend) return;
    front.backend->Upkeep(false);
    // Nobody flips for a caller who draws to the front screen. A draw 10 ms after the last present
    // stays unseen until an upkeep that runs at 32 ms or later.
    if (front.settings.target == FrontScreen && front.state.drawnSincePresent &&
        int64_t(GetSystemMicroseconds() / 1000) - front.state.lastPresentMs >= FrontScreenPeriodMs)
        Present(false);
}

int SetVSyncWaitFlag(bool wait) {
    Front().state.waitForBlank = wait;
    return 0;
}

bool GetVSyncWaitFlag() { return Front().state.waitForBlank; }

} // namespace ReRuv
