// MIDI pieces by handle. One plays at a time. All calls give 0, -1 or a value.
#pragma once

#include <cstdint>
#include <span>

namespace ReRuv {

int CreateMusicHandleFromMemImage(std::span<const uint8_t> image); // `DeleteHandle` deletes it
int PlayMusicHandle(int handle, bool repeat);
int StopMusicHandle(int handle);
int IsMusicHandlePlaying(int handle); // updated by each message step
int StopPlayingMusic();               // also deletes its handle

// For the sound system.
void InitializeMusicHandles();
void TerminateMusicHandles();
void ProcessMusicHandles();

} // namespace ReRuv
