// Changes the pitch of a sound without its length, and its length without its pitch.
#pragma once

#include "library/sound/soft/SoftWave.h"

namespace ReRuv {

// 0, or minus the step that failed: 1 the conversion to floats, 2 a whole octave, 3 the rest of the pitch, 4
// the stretch, 5 there is no sound left.
int BuildSoundFromSoftSound(const SoftWave& source, std::optional<float> pitchRate,
                            std::optional<float> stretchRate, WaveData& built);

} // namespace ReRuv
