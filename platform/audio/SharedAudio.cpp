// The sound server's default device through SDL2, and the silent device that waits for one to appear.
#include "platform/audio/AudioAccesses.h"

#include <SDL.h>

#include <algorithm>
#include <string_view>
#include <thread>

namespace Platform {
namespace {

// Starts SDL's audio. While the object exists, added and removed devices are noted.
class SdlAudio {
public:
    SdlAudio() : isStarted(SDL_InitSubSystem(SDL_INIT_AUDIO) == 0) {
        if (!isStarted) return;
        // The start announces all existing devices, which are no change; SDL3 does it with the next events.
        SDL_PumpEvents();
        SDL_AddEventWatch(Watch, this);
    }
    ~SdlAudio() {
        if (!isStarted) return;
        SDL_DelEventWatch(Watch, this);
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
    }
    SdlAudio(const SdlAudio&) = delete;

    bool HasSound() const { return isStarted && SDL_GetCurrentAudioDriver() != std::string_view("dummy"); }

private:
    static int Watch(void*, SDL_Event* event) {
        const bool isChange = event->type == SDL_AUDIODEVICEADDED || event->type == SDL_AUDIODEVICEREMOVED;
        if (isChange && !event->adevice.iscapture) NoteAudioDeviceChange();
        return 0;
    }

    const bool isStarted;
};

constexpr std::pair<SampleType, SDL_AudioFormat> SdlTypes[] = {
    {SampleType::Int16, AUDIO_S16LSB}, {SampleType::Int32, AUDIO_S32LSB}, {SampleType::Float, AUDIO_F32LSB}};

class SharedAudio : public AudioDevice {
public:
    ~SharedAudio() override { Close(); }

    bool Open(const AudioRequest& request) {
        // The period isn't among them: some drivers overrun their buffer when they may choose it.
        constexpr int OwnRateAndChannels = SDL_AUDIO_ALLOW_FREQUENCY_CHANGE | SDL_AUDIO_ALLOW_CHANNELS_CHANGE;
        if (!sdl.HasSound() || request.format.planar) return false;
        name = SDL_GetCurrentAudioDriver();
        if (!request.takesOwnFormat) return OpenStream(request, 0);
        return OpenStream(request, OwnRateAndChannels | SDL_AUDIO_ALLOW_FORMAT_CHANGE) ||
               OpenStream(request, OwnRateAndChannels);
    }

    void Start(Pull given) override {
        pull = std::move(given);
        SDL_PauseAudioDevice(stream, 0);
    }
    int64_t HeardFrames() const override { return clock.HeardFrames(format.sampleRate); }
    bool IsLost() const override { return SDL_GetAudioDeviceStatus(stream) == SDL_AUDIO_STOPPED; }

private:
    bool OpenStream(const AudioRequest& request, int allowedChanges) {
        const auto asked =
            std::ranges::find(SdlTypes, request.format.type, [](auto pair) { return pair.first; });
        if (asked == std::end(SdlTypes)) return false;
        SDL_AudioSpec wish{}, granted{};
        wish.freq = request.format.sampleRate;
        wish.format = asked->second;
        wish.channels = uint8_t(request.format.channels);
        wish.samples = uint16_t(std::clamp(request.periodFrames, 1, 32768));
        wish.userdata = this;
        wish.callback = [](void* self, uint8_t* bytes, int size) {
            static_cast<SharedAudio*>(self)->Fill(bytes, size);
        };
        stream = SDL_OpenAudioDevice(nullptr, 0, &wish, &granted, allowedChanges);
        const auto given = std::ranges::find(SdlTypes, granted.format, [](auto pair) { return pair.second; });
        if (stream == 0 || given == std::end(SdlTypes)) {
            Close();
            return false;
        }
        format = {granted.freq, granted.channels, given->first};
        periodFrames = granted.samples;
        return true;
    }

    void Fill(uint8_t* bytes, int size) {
        const int frames = size / format.channels / SampleBytes(format.type);
        pull(SilentBlock(format, bytes, frames));
        clock.Tell(pulled += frames, frames);
    }

    void Close() {
        if (stream != 0) SDL_CloseAudioDevice(stream);
        stream = 0;
    }

    SdlAudio sdl;
    SDL_AudioDeviceID stream = 0;
    Pull pull;
    int64_t pulled = 0;
    AudioClock clock;
};

// Pulls frames in real time without a device. It uses a thread of its own instead of SDL's dummy driver, so
// that SDL keeps the real driver and notices a new device.
class SilentAudio : public AudioDevice {
public:
    explicit SilentAudio(const AudioRequest& request) {
        name = "silence";
        format = request.format;
        periodFrames = request.periodFrames;
    }

    void Start(Pull pull) override {
        thread = std::jthread([this, pull = std::move(pull)](std::stop_token stop) { Run(stop, pull); });
    }
    int64_t HeardFrames() const override { return clock.HeardFrames(format.sampleRate); }
    bool IsLost() const override { return false; }

private:
    void Run(std::stop_token stop, const Pull& pull) {
        using namespace std::chrono;
        constexpr milliseconds MostDelay(200); // a process that was stopped doesn't catch up on more
        const nanoseconds period = nanoseconds(seconds(periodFrames)) / format.sampleRate;
        std::vector<uint8_t> bytes(size_t(periodFrames * format.channels * SampleBytes(format.type)));
        steady_clock::time_point due = steady_clock::now();
        for (int64_t pulled = periodFrames; !stop.stop_requested(); pulled += periodFrames) {
            pull(SilentBlock(format, bytes.data(), periodFrames));
            clock.Tell(pulled, periodFrames);
            due = std::max(due + period, steady_clock::now() - MostDelay);
            std::this_thread::sleep_until(due);
        }
    }

    SdlAudio sdl;
    AudioClock clock;
    std::jthread thread;
};

} // namespace

std::unique_ptr<AudioDevice> OpenSharedAudio(const AudioRequest& request) {
    auto device = std::make_unique<SharedAudio>();
    return device->Open(request) ? std::move(device) : nullptr;
}

std::unique_ptr<AudioDevice> OpenSilentAudio(const AudioRequest& request) {
    return std::make_unique<SilentAudio>(request);
}

} // namespace Platform
