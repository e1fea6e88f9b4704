// Sounds by handle: load, play, loop, volume, speed and place. One mixer feeds one output device.
// All calls give 0, -1 or a value; a handle that is gone gives -1 and nothing happens.
#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <string_view>

namespace ReRuv {

// The sound system, as the library's start, step and end call it.
int InitializeSoundSystem();
int TerminateSoundSystem();
void ProcessPlayingSoundList();
void ProcessDeleteOnEndSounds();
void ProcessStreamSounds();
void PauseSoundHandles(int pause); // 1 when the window loses the focus, 0 when it is back
int StopPlayingMusic();

// Loading. Data types: 0 decoded whole, 2 kept as a file image and decoded while playing, 3 streamed from the file.
int SetSoundLoadDataType(int type);
int CreateSoundHandleFromMemImage(std::span<const uint8_t> image, int bufferCount, int unionHandle = -1);
int CreateBgmSoundHandle(std::string_view path);
int DuplicateSoundHandle(int handle, int bufferCount);
int DeleteSoundHandle(int handle);
int DeleteAllSoundHandles(int unused = 0);

// Play types: 0 waits until the sound ends, 1 plays once, 3 plays looping.
int PlaySoundHandle(int handle, int playType, int restart);
int StopSoundHandle(int handle, int finishPass = 0);
int IsSoundHandlePlaying(int handle);

int SetSoundHandleVolume(int volume, int handle); // 0 to 255
int SetSoundVolumeCurveSwitch(int flag);          // 1: the flatter curve of older games
int SetSoundHandlePan(int pan, int handle);       // -10000 to 10000
int SetSoundHandleFrequency(int hertz, int handle); // 0 or -1: the sound's own rate
int GetSoundHandleFrequency(int handle);

int SetSoundHandlePositionMs(int64_t milliseconds, int handle);
int64_t GetSoundHandleCurrentTime(int handle);    // milliseconds
int64_t GetSoundHandleTotalTime(int handle);
int64_t GetSoundHandleTotalSamples(int handle);
int SetSoundHandleLoopPosSamples(int64_t start, int handle); // where playing returns to; -1 clears
int SetSoundHandleLoopAreaSamples(int64_t start, int64_t end, int handle);

// One more source for the mixer, such as a synthesiser. It fills stereo frames (left, right) at the given rate and
// is called from the sound thread; an empty function takes it away and returns only when no call is running.
using MusicSource = std::function<void(std::span<float> interleaved, int sampleRate)>;
void SetMusicSource(MusicSource source);
void SetMusicSourceVolume(float volume); // 0 to 1

// Pulls mixed stereo frames without a device, for tests and recordings. -1 while a device plays.
int PullMixedSound(std::span<float> interleaved);

} // namespace ReRuv
