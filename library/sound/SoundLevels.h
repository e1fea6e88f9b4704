// Levels are in hundredths of a decibel: 0 is full volume, -10000 and below silent. The mixer works with
// linear factors.
#pragma once

namespace ReRuv {

constexpr int SilentLevel = -10000;
constexpr int LoudestLevel = 10000; // higher ones sound the same
constexpr int MostPan = 10000;      // all on the right; negative on the left

float LevelFactor(int level);
int LevelOfFactor(float factor);

struct StereoGain {
    float left = 1, right = 1;
};
StereoGain GainOf(int level, int pan);

// Combines the levels of both sides and a pan into one level and one pan, for outputs that have only these.
// Levels above 0 count as 0. A pan of half the maximum to the right halves the left level's distance from
// silence.
struct LevelAndPan {
    int level = 0, pan = 0;
};
LevelAndPan CombinePan(int left, int right, int pan);

// The volume scale of scripts, 0 to 255. Games made with old editors had a flatter curve.
int LevelOfVolume(int volume, bool flatCurve);

} // namespace ReRuv
