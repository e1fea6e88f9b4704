// The size and the mode of the game's window, for the player's keys and for scripts alike.
#pragma once

namespace Tarnel {

enum class WindowMode { Framed, FillsDesktop, FullScreen }; // as scripts number them

WindowMode CurrentWindowMode();
void SetWindowMode(WindowMode mode); // a window that gets its frame back has scale 1
void SetWindowPercent(int percent);  // framed; from 25 to what the desktop has room for

// A bigger window with every call: 1, 2, 3 ... times, then as large as the desktop, then 1 again.
void StepWindowSize();
void ToggleFullScreen(); // between framed and filling the desktop; real full screen becomes framed

// Repairs the picture of real full screen after the Windows key took the player to another program.
void RecoverFullScreen();

} // namespace Tarnel
