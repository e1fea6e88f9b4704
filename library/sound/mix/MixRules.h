// Turns the settings of a sound into gain and speed. Each family of outputs has its own rules, and authors
// tuned their games by ear to one of them.
#pragma once

#include "library/sound/PlaySettings.h"
#include "library/sound/WaveFormat.h"

namespace ReRuv {

struct VoiceTuning {
    StereoGain gain;
    double frequency = 0;              // frames of the sound per second
    std::optional<RoomPlacement> room; // for sounds that also go through a room effect
};

struct MixRules {
    VoiceTuning (*tune)(const PlaySettings& settings, const WaveFormat& format, bool is3D);
    bool limitsPeaks = false; // false: peaks are clipped
    bool hasReverb = false;
};

extern const MixRules OwnRules;    // the level of channel 0; the pan lowers one side
extern const MixRules VoiceRules;  // a level for each side, at most twice the speed, rooms for 3-D sounds
extern const MixRules BufferRules; // no level above 0; pan and level are combined

} // namespace ReRuv
