// How a sound is loaded. It is decoded whole, or decoded while it plays: from a copy of its file in memory,
// or from the disk. Sounds that are long or have loop points are never decoded whole.
#pragma once

#include "library/sound/WaveFormat.h"

#include <optional>

namespace ReRuv {

enum SoundDataType { DecodedWhole = 0, DecodedFromMemory = 2, DecodedFromDisk = 3 };

struct SoundLoadParams {
    int dataType = DecodedWhole;
    bool ignoreLoopPoints = false; // those of the file, of the text file beside it, and the following
    LoopArea loop;                 // in place of theirs
    LoopArea loopMilliseconds;     // in place of all others
    bool keptOnDeleteAll = false;
    bool is3D = false;
    std::optional<float> pitchRate;   // so many times as high, and as long as before
    std::optional<float> stretchRate; // so many times as long, and as high as before
    int skippedFormats = 0;           // see SoundConverter.h
    int vorbisSampleBytes = 2;        // or 1
    bool olderVorbis = false;         // asks for the older of two decoders; one serves both here
    bool asynchronous = false;        // the handle comes first, the sound later
};

// As the following calls and the library's asynchronous mode have set them.
void SetupDefaultSoundLoadParams(SoundLoadParams& params);
int SetSoundLoadDataType(int type);
int SetSoundLoadIgnoreLoopPoints(int flag);

} // namespace ReRuv
