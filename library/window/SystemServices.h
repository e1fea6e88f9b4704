// Small services of the system around the window.
#pragma once

namespace ReRuv {

// What the start writes into the log.
int Window_LogSystemInfo();
void LogMemory();
void CompareClocks(); // takes some microseconds

// The component objects of the main thread. Ours need nothing set up; a start or an end out of turn gives -1.
int InitializeCom();
int TerminateCom();

int SetAbsoluteForegroundWindow(int topmost); // of the main window; 1: it also stays above all others
int EnableDesktopComposition(int flag);       // 0: the desktop may show the window past its effects

} // namespace ReRuv
