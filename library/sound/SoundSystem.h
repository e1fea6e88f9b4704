// Starts, runs and ends the sound system. It also works without a sound device.
#pragma once

#include "library/sound/output/OutputSettings.h"
#include "library/sound/space/ReverbPresets.h"

namespace ReRuv {

// These apply at the next start; -1 while the system runs.
int SetSoundOutputSettings(const OutputSettings& settings);
int SetEnableXAudio2(int flag);

// `wait` runs before calls that play a sound or make a soft sound. It blocks while the window is inactive.
void SetSoundActiveWait(void (*wait)());

int InitializeSoundSystem();
int TerminateSoundSystem();

// Each message step calls `ProcessSoundSystem`. A thread calls `RunSoundStreamPasses` every 10 ms, and any
// other thread may. With only one processor that thread is missing, and `ProcessSoundSystem` makes the call.
void ProcessSoundSystem();
void RunSoundStreamPasses();

void PauseSoundSystem(bool paused); // while the window is in the background

int Sound_Win_GetReverbPreset(ReverbParameters* out, int preset); // -1 with an output that has no reverb

} // namespace ReRuv
