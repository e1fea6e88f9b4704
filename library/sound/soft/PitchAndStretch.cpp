/*
 * Renders a sound with a new pitch and length into `built`. It works on a float copy, so the
 * source stays as it is, and raises the pitch before it changes the length. Each step works on the
 * wave the last one left, and the first failure returns its code with `built` untouched.
 */
#include "library/sound/soft/PitchAndStretch.h"

#include <cmath>

namespace ReRuv {
namespace {

enum Failure { NoFloats = -1, NoOctave = -2, NoPitch = -3, NoStretch = -4, NoSound = -5 };

std::optional<SoftWave> Stretched(const SoftWave& wave, float rate) {
    const int64_t frames = DoubleToInt64(double(wave.FrameCount()) * rate); // negative for NaN
    if (frames <= 0) return std::nullopt;
    // TimeStretch refuses equal lengths, so this case is a plain copy.
    if (frames == wave.FrameCount()) return wave;
    std::optional<SoftWave> stretched = SoftWave::Make(wave.format, frames);
    if (stretched) TimeStretch(wave, *stretched);
    return stretched;
}

// Stretches the sound at the same pitch, then resamples it to its old length.
bool Raise(SoftWave& wave, float rate) {
    const std::optional<SoftWave> longer = Stretched(wave, rate);
    return longer && (longer->FrameCount() == wave.FrameCount() || Resample(*longer, wave));
}

} // namespace

int BuildSoundFromSoftSound(const SoftWave& source, std::optional<float> pitchRate,
                            std::optional<float> stretchRate, WaveData& built) {
    std::optional<SoftWave> wave = SoftWave::Make(source.format.AsFloat(), source.FrameCount());
    if (!wave || !ConvertSamples(source, *wave)) return NoFloats;
    if (pitchRate) {
        float rate = *pitchRate;
        // A rate of 5 takes two steps of 2 and leaves 1.25 for the last call. Infinity stays
        // infinite when halved, so it has to fail here or the loop would not end.
        for (; rate > 2; rate /= 2)
            if (std::isinf(rate) || !Raise(*wave, 2)) return NoOctave;
        if (!Raise(*wave, rate)) return NoPitch;
    }
    if (stretchRate && !(wave = Stretched(*wave, *stretchRate))) return NoStretch;
    // An empty wave gets this far only if neither rate is given, as Stretched returns nothing for
    // it.
    if (wave->FrameCount() == 0) return NoSound;
    built = ToWaveData(*wave);
    return 0;
}

} // namespace ReRuv
