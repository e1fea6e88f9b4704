// Resamples with a windowed sinc over 129 samples. Its weights are computed with integers, for distances in
// steps of 1/128 sample.
#include "library/sound/soft/SoftWave.h"

#include <span>

namespace ReRuv {
namespace {

constexpr int64_t Reach = 64; // samples to each side
constexpr int64_t Steps = 128;

int64_t ComputeWeight(int64_t distance) {
    // 402 is 128 times pi, rounded. The window is a raised cosine 257 samples wide: full at
    // distance 0 and about a half at 64 samples.
    constexpr int64_t StepsTimesPi = 402, WindowWidth = (4 * Reach + 1) * Steps;
    constexpr int64_t QuarterTurn = SineTableSize / 4, Half = SineHeight / 2;
    // SineHeight equals Steps * Steps, so dividing by distance * 402 divides by pi times the
    // distance in samples. Half a sample, distance 64, gives 16384 * 16384 / 25728, about 10434 or
    // 0.637 of SineHeight. Distance 0 is the limit of the quotient and must not be divided.
    const int64_t sinc = distance == 0 ? SineHeight
                                       : IntegerSine(distance * (SineTableSize / 2 / Steps)) * SineHeight /
                                             (distance * StepsTimesPi);
    const int64_t window =
        IntegerSine(distance * SineTableSize / WindowWidth + QuarterTurn) * Half / SineHeight + Half;
    return sinc * window / SineHeight;
}

// Keeps the weights of the distances that usual ratios need, and computes the others.
class Weights {
public:
    Weights() {
        for (int64_t distance = -Kept; distance < Kept; ++distance) kept.push_back(Compute(distance));
    }
    float At(int64_t distance) const {
        return std::abs(distance) < Kept ? kept[size_t(distance + Kept)] : Compute(distance);
    }

private:
    // `middle` lies one target frame further on than the first source frame is counted from, so
    // distances exceed Reach by up to the ratio of the lengths. The 8 samples more cover ratios
    // below 8.
    static constexpr int64_t Kept = (Reach + 8) * Steps;
    static float Compute(int64_t distance) { return float(ComputeWeight(distance)) / SineHeight; }
    std::vector<float> kept;
};

void ResampleFloats(std::span<const float> from, std::span<float> to, int64_t channels) {
    // Built once, at the first call, and shared by all later ones.
    static const Weights weights;
    const int64_t fromFrames = std::ssize(from) / channels, toFrames = std::ssize(to) / channels;
    std::ranges::fill(to, 0.0f);
    for (int64_t frame = 0; frame < toFrames; ++frame) {
        // The target frame's place in the source, as a whole frame and a remainder. Going from 3
        // frames to 2, frame 1 lies at 3 / 2: `before` is 1 and `rest` is 1.
        const auto [before, rest] = std::div(frame * fromFrames, toFrames);
        // Between two source frames the first one moves up by one, which leaves 64 on each side.
        // Frames outside the source are skipped and so count as silence.
        const int64_t first = std::max<int64_t>(before + (rest != 0) - Reach, 0),
                      last = std::min(before + Reach, fromFrames - 1);
        const int64_t middle = (frame + 1) * fromFrames * Steps / toFrames;
        for (int64_t source = first; source <= last; ++source) {
            const float weight = weights.At(middle - source * Steps);
            for (int64_t channel = 0; channel < channels; ++channel)
                to[size_t(frame * channels + channel)] += weight * from[size_t(source * channels + channel)];
        }
    }
}

} // namespace

// The ratio follows from the two lengths, so `to` must already have the length wanted. Integer
// samples take a detour through float copies; the inner call then ends in the float branch, so the
// recursion is one level deep.
bool Resample(const SoftWave& from, SoftWave& to) {
    if (from.format != to.format || from.FrameCount() == to.FrameCount() || to.FrameCount() == 0)
        return false;
    if (from.format.IsFloat()) {
        ResampleFloats(std::get<std::vector<float>>(from.samples), std::get<std::vector<float>>(to.samples),
                       from.format.channels);
        return true;
    }
    auto source = SoftWave::Make(from.format.AsFloat(), from.FrameCount());
    auto target = SoftWave::Make(from.format.AsFloat(), to.FrameCount());
    return source && target && ConvertSamples(from, *source) && Resample(*source, *target) &&
           ConvertSamples(*target, to);
}

} // namespace ReRuv
