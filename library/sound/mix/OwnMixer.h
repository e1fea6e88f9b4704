// Adds up all playing sounds into one stereo stream at 44,100 frames a second and holds back its peaks. The
// device's thread calls it; tests may as well.
#pragma once

#include "library/sound/SoundApi.h"
#include "library/sound/SoundLevels.h"

#include <atomic>
#include <cstdint>
#include <mutex>
#include <span>

namespace ReRuv {

constexpr int MixRate = 44100;

// Held for a whole mix. Guards what is marked so; take it for moments only, the device waits meanwhile.
inline std::mutex mixerLock;

// Samples as the mixer plays them.
struct MixerVoice {
    static constexpr uint64_t OneFrame = uint64_t(1) << 32;
    static constexpr int64_t Whole = -1;

    const int16_t* samples = nullptr;
    int channels = 0;
    int64_t frameCount = 0;

    std::atomic<StereoGain> gain;
    // The way through the samples in one mixed frame; `OneFrame` is one of them.
    std::atomic<uint64_t> step = OneFrame;
    std::atomic<bool> loop = false;

    // All under the lock.
    bool playing = false;
    int64_t position = 0;  // frame
    uint32_t fraction = 0; // of the way to the next one
    // A voice that is fed while it plays has a ring of samples. It stands still when the ring is empty.
    int64_t queued = Whole;  // frames from the position on
    bool lastQueued = false; // nothing more will come
    int64_t heard = 0;       // frames since the ring was emptied
    MixerVoice* nextPlaying = nullptr;
};

// Both under the lock.
void StartVoice(MixerVoice& voice);
void StopVoice(MixerVoice& voice);

void MixPlayingSoundBuffers(std::span<float> interleaved);

} // namespace ReRuv
