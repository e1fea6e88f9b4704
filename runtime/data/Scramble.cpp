#include "runtime/data/Scramble.h"

#include "library/core/VectorLoops.h"

#include <numeric>

namespace Tarnel {

namespace {

// Changes every `stride`-th byte with the next value of the generator. Saves run to megabytes, so several
// places of the generator's sequence are worked on side by side.
void ScramblePass(std::span<uint8_t> bytes, size_t stride, uint32_t seed) {
    constexpr size_t lanes = 32;
    std::array<uint32_t, lanes> states;
    ScrambleRandom random(seed);
    for (uint32_t& state : states) state = random.NextState();
    constexpr ScrambleRandom::Step step = ScrambleRandom::StepOf(lanes);

    const size_t count = (bytes.size() + stride - 1) / stride;
    size_t i = 0;
    for (; i + lanes <= count; i += lanes) {
        std::array<uint8_t, lanes> changes;
        for (size_t lane = 0; lane < lanes; ++lane) {
            changes[lane] = states[lane] >> 28 & 7;
            states[lane] = states[lane] * step.factor + step.summand;
        }
        for (size_t lane = 0; lane < lanes; ++lane) bytes[(i + lane) * stride] ^= changes[lane];
    }
    for (size_t lane = 0; i + lane < count; ++lane) bytes[(i + lane) * stride] ^= states[lane] >> 28 & 7;
}

} // namespace

void Scramble(std::span<uint8_t> bytes, const ScrambleSeeds& seeds) {
    if (seeds == ScrambleSeeds{}) return;
    constexpr size_t strides[] = {1, 2, 5};
    for (size_t pass = 0; pass < seeds.size(); ++pass) ScramblePass(bytes, strides[pass], seeds[pass]);
}

VECTOR_LOOPS uint8_t Checksum(std::span<const uint8_t> bytes) {
    return std::accumulate(bytes.begin(), bytes.end(), uint8_t(0));
}

} // namespace Tarnel
