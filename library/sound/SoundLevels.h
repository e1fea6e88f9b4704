// Levels are hundredths of a decibel: 0 full, -10000 and below silent. The mixer works with the factors that
// they stand for.
#pragma once

namespace ReRuv {

constexpr int SilentLevel = -10000;
constexpr int LoudestLevel = 10000; // higher ones sound the same
constexpr int MostPan = 10000;      // all on the right; negative on the left

float LevelFactor(int level);

struct StereoGain {
    float left = 1, right = 1;
};
StereoGain GainOf(int level, int pan);

// The volume scale of scripts, 0 to 255. Games made with old editors had a flatter curve.
int LevelOfVolume(int volume, bool flatCurve);

} // namespace ReRuv
