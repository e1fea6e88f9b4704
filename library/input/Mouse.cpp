/*
 * Reads the mouse's buttons, position and wheels. Positions are converted between screen and image
 * on the way, and wheel turns are collected until a program takes them as whole notches.
 */
#include "library/input/InputState.h"

namespace ReRuv {
namespace {

int TakeNotches(int& turned, int clear) {
    // The division rounds towards zero, so two and a half notches give 2 either way. With `clear`
    // the half is kept for the next turn; without it the same 2 are returned again.
    const int notches = turned / Platform::WheelNotch;
    if (clear) turned %= Platform::WheelNotch;
    return notches;
}

} // namespace

int ReadMouseButtons(InputCall call) {
    return Platform::Devices().Mouse().buttons | int(inputState.mouseTaps.TakeButtons(call));
}

int GetMouseButtonBits() { return ReadMouseButtons(InputCall::State); }

int GetMouseCursorPosition(int* x, int* y) {
    const Platform::MouseState mouse = Platform::Devices().Mouse();
    return ScreenToImagePoint(mouse.x, mouse.y, x, y);
}

int SetMouseCursorPosition(int x, int y) {
    const IntPoint point = ImageToScreenPoint({x, y});
    Platform::Devices().MoveMouse(point.x, point.y);
    return 0;
}

// A turn in the other direction drops what was left of the old one.
void TurnWheel(int& turned, int delta) { turned = int64_t(turned) * delta < 0 ? delta : turned + delta; }

int TakeMouseWheelRotation(int clear) { return TakeNotches(inputState.wheel, clear); }
int TakeMouseHorizontalWheelRotation(int clear) { return TakeNotches(inputState.horizontalWheel, clear); }

} // namespace ReRuv
