// The arithmetic of scripts. Results stay within two thousand million either way; dividing by zero divides by
// one.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>

namespace Tarnel {

constexpr int32_t LargestResult = 2'000'000'000;
constexpr int32_t LargestVariableValue = 999'999; // of commands that limit what they store
constexpr double ScriptPi = 3.1415926535;         // the games' own

constexpr int32_t SaturateInt64(int64_t value) {
    return int32_t(std::clamp<int64_t>(value, -LargestResult, LargestResult));
}

constexpr int32_t ClampVariableValue(bool limited, int32_t value) {
    return limited ? std::clamp(value, -LargestVariableValue, LargestVariableValue) : value;
}

constexpr int32_t Divide(int32_t left, int32_t right) {
    return int32_t(int64_t(left) / (right == 0 ? 1 : right));
}
constexpr int32_t Remainder(int32_t left, int32_t right) {
    return right == 0 ? 0 : int32_t(int64_t(left) % right);
}

// A real number as a script stores it. What is no number becomes the lower bound.
inline int32_t TruncateToResult(double value) {
    if (!(value > -LargestResult)) return -LargestResult;
    return value >= LargestResult ? LargestResult : int32_t(value);
}

// How a new value joins the old one.
enum AssignmentKind {
    AssignSet,
    AssignAdd,
    AssignSubtract,
    AssignMultiply,
    AssignDivide,
    AssignRemainder,
    AssignMaximum,
    AssignMinimum,
    AssignAbsolute,
    AssignAngle,
    AssignSine,
    AssignCosine
};

// The kinds up to `AssignAbsolute`.
constexpr int32_t Assign(int kind, int32_t current, int32_t value) {
    switch (kind) {
    case AssignSet: return value;
    case AssignAdd: return SaturateInt64(int64_t(current) + value);
    case AssignSubtract: return SaturateInt64(int64_t(current) - value);
    case AssignMultiply: return SaturateInt64(int64_t(current) * value);
    case AssignDivide: return Divide(current, value);
    case AssignRemainder: return Remainder(current, value);
    case AssignMaximum: return std::max(current, value);
    case AssignMinimum: return std::min(current, value);
    default: return value < 0 ? SaturateInt64(-int64_t(value)) : value;
    }
}

} // namespace Tarnel
