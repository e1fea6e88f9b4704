#include "runtime/presentation/message/ChoiceWindow.h"

#include "runtime/presentation/state/WindowTransitionState.h"
#include "runtime/shell/GameGlobals.h"

namespace Tarnel {

ChoiceWindow::ChoiceWindow() { Game().windows.choiceWindow = this; }
ChoiceWindow::~ChoiceWindow() { Game().windows.choiceWindow = nullptr; }
void ChoiceWindow::LoadCursorImage() {}
void ChoiceWindow::UpdateFrame() {}
void ChoiceWindow::Draw() {}
void ChoiceWindow::Close() {}

} // namespace Tarnel
