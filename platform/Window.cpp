/*
 * Opens no window: OpenWindow and IsWindowOpen return false, GetWindowPlace gives default values,
 * and the remaining calls have no effect.
 */
#include "platform/Window.h"

namespace Platform {

bool OpenWindow(std::string_view, const WindowWish&) { return false; }
void CloseWindow() {}
bool IsWindowOpen() { return false; }
void SetWindowWish(const WindowWish&) {}
void MoveWindow(int, int) {}
WindowPlace GetWindowPlace() { return {}; }
void SetWindowTitle(std::string_view) {}
void SetWindowIcon(const uint32_t*, int, int) {}
void MinimizeWindow() {}
void RaiseWindow() {}
void AllowScreenSaver(bool) {}

} // namespace Platform
