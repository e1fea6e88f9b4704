// Sound as the engine holds it: 16-bit samples, one channel or two of them interleaved. A frame is one sample
// of each channel; all positions and lengths inside the engine count frames.
#pragma once

#include "library/core/Math.h"
#include "library/core/memory/TrackedMemory.h"

#include <algorithm>
#include <cstdint>
#include <vector>

namespace ReRuv {

constexpr int HighestSampleRate = 384'000;

constexpr int16_t SampleOfByte(uint8_t value) { return int16_t(value * 257 - 32768); }
constexpr uint8_t ByteOfSample(int16_t sample) { return uint8_t((sample + 32768) >> 8); }
constexpr int16_t SampleOfFloat(float value) {
    return int16_t(TruncateToInt(std::clamp(double(value) * 32768, -32768.0, 32767.0))); // NaN gives 0
}

struct WaveFormat {
    int channels = 0, sampleRate = 0;

    int BlockAlign() const { return channels * 2; } // bytes per frame

    int64_t ToFrames(int64_t milliseconds) const { return Scale(milliseconds, sampleRate, 1000); }
    int64_t ToMilliseconds(int64_t frames) const { return Scale(frames, 1000, sampleRate); }

    bool operator==(const WaveFormat&) const = default;

private:
    static int64_t Scale(int64_t value, int64_t to, int64_t from) {
        return from > 0 ? int64_t(static_cast<__int128>(value) * to / from) : 0;
    }
};

struct WaveData {
    WaveFormat format;
    TrackedVector<int16_t> samples;

    int64_t FrameCount() const { return format.channels ? int64_t(samples.size()) / format.channels : 0; }
};

// The part that looping music repeats, in frames; -1: not set.
struct LoopArea {
    int64_t start = -1, end = -1;

    bool IsSet() const { return start >= 0 && start < end; }
};

} // namespace ReRuv
