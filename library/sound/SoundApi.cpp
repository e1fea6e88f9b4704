/*
 * Answers the calls for sound without making any: nothing is stored and each call returns at once.
 * Calls for the system as a whole mostly report success, while those that create or use a handle
 * give -1, so a caller never gets a valid handle.
 */
#include "library/sound/SoundApi.h"

namespace ReRuv {

int InitializeSoundSystem() { return 0; }
int TerminateSoundSystem() { return 0; }
void ProcessPlayingSoundList() {}
void ProcessDeleteOnEndSounds() {}
void ProcessStreamSounds() {}
void PauseSoundHandles(int) {}
int StopPlayingMusic() { return 0; }
int SetSoundLoadDataType(int) { return 0; }
int CreateSoundHandleFromMemImage(std::span<const uint8_t>, int, int) { return -1; }
int CreateBgmSoundHandle(std::string_view) { return -1; }
int DuplicateSoundHandle(int, int) { return -1; }
int DeleteSoundHandle(int) { return -1; }
int DeleteAllSoundHandles(int) { return 0; }
int PlaySoundHandle(int, int, int) { return -1; }
int StopSoundHandle(int, int) { return -1; }
// -1 isn't 0, so a loop that waits for the end of a sound must not take every nonzero answer for
// playing.
int IsSoundHandlePlaying(int) { return -1; }
int SetSoundHandleVolume(int, int) { return -1; }
int SetSoundVolumeCurveSwitch(int) { return 0; }
int SetSoundHandlePan(int, int) { return -1; }
int SetSoundHandleFrequency(int, int) { return -1; }
int GetSoundHandleFrequency(int) { return -1; }
int SetSoundHandlePositionMs(int64_t, int) { return -1; }
int64_t GetSoundHandleCurrentTime(int) { return -1; }
int64_t GetSoundHandleTotalTime(int) { return -1; }
int64_t GetSoundHandleTotalSamples(int) { return -1; }
int SetSoundHandleLoopPosSamples(int64_t, int) { return -1; }
int SetSoundHandleLoopAreaSamples(int64_t, int64_t, int) { return -1; }
// The source is dropped on return and never called.
void SetMusicSource(MusicSource) {}
void SetMusicSourceVolume(float) {}
// Leaves the span as it was, so the caller has to provide the silence.
int PullMixedSound(std::span<float>) { return -1; }

} // namespace ReRuv
