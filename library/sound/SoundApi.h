// Sounds by handle: load, play, loop, volume, speed and place.
// All calls return 0, -1 or a value; for a deleted handle they return -1 and do nothing.
#pragma once

#include "library/sound/PlaySettings.h"
#include "library/sound/SoundLoadParams.h"

#include <cstdint>
#include <memory>
#include <span>
#include <string_view>
#include <vector>

namespace ReRuv {

class FileStream;
class SoundDecoder;

// The loads return the new handle or -1. With several buffers, at most ten, a sound can overlap itself. A
// `unionHandle` is a stream that shares its buffer with a new one of the same format: when one of the two
// starts, the other stops.
int CreateSoundHandleFromMemImage(std::span<const uint8_t> image, int bufferCount, int unionHandle = -1);
int LoadSoundHandleFromMemImage(const SoundLoadParams& params, std::vector<uint8_t> image, int bufferCount,
                                int unionHandle = -1);
// Doesn't copy the image: the sound shares `owner`, which keeps the bytes alive.
int LoadSoundHandleFromMemImage(const SoundLoadParams& params, std::span<const uint8_t> image,
                                std::shared_ptr<const void> owner, int bufferCount, int unionHandle = -1);
int CreateSoundHandleFromFile(const SoundLoadParams& params, std::string_view path, int bufferCount,
                              int unionHandle = -1);
int CreateBgmSoundHandle(std::string_view path);
// A stream that ends when the decoder returns no more frames. The streaming thread calls it, too.
int CreateSoundHandleFromDecoder(std::unique_ptr<SoundDecoder> decoder, bool keptOnDeleteAll);
int DuplicateSoundHandle(int handle, int bufferCount); // shares the samples; not for streams

// The first makes a handle without a sound, the others load a sound into an existing handle.
int CreateSoundHandleRecord(bool is3D, bool keptOnDeleteAll, int* resetVariable = nullptr);
int LoadSoundFileIntoHandle(const SoundLoadParams& params, int handle, std::string_view path, int bufferCount,
                            int unionHandle = -1);
int LoadSoundMemByMemImageBase(const SoundLoadParams& params, int handle, std::vector<uint8_t> image,
                               int bufferCount, int unionHandle = -1);

// A stream plays up to three sources of one format in a row. Each is repeated `repeatCount` times after its
// first pass; 255 repeats it forever.
int AddSreamSound(const SoundLoadParams& params, std::unique_ptr<FileStream> stream, int repeatCount,
                  int handle, int unionHandle = -1);
int AddStreamSoundFromFile(const SoundLoadParams& params, std::string_view path, int repeatCount, int handle,
                           int unionHandle = -1);
int AddStreamSoundFromMemImage(const SoundLoadParams& params, std::span<const uint8_t> image, int repeatCount,
                               int handle, int unionHandle = -1);
int PrepareStreamSound(int handle);         // decodes the beginning, so that a play starts at once
int ConvertSoundHandleToStream(int handle); // the sound stops

int DeleteSoundHandle(int handle);
int DeleteAllSoundHandles();
int SetSoundHandleDeleteOnEnd(int flag, int handle); // 1: a message step deletes it once it isn't playing

enum SoundPlayType { PlayToEnd = 0, PlayOnce = 1, PlayLooping = 3 }; // `PlayToEnd` waits for the end
// Without `restart` a sound continues from its position. A buffer that is already playing is then left
// alone, and a stream returns -1.
int PlaySoundHandle(int handle, int playType, int restart);
int StopSoundHandle(int handle, int finishPass = 0);
int IsSoundHandlePlaying(int handle);

int SetSoundHandleVolume(int volume, int handle);   // 0 to 255
int SetSoundHandleVolumeDb(int volume, int handle); // 0 to 10000, in hundredths of a decibel
int SetSoundVolumeCurveSwitch(int flag);            // 1: the flatter curve of older games
int SetSoundHandleChannelVolume(int channel, int volume, int handle); // 0 to 10000
int GetSoundHandleChannelVolume(int channel, int handle);
int SetSoundHandlePan(int pan, int handle); // -10000 to 10000
int GetSoundHandlePan(int handle);
int SetSoundHandleFrequency(int hertz, int handle); // 0 or -1: the sound's own rate
int GetSoundHandleFrequency(int handle);
int SetSoundHandleEmitter(const Emitter& emitter, int handle); // only for 3-D sounds
int SetSoundHandleReverbPreset(int preset, int handle);        // for 3-D sounds on outputs with a reverb
int SetSoundHandleNextPlay(const NextPlaySettings& settings, int handle);

int SetSoundHandleCurrentPosition(int64_t byte, int handle);
int64_t GetSoundHandleCurrentPosition(int handle);
int SetSoundHandlePositionMs(int64_t milliseconds, int handle);
int64_t GetSoundHandleCurrentTime(int handle); // milliseconds
int64_t GetSoundHandleTotalSamples(int handle);
int64_t GetSoundHandleTotalTime(int handle);

// Loop points: looping music jumps back from the end of the loop to its start. Both lie before the end of
// the sound; -1 clears one. A sound that was decoded whole stops and becomes a stream.
int SetSoundHandleLoopPosSamples(int64_t start, int handle);
int SetSoundHandleLoopEndSamples(int64_t end, int handle);
int SetSoundHandleLoopAreaSamples(int64_t start, int64_t end, int handle);
int SetSoundHandleLoopPosMs(int64_t start, int handle);
int SetSoundHandleLoopEndMs(int64_t end, int handle);
int SetSoundHandleLoopAreaMs(int64_t start, int64_t end, int handle);

} // namespace ReRuv
