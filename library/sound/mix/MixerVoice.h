// Samples as the mixer plays them. All of it is under the mixer's lock.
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
    uint32_t fraction = 0; // of the way to the next one

    // A voice that is fed while it plays has a ring of samples. It stands still when the ring is empty.
    int64_t queued = Whole;  // frames from the position on
    bool lastQueued = false; // nothing more will come
    int64_t mixed = 0;       // frames since the ring was emptied

    int64_t steadyFrames = 0; // mixed since it last started, jumped or changed its speed

    ReverbParameters reverb;
    std::unique_ptr<RoomEffect> room; // keeps the voice in the mix when it has stopped, for the echo
};

// Adds the next frames of a playing voice to `out`, which holds left and right in turn. The voice may end.
void MixVoice(MixerVoice& voice, int outputRate, std::span<float> out);

} // namespace ReRuv
