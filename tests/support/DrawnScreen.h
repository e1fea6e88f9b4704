// A screen that the renderer really draws on, from the object's construction to its end. `ScreenPicture`
// shows it.
#pragma once

#include "library/graphics/Screen.h"

#include <stdexcept>

namespace TestSupport {

class DrawnScreen {
public:
    DrawnScreen(int width, int height) {
        ReRuv::SetUseHardwareRendering(false);
        ReRuv::SetScreenMode(width, height, 32, 60);
        if (ReRuv::Graphics_Initialize() != 0) throw std::runtime_error("the graphics do not start");
    }
    ~DrawnScreen() { ReRuv::Graphics_Shutdown(); }
    DrawnScreen(const DrawnScreen&) = delete;
};

} // namespace TestSupport
