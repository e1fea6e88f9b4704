// Stands in for the machine's sound while it lives: devices that play only when they are told to. It must
// outlive the sound system.
//
//     FakeAudio audio;
//     ReRuv::InitializeSoundSystem();
//     ReRuv::PlaySoundHandle(handle, ReRuv::PlayOnce, 1);
//     std::vector<float> heard = audio.Pump(441);
#pragma once

#include "platform/audio/AudioDevice.h"

#include <optional>

namespace Authoring {

class FakeAudio : private Platform::AudioService {
public:
    FakeAudio();
    ~FakeAudio() override;

    std::vector<Platform::AudioCard> cards;
    Platform::AudioFormat ownFormat;                            // for requests that take it
    std::function<bool(const Platform::AudioRequest&)> accepts; // empty: all of them
    int latency = 0;                                            // frames from the pull to the ear

    // What the open device plays next, left and right in turn; nothing without one. Streams are fed in
    // between, so that they keep up however fast this goes.
    std::vector<float> Pump(int64_t frames);
    std::vector<float>
    PumpUntil(int64_t nanoseconds); // of some clock; the first call only notes where it stands

    void LoseDevice();
    const Platform::AudioRequest* OpenRequest() const; // null without a device

private:
    class Device;

    std::vector<Platform::AudioCard> Cards() override { return cards; }
    std::unique_ptr<Platform::AudioDevice> Open(const Platform::AudioRequest& request) override;

    Device* device = nullptr;
    std::optional<int64_t> pumpedUntil;
};

} // namespace Authoring
