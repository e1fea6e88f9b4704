/*
 * Opens the kind of device that a request names, and holds what the kinds share: the silent block,
 * the note of changed devices and the clock. A service set by SetAudioService takes over both
 * opening and listing.
 */
#include "platform/audio/AudioDevice.h"

#include "platform/audio/AudioAccesses.h"

#include <algorithm>
#include <atomic>

namespace Platform {
namespace {

AudioService* standIn = nullptr;
std::atomic<bool> devicesChanged = false;

} // namespace

// For 441 stereo frames of Int16, the right channel starts at byte 882 with stride 2 if planar,
// and at byte 2 with stride 4 if interleaved. Further channels are cleared but not reachable
// through the block.
AudioBlock SilentBlock(const AudioFormat& format, uint8_t* bytes, int frames) {
    const int sample = SampleBytes(format.type);
    std::fill_n(bytes, frames * format.channels * sample, 0);
    return {.left = bytes,
            .right = format.channels < 2 ? nullptr : bytes + (format.planar ? frames * sample : sample),
            .stride = format.planar ? sample : format.channels * sample,
            .frames = frames};
}

std::unique_ptr<AudioDevice> AudioDevice::Open(const AudioRequest& request) {
    if (standIn) return standIn->Open(request);
    switch (request.access) {
    case AudioAccess::Shared: return OpenSharedAudio(request);
    case AudioAccess::Direct: return OpenDirectAudio(request);
    case AudioAccess::Silent: return OpenSilentAudio(request);
    }
    return nullptr;
}

std::vector<AudioCard> AudioCards() { return standIn ? standIn->Cards() : ListDirectCards(); }

void NoteAudioDeviceChange() { devicesChanged = true; }
// Reads and clears in one step, so a change noted at the same moment is not lost.
bool TakeAudioDeviceChange() { return devicesChanged.exchange(false); }

void SetAudioService(AudioService* service) { standIn = service; }

// `pulledFrames` must not shrink from call to call, since HeardFrames uses it as an upper bound
// above its last answer.
void AudioClock::Tell(int64_t pulledFrames, int64_t waitingFrames) {
    const std::lock_guard guard(lock);
    pulled = pulledFrames;
    heardThen = pulledFrames - waitingFrames;
    then = std::chrono::steady_clock::now();
}

int64_t AudioClock::HeardFrames(int sampleRate) const {
    const std::lock_guard guard(lock);
    const std::chrono::duration<double> since = std::chrono::steady_clock::now() - then;
    // With 4000 frames heard and 5000 pulled, half a second at 48000 would give 28000; the answer
    // is 5000, as no more can have been heard. The lower bound keeps the answer from falling when
    // a new estimate is smaller.
    return lastAnswer = std::clamp(heardThen + int64_t(since.count() * sampleRate), lastAnswer, pulled);
}

} // namespace Platform
