// The picture of the screen that the player takes with a key.
#pragma once

namespace Tarnel {

void SaveScreenshot(); // into a new file in the game's folder, with a notice that waits for a key

} // namespace Tarnel
