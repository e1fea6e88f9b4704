// The screens of the desktop.
#pragma once

#include <vector>

namespace Platform {

struct Display {
    int left = 0, top = 0, width = 640, height = 480;                         // in desktop coordinates
    int usableLeft = 0, usableTop = 0, usableWidth = 640, usableHeight = 480; // without panels and bars
    int refreshRate = 60;
    int dpi = 96; // the desktop's scale, never the physical size
};

std::vector<Display> ListDisplays(); // the primary one first; empty without a desktop
int DisplayUnderCursor();            // index, 0 when unknown

} // namespace Platform
