// Converts the mix to the sample format of a device.
#pragma once

#include "platform/audio/AudioDevice.h"

#include <span>

namespace ReRuv {

// Writes interleaved stereo into the block, from `firstFrame` on. A mono device gets the average of both
// sides.
void WriteFrames(std::span<const float> mix, Platform::SampleType type, const Platform::AudioBlock& block,
                 int firstFrame = 0);

} // namespace ReRuv
