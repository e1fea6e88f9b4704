// Samples in memory to compute on: unsigned bytes, 16-bit numbers or floats, channels interleaved.
#pragma once

#include "library/sound/WaveFormat.h"

#include <optional>
#include <variant>

namespace ReRuv {

class SoundConverter;

struct SoftFormat {
    int channels = 0, bits = 0, sampleRate = 0; // 8 or 16 bits, or 32 for floats

    bool IsFloat() const { return bits == 32; }
    bool IsUsable() const;
    SoftFormat AsFloat() const { return {channels, 32, sampleRate}; }
    bool operator==(const SoftFormat&) const = default;
};

struct SoftWave {
    SoftFormat format;
    std::variant<std::vector<uint8_t>, std::vector<int16_t>, std::vector<float>> samples;

    // A silent wave; nothing for a format that is not usable, or for too many samples.
    static std::optional<SoftWave> Make(SoftFormat format, int64_t frames);

    int64_t FrameCount() const;
};

std::optional<SoftWave> DecodeSoftWave(SoundConverter* converter); // logs a failure
WaveData ToWaveData(const SoftWave& wave);

// From any type of samples to any other; false unless channels and lengths are equal.
bool ConvertSamples(const SoftWave& from, SoftWave& to);

// Both fill `to` with the whole of `from`; false unless the formats are equal and the lengths are not.
bool Resample(const SoftWave& from, SoftWave& to);    // the pitch changes with the length
bool TimeStretch(const SoftWave& from, SoftWave& to); // the pitch stays

constexpr int SineHeight = 16384;
int16_t IntegerSine(int64_t angle); // `SineTableSize` is a full turn

} // namespace ReRuv
