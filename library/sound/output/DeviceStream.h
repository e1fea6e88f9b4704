// The mixer together with the audio device that takes its samples. The mixer and its rules stay when the
// device changes.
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

    bool MustRestart(); // a device was added, removed or lost
    void Restart();     // chooses an output again, by the same settings

private:
    void Start();
    void Close();

    const OutputSettings wished;
    ChosenOutput chosen;
    const std::shared_ptr<Mixer> mixer;
    std::optional<int64_t> restartedAt; // nanoseconds
};

} // namespace ReRuv
