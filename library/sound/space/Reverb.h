// The echo of a room: one early reflection, and late ones from comb filters that all-pass filters smear.
#pragma once

#include "library/sound/space/ReverbPresets.h"

#include <array>
#include <cstddef>
#include <vector>

namespace ReRuv {

constexpr float TinySignal = 1e-20f; // keeps a fading filter from denormal numbers, which are slow

class Reverb {
public:
    Reverb(const ReverbParameters& room, int sampleRate);

    std::array<float, 2> Process(float sample); // the next frame of the echo: left, right

private:
    class Delay {
    public:
        explicit Delay(size_t frames = 1) : line(frames > 0 ? frames : 1) {}
        float Oldest() const { return line[place]; }
        float Push(float sample); // returns the oldest

    private:
        std::vector<float> line;
        size_t place = 0;
    };
    struct Comb {
        Delay delay;
        float feedback = 0, smoothed = 0;
    };
    struct Side {
        std::array<Comb, 4> combs;
        std::array<Delay, 2> allPasses;
    };

    float LateEcho(Side& side, float sample) const;

    float dry, main, high, lowShare, reflections, late, damping, diffusion; // factors
    float lowTones = 0;
    Delay toReflections, toLate;
    std::array<Side, 2> sides;
};

} // namespace ReRuv
