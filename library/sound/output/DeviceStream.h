// The mixer together with the device that pulls it. The mixer stays when the device changes, and so do its
// rules.
#pragma once

#include "library/sound/mix/Mixer.h"
#include "library/sound/output/OutputChoice.h"

namespace ReRuv {

class DeviceStream {
public:
    static std::unique_ptr<DeviceStream> Open(const OutputSettings& wished); // null when no output starts
    DeviceStream(const OutputSettings& wished, ChosenOutput first);
    ~DeviceStream();

    const std::shared_ptr<Mixer>& GetMixer() const { return mixer; }
    const ChosenOutput& Chosen() const { return chosen; }

    bool MustRestart(); // a device came or went
    void Restart();     // chooses anew, from the same wishes

private:
    void Start();
    void Close();

    const OutputSettings wished;
    ChosenOutput chosen;
    const std::shared_ptr<Mixer> mixer;
    std::optional<int64_t> restartedAt; // nanoseconds
};

} // namespace ReRuv
