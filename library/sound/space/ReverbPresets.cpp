/*
 * Turns a preset number into the parameters that the echo is built from. `ReverbPreset` picks a
 * row of a constant table, changes its units and limits, and derives tone gains from the decay
 * ratio through `EqGain`. What the table doesn't describe keeps the defaults of
 * `ReverbParameters`. Nothing is stored between calls.
 */
#include "library/sound/space/ReverbPresets.h"

#include <algorithm>
#include <cmath>

namespace ReRuv {
namespace {

// Levels in hundredths of a decibel, times in seconds, the last two in percent.
struct Room {
    int level, highLevel;
    float decayTime, highDecayRatio;
    int reflections;
    float reflectionsDelay;
    int reverb;
    float reverbDelay;
    int diffusion, density;
};

// A row's place is the preset number, so moving a row changes what callers get. A table with fewer
// rows than `ReverbPresetCount` would still compile, with zeros in the rest, and a zero decay
// ratio has no reciprocal.
constexpr Room Rooms[ReverbPresetCount] = {
    {-1000, -3300, 1.49f, 0.54f, -2560, 0.162f, -613, 0.088f, 79, 100},
    {-10000, 0, 1.0f, 0.5f, -10000, 0.02f, -10000, 0.04f, 100, 100},
    {-1000, -100, 1.49f, 0.83f, -2602, 0.007f, 200, 0.011f, 100, 100},
    {-1000, -6000, 0.17f, 0.1f, -1204, 0.001f, 207, 0.002f, 100, 100},
    {-1000, -454, 0.4f, 0.83f, -1646, 0.002f, 53, 0.003f, 100, 100},
    {-1000, -1200, 1.49f, 0.54f, -370, 0.007f, 1030, 0.011f, 100, 60},
    {-1000, -6000, 0.5f, 0.1f, -1376, 0.003f, -1104, 0.004f, 100, 100},
    {-1000, -300, 2.31f, 0.64f, -711, 0.012f, 83, 0.017f, 100, 100},
    {-1000, -476, 4.32f, 0.59f, -789, 0.02f, -289, 0.03f, 100, 100},
    {-1000, -500, 3.92f, 0.7f, -1230, 0.02f, -2, 0.029f, 100, 100},
    {-1000, 0, 2.91f, 1.3f, -602, 0.015f, -302, 0.022f, 100, 100},
    {-1000, -698, 7.24f, 0.33f, -1166, 0.02f, 16, 0.03f, 100, 100},
    {-1000, -1000, 10.05f, 0.23f, -602, 0.02f, 198, 0.03f, 100, 100},
    {-1000, -4000, 0.3f, 0.1f, -1831, 0.002f, -1630, 0.03f, 100, 100},
    {-1000, -300, 1.49f, 0.59f, -1219, 0.007f, 441, 0.011f, 100, 100},
    {-1000, -237, 2.7f, 0.79f, -1214, 0.013f, 395, 0.02f, 100, 100},
    {-1000, -270, 1.49f, 0.86f, -1204, 0.007f, -4, 0.011f, 100, 100},
    {-1000, -800, 1.49f, 0.67f, -2273, 0.007f, -2217, 0.011f, 50, 100},
    {-1000, -2500, 1.49f, 0.21f, -2780, 0.3f, -2014, 0.1f, 27, 100},
    {-1000, -1000, 1.49f, 0.83f, -10000, 0.061f, 500, 0.025f, 100, 100},
    {-1000, -2000, 1.49f, 0.5f, -2466, 0.179f, -2514, 0.1f, 21, 100},
    {-1000, 0, 1.65f, 1.5f, -1363, 0.008f, -1153, 0.012f, 100, 100},
    {-1000, -1000, 2.81f, 0.14f, 429, 0.014f, 648, 0.021f, 80, 60},
    {-1000, -4000, 1.49f, 0.1f, -449, 0.007f, 1700, 0.011f, 100, 100},
    {-1000, -600, 1.1f, 0.83f, -400, 0.005f, 500, 0.01f, 100, 100},
    {-1000, -600, 1.3f, 0.83f, -1000, 0.01f, -200, 0.02f, 100, 100},
    {-1000, -600, 1.5f, 0.83f, -1600, 0.02f, -1000, 0.04f, 100, 100},
    {-1000, -600, 1.8f, 0.7f, -1300, 0.015f, -800, 0.03f, 100, 100},
    {-1000, -600, 1.8f, 0.7f, -2000, 0.03f, -1400, 0.06f, 100, 100},
    {-1000, -200, 1.3f, 0.9f, 0, 0.002f, 0, 0.01f, 100, 75},
};

// The gain of tones that fade in this share of the time that other tones need.
uint8_t EqGain(double share) {
    constexpr int Even = 8;
    // The cast to int cuts towards zero: a share of 0.54 gives -1.07, so -1 and a gain of 7, while
    // 0.59 gives -0.92 and stays at 8. Rounding to float first matters at 0.1f, which lies
    // slightly above a tenth: it becomes exactly -4 and a gain of 4, where double precision would
    // be cut to -3.
    return uint8_t(std::clamp(Even + int(float(std::log10(share)) * 4), 0, Even));
}

} // namespace

std::optional<ReverbParameters> ReverbPreset(int preset) {
    if (preset < 0 || preset >= ReverbPresetCount) return std::nullopt;
    const Room& room = Rooms[preset];
    ReverbParameters made;
    // At least 1 ms and at most 299: the room with 0.3 s is held at 299.
    made.reflectionsDelay = uint32_t(std::clamp(room.reflectionsDelay * 1000, 1.0f, 299.0f));
    // 0.088 s and 0.1 s both end at 84 ms, which also keeps the value inside a byte.
    made.reverbDelay = uint8_t(std::min(room.reverbDelay * 1000, 84.0f));
    // Multiplied before the division, since whole numbers would lose the share: 79 percent becomes
    // 1185 / 100 = 11, but 79 / 100 would be 0.
    made.earlyDiffusion = made.lateDiffusion = uint8_t(room.diffusion * 15 / 100);
    // The ratio tells how long high tones last beside the others, so low tones get its reciprocal.
    // One of the two shares is at least 1 and is held at the full gain.
    made.lowEqGain = EqGain(1.0 / room.highDecayRatio);
    made.highEqGain = EqGain(room.highDecayRatio);
    made.roomFilterMain = float(room.level) / 100;
    made.roomFilterHigh = float(room.highLevel) / 100;
    made.reflectionsGain = float(room.reflections) / 100;
    made.reverbGain = float(room.reverb) / 100;
    // The time of the slowest tones, as the gains can only shorten it: 2.91 s with the ratio 1.3
    // becomes about 3.78 s, while a ratio below 1 leaves the time alone.
    made.decayTime = room.decayTime * std::max(room.highDecayRatio, 1.0f);
    made.density = float(room.density);
    return made;
}

} // namespace ReRuv
