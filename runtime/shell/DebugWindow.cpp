/*
 * Works on flags of the shared `debugText` record and draws nothing itself; opening starts with an
 * empty text.
 */
#include "runtime/shell/DebugWindow.h"

#include "runtime/shell/DebugText.h"
#include "runtime/shell/GameGlobals.h"

namespace Tarnel {

void OpenDebugWindow() {
    Game().debugText.Clear();
    Game().debugText.open = true;
}
void CloseDebugWindow() { Game().debugText.open = false; }
void RefreshDebugWindow() { Game().debugText.changed = false; }
void SaveDebugLog() {}

} // namespace Tarnel
