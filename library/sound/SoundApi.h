// Sounds by handle: load, play, loop, volume, speed and place.
// All calls give 0, -1 or a value; a handle that is gone gives -1 and nothing happens.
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
int CreateBgmSoundHandle(std::string_view path);
// A stream of whatever the decoder gives, until it gives nothing. It is asked from the streaming thread.
int CreateSoundHandleFromDecoder(std::unique_ptr<SoundDecoder> decoder, bool keptOnDeleteAll);
int DuplicateSoundHandle(int handle, int bufferCount); // shares the samples; not for streams

// A handle without a sound, and loads into a handle that exists.
int CreateSoundHandleRecord(bool is3D, bool keptOnDeleteAll, int* resetVariable = nullptr);
int LoadSoundFileIntoHandle(const SoundLoadParams& params, int handle, std::string_view path, int bufferCount,
                            int unionHandle = -1);
int LoadSoundMemByMemImageBase(const SoundLoadParams& params, int handle, std::vector<uint8_t> image,
                               int bufferCount, int unionHandle = -1);

// A stream plays up to three sources of one format in a row, each once more than its repeat count; 255 is
// endless. The data type of the params says how a source is held.
int AddSreamSound(const SoundLoadParams& params, std::unique_ptr<FileStream> stream, int repeatCount,
                  int handle, int unionHandle = -1);
int AddStreamSoundFromFile(const SoundLoadParams& params, std::string_view path, int repeatCount, int handle,
                           int unionHandle = -1);
int AddStreamSoundFromMemImage(const SoundLoadParams& params, std::span<const uint8_t> image, int repeatCount,
                               int handle, int unionHandle = -1);
int PrepareStreamSound(int handle);         // decodes its beginning, so that a play starts without work
int ConvertSoundHandleToStream(int handle); // the sound stops

int DeleteSoundHandle(int handle);
int DeleteAllSoundHandles();
int SetSoundHandleDeleteOnEnd(int flag, int handle); // by the first message step that finds it not playing

enum SoundPlayType { PlayToEnd = 0, PlayOnce = 1, PlayLooping = 3 }; // the first one waits for the end
// Without `restart`, what plays already goes on as it was; a stream then gives -1.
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
int SetSoundHandleReverbPreset(int preset, int handle); // likewise; heard where the output has a reverb
int SetSoundHandleNextPlay(const NextPlaySettings& settings, int handle);

int SetSoundHandleCurrentPosition(int64_t byte, int handle);
int64_t GetSoundHandleCurrentPosition(int handle);
int SetSoundHandlePositionMs(int64_t milliseconds, int handle);
int64_t GetSoundHandleCurrentTime(int handle); // milliseconds
int64_t GetSoundHandleTotalSamples(int handle);
int64_t GetSoundHandleTotalTime(int handle);

// Where looping music returns to, and from where: before its end, or -1 to clear. A sound that was decoded
// whole stops and becomes one that is decoded while it plays.
int SetSoundHandleLoopPosSamples(int64_t start, int handle);
int SetSoundHandleLoopEndSamples(int64_t end, int handle);
int SetSoundHandleLoopAreaSamples(int64_t start, int64_t end, int handle);
int SetSoundHandleLoopPosMs(int64_t start, int handle);
int SetSoundHandleLoopEndMs(int64_t end, int handle);
int SetSoundHandleLoopAreaMs(int64_t start, int64_t end, int handle);

} // namespace ReRuv
