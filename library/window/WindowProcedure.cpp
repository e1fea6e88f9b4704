#include "library/window/WindowProcedure.h"

namespace ReRuv {

bool DispatchWindowMessage() {
    const auto event = Platform::TakeWindowEvent();
    if (event) Window_Procedure(*event);
    return event.has_value();
}

int Window_Procedure(const Platform::WindowEvent&) { return 0; }

int Window_ProcessActivation(const ActivationChange& change) {
    windowState.active = change.word >= 1 && change.word <= 0xFFFF;
    return 0;
}

int QueueActivation(const ActivationChange& change) { return Window_ProcessActivation(change); }
int ProcessWindowSize() { return 0; }
int SendSystemCommand(int) { return 0; }
int SetWindowMessageHook(WindowMessageHook) { return 0; }

int ScreenToImagePoint(int screenX, int screenY, int* x, int* y) {
    *x = screenX;
    *y = screenY;
    return 0;
}

int IsCursorInClientArea() { return 0; }

} // namespace ReRuv
