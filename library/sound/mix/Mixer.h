// Adds up all playing sounds into one stereo stream, for the device's thread.
#pragma once

#include "library/sound/mix/MixerVoice.h"
#include "library/sound/mix/PeakLimiter.h"
#include "platform/audio/AudioDevice.h"

#include <array>
#include <mutex>
#include <vector>

namespace ReRuv {

// Something that makes its own frames, such as a synthesiser.
class MusicSource {
public:
    virtual ~MusicSource() = default;
    virtual void SetSampleRate(int sampleRate) = 0;       // on the main thread, while nothing is mixed
    virtual void AddTo(std::span<float> interleaved) = 0; // on the device's thread
};

class Mixer {
public:
    Mixer(const MixRules& given, int rate) : rules(given), sampleRate(rate), limiter(rate / 2) {}

    const MixRules& Rules() const { return rules; }

    // For the main thread. The device tells what has been heard, and gives the mix its rate; it has not
    // started yet. Null before it is closed.
    void SetDevice(const Platform::AudioDevice* device);
    int SampleRate() const { return sampleRate; }

    void Mix(std::span<float> interleaved); // left and right in turn, from -1 to 1
    void MixPlayingSoundBuffers(const Platform::AudioBlock& block, Platform::SampleType type);

    // Once these return, what was taken out is not running any more.
    void AddSource(MusicSource& source);
    void RemoveSource(MusicSource& source);
    void SetTap(std::function<void(std::span<const float> interleaved)> tap); // sees every mix

    double Seconds() const; // mixed so far

    // Held for a whole mix. Take it for moments only, the device waits meanwhile. What follows needs it.
    mutable std::mutex lock;
    void Start(MixerVoice& voice);
    void Stop(MixerVoice& voice);
    void EndEcho(MixerVoice& voice);
    void RenewRoom(MixerVoice& voice) const;              // if it is in one: for another reverb or rate
    int64_t UnheardFrames(const MixerVoice& voice) const; // mixed, but still on their way through the device

private:
    static constexpr size_t SliceFrames = 1024;
    using Slice = std::array<float, SliceFrames * 2>;

    void MixSlice(std::span<float> interleaved);
    void MixThroughRoom(MixerVoice& voice, std::span<float> interleaved) const;
    void DropFinishedVoices();

    const MixRules& rules;
    int sampleRate;
    const Platform::AudioDevice* device = nullptr;
    std::vector<MixerVoice*> voices;
    PeakLimiter limiter;
    std::function<void(std::span<const float>)> tap;
    int64_t mixedFrameCount = 0; // for this device
    double earlierSeconds = 0;   // for those before it

    std::mutex sourcesLock; // held while they run, which takes too long for the other one
    std::vector<MusicSource*> sources;
};

} // namespace ReRuv
