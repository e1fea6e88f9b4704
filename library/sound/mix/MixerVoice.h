// A sound as the mixer plays it. The mixer's lock guards all of it.
#pragma once

#include "library/sound/mix/MixRules.h"
#include "library/sound/space/RoomEffect.h"

#include <cstdint>
#include <memory>
#include <span>

namespace ReRuv {

struct MixerVoice {
    static constexpr int64_t Whole = -1;

    const int16_t* samples = nullptr;
    int channels = 0;
    int64_t frameCount = 0;

    VoiceTuning tuning;
    bool loop = false;
    bool playing = false;
    int64_t position = 0;  // frame
    uint32_t fraction = 0; // position between this frame and the next, in 1/2^32
    int64_t delay = 0;     // frames of the mix until it begins

    // For a voice that is fed while it plays, the samples are a ring buffer. It pauses while that is empty.
    int64_t queued = Whole;  // frames in the ring from `position` on; `Whole`: not a ring
    bool lastQueued = false; // nothing more will come
    int64_t mixed = 0;       // frames mixed since the ring was emptied

    int64_t steadyFrames = 0; // frames mixed since the voice last started, jumped or changed its speed

    ReverbParameters reverb;
    std::unique_ptr<RoomEffect> room; // keeps the voice in the mix when it has stopped, for the echo
};

// Adds the next frames of a playing voice to `out`, in interleaved stereo. Stops the voice at its end.
void MixVoice(MixerVoice& voice, int outputRate, std::span<float> out);

} // namespace ReRuv
