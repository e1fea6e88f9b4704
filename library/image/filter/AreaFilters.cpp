#include "library/core/Math.h"
#include "library/image/filter/Kernels.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>
#include <vector>

#define VECTOR_LOOPS __attribute__((optimize("O3")))

namespace ReRuv {
namespace {

using Weights = std::array<int, 16>; // in steps of 1/65536; the first is that of the pixel itself

Weights GaussWeights(int count, float strength) {
    std::array<float, 16> weights{};
    float total = 0;
    for (int i = 0; i < count; ++i) {
        weights[size_t(i)] = std::exp(-0.5f * float(i * i) / std::max(strength, 1e-10f));
        total += i ? 2 * weights[size_t(i)] : weights[size_t(i)];
    }
    Weights scaled{};
    for (int i = 0; i < count; ++i) scaled[size_t(i)] = TruncateToInt(weights[size_t(i)] / total * 65536);
    return scaled;
}

// A line is a stretch of bytes of which neighbours to blur stand `Step` apart: the channels of a row, or a
// few columns side by side. Each weight but the first covers two neighbours on either side.
template <int Count, int Step>
class GaussLine {
public:
    GaussLine(const Weights& weights, int length)
        : length(length), levels(size_t(length + 2 * Reach) * Step), pairs(levels.size()) {
        for (int i = 0; i < Count; ++i) weight[i] = weights[size_t(i)];
    }

    // Where the bytes of place `i` go, before and after.
    uint16_t* Input(int i) { return &levels[size_t(i + Reach) * Step]; }

    VECTOR_LOOPS void Blur(uint8_t* __restrict out) {
        for (int i = 1; i <= Reach; ++i) { // what lies beyond the ends looks like them
            std::copy_n(Input(0), Step, Input(-i));
            std::copy_n(Input(length - 1), Step, Input(length - 1 + i));
        }
        const uint16_t* __restrict level = levels.data();
        uint16_t* __restrict pair = pairs.data();
        const int padded = (length + 2 * Reach - 1) * Step;
        for (int i = 0; i < padded; ++i) pair[i] = uint16_t(level[i] + level[i + Step]);

        const uint16_t* __restrict middle = level + Reach * Step;
        const uint16_t* __restrict pairMiddle = pair + Reach * Step;
        const int own = weight[0], bytes = length * Step;
        for (int i = 0; i < bytes; ++i) {
            int sum = 0;
#pragma GCC unroll 16
            for (int k = 1; k < Count; ++k)
                sum += int(int16_t(pairMiddle[i - 2 * k * Step] + pairMiddle[i + (2 * k - 1) * Step])) *
                       int(int16_t(weight[k]));
            out[i] = uint8_t((middle[i] * own + (sum >> 1)) >> 16);
        }
    }

private:
    static constexpr int Reach = 2 * Count;
    int length;
    std::array<int, Count> weight;
    std::vector<uint16_t> levels, pairs;
};

template <int Count>
void Blur(const BaseImage& source, BaseImage& target, const Weights& weights) {
    const int width = source.width, height = source.height;
    GaussLine<Count, 4> row(weights, width);
    for (int y = 0; y < height; ++y) {
        std::copy_n(source.Row(y), width * 4, row.Input(0));
        row.Blur(target.Row(y));
    }

    constexpr int Strip = 64; // bytes side by side that pass together
    GaussLine<Count, Strip> columns(weights, height);
    std::vector<uint8_t> blurred(size_t(height) * Strip);
    for (int x = 0; x < width * 4; x += Strip) {
        const int count = std::min(Strip, width * 4 - x);
        for (int y = 0; y < height; ++y) std::copy_n(target.Row(y) + x, count, columns.Input(y));
        columns.Blur(blurred.data());
        for (int y = 0; y < height; ++y)
            std::memcpy(target.Row(y) + x, &blurred[size_t(y) * Strip], size_t(count));
    }
}

} // namespace

void FilterGauss(const BaseImage& source, BaseImage& target, int width, float strength) {
    const int count = width <= 8 ? 4 : width <= 16 ? 8 : 16;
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
