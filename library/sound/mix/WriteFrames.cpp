/*
 * Converts each stereo frame of floats to the device's sample type, chosen once per call so that
 * the loop has no switch in it.
 */
#include "library/sound/mix/WriteFrames.h"

#include <algorithm>
#include <bit>
#include <cstring>

namespace ReRuv {
namespace {

using Platform::SampleType;

template <SampleType Type>
void WriteSample(float value, uint8_t* place) {
    constexpr int Bits = Type == SampleType::Int16 ? 16 : Type == SampleType::Int32 ? 32 : 24;
    // With 16 bits the limit is 32768: 0.5 becomes 16384, and 1 is clamped to 32767. The type is
    // double because a float can't hold the highest 32-bit value. Float samples pass unclamped.
    constexpr double Limit = double(int64_t(1) << (Bits - 1));
    const int32_t sample = Type == SampleType::Float ? std::bit_cast<int32_t>(value)
                                                     : int32_t(std::clamp(value * Limit, -Limit, Limit - 1));
    std::memcpy(place, &sample, Platform::SampleBytes(Type));
}

template <SampleType Type>
void Write(std::span<const float> mix, const Platform::AudioBlock& block, int firstFrame) {
    // The stride counts bytes from one frame to the next: frame 100 with a stride of 8 starts at
    // byte 800. Each side has its own pointer, so interleaved and separate channels take the same
    // path.
    size_t offset = size_t(firstFrame * block.stride);
    for (size_t i = 0; i + 1 < mix.size(); i += 2, offset += size_t(block.stride)) {
        WriteSample<Type>(block.right ? mix[i] : (mix[i] + mix[i + 1]) / 2, block.left + offset);
        if (block.right) WriteSample<Type>(mix[i + 1], block.right + offset);
    }
}

} // namespace

void WriteFrames(std::span<const float> mix, SampleType type, const Platform::AudioBlock& block,
                 int firstFrame) {
    switch (type) {
    case SampleType::Int16: return Write<SampleType::Int16>(mix, block, firstFrame);
    case SampleType::Int24: return Write<SampleType::Int24>(mix, block, firstFrame);
    case SampleType::Int24In32: return Write<SampleType::Int24In32>(mix, block, firstFrame);
    case SampleType::Int32: return Write<SampleType::Int32>(mix, block, firstFrame);
    case SampleType::Float: return Write<SampleType::Float>(mix, block, firstFrame);
    }
}

} // namespace ReRuv
