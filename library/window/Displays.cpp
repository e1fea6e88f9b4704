/*
 * Keeps a list of the desktop's displays and works out the size of the window in full screen. The
 * list is read when first needed and stays until ForgetDisplayList; lookups go through
 * FindDisplay, which fills it. Pointers and references into the list, such as the result of
 * DisplayInUse, must not be kept beyond that. A resolution mode is first requested and becomes
 * active through TakeRequestedResolutionMode.
 */
#include "library/window/Displays.h"

#include "library/window/ScreenServices.h"
#include "library/window/WindowState.h"

#include <algorithm>
#include <optional>

namespace ReRuv {
namespace {

std::vector<DisplayInfo> displays;
int chosenDisplay = 0;
int requestedResolution = BorderlessResolution, activeResolution = BorderlessResolution;

DisplayInfo Described(const Platform::Display& display) {
    const auto rect = [](int left, int top, int width, int height) {
        return IntRect{left, top, left + width, top + height};
    };
    return {.area = rect(display.left, display.top, display.width, display.height),
            .freeArea =
                rect(display.usableLeft, display.usableTop, display.usableWidth, display.usableHeight),
            .bits = display.bits,
            .refreshRate = display.refreshRate,
            .dpi = display.dpi,
            .modes = display.modes};
}

const DisplayInfo* FindDisplay(int index) {
    const int count = GetDisplayCount();
    if (index == -1) {
        index = windowState.mainWindow ? Platform::DisplayOfWindow() : chosenDisplay;
        if (index >= count) index = 0; // it has been unplugged
    }
    // With no displays at all this is null for -1 too, as 0 is not below a count of 0.
    return index >= 0 && index < count ? &displays[size_t(index)] : nullptr;
}

std::optional<DisplayMode> ChosenMode(const std::vector<DisplayMode>& largestFirst) {
    if (activeResolution == LargestResolution && !largestFirst.empty()) return largestFirst.front();
    // Borderless and desktop resolution give no mode, and the caller then uses the display's
    // present area.
    if (activeResolution != NativeResolution) return std::nullopt;
    const IntSize screen = ShownScreenSize();
    // The search from the end of the list meets the smallest fit first. For a screen of 1024 x
    // 768, 1280 x 720 is too low and 1920 x 1080 is taken.
    const auto found = std::find_if(largestFirst.rbegin(), largestFirst.rend(), [&](const DisplayMode& mode) {
        return mode.width >= screen.width && mode.height >= screen.height;
    });
    return found == largestFirst.rend() ? std::nullopt : std::optional(*found);
}

} // namespace

int Graphics_Win_SetupDisplayList() {
    // An empty result is not remembered: the next call asks the desktop again.
    if (displays.empty())
        for (const Platform::Display& display : Platform::ListDisplays())
            displays.push_back(Described(display));
    return displays.empty() ? -1 : 0;
}

void ForgetDisplayList() { displays.clear(); }

int GetDisplayCount() {
    Graphics_Win_SetupDisplayList();
    return int(displays.size());
}

int SetUseDisplay(int display) {
    if (display < 0) display = Platform::DisplayUnderCursor();
    const bool exists = FindDisplay(display) != nullptr;
    // An unknown number falls back to display 0 and is still reported with -1.
    chosenDisplay = exists ? display : 0;
    return exists ? 0 : -1;
}

int GetMonitorDpi(int* dpiX, int* dpiY, int display) {
    // For -1 this doesn't fail without a desktop, as DisplayInUse then gives its default entry.
    const DisplayInfo* found = display == -1 ? &DisplayInUse() : FindDisplay(display);
    if (!found) return -1;
    if (dpiX) *dpiX = found->dpi;
    if (dpiY) *dpiY = found->dpi;
    return 0;
}

int CountDisplayModes(int display) {
    const DisplayInfo* found = FindDisplay(display);
    return found ? int(found->modes.size()) : -1;
}

DisplayMode GetDisplayModeEntry(int mode, int display) {
    // An unknown display counts -1 modes, which is below any mode that gets this far, so
    // FindDisplay is not null on the next line.
    if (mode < 0 || mode >= CountDisplayModes(display)) return {};
    return FindDisplay(display)->modes[size_t(mode)];
}

const DisplayInfo& DisplayInUse() {
    static const DisplayInfo unknown;
    const DisplayInfo* found = FindDisplay(-1);
    return found ? *found : unknown;
}

DisplayInfo GetDesktopState() {
    // In real full screen the display has the game's mode, not the desktop's.
    if (!InRealFullScreen()) ForgetDisplayList();
    return DisplayInUse();
}

int SetFullScreenResolutionMode(int mode) {
    if (mode < BorderlessResolution || mode > LargestResolution) return -1;
    requestedResolution = mode;
    // While a window is open the request waits, so that InRealFullScreen goes on describing the
    // mode that the window has now.
    if (!windowState.mainWindow) TakeRequestedResolutionMode();
    return 0;
}

void TakeRequestedResolutionMode() { activeResolution = requestedResolution; }

int GetActiveFullScreenResolutionMode() { return activeResolution; }

IntSize Graphics_Screen_SelectFullScreenMode() {
    const DisplayInfo& display = DisplayInUse();
    if (const auto mode = ChosenMode(display.modes)) return {mode->width, mode->height};
    return {display.area.Width(), display.area.Height()};
}

bool InRealFullScreen() { return !windowState.windowModeFlag && activeResolution != BorderlessResolution; }

} // namespace ReRuv
