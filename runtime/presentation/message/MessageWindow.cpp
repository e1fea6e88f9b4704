#include "runtime/presentation/message/MessageWindow.h"

#include "runtime/presentation/state/WindowTransitionState.h"
#include "runtime/shell/GameGlobals.h"

namespace Tarnel {

MessageWindow::MessageWindow() { Game().windows.messageWindow = this; }
MessageWindow::~MessageWindow() { Game().windows.messageWindow = nullptr; }
void MessageWindow::LoadWindowImage() {}
void MessageWindow::UpdateFrame() {}
void MessageWindow::Draw() {}
void MessageWindow::Close() {}

} // namespace Tarnel
