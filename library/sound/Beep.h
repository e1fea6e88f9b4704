// A plain tone, for as long as it is wanted.
#pragma once

namespace ReRuv {

int PlayBeep(int hertz); // 1 to 22049; after 15 ms it replaces the beep that is playing
int StopBeep();          // takes effect after 15 ms, too

// For the sound system.
void InitializeBeeps();
void TerminateBeeps();
void ProcessBeeps();
void PauseBeeps(bool paused);

} // namespace ReRuv
