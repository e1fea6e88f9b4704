// Access to what sounds need outside of `SoundManager`: the sound lists of the system database, the game's
// state and the player's settings. The last ten entries of a list are spare: sounds that scripts name by file
// use them in turn.
#pragma once

#include "runtime/presentation/sound/SoundManager.h"

namespace Tarnel {

SoundEntry ReadSoundEntry(int kind, int number); // empty when there is none
int ListLength(int kind);                        // without the spare entries

// The present music or background sound as the game's state records it.
struct TrackState {
    int32_t& number; // list number
    std::string& file;
    std::array<int32_t, 3>& values; // volume, tempo, extra value
    int& listVolume;
    int32_t masterVolume;
};
TrackState StateOf(int kind);

int ScaledVolume(int volume, int master); // both in percent
int TempoHertz(int base, int tempo);      // -1 (as recorded) for a tempo of 0 and below
int FadeFrames(int frames);               // at least 1, even for an immediate change

bool IsAllowed(int kind); // by the player's settings

} // namespace Tarnel
