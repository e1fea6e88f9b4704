// The displays of the desktop, the one that the window uses, and the mode that it gets in full screen.
#pragma once

#include "library/core/GraphicsTypes.h"
#include "platform/desktop/Displays.h"

#include <vector>

namespace ReRuv {

using Platform::DisplayMode;
using Platform::UsualDpi;

struct DisplayInfo {
    IntRect area{0, 0, 640, 480};     // in desktop coordinates
    IntRect freeArea{0, 0, 640, 480}; // without panels and bars
    int bits = 32, refreshRate = 60, dpi = UsualDpi;
    std::vector<DisplayMode> modes;
};

int Graphics_Win_SetupDisplayList(); // -1 without a desktop
void ForgetDisplayList();            // it is read again when it is needed
int GetDisplayCount();
int SetUseDisplay(int display); // where the window will open; negative: under the mouse cursor

// In all of these, display -1 is the one in use: where the window is, and before it opens the chosen one.
int GetMonitorDpi(int* dpiX, int* dpiY, int display);   // -1 when there is no such display
int CountDisplayModes(int display);                     // -1 when there is no such display
DisplayMode GetDisplayModeEntry(int mode, int display); // all 0 when there is none

const DisplayInfo& DisplayInUse(); // from the display list; 640 x 480 without a desktop
DisplayInfo GetDesktopState();     // the same, with the panels as they stand now

enum FullScreenResolution {
    BorderlessResolution, // a window of the desktop's size, which behaves as in window mode
    NativeResolution,     // the display changes to its smallest mode that holds the screen
    DesktopResolution,
    LargestResolution
};
int SetFullScreenResolutionMode(int mode); // for the next change to full screen; -1 for an unknown one
int GetActiveFullScreenResolutionMode();
IntSize Graphics_Screen_SelectFullScreenMode(); // the size of the window in full screen
bool InRealFullScreen();                        // full screen, and not the borderless kind

// The window calls this when it opens and when its mode changes.
void TakeRequestedResolutionMode();

} // namespace ReRuv
