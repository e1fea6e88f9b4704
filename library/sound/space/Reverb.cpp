/*
 * Turns a mono signal into stereo with early reflections and a late echo. The constructor converts
 * the room's parameters into factors and delay lengths for one sample rate. Process then takes one
 * sample per call: it is filtered, delayed for the reflections, delayed again, and sent through
 * four parallel combs and two all-passes for each side. The delay lines carry the sound from call
 * to call, so samples must come in order and each signal needs its own Reverb.
 */
#include "library/sound/space/Reverb.h"

#include <cmath>
#include <numbers>
#include <utility>

namespace ReRuv {
namespace {

// Delays in seconds. They have no common divisor, so that no tone rings longer than the others.
constexpr std::array CombTimes = {0.0297f, 0.0371f, 0.0411f, 0.0437f};
constexpr std::array AllPassTimes = {0.0050f, 0.0017f};
constexpr float RightIsLater = 0.0005f;

// From decibels to amplitude: 0 gives 1, and -20 gives 0.1.
float Factor(float decibels) { return std::pow(10.0f, decibels / 20); }

} // namespace

// Returns what was pushed line.size() calls ago, as the new sample takes the place of the oldest.
float Reverb::Delay::Push(float sample) {
    const float oldest = std::exchange(line[place], sample);
    if (++place == line.size()) place = 0;
    return oldest;
}

Reverb::Reverb(const ReverbParameters& room, int sampleRate) {
    const auto frames = [&](float seconds) { return size_t(seconds * float(sampleRate)); };
    const float wet = room.wetDryMix / 100;
    dry = 1 - wet;
    main = Factor(room.roomFilterMain) * wet;
    high = Factor(room.roomFilterHigh);
    // Share by which a one-pole low-pass moves towards its input at each sample: 5000 Hz at a rate
    // of 48000 gives about 0.48.
    lowShare = 1 - std::exp(-2 * std::numbers::pi_v<float> * room.roomFilterFrequency / float(sampleRate));
    reflections = Factor(room.reflectionsGain);
    // Divided by the number of combs, because LateEcho adds them up.
    late = Factor(room.reverbGain) / float(CombTimes.size());
    damping = 1 - float(room.highEqGain + 1) / 9;
    diffusion = 0.7f * float(room.lateDiffusion) / 15;
    toReflections = Delay(frames(float(room.reflectionsDelay) / 1000));
    toLate = Delay(frames(float(room.reverbDelay) / 1000));

    // Full density keeps the comb times, and density 0 doubles them.
    const float sparseness = 2 - room.density / 100;
    float later = 0;
    for (Side& side : sides) {
        for (size_t i = 0; i < CombTimes.size(); ++i) {
            const float time = CombTimes[i] * sparseness + later;
            // Each round through a comb loses its share of 60 dB, so that the echo has dropped by
            // 60 dB after `decayTime`. A comb of 0.0297 s with a decay of 1.5 s loses 1.188 dB a
            // round, a factor of 0.872.
            side.combs[i] = {Delay(frames(time)), Factor(-60 * time / room.decayTime)};
        }
        for (size_t i = 0; i < AllPassTimes.size(); ++i)
            side.allPasses[i] = Delay(frames(AllPassTimes[i] + later));
        // Longer delays for the second side make the two echoes differ.
        later = RightIsLater;
    }
}

float Reverb::LateEcho(Side& side, float sample) const {
    float echo = 0;
    for (Comb& comb : side.combs) {
        // A low-pass inside the loop, so high tones die away faster with each round. With damping
        // 0 the oldest sample passes unchanged.
        comb.smoothed = std::lerp(comb.delay.Oldest(), comb.smoothed, damping);
        echo += comb.delay.Push(sample + comb.smoothed * comb.feedback);
    }
    for (Delay& allPass : side.allPasses) {
        // `inside` must be computed before Push, which overwrites the oldest sample it uses.
        const float inside = echo + allPass.Oldest() * diffusion;
        echo = allPass.Push(inside) - inside * diffusion;
    }
    return echo * late;
}

std::array<float, 2> Reverb::Process(float sample) {
    // In silence `lowTones` settles at TinySignal instead of sinking further towards zero.
    lowTones += (sample + TinySignal - lowTones) * lowShare;
    const float reflected = toReflections.Push(std::lerp(lowTones, sample, high) * main);
    // The late echo is fed from the delayed reflections, so it starts after both delays.
    // `reflections` scales the early part alone.
    const float early = sample * dry + reflected * reflections, delayed = toLate.Push(reflected);
    return {early + LateEcho(sides[0], delayed), early + LateEcho(sides[1], delayed)};
}

} // namespace ReRuv
