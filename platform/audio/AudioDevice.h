// The system's sound output: one stereo stream, which a thread of the device pulls.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <span>

namespace Platform {

class AudioDevice {
public:
    // Fills frames of a left and a right sample, from -1 to 1.
    using Pull = std::function<void(std::span<float> interleaved)>;

    // Frames come at this rate whatever the device does, `frames` of them at a time. A machine without sound
    // gives a silent device that keeps the time. Null only where the environment asks for none:
    // SDL_AUDIODRIVER is "none" or "dummy". Open and close devices on the main thread.
    static std::unique_ptr<AudioDevice> Open(int sampleRate, int frames, Pull pull);
    ~AudioDevice(); // waits for a running pull
    AudioDevice(const AudioDevice&) = delete;

    bool IsLost() const; // unplugged. Pulls go on, but nothing is heard

private:
    explicit AudioDevice(Pull given) : pull(std::move(given)) {}
    bool OpenStream(int sampleRate, int frames);

    Pull pull;
    uint32_t stream = 0; // 0 none
};

} // namespace Platform
