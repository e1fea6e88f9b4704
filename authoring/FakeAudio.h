// Stands in for the machine's sound hardware: its devices play only when the test tells them to. The object
// must outlive the sound system.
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
    Platform::AudioFormat ownFormat;                            // given to requests with `takesOwnFormat`
    std::function<bool(const Platform::AudioRequest&)> accepts; // empty: accepts every request
    int latency = 0; // frames between handing sound to the device and hearing it

    // Plays some frames on the open device and returns them, left and right in turn; returns nothing when no
    // device is open. Sound streams are refilled on the way, so they never run dry.
    std::vector<float> Pump(int64_t frames);
    // Plays up to a time on any clock that the caller chooses. The first call only notes the time.
    std::vector<float> PumpUntil(int64_t nanoseconds);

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
