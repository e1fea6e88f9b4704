// Thirty rooms, as a reverb wants them described.
#pragma once

#include <cstdint>
#include <optional>

namespace ReRuv {

struct ReverbParameters {
    float wetDryMix = 100;         // percent of echo
    uint32_t reflectionsDelay = 1; // ms from the sound to the first echoes
    uint8_t reverbDelay = 0;       // ms from those to the late ones
    uint8_t rearDelay = 5;
    uint8_t positionLeft = 6, positionRight = 6, positionMatrixLeft = 27, positionMatrixRight = 27;
    uint8_t earlyDiffusion = 15, lateDiffusion = 15; // 0 single echoes to 15 smooth
    uint8_t lowEqGain = 8, lowEqCutoff = 4;          // gains below 8: these tones die sooner
    uint8_t highEqGain = 8, highEqCutoff = 6;
    float roomFilterFrequency = 5000;             // Hz
    float roomFilterMain = 0, roomFilterHigh = 0; // dB: of everything, and again of what is higher
    float reflectionsGain = 0, reverbGain = 0;    // dB
    float decayTime = 1;                          // seconds for 60 dB
    float density = 100;                          // percent
    float roomSize = 100;

    bool operator==(const ReverbParameters&) const = default;
};

constexpr int ReverbPresetCount = 30;
std::optional<ReverbParameters> ReverbPreset(int preset);

} // namespace ReRuv
