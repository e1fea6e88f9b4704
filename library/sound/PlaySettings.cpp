/*
 * Works out the settings of a sound in two independent steps, both on copies. `Replaced` lays the
 * values for a single play over the settings and checks no limits. `Accepted` brings new settings
 * into range and falls back on the old emitter values.
 */
#include "library/sound/PlaySettings.h"

#include "library/sound/SoundLevels.h"

#include <algorithm>
#include <cmath>

namespace ReRuv {
namespace {

constexpr float LeastChange = 0.001f;
constexpr float Farthest = 1e15f; // squares of distances stay finite

// NaN fails this comparison, so it is refused like a value that is too large.
bool IsUsable(float value) { return std::abs(value) <= Farthest; }
bool Differs(float a, float b) { return std::abs(a - b) >= LeastChange; }

// From 5 to 5.0005 the old 5 stays; 5.01 is taken.
float Accepted(float value, float old) { return IsUsable(value) && Differs(value, old) ? value : old; }

// A vector is taken or refused as a whole: one unusable coordinate refuses it, and one that
// differs enough is sufficient to take it.
Vec3F Accepted(Vec3F value, Vec3F old) {
    const bool isUsable = IsUsable(value.x) && IsUsable(value.y) && IsUsable(value.z);
    const bool differs = Differs(value.x, old.x) || Differs(value.y, old.y) || Differs(value.z, old.z);
    return isUsable && differs ? value : old;
}

} // namespace

PlaySettings Replaced(PlaySettings settings, const NextPlaySettings& next) {
    for (size_t i = 0; i < settings.levels.size(); ++i)
        settings.levels[i] = next.levels[i].value_or(settings.levels[i]);
    settings.pan = next.pan.value_or(settings.pan);
    settings.frequency = next.frequency.value_or(settings.frequency);
    settings.emitter.position = next.position.value_or(settings.emitter.position);
    settings.emitter.velocity = next.velocity.value_or(settings.emitter.velocity);
    settings.emitter.radius = next.radius.value_or(settings.emitter.radius);
    return settings;
}

PlaySettings Accepted(PlaySettings settings, const PlaySettings& old) {
    settings.pan = std::clamp(settings.pan, -MostPan, MostPan);
    // A negative rate such as -1 becomes 0, the recorded rate.
    settings.frequency = std::max(settings.frequency, 0);
    settings.emitter.position = Accepted(settings.emitter.position, old.emitter.position);
    settings.emitter.velocity = Accepted(settings.emitter.velocity, old.emitter.velocity);
    settings.emitter.radius = Accepted(settings.emitter.radius, old.emitter.radius);
    return settings;
}

} // namespace ReRuv
