// The outputs in the order in which they are tried. They differ in the formats that they request from the
// device, and in their mix rules.
#pragma once

#include "library/sound/mix/MixRules.h"
#include "library/sound/output/OutputSettings.h"
#include "platform/audio/AudioDevice.h"

#include <span>

namespace ReRuv {

struct Output {
    using Requests = std::vector<Platform::AudioRequest>;

    const char* name; // in the log
    bool (*isWanted)(const OutputSettings& settings);
    bool (*prepare)(OutputSettings& settings) = nullptr; // false: something that it needs is missing
    bool needsCards = false;
    // Requests for the device, the best first.
    Requests (*requests)(const OutputSettings& settings, std::span<const Platform::AudioCard> cards);
    void (*giveUp)(OutputSettings& settings) = nullptr;
    bool isLastChance = false;       // when its device is refused, the sound system doesn't start
    const MixRules* rules = nullptr; // null: uses those of the first output that was tried

    const char* modeText = "";
    const char* failedText = "";
};

std::span<const Output> Outputs();
const Output& SilentOutput(); // the last of them

} // namespace ReRuv
