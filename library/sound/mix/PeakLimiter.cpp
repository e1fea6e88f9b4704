/*
 * Scales both sides of a stereo frame by one gain when the louder side would still pass 1, then
 * lets that gain climb in a straight line back to 1 over `recovery` frames, across calls if need
 * be.
 */
#include "library/sound/mix/PeakLimiter.h"

#include <algorithm>
#include <cmath>

namespace ReRuv {
namespace {

bool HasPeak(std::span<const float> samples) {
    float highest = 0;
    for (const float sample : samples) highest = std::max(highest, std::abs(sample));
    return highest > 1;
}

} // namespace

void PeakLimiter::Process(std::span<float> interleaved) {
    if (!active && !HasPeak(interleaved)) return;
    for (size_t i = 0; i + 1 < interleaved.size(); i += 2) {
        float &left = interleaved[i], &right = interleaved[i + 1];
        float now = active ? (1 - gain) * float(sincePeak) / float(recovery) + gain : 1;
        const float peak = std::max(std::abs(left), std::abs(right));
        // A peak of 2 sets the gain to 0.5, which is back at 0.75 halfway through.
        if (peak * now > 1) {
            now = gain = 1 / peak;
            active = true;
            sincePeak = 0;
        }
        if (!active) continue;
        left *= now;
        right *= now;
        if (++sincePeak == recovery) {
            active = false;
            sincePeak = 0;
        }
    }
}

} // namespace ReRuv
