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

    // Call it on the main thread: before the device starts, and with null before it closes. The device sets
    // the sample rate of the mix, and tells how many frames have been heard.
    void SetDevice(const Platform::AudioDevice* device);
    int SampleRate() const { return sampleRate; }

    void Mix(std::span<float> interleaved); // left and right in turn, from -1 to 1
    void MixPlayingSoundBuffers(const Platform::AudioBlock& block, Platform::SampleType type);

    // Once these return, a removed source or tap is no longer called.
    void AddSource(MusicSource& source);
    void RemoveSource(MusicSource& source);
    void PauseSources(bool paused); // all of them, also those that are added meanwhile
    void SetTap(std::function<void(std::span<const float> interleaved)> tap); // sees every mix

    double Seconds() const; // length of everything mixed so far

    // Held while a mix runs. Hold it only for moments, because the device waits meanwhile. Callers of the
    // functions that follow must hold it.
    mutable std::mutex lock;
    void Start(MixerVoice& voice);
    void Stop(MixerVoice& voice);
    void EndEcho(MixerVoice& voice);
    void RenewRoom(MixerVoice& voice) const;              // applies a changed reverb or sample rate
    int64_t UnheardFrames(const MixerVoice& voice) const; // mixed, but still on their way through the device

private:
    static constexpr size_t SliceFrames = 1024;
    using Slice = std::array<float, SliceFrames * 2>;

    void MixSlice(std::span<float> interleaved);
    void MixThroughRoom(MixerVoice& voice, std::span<float> interleaved) const;
    void DropFinishedVoices();
    // How far the device's running period has come. An effect waits as long in the next one, so that quick
    // series of effects stay even.
    int64_t HeardOfPeriod() const;

    const MixRules& rules;
    int sampleRate;
    const Platform::AudioDevice* device = nullptr;
    std::vector<MixerVoice*> voices;
    const MixerVoice* stopped = nullptr; // the last one that a call has stopped since the last mix
    PeakLimiter limiter;
    std::function<void(std::span<const float>)> tap;
    int64_t mixedFrameCount = 0; // since this device was set
    double earlierSeconds = 0;   // mixed for earlier devices

    std::mutex sourcesLock; // held while the sources run, which takes too long for `lock`
    std::vector<MusicSource*> sources;
    bool sourcesPaused = false;
};

} // namespace ReRuv
