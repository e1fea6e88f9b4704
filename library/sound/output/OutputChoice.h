// Tries the outputs in their order until one opens a device, and logs the result.
#pragma once

#include "library/sound/output/Outputs.h"

namespace ReRuv {

struct ChosenOutput {
    const Output* output = nullptr;
    const MixRules* rules = nullptr;
    std::unique_ptr<Platform::AudioDevice> device; // not started; null when there is none
    OutputSettings settings;                       // as wished, without the outputs that failed
};

ChosenOutput ChooseOutput(const OutputSettings& wished);
std::unique_ptr<Platform::AudioDevice> OpenOutput(const Output& output, const OutputSettings& settings);

} // namespace ReRuv
