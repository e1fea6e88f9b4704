#include "library/sound/SoundSystem.h"

#include "library/core/Log.h"
#include "library/sound/SoundApi.h"
#include "library/sound/SoundHandle.h"
#include "library/sound/mix/OwnMixer.h"
#include "platform/audio/AudioDevice.h"
#include "platform/system/Clock.h"
#include "platform/system/Threads.h"

#include <algorithm>
#include <thread>

namespace ReRuv {

HandleTable<SoundHandleData> soundHandles; // before what uses it: the end goes the other way

namespace {

constexpr int MostSounds = 32768;
constexpr int DeviceFrames = 1024; // mixed at once

std::unique_ptr<Platform::AudioDevice> device; // null: nothing is heard, `PullMixedSound` works
std::jthread feeder;
int64_t lastSearch = 0; // for a device in place of a lost one

void FeedStreams(std::stop_token stop) {
    constexpr auto Pause = std::chrono::milliseconds(10);
    Platform::SetCurrentThreadPriority(2);
    while (!stop.stop_requested()) {
        ProcessStreamSounds();
        std::this_thread::sleep_for(Pause);
    }
}

void OpenDevice() {
    device = Platform::AudioDevice::Open(MixRate, DeviceFrames, MixPlayingSoundBuffers);
    if (!device) return;
    LogFormat("サンプリングレート : %d Hz", MixRate);
    LogFormat("遅延時間           : %.3f ms", DeviceFrames * 1000.0 / MixRate);
}

} // namespace

int InitializeSoundSystem() {
    if (soundHandles.Register({HandleType::Sound, MostSounds, "Sound"}) != 0) return -1;
    OpenDevice();
    if (device) feeder = std::jthread(FeedStreams);
    return 0;
}

int TerminateSoundSystem() {
    if (!soundHandles.IsRegistered()) return -1;
    LogText("サウンド関連の終了処理... ");
    feeder = {}; // waits for its end
    device.reset();
    soundHandles.Unregister();
    SetMusicSource({});
    LogText("完了\n");
    return 0;
}

// The lost device is kept until there is another: sounds go on in it, unheard.
void ProcessSoundDevice() {
    constexpr int64_t SearchPause = 1'000'000'000;
    if (!device || !device->IsLost() || Platform::Nanoseconds() - lastSearch < SearchPause) return;
    lastSearch = Platform::Nanoseconds();
    if (auto found = Platform::AudioDevice::Open(MixRate, DeviceFrames, MixPlayingSoundBuffers))
        device = std::move(found);
}

bool HasSoundDevice() { return device != nullptr; }

void ProcessStreamSounds() {
    std::vector<std::shared_ptr<SoundStream>> streams;
    {
        const TracedLockGuard guard(soundHandles.Lock());
        soundHandles.ForEach([&](const SoundHandleData& sound) {
            if (sound.stream) streams.push_back(sound.stream);
        });
    }
    for (const auto& stream : streams) stream->Refill();
}

int PullMixedSound(std::span<float> interleaved) {
    constexpr size_t PieceFrames = MixRate / 100; // streams are fed in between, as the thread does it
    if (device || !soundHandles.IsRegistered()) return -1;
    while (!interleaved.empty()) {
        const std::span<float> piece = interleaved.first(std::min(PieceFrames * 2, interleaved.size()));
        ProcessStreamSounds();
        MixPlayingSoundBuffers(piece);
        interleaved = interleaved.subspan(piece.size());
    }
    return 0;
}

} // namespace ReRuv
