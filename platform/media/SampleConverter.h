// Private to this folder: turns decoded frames into interleaved 16-bit samples of a fixed channel count and
// rate.
#pragma once

#include "platform/media/Container.h"

#include <vector>

namespace Platform {

constexpr int HighestRate = 384'000; // only damage gives a higher one, and its conversion takes minutes

class SampleConverter {
public:
    // Converts the frame's samples and appends them to `out`.
    bool Append(const AVFrame& frame, int channels, int sampleRate, std::vector<int16_t>& out);
    void Reset() { resampler.reset(); }

private:
    std::unique_ptr<SwrContext, Freer<swr_free>> resampler;
    int format = -1, fromChannels = 0, fromRate = 0;
};

} // namespace Platform
