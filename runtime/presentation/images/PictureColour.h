// Colours as the picture and effect commands pack them: red, green and blue of 0 to 200 in one number, where
// 100 leaves the channel as it is.
#pragma once

#include <algorithm>
#include <array>
#include <cstdint>

namespace Tarnel {

constexpr int32_t NeutralColour = 0x646464;
constexpr int32_t KeepColour = 0x1000000; // this bit: the picture keeps the tone that it has

constexpr int32_t PackColour(int red, int green, int blue) {
    auto channel = [](int value) { return std::clamp(value, 0, 200); };
    return channel(red) << 16 | channel(green) << 8 | channel(blue);
}

constexpr std::array<int32_t, 3> ColourChannels(int32_t packed) {
    return {packed / 65536, packed % 65536 / 256, packed % 256};
}

// What a packed colour adds to each channel: -254 to 254.
constexpr std::array<int32_t, 3> ColourTone(int32_t packed) {
    auto channels = ColourChannels(packed);
    for (int32_t& channel : channels) channel = int32_t((channel - 100) * 2.55);
    return channels;
}

} // namespace Tarnel
