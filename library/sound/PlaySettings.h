// How a sound is played: how loud, from where and how fast.
#pragma once

#include "library/sound/space/Placement.h"
#include "library/sound/space/ReverbPresets.h"

#include <array>
#include <optional>

namespace ReRuv {

constexpr int ChannelLevelCount = 8;

struct PlaySettings {
    std::array<int, ChannelLevelCount> levels{}; // see SoundLevels.h; only the first two are heard
    int pan = 0;
    int frequency = 0;                          // Hz; 0 as recorded
    Emitter emitter;                            // only for 3-D sounds
    ReverbParameters reverb = *ReverbPreset(0); // the room of a 3-D sound
};

// Values that replace those of the settings for a single play.
struct NextPlaySettings {
    std::array<std::optional<int>, ChannelLevelCount> levels;
    std::optional<int> pan, frequency;
    std::optional<Vec3F> position, velocity;
    std::optional<float> radius;
};

PlaySettings Replaced(PlaySettings settings, const NextPlaySettings& next);

// Clamps the new settings to their limits. An emitter's value that is out of range or has hardly changed
// keeps its old value.
PlaySettings Accepted(PlaySettings settings, const PlaySettings& old);

} // namespace ReRuv
