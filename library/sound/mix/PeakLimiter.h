// Brings peaks of the mix down to the limit; the volume comes back within half a second.
#pragma once

#include <span>

namespace ReRuv {

class PeakLimiter {
public:
    explicit constexpr PeakLimiter(int recoveryFrames) : recovery(recoveryFrames) {}

    void Process(std::span<float> interleaved);

private:
    int recovery;
    bool active = false;
    float gain = 1;    // at the last peak
    int sincePeak = 0; // frames
};

} // namespace ReRuv
