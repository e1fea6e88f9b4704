// Private to this folder: the functions that open each kind of device, and the clock that devices share.
#pragma once

#include "platform/audio/AudioDevice.h"

#include <chrono>
#include <mutex>

namespace Platform {

std::unique_ptr<AudioDevice> OpenSharedAudio(const AudioRequest& request);
std::unique_ptr<AudioDevice> OpenSilentAudio(const AudioRequest& request);
std::unique_ptr<AudioDevice> OpenDirectAudio(const AudioRequest& request);
std::vector<AudioCard> ListDirectCards();

// Estimates how many frames have been heard. The device's thread updates it once in each period; in between
// it follows the system's clock.
class AudioClock {
public:
    void Tell(int64_t pulledFrames, int64_t waitingFrames);
    int64_t HeardFrames(int sampleRate) const; // never goes back

private:
    mutable std::mutex lock;
    int64_t pulled = 0, heardThen = 0;
    std::chrono::steady_clock::time_point then;
    mutable int64_t lastAnswer = 0;
};

} // namespace Platform
