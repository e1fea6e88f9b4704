/*
 * Mixes each stereo frame down to one sample, which goes through one filter to the listener and
 * through another into the echo, and adds both to what `out` already holds.
 */
#include "library/sound/space/RoomEffect.h"

#include <cmath>
#include <numbers>

namespace ReRuv {
namespace {

// Brightness 1 gives 2 * sin(30°) = 1, the filter's open end; 0 gives 0, at which `low` no longer
// moves.
float FilterFrequency(float brightness) { return 2 * std::sin(brightness * std::numbers::pi_v<float> / 6); }

} // namespace

// A state-variable filter. At the frequency 1 it gives every sample back, one frame later.
float RoomEffect::LowPass::Process(float sample, float frequency) {
    low += frequency * band;
    // Uses the `low` just updated; swapping the two lines would change the filter.
    band += frequency * (sample + TinySignal - low - band);
    return low;
}

void RoomEffect::Add(std::span<const float> sound, const RoomPlacement& placement, std::span<float> out) {
    const float directFrequency = FilterFrequency(placement.directBrightness);
    const float reverbFrequency = FilterFrequency(placement.reverbBrightness);
    // A last sample without a partner is left out. `out` must be at least as long as `sound`.
    for (size_t i = 0; i + 1 < sound.size(); i += 2) {
        const float sample = (sound[i] + sound[i + 1]) / 2;
        const float heard = direct.Process(sample, directFrequency);
        const auto [left, right] =
            reverb.Process(toReverb.Process(sample, reverbFrequency) * placement.reverbLevel);
        out[i] += heard * placement.gain.left + left;
        out[i + 1] += heard * placement.gain.right + right;
    }
}

} // namespace ReRuv
