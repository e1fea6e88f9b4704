// Writes WAVE files.
#pragma once

#include "library/sound/WaveFormat.h"

#include <span>

namespace ReRuv {

// Its content: 18 bytes for plain 16-bit samples.
std::vector<uint8_t> WaveFormatChunk(const WaveFormat& format);

// All that stands before the samples.
std::vector<uint8_t> WaveFileHeader(std::span<const uint8_t> formatChunk, uint32_t dataBytes);

std::vector<uint8_t> BuildWaveFileImage(std::span<const uint8_t> formatChunk, std::span<const uint8_t> data);

inline std::span<const uint8_t> BytesOfSamples(std::span<const int16_t> samples) {
    return {reinterpret_cast<const uint8_t*>(samples.data()), samples.size_bytes()};
}

} // namespace ReRuv
