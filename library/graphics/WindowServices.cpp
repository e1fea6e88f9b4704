// The services that the main window needs from the graphics.
#include "library/graphics/FrontEnd.h"
#include "library/window/ScreenServices.h"

#include <algorithm>

namespace ReRuv {
namespace {

ScreenFacts FactsOfScreen() {
    const GraphicsState& state = GetGraphicsState();
    const IntSize size = GetScreenSize();
    // Emulation is reported only while the screen is exactly 320x240; at other sizes the setting
    // has no effect here.
    return {.size = size,
            .emulates320x240 = state.emulate320x240 && size == IntSize{320, 240},
            .running = ActiveBackend() != nullptr,
            .flipping = state.internalFlip,
            .backgroundColor = state.backgroundColor};
}

} // namespace

void ServeMainWindow() {
    // The four -1 keep size, depth and refresh rate. As no value changes, `force` has to ask for
    // the change all the same.
    screenServices = {.facts = FactsOfScreen,
                      .followWindowMode = [] { return Graphics_Screen_ChangeMode(-1, -1, -1, true, -1); },
                      .repaint = [] { RepaintScreen(); }};
}

int SetBackgroundColor(int red, int green, int blue) {
    // Without the limit, a level of 256 would spill into the next channel. (300, 128, -5) becomes
    // 0xFF8000.
    const auto channel = [](int value) { return uint32_t(std::clamp(value, 0, 255)); };
    Front().state.backgroundColor = channel(red) << 16 | channel(green) << 8 | channel(blue);
    return 0;
}

int SetEmulation320x240(bool emulate) {
    if (ActiveBackend()) return -1;
    Front().state.emulate320x240 = emulate;
    return 0;
}

} // namespace ReRuv
