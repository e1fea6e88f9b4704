#include "platform/audio/AudioDevice.h"

#include <SDL.h>

#include <cstdlib>
#include <string_view>

namespace Platform {

namespace {

constexpr const char* SilentDriver = "dummy";

} // namespace

std::unique_ptr<AudioDevice> AudioDevice::Open(int sampleRate, int frames, Pull pull) {
    const char* wanted = std::getenv("SDL_AUDIODRIVER");
    if (wanted && (wanted == std::string_view("none") || wanted == std::string_view(SilentDriver)))
        return nullptr;
    std::unique_ptr<AudioDevice> device(new AudioDevice(std::move(pull)));
    if (device->OpenStream(sampleRate, frames)) return device;
    SDL_SetHintWithPriority(SDL_HINT_AUDIODRIVER, SilentDriver, SDL_HINT_OVERRIDE);
    const bool isOpen = device->OpenStream(sampleRate, frames);
    SDL_ResetHint(SDL_HINT_AUDIODRIVER);
    return isOpen ? std::move(device) : nullptr;
}

bool AudioDevice::OpenStream(int sampleRate, int frames) {
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0) return false;
    SDL_AudioSpec format{};
    format.freq = sampleRate;
    format.format = AUDIO_F32SYS;
    format.channels = 2;
    format.samples = uint16_t(frames);
    format.userdata = this;
    format.callback = [](void* self, uint8_t* bytes, int size) {
        static_cast<AudioDevice*>(self)->pull(
            {reinterpret_cast<float*>(bytes), size_t(size) / sizeof(float)});
    };
    stream = SDL_OpenAudioDevice(nullptr, 0, &format, nullptr, 0);
    if (stream == 0) {
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
        return false;
    }
    SDL_PauseAudioDevice(stream, 0);
    return true;
}

AudioDevice::~AudioDevice() {
    if (stream == 0) return;
    SDL_CloseAudioDevice(stream);
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

bool AudioDevice::IsLost() const { return SDL_GetAudioDeviceStatus(stream) == SDL_AUDIO_STOPPED; }

} // namespace Platform
