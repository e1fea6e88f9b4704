#include "library/sound/SoundLevels.h"

#include "library/core/Math.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

namespace ReRuv {

float LevelFactor(int level) {
    return level <= SilentLevel ? 0.0f
                                : std::pow(10.0f, float(std::min(level, LoudestLevel)) / 100.0f / 20.0f);
}

StereoGain GainOf(int level, int pan) {
    const float volume = LevelFactor(level), lowered = volume * LevelFactor(-std::abs(pan));
    return pan > 0 ? StereoGain{lowered, volume} : StereoGain{volume, lowered};
}

int LevelOfVolume(int volume, bool flatCurve) {
    if (volume <= 0) return SilentLevel;
    const double hundredthsPerDecade = flatCurve ? 1000 : 5000;
    return std::max(TruncateToInt(std::log10(volume / 255.0) * hundredthsPerDecade), SilentLevel);
}

} // namespace ReRuv
