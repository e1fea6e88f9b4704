// Soft sounds by handle: samples in memory to compute on, and players that play what is queued into them.
// All calls return 0, -1 or a value. Calls for samples refuse players, and calls for players refuse samples.
#pragma once

#include "library/sound/SoundLoadParams.h"
#include "library/sound/soft/SoftWave.h"

#include <span>
#include <string_view>

namespace ReRuv {

struct SoftSoundSetup {
    bool isPlayer = false; // such a sound has one channel or two
    SoftFormat format;
    int64_t frames = 0;    // not for players
    int sourceHandle = -1; // a soft sound whose format replaces `format`
};

// The new handle or -1.
int CreateSoftSoundHandle(SoftSoundSetup setup, bool asynchronous = false);
int MakeSoftSound(int channels, int bits, int sampleRate, int64_t frames, bool isFloat);
int CreateSoftSoundHandleFromFile(const SoundLoadParams& params, std::string_view path);
int CreateSoftSoundHandleFromMemImage(const SoundLoadParams& params, std::span<const uint8_t> image);
int DeleteSoftSoundHandle(int handle); // not for players: `DeleteHandle` deletes them

int GetSoftSoundFormat(int handle, SoftFormat& format);
int64_t GetSoftSoundSampleCount(int handle);
SoftWave* GetSoftSoundWave(int handle); // to read and write its samples; null for players

// Lengths and channels must be equal.
int ConvertSoftSoundPcmToFloat(int source, int destination);
int ConvertSoftSoundFloatToPcm(int source, int destination);
int CopySoftSoundData(int source, int destination); // the types of the samples must be equal, too

// Formats must be equal, and lengths must differ.
int ResampleSoftSound(int source, int destination);
int TimeStretchSoftSound(int source, int destination);

int AddSoftSoundPlayerData(int player, int data); // the data must have the player's format
int StartSoftSoundPlayer(int player);
int StopSoftSoundPlayer(int player);
int IsSoftSoundPlayerEnded(int player); // 1: all that was queued has been played

} // namespace ReRuv
