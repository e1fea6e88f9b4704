// Loads the game's images again when the screen has lost them.
#pragma once

namespace Tarnel {

void RestoreAfterScreenModeChange(); // after the library changed the screen mode
void RestoreGraphicsCallback();      // the library calls it after it restored a lost device

} // namespace Tarnel
