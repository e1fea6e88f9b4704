/*
 * Converts between levels in hundredths of a decibel, linear factors, pans and script volumes,
 * with SilentLevel as the floor of the levels it returns.
 */
#include "library/sound/SoundLevels.h"

#include "library/core/Math.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

namespace ReRuv {

// -600 is -6 dB, and 10 ^ (-6 / 20) is about 0.5.
float LevelFactor(int level) {
    return level <= SilentLevel ? 0.0f
                                : std::pow(10.0f, float(std::min(level, LoudestLevel)) / 100.0f / 20.0f);
}

int LevelOfFactor(float factor) {
    return factor > 0 ? std::max(TruncateToInt(20 * float(std::log10(double(factor))) * 100), SilentLevel)
                      : SilentLevel;
}

StereoGain GainOf(int level, int pan) {
    const float volume = LevelFactor(level), lowered = volume * LevelFactor(-std::abs(pan));
    return pan > 0 ? StereoGain{lowered, volume} : StereoGain{volume, lowered};
}

LevelAndPan CombinePan(int left, int right, int pan) {
    const auto height = [](int level, int lowering) {
        return (std::clamp(level, SilentLevel, 0) - SilentLevel) * (MostPan - std::max(lowering, 0)) /
               MostPan;
    };
    const int leftHeight = height(left, pan), rightHeight = height(right, -pan);
    const auto [lower, higher] = std::minmax(leftHeight, rightHeight);
    // Heights run from 0 for silence to 10000. With both levels 0 and a pan of 5000 they are 5000
    // and 10000, so the result is level 0 and pan 5000. Equal heights skip the division, which
    // would be by 0 if both sides were silent.
    const int distance = lower == higher ? 0 : MostPan - int(float(MostPan) / float(higher) * float(lower));
    return {higher + SilentLevel, leftHeight > rightHeight ? -distance : distance};
}

// Volume 128 gives about -1496, or about -299 on the flat curve.
int LevelOfVolume(int volume, bool flatCurve) {
    if (volume <= 0) return SilentLevel;
    const double hundredthsPerDecade = flatCurve ? 1000 : 5000;
    return std::max(TruncateToInt(std::log10(volume / 255.0) * hundredthsPerDecade), SilentLevel);
}

} // namespace ReRuv
