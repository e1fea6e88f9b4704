// From the mix to the samples of a device.
#pragma once

#include "platform/audio/AudioDevice.h"

#include <span>

namespace ReRuv {

// `mix` holds left and right in turn; it goes into the block from `firstFrame` on. Mono gets their middle.
void WriteFrames(std::span<const float> mix, Platform::SampleType type, const Platform::AudioBlock& block,
                 int firstFrame = 0);

} // namespace ReRuv
