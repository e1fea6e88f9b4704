// Small services of the system around the window.
#pragma once

namespace ReRuv {

// What the start writes into the log.
int Window_LogSystemInfo();
void LogMemory();
void CompareClocks(); // takes some microseconds

// Start and end of component objects on the main thread. Ours need no set-up, so these only check their
// order: -1 for a second start, or an end without a start.
int InitializeCom();
int TerminateCom();

int SetAbsoluteForegroundWindow(int topmost); // of the main window; 1: it also stays above all others
int EnableDesktopComposition(int flag);       // 0 lets the desktop show the window without its effects

} // namespace ReRuv
