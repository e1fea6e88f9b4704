// The function keys and Print Screen: what the player and the author can do at any time.
#pragma once

namespace Tarnel {

void HandleHotKeys(); // after every frame

void SaveScreenshot(); // into a new file in the game's folder, with a notice that waits for a key

// A bigger window with every call: 1, 2, 3 ... times, then as large as the desktop, then 1 again.
void StepWindowSize();
void ToggleFullScreen();
// Puts the picture of real full screen right after the Windows key took the player elsewhere.
void RecoverFullScreen();

} // namespace Tarnel
