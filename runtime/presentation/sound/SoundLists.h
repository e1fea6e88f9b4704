// The sound lists of the system database. The last ten entries of each are spare: sounds that scripts name by
// file take them in turn.
#pragma once

#include "runtime/presentation/sound/SoundManager.h"

namespace Tarnel {

SoundEntry ReadSoundEntry(int kind, int number); // empty when there is none
int ListLength(int kind);                        // without the spare entries

// What the player's settings allow.
bool PlaysEffects();
bool PlaysMusic();
inline bool IsAllowed(int kind) { return kind == SoundEffect ? PlaysEffects() : PlaysMusic(); }

} // namespace Tarnel
