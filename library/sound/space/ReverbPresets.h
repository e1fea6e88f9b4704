// Reverb parameters of thirty rooms.
#pragma once

#include <cstdint>
#include <optional>

namespace ReRuv {

struct ReverbParameters {
    float wetDryMix = 100;         // percent of echo
    uint32_t reflectionsDelay = 1; // ms from the sound to the first echoes
    uint8_t reverbDelay = 0;       // ms from the first echoes to the late ones
    uint8_t rearDelay = 5;
    uint8_t positionLeft = 6, positionRight = 6, positionMatrixLeft = 27, positionMatrixRight = 27;
    uint8_t earlyDiffusion = 15, lateDiffusion = 15; // 0 single echoes to 15 smooth
    uint8_t lowEqGain = 8, lowEqCutoff = 4;          // a gain below 8: these tones fade sooner
    uint8_t highEqGain = 8, highEqCutoff = 6;
    float roomFilterFrequency = 5000;             // Hz
    float roomFilterMain = 0, roomFilterHigh = 0; // dB for all tones, and in addition above that frequency
    float reflectionsGain = 0, reverbGain = 0;    // dB
    float decayTime = 1;                          // seconds to fade by 60 dB
    float density = 100;                          // percent
    float roomSize = 100;

    bool operator==(const ReverbParameters&) const = default;
};

constexpr int ReverbPresetCount = 30;
std::optional<ReverbParameters> ReverbPreset(int preset);

} // namespace ReRuv
