#include "runtime/map/GameEvent.h"

namespace Tarnel {

const EventPage* Game_Event::ActivePage() const { return nullptr; }
int Game_Event::TriggerKind() const { return -1; }
SharedCommands Game_Event::Commands() const { return nullptr; }
bool Game_Event::HasCommands() const { return false; }
void Game_Event::Refresh() {}
void Game_Event::RequestStart() {}
void Game_Event::EraseOverTime(int) {}

} // namespace Tarnel
