/*
 * Blurs 32-bit images with a bell curve and shrinks images by averaging square blocks.
 * `FilterGauss` turns the strength into whole-number weights and hands them to `Blur`, which runs
 * along the rows from source to target and then down the columns within the target. Both passes
 * use a `GaussLine`, which holds one line as 16-bit levels, repeats its ends and sums the weighted
 * neighbours.
 */
#include "library/core/Math.h"
#include "library/image/PixelLoops.h"
#include "library/image/filter/Kernels.h"
#include "library/image/filter/Pixels.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>
#include <utility>
#include <vector>

namespace ReRuv {
namespace {

using Weights = std::array<int, 16>; // in steps of 1/65536; the first belongs to the pixel itself

// Cutting off the fractions keeps the sum of the weights from growing, so a blurred level needs no
// clamping.
Weights GaussWeights(int count, float strength) {
    const auto weights = GaussWeightTable(count, strength);
    Weights scaled{};
    for (int i = 0; i < count; ++i) scaled[size_t(i)] = TruncateToInt(weights[size_t(i)] * 65536);
    return scaled;
}

ALSO_FOR_AVX2 VECTOR_LOOPS void Widen(const uint8_t* __restrict bytes, uint16_t* __restrict levels,
                                      int count) {
    for (int64_t i = 0; i < count; ++i) levels[i] = bytes[i];
}

// Reads one step beyond `count`, so `levels` must hold `count + step` values. A sum is at most
// 510.
ALSO_FOR_AVX2 VECTOR_LOOPS void AddNeighbours(const uint16_t* __restrict levels, uint16_t* __restrict pairs,
                                              int count, int step) {
    for (int64_t i = 0; i < count; ++i) pairs[i] = uint16_t(levels[i] + levels[i + step]);
}

// Each weight but the first covers two neighbouring pixels on either side; `pairs` holds their sums.
template <int Step, size_t... K>
ALSO_FOR_AVX2 VECTOR_LOOPS void SumWeighted(const uint16_t* __restrict levels,
                                            const uint16_t* __restrict pairs, const Weights& weights,
                                            uint8_t* __restrict out, int count, std::index_sequence<K...>) {
    // For the first side weight the two sums cover the places -2, -1, +1 and +2.
    // `GaussWeightTable` counts each side weight twice but four pixels use it here, hence the
    // halving by `sum >> 1`. The 16-bit casts lose nothing: four levels add up to at most 1020,
    // and a side weight is at most a third of 65536.
    const int own = weights[0];
    const int16_t weight[] = {int16_t(weights[K + 1])...};
    for (int64_t i = 0; i < count; ++i) {
        const int sum = ((int(int16_t(pairs[i - 2 * int64_t(K + 1) * Step] +
                                      pairs[i + (2 * int64_t(K + 1) - 1) * Step])) *
                          weight[K]) +
                         ...);
        out[i] = uint8_t((levels[i] * own + (sum >> 1)) >> 16);
    }
}

// A line of bytes to blur, in which neighbours lie `Step` bytes apart: one row of pixels, or a few columns of
// bytes side by side.
template <int Count, int Step>
class GaussLine {
public:
    // Keeps only a reference to the weights, which must outlive the line. The farthest neighbour
    // lies 2 * (Count - 1) places away, 6 for a count of 4, so a margin of 8 places at each end
    // covers it.
    GaussLine(const Weights& weights, int length)
        : weights(weights), length(length), levels(size_t(length + 2 * Reach) * Step), pairs(levels.size()) {}

    uint16_t* Input(int i) { return &levels[size_t(i + Reach) * Step]; } // the bytes at place i

