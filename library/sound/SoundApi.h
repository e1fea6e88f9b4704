// Sounds by handle: load, play, loop, volume, speed and place. One mixer feeds one output device.
// All calls give 0, -1 or a value; a handle that is gone gives -1 and nothing happens.
#pragma once

#include "library/sound/WaveFormat.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string_view>
#include <vector>

namespace ReRuv {

class SoundDecoder;

// The sound system, as the library's start, step and end call it. It also runs where nothing can be heard.
int InitializeSoundSystem();
int TerminateSoundSystem();
void ProcessSoundDevice();         // takes a new device when the old one was lost
void PauseSoundHandles(int pause); // 1 when the window loses the focus, 0 when it is back

// Loading. A sound is decoded whole, or decoded while it plays: from a copy of its file in memory, or from
// the disk. Sounds that are long or have loop points are never decoded whole.
enum SoundDataType { DecodedWhole = 0, DecodedFromMemory = 2, DecodedFromDisk = 3 };
struct SoundLoadParams {
    int dataType = DecodedWhole;
    bool ignoreLoopPoints = false; // those of the file and of the text file beside it
    LoopArea loop;                 // in place of theirs
    bool keptOnDeleteAll = false;
    int skippedFormats = 0;   // see SoundConverter.h
    bool olderVorbis = false; // asks for the older of two decoders; one serves both here
};
void SetupDefaultSoundLoadParams(SoundLoadParams& params); // as the calls below have set them
int SetSoundLoadDataType(int type);                        // for the loads that follow
int SetSoundLoadIgnoreLoopPoints(int flag);

// The new handle or -1. Up to ten buffers let a sound overlap itself. A union handle is a stream whose buffer
// a new stream of the same format shares: when one of them starts, the other stops.
int CreateSoundHandleFromMemImage(std::span<const uint8_t> image, int bufferCount, int unionHandle = -1);
int LoadSoundHandleFromMemImage(const SoundLoadParams& params, std::vector<uint8_t> image, int bufferCount,
                                int unionHandle = -1);
// Without a copy: the handle shares the owner of the bytes.
int LoadSoundHandleFromMemImage(const SoundLoadParams& params, std::span<const uint8_t> image,
                                std::shared_ptr<const void> owner, int bufferCount, int unionHandle = -1);
int CreateSoundHandleFromFile(const SoundLoadParams& params, std::string_view path, int bufferCount,
                              int unionHandle = -1);
// A stream of whatever the decoder gives, until it gives nothing. It is asked from the streaming thread.
int CreateSoundHandleFromDecoder(std::unique_ptr<SoundDecoder> decoder, bool keptOnDeleteAll);
int CreateBgmSoundHandle(std::string_view path);
int DuplicateSoundHandle(int handle, int bufferCount); // shares the samples; not for streams
int DeleteSoundHandle(int handle);
int DeleteAllSoundHandles();

enum SoundPlayType { PlayToEnd = 0, PlayOnce = 1, PlayLooping = 3 }; // the first one waits for the end
int PlaySoundHandle(int handle, int playType, int restart);
int StopSoundHandle(int handle, int finishPass = 0);
int IsSoundHandlePlaying(int handle);

int SetSoundHandleVolume(int volume, int handle);         // 0 to 255
int SetSoundHandleVolumeDb(int volume, int handle);       // 0 to 10000, in hundredths of a decibel
int SetSoundVolumeCurveSwitch(int flag);                  // 1: the flatter curve of older games
int GetSoundHandleChannelVolume(int channel, int handle); // 0 to 10000
int SetSoundHandlePan(int pan, int handle);               // -10000 to 10000
int GetSoundHandlePan(int handle);
int SetSoundHandleFrequency(int hertz, int handle); // 0 or -1: the sound's own rate
int GetSoundHandleFrequency(int handle);

int SetSoundHandleCurrentPosition(int64_t byte, int handle);
int64_t GetSoundHandleCurrentPosition(int handle);
int SetSoundHandlePositionMs(int64_t milliseconds, int handle);
int64_t GetSoundHandleCurrentTime(int handle); // milliseconds
int64_t GetSoundHandleTotalTime(int handle);

// Where looping music returns to, and from where. -1 clears. A sound that was decoded whole stops and becomes
// one that is decoded while it plays.
int SetSoundHandleLoopPosSamples(int64_t start, int handle);
int SetSoundHandleLoopPosMs(int64_t start, int handle);
int SetSoundHandleLoopEndSamples(int64_t end, int handle);
int SetSoundHandleLoopAreaSamples(int64_t start, int64_t end, int handle);

// One more source for the mixer, such as a synthesiser. It fills stereo frames (left, right) at the given
// rate and is called from the sound thread; an empty function takes it away and returns only when no call is
// running.
using MusicSource = std::function<void(std::span<float> interleaved, int sampleRate)>;
void SetMusicSource(MusicSource source);
void SetMusicSourceVolume(float volume); // 0 to 1

// Pulls mixed stereo frames without a device, for tests and recordings. -1 while a device plays.
int PullMixedSound(std::span<float> interleaved);

} // namespace ReRuv
