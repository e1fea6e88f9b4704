// Writes WAVE files.
#pragma once

#include "library/sound/WaveFormat.h"

#include <span>

namespace ReRuv {

// The content of a format chunk for 16-bit PCM: 18 bytes.
std::vector<uint8_t> WaveFormatChunk(const WaveFormat& format);

// The file up to its first sample.
std::vector<uint8_t> WaveFileHeader(std::span<const uint8_t> formatChunk, uint32_t dataBytes);

std::vector<uint8_t> BuildWaveFileImage(std::span<const uint8_t> formatChunk, std::span<const uint8_t> data);

inline std::span<const uint8_t> BytesOfSamples(std::span<const int16_t> samples) {
    return {reinterpret_cast<const uint8_t*>(samples.data()), samples.size_bytes()};
}

} // namespace ReRuv
