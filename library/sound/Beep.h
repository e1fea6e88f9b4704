// A plain tone, for as long as it is wanted.
#pragma once

namespace ReRuv {

int PlayBeep(int hertz); // 1 to 22049; it takes the place of the one before after 15 ms
int StopBeep();          // after 15 ms too

// For the sound system.
void InitializeBeeps();
void TerminateBeeps();
void ProcessBeeps();
void PauseBeeps(bool paused);

} // namespace ReRuv
