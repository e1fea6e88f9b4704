// The system's sound output: one stream, whose samples a thread of the device asks for ("pulls"). Open and
// close devices on the main thread.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace Platform {

enum class SampleType { Int16, Int24, Int24In32, Int32, Float }; // little-endian

constexpr int SampleBytes(SampleType type) {
    return type == SampleType::Int16 ? 2 : type == SampleType::Int24 ? 3 : 4;
}

struct AudioFormat {
    int sampleRate = 44100, channels = 2;
    SampleType type = SampleType::Float;
    bool planar = false; // each channel has a buffer of its own

    bool operator==(const AudioFormat&) const = default;
};

// The buffer that a pull fills, with the first two channels of each frame. At first all channels are silent.
struct AudioBlock {
    uint8_t *left = nullptr, *right = nullptr; // the first samples; mono has no right one
    int stride = 0;                            // bytes from one sample of a channel to the next
    int frames = 0;
};
AudioBlock SilentBlock(const AudioFormat& format, uint8_t* bytes, int frames); // clears the bytes

enum class AudioAccess {
    Shared, // through the sound server, which converts what it is given
    Direct, // exclusive use of a card, without conversion; refused while the sound server holds it
    Silent  // nothing is heard, but frames are pulled in real time
};

struct AudioCard {
    std::string name;
    int leastPeriod = 0, mostPeriod = 0, preferredPeriod = 0; // frames
};

struct AudioRequest {
    AudioAccess access = AudioAccess::Shared;
    std::string card; // for direct access
    AudioFormat format;
    bool takesOwnFormat = false; // the device may use its own format instead
    int periodFrames = 441;      // frames in each pull; the device takes the nearest size that it can
};

class AudioDevice {
public:
    using Pull = std::function<void(const AudioBlock& block)>;

    static std::unique_ptr<AudioDevice> Open(const AudioRequest& request); // null when it is refused
    virtual ~AudioDevice() = default;                                      // waits for a running pull

    const std::string& Name() const { return name; }
    const AudioFormat& Format() const { return format; } // as granted
    int PeriodFrames() const { return periodFrames; }    // as granted

    virtual void Start(Pull pull) = 0;       // call it once
    virtual int64_t HeardFrames() const = 0; // how many of the pulled frames; for any thread
    virtual bool IsLost() const = 0;         // true when it was unplugged

protected:
    std::string name;
    AudioFormat format;
    int periodFrames = 0;
};

std::vector<AudioCard> AudioCards(); // the cards that are free for direct access

// Remembers that a device was added or removed. Any thread may note a change. `TakeAudioDeviceChange` tells
// whether there was one, and forgets it.
void NoteAudioDeviceChange();
bool TakeAudioDeviceChange();

// Replaces the machine's sound devices in tests. It must outlive the devices that it opens.
class AudioService {
public:
    virtual ~AudioService() = default;
    virtual std::vector<AudioCard> Cards() = 0;
    virtual std::unique_ptr<AudioDevice> Open(const AudioRequest& request) = 0;
};
void SetAudioService(AudioService* service); // null: the real one

} // namespace Platform
