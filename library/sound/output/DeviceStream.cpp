/*
 * Connects one mixer to an audio device that can be replaced. The device asks for blocks through a
 * callback set in `Start`, and `Close` ends that before the mixer goes. `MustRestart` tells when
 * to call `Restart`, which swaps the device and keeps the mixer.
 */
#include "library/sound/output/DeviceStream.h"

#include "platform/system/Clock.h"

namespace ReRuv {

std::unique_ptr<DeviceStream> DeviceStream::Open(const OutputSettings& wished) {
    Platform::TakeAudioDeviceChange(); // forgets earlier changes
    ChosenOutput first = ChooseOutput(wished);
    return first.device ? std::make_unique<DeviceStream>(wished, std::move(first)) : nullptr;
}

DeviceStream::DeviceStream(const OutputSettings& given, ChosenOutput first)
    : wished(given), chosen(std::move(first)),
      mixer(std::make_shared<Mixer>(*chosen.rules, chosen.device->Format().sampleRate)) {
    Start();
}

// Members go in reverse order, the mixer before `chosen`, so the device has to be closed here
// first.
DeviceStream::~DeviceStream() { Close(); }

void DeviceStream::Start() {
    mixer->SetDevice(chosen.device.get());
    chosen.device->Start(
        [&mixer = *mixer, type = chosen.device->Format().type](const Platform::AudioBlock& block) {
            mixer.MixPlayingSoundBuffers(block, type);
        });
}

void DeviceStream::Close() {
    mixer->SetDevice(nullptr);
    chosen.device.reset();
}

bool DeviceStream::MustRestart() {
    constexpr int64_t Pause = 1'000'000'000; // ns between tries with a device that fails at once
    if (chosen.device && !chosen.device->IsLost()) return Platform::TakeAudioDeviceChange();
    return !restartedAt || Platform::Nanoseconds() - *restartedAt >= Pause;
}

void DeviceStream::Restart() {
    restartedAt = Platform::Nanoseconds();
    Close();
    Platform::TakeAudioDeviceChange();
    chosen = ChooseOutput(wished);
    // If the choice ended without a device, the silent output takes the samples; if that fails
    // too, `MustRestart` asks for another try after a second.
    if (!chosen.device) chosen.device = OpenOutput(*(chosen.output = &SilentOutput()), wished);
    if (chosen.device) Start();
}

} // namespace ReRuv
