// Puts one sound into a room: it comes from one point, duller from afar and from behind, with an echo.
#pragma once

#include "library/sound/space/Placement.h"
#include "library/sound/space/Reverb.h"

#include <span>

namespace ReRuv {

class RoomEffect {
public:
    RoomEffect(const ReverbParameters& room, int sampleRate) : reverb(room, sampleRate) {}

    // `sound` and `out` are interleaved stereo.
    void Add(std::span<const float> sound, const RoomPlacement& placement, std::span<float> out);

private:
    struct LowPass {
        float Process(float sample, float frequency);
        float low = 0, band = 0;
    };

    LowPass direct, toReverb;
    Reverb reverb;
};

} // namespace ReRuv
