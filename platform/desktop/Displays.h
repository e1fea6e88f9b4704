// The screens of the desktop.
#pragma once

#include <vector>

namespace Platform {

constexpr int UsualDpi = 96;

struct DisplayMode {
    int width = 0, height = 0, bits = 0, refreshRate = 0;
    bool operator==(const DisplayMode&) const = default;
};

struct Display {
    int left = 0, top = 0, width = 640, height = 480;                         // in desktop coordinates
    int usableLeft = 0, usableTop = 0, usableWidth = 640, usableHeight = 480; // without panels and bars
    int bits = 32, refreshRate = 60;
    int dpi = UsualDpi;             // from the desktop's scale setting, not the physical size
    std::vector<DisplayMode> modes; // the modes that it can change to, the largest first
};

std::vector<Display> ListDisplays(); // the primary one first; empty without a desktop
// Indices, 0 when unknown.
int DisplayUnderCursor();
int DisplayOfWindow(); // where most of the main window is

} // namespace Platform
