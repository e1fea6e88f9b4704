// The sound system, as the library's start, step and end call it. It also runs where nothing can be heard.
#pragma once

#include "library/sound/output/OutputSettings.h"
#include "library/sound/space/ReverbPresets.h"

namespace ReRuv {

// For the next start; -1 while the system runs.
int SetSoundOutputSettings(const OutputSettings& settings);
int SetEnableXAudio2(int flag);

// Calls that play or make a sound run this first: it holds them back while the window is inactive.
void SetSoundActiveWait(void (*wait)());

int InitializeSoundSystem();
int TerminateSoundSystem();

// The message step runs the first; the streaming thread runs the second every 10 ms, and any thread may.
// With only one processor there is no such thread, and the first runs the second.
void ProcessSoundSystem();
void RunSoundStreamPasses();

void PauseSoundSystem(bool paused); // while the window is in the background

int Sound_Win_GetReverbPreset(ReverbParameters* out, int preset); // -1 with an output that has no reverb

} // namespace ReRuv