    // Fill the places through `Input` before each call. The margins are made anew here, as they
    // depend on the end pixels.
    void Blur(uint8_t* out) {
        for (int i = 1; i <= Reach; ++i) { // repeats the first and the last pixel beyond the ends
            std::copy_n(Input(0), Step, Input(-i));
            std::copy_n(Input(length - 1), Step, Input(length - 1 + i));
        }
        // Stops one place before the end, since each sum also reads the place after its own.
        AddNeighbours(levels.data(), pairs.data(), (length + 2 * Reach - 1) * Step, Step);
        SumWeighted<Step>(Input(0), &pairs[size_t(Reach) * Step], weights, out, length * Step,
                          std::make_index_sequence<Count - 1>());
    }

private:
    static constexpr int Reach = 2 * Count;
    const Weights& weights;
    int length;
    std::vector<uint16_t> levels, pairs;
};

template <int Count>
void Blur(const BaseImage& source, BaseImage& target, const Weights& weights) {
    // The order matters: the column pass reads the rows that the first pass left in the target. It
    // can write back in place because a whole strip is copied out before any of it is replaced.
    const int width = source.width, height = source.height;
    GaussLine<Count, 4> row(weights, width);
    for (int y = 0; y < height; ++y) {
        Widen(source.Row(y), row.Input(0), width * 4);
        row.Blur(target.Row(y));
    }

    constexpr int Strip = 64; // columns of bytes that are blurred together
    GaussLine<Count, Strip> columns(weights, height);
    std::vector<uint8_t> blurred(size_t(height) * Strip);
    for (int x = 0; x < width * 4; x += Strip) {
        // The last strip may be narrower: a width of 20 pixels gives strips of 64 and 16 bytes.
        // The unused columns hold old values, which are blurred too but not copied back.
        const int count = std::min(Strip, width * 4 - x);
        for (int y = 0; y < height; ++y) Widen(target.Row(y) + x, columns.Input(y), count);
        columns.Blur(blurred.data());
        for (int y = 0; y < height; ++y)
            std::memcpy(target.Row(y) + x, &blurred[size_t(y) * Strip], size_t(count));
    }
}

} // namespace

// The weight at distance i is exp(-i * i / (2 * strength)), divided by a total that counts all but
// the first twice, for both sides. Entries from `count` on stay 0. The lower bound on the strength
// prevents a division by 0.
std::array<float, 16> GaussWeightTable(int count, float strength) {
    std::array<float, 16> weights{};
    float total = 0;
    for (int i = 0; i < count; ++i) {
        weights[size_t(i)] = std::exp(-0.5f * float(i * i) / std::max(strength, 1e-10f));
        total += i ? 2 * weights[size_t(i)] : weights[size_t(i)];
    }
    for (float& weight : weights) weight /= total;
    return weights;
}

void FilterGauss(const BaseImage& source, BaseImage& target, int width, float strength) {
    const int count = GaussWeightCount(width);
    // With almost no strength the blur would change nothing, so the rows are copied.
    if (strength < 0.0000001f) {
        for (int y = 0; y < target.height; ++y)
            std::memcpy(target.Row(y), source.Row(y), size_t(target.width) * 4);
        return;
    }
    const Weights weights = GaussWeights(count, strength);
    if (count == 4)
        Blur<4>(source, target, weights);
    else if (count == 8)
        Blur<8>(source, target, weights);
    else
        Blur<16>(source, target, weights);
}

// The source must be at least `factor` times as large as the target both ways, and `factor` at
// least 1. The average is cut off: the levels 10, 20, 30 and 41 give 101 / 4 = 25.
void FilterDownScale(const BaseImage& source, BaseImage& target, int factor) {
    for (int y = 0; y < target.height; ++y)
        for (int x = 0; x < target.width; ++x)
            for (int channel = 0; channel < 4; ++channel) {
                int sum = 0;
                for (int row = 0; row < factor; ++row) {
                    const uint8_t* block = source.At(x * factor, y * factor + row) + channel;
                    for (int i = 0; i < factor; ++i) sum += block[i * 4];
                }
                target.At(x, y)[channel] = uint8_t(sum / (factor * factor));
            }
}

} // namespace ReRuv
