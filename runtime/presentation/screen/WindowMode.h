// The size and the mode of the game's window, for the player's keys and for scripts alike.
#pragma once

namespace Tarnel {

enum class WindowMode { Framed, FillsDesktop, FullScreen }; // as scripts number them

WindowMode CurrentWindowMode();
void SetWindowMode(WindowMode mode); // a window that gets its frame back has its first size
void SetWindowPercent(int percent);  // framed; from 25 to what the desktop has room for

// With every call the next whole scale that fits, then as large as the desktop, then the first size again.
void StepWindowSize();
void ToggleFullScreen(); // between framed and filling the desktop; real full screen becomes framed

// Repairs the picture of real full screen after the Windows key took the player to another program.
void RecoverFullScreen();

} // namespace Tarnel
