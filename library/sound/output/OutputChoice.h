// Goes through the outputs until one has a device, and tells the log.
#pragma once

#include "library/sound/output/Outputs.h"

namespace ReRuv {

struct ChosenOutput {
    const Output* output = nullptr;
    const MixRules* rules = nullptr;
    std::unique_ptr<Platform::AudioDevice> device; // not started; null when there is none
    OutputSettings settings;                       // without what was given up on the way
};

ChosenOutput ChooseOutput(const OutputSettings& wished);
std::unique_ptr<Platform::AudioDevice> OpenOutput(const Output& output, const OutputSettings& settings);

} // namespace ReRuv
