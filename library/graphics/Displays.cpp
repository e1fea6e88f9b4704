/*
 * Lists the computer's displays and remembers which one the program wants to use. The list lies in
 * the front end's state and is filled on first need, so the functions here can be called in any
 * order.
 */
#include "platform/desktop/Displays.h"
#include "library/graphics/FrontEnd.h"

namespace ReRuv {
namespace {

const DisplayInfo* FindDisplay(int index) {
    Graphics_Win_SetupDisplayList();
    const auto& displays = Front().state.displays;
    return index >= 0 && size_t(index) < displays.size() ? &displays[size_t(index)] : nullptr;
}

} // namespace

// A filled list is kept, so later changes of the displays don't show in it. An empty one is asked
// for again at each call.
int Graphics_Win_SetupDisplayList() {
    auto& displays = Front().state.displays;
    if (displays.empty())
        for (const Platform::Display& display : Platform::ListDisplays())
            displays.push_back(
                {{display.left, display.top, display.left + display.width, display.top + display.height},
                 display.refreshRate,
                 display.dpi});
    return displays.empty() ? -1 : 0;
}

int GetDisplayCount() {
    Graphics_Win_SetupDisplayList();
    return int(Front().state.displays.size());
}

int SetUseDisplay(int display) {
    if (display < 0) display = Platform::DisplayUnderCursor();
    const bool exists = FindDisplay(display) != nullptr;
    // A display that doesn't exist also clears the earlier choice; -1 makes the full screen mode
    // use display 0.
    Front().state.chosenDisplay = exists ? display : -1;
    return exists ? 0 : -1;
}

IntSize Graphics_Screen_SelectFullScreenMode() {
    const int chosen = Front().state.chosenDisplay;
    const DisplayInfo* info = FindDisplay(chosen < 0 ? 0 : chosen);
    return info ? IntSize{info->area.Width(), info->area.Height()} : IntSize{};
}

} // namespace ReRuv
