// What the window needs of the graphics, which stand above it and fill this in.
#pragma once

#include "library/core/GraphicsTypes.h"

#include <cstdint>

namespace ReRuv {

struct ScreenFacts {
    IntSize size{640, 480};
    bool emulates320x240 = false; // shown at twice its size
    bool running = false;
    bool flipping = false;        // the graphics are showing the screen right now
    uint32_t backgroundColor = 0; // 0xRRGGBB
};

struct ScreenServices {
    ScreenFacts (*facts)() = [] { return ScreenFacts(); };
    int (*followWindowMode)() = [] { return -1; }; // after a change between window and full screen
    void (*repaint)() = [] {};                     // shows the last picture again
};

inline ScreenServices screenServices;

inline IntSize ShownScreenSize() {
    const ScreenFacts screen = screenServices.facts();
    return screen.emulates320x240 ? IntSize{640, 480} : screen.size;
}

} // namespace ReRuv
