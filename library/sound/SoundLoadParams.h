// How a sound is loaded. It is decoded whole, or decoded while it plays: from a copy of its file in memory,
// or from the disk. Sounds that are long or have loop points are never decoded whole.
#pragma once

#include "library/sound/WaveFormat.h"

#include <optional>

namespace ReRuv {

enum SoundDataType { DecodedWhole = 0, DecodedFromMemory = 2, DecodedFromDisk = 3 };

struct SoundLoadParams {
    int dataType = DecodedWhole;
    bool ignoreLoopPoints = false; // also the two that follow
    LoopArea loop;                 // replaces the loop points from files
    LoopArea loopMilliseconds;     // replaces all other loop points
    bool keptOnDeleteAll = false;
    bool is3D = false;
    std::optional<float> pitchRate;   // factor of the pitch; the length stays
    std::optional<float> stretchRate; // factor of the length; the pitch stays
    int skippedFormats = 0;           // see SoundConverter.h
    int vorbisSampleBytes = 2;        // 1: reduces Vorbis sound to 8 bits
    bool olderVorbis = false;         // has no effect: there is only one Vorbis decoder
    bool asynchronous = false;        // the handle is returned before the sound is loaded
};

// Fills in the defaults, which come from the following calls and the library's asynchronous mode.
void SetupDefaultSoundLoadParams(SoundLoadParams& params);
int SetSoundLoadDataType(int type);
int SetSoundLoadIgnoreLoopPoints(int flag);

} // namespace ReRuv
