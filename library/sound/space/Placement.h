// How a listener hears a sound from its place in space, by two models: a simple one with only volume and pan,
// and one with low-pass filters, echo and the Doppler effect.
#pragma once

#include "library/core/Matrix.h"
#include "library/sound/SoundLevels.h"

namespace ReRuv {

struct Emitter {
    Vec3F position, velocity; // velocity: per second
    float radius = 14;        // beyond it nothing is heard
};

struct Listener {
    Vec3F position, velocity;
    Vec3F front = {0, 0, 1}, top = {0, 1, 0};

    // How sounds are heard inside the inner cone around the front, and outside the outer one. In between, the
    // values are interpolated.
    struct Cone {
        float angle; // from side to side, in radians
        float volume, dullness, reverb;
    };
    Cone inner = {2.6179941f, 1, 0, 0.708f};
    Cone outer = {5.7595868f, 0.75f, 0.25f, 1};
};

struct SimplePlacement {
    float gain = 1;
    float pan = 0; // -0.8 on the left to 0.8
};
SimplePlacement PlaceSimply(const Listener& listener, const Emitter& emitter);

struct RoomPlacement {
    StereoGain gain;
    float doppler = 1;                                // factor of the playback speed
    float directBrightness = 1, reverbBrightness = 1; // for low-pass filters: 1 lets everything through
    float reverbLevel = 0;                            // factor
};
RoomPlacement PlaceInRoom(const Listener& listener, const Emitter& emitter);

} // namespace ReRuv
