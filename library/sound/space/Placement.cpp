/*
 * Works out how loud, from which side and how altered a listener hears an emitter. BearingOf turns
 * the two positions into direction, distance, side and cone values, and both models start from it.
 * PlaceSimply makes volume and a limited pan of them, while PlaceInRoom adds stereo gains, echo,
 * brightness and the Doppler factor. No state is kept between calls.
 */
#include "library/sound/space/Placement.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace ReRuv {
namespace {

constexpr float MostSimplePan = 0.8f;
constexpr float SpeedOfSound = 343.5f;
constexpr float InnerRadius = 2;       // closer sounds lose their direction
constexpr float FarBrightness = 0.75f; // for sounds at the emitter's radius, and for all echoes

// Where the emitter is, from the listener's point of view.
struct Bearing {
    Vec3F direction;
    float distance = 0;
    float remoteness = 0; // share of the emitter's radius, at most 1
    float side = 0;       // -1 left to 1 right
    Listener::Cone cone{};
};

// The outer angle must be larger than the inner one, as their difference divides. With the default
// cones, a sound straight to the side has angle 3.14, so `part` is 1/6 and the volume about 0.96.
Listener::Cone ConeAt(const Listener& listener, float angle) {
    const Listener::Cone &inner = listener.inner, &outer = listener.outer;
    const float part = std::clamp((angle - inner.angle) / (outer.angle - inner.angle), 0.0f, 1.0f);
    return {angle, std::lerp(inner.volume, outer.volume, part),
            std::lerp(inner.dullness, outer.dullness, part), std::lerp(inner.reverb, outer.reverb, part)};
}

Bearing BearingOf(const Listener& listener, const Emitter& emitter) {
    const Vec3F way = emitter.position - listener.position;
    Bearing bearing;
    bearing.distance = way.Length();
    // At distance 0 the scaling would multiply zeros by infinity and give NaN.
    if (bearing.distance > 0) bearing.direction = way * (1 / bearing.distance);
    // A radius of 0 fails the comparison at any distance, so it gives 1, which is silence, and no
    // division by zero.
    bearing.remoteness = bearing.distance < emitter.radius ? bearing.distance / emitter.radius : 1;
    // With the default axes this is the x axis. Front and top must be unit vectors at right
    // angles, or `side` may leave -1 to 1.
    bearing.side = listener.top.Cross(listener.front).Dot(bearing.direction);
    // Doubled because cone angles run from side to side. The clamp keeps rounding errors from
    // making acos return NaN.
    bearing.cone =
        ConeAt(listener, 2 * std::acos(std::clamp(listener.front.Dot(bearing.direction), -1.0f, 1.0f)));
    return bearing;
}

// The echo grows with the distance, until the sound fades altogether.
float ReverbAt(float remoteness) {
    // Rises from 0.5 at the listener to 1 at three quarters of the radius, then falls to 0 at its
    // edge: 0.375 gives 0.75, and 0.875 gives 0.5.
    constexpr float Nearest = 0.5f, PlaceOfMost = 0.75f;
    return remoteness < PlaceOfMost ? std::lerp(Nearest, 1.0f, remoteness / PlaceOfMost)
                                    : (1 - remoteness) / (1 - PlaceOfMost);
}

// `direction` points from listener to emitter. A listener approaching at 34.35 gives 377.85 /
// 343.5 = 1.1; an emitter moving away enlarges the divisor and lowers the pitch.
float DopplerOf(const Listener& listener, const Emitter& emitter, Vec3F direction) {
    const auto waveSpeed = [&](Vec3F velocity) {
        // At least 1, so that speeds beyond that of sound give neither a negative factor nor a
        // division by zero.
        return std::max(SpeedOfSound + velocity.Dot(direction), 1.0f);
    };
    return waveSpeed(listener.velocity) / waveSpeed(emitter.velocity);
}

} // namespace

SimplePlacement PlaceSimply(const Listener& listener, const Emitter& emitter) {
    const Bearing bearing = BearingOf(listener, emitter);
    return {bearing.cone.volume * (1 - bearing.remoteness),
            std::clamp(bearing.side, -MostSimplePan, MostSimplePan)};
}

RoomPlacement PlaceInRoom(const Listener& listener, const Emitter& emitter) {
    const Bearing bearing = BearingOf(listener, emitter);
    const float volume = bearing.cone.volume * (1 - bearing.remoteness);
    // At distance 1 the side counts half, so a sound passing through the listener does not jump
    // from one ear to the other.
    const float side = bearing.side * std::min(bearing.distance / InnerRadius, 1.0f);
    // Maps -1 to 1 onto 0 to a quarter turn. The middle gives both sides 0.707, and the squares of
    // the gains add up to the same total at any side.
    const float turn = (side + 1) * std::numbers::pi_v<float> / 4; // equal-power panning
    return {.gain = {volume * std::cos(turn), volume * std::sin(turn)},
            .doppler = DopplerOf(listener, emitter, bearing.direction),
            .directBrightness = std::lerp(1.0f, FarBrightness, bearing.remoteness) - bearing.cone.dullness,
            .reverbBrightness = FarBrightness - bearing.cone.dullness,
            .reverbLevel = ReverbAt(bearing.remoteness) * bearing.cone.reverb};
}

} // namespace ReRuv
