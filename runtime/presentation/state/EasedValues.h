// Values that move together from where they stood to their targets over a number of frames.
#pragma once

#include <algorithm>
#include <array>
#include <cstdint>

namespace Tarnel {

// The value when `left` of `total` frames are still to go. Whole numbers are rounded toward the target.
constexpr int32_t EasedValue(int32_t target, int32_t start, int32_t left, int32_t total) {
    int64_t way = int64_t(start) - target;
    return int32_t(target + way * std::max(left, 0) / std::max(total, 1));
}

constexpr double EasedValue(double target, double start, int32_t left, int32_t total) {
    return target + (start - target) * std::max(left, 0) / std::max(total, 1);
}

template <size_t Count>
struct EasedValues {
    std::array<int32_t, Count> target{}, start{};
    int32_t total = 0, left = 0;

    EasedValues() = default;
    explicit EasedValues(const std::array<int32_t, Count>& values) : target(values), start(values) {}

    int32_t Now(size_t i) const { return EasedValue(target[i], start[i], left, total); }

    // Starts from the values of this moment.
    void MoveTo(const std::array<int32_t, Count>& values, int32_t frames) {
        for (size_t i = 0; i < Count; ++i) start[i] = Now(i);
        target = values;
        total = left = frames;
    }
};

} // namespace Tarnel
