// How a sound is played: how loud, from where and how fast.
#pragma once

#include "library/sound/space/Placement.h"
#include "library/sound/space/ReverbPresets.h"

#include <array>
#include <optional>

namespace ReRuv {

constexpr int ChannelLevelCount = 8;

struct PlaySettings {
    std::array<int, ChannelLevelCount> levels{}; // see SoundLevels.h; the first two are heard
    int pan = 0;
    int frequency = 0;                          // Hz; 0 as recorded
    Emitter emitter;                            // of 3-D sounds
    ReverbParameters reverb = *ReverbPreset(0); // the room that they stand in
};

// What stands in the place of the settings for one play.
struct NextPlaySettings {
    std::array<std::optional<int>, ChannelLevelCount> levels;
    std::optional<int> pan, frequency;
    std::optional<Vec3F> position, velocity;
    std::optional<float> radius;
};

PlaySettings Replaced(PlaySettings settings, const NextPlaySettings& next);

// The new settings within their limits. An emitter's value that has hardly changed, or is no number, stays
// the old one.
PlaySettings Accepted(PlaySettings settings, const PlaySettings& old);

} // namespace ReRuv
