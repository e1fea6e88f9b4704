// The arithmetic of scripts. Results are clamped to plus or minus 2,000,000,000, unless they wrap around as
// 32-bit numbers. A division by zero divides by one.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>

namespace Tarnel {

constexpr int32_t LargestResult = 2'000'000'000;
constexpr int32_t LargestVariableValue = 999'999; // the limit of commands that clamp what they store
constexpr double ScriptPi = 3.1415926535;         // the precision that games rely on

constexpr int32_t SaturateInt64(int64_t value) {
    return int32_t(std::clamp<int64_t>(value, -LargestResult, LargestResult));
}

// `wraps` is a reference so that it is loaded only when needed.
constexpr int32_t ToResult(int64_t value, const bool& wraps) {
    if (value >= -LargestResult && value <= LargestResult) [[likely]]
        return int32_t(value);
    return wraps ? int32_t(value) : SaturateInt64(value);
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

// A real number as a script stores it. NaN becomes the lower bound.
inline int32_t TruncateToResult(double value) {
    if (!(value > -LargestResult)) return -LargestResult;
    return value >= LargestResult ? LargestResult : int32_t(value);
}

// How two operands give a value.
enum CalculationKind {
    CalculateSum,
    CalculateDifference,
    CalculateProduct,
    CalculateQuotient,
    CalculateRemainder,
    CalculateBits,
    CalculateRandom
};

int32_t RandomBetween(int32_t oneEnd, int32_t otherEnd);

[[gnu::always_inline]] inline int32_t Calculate(int kind, int32_t left, int32_t right, const bool& wraps) {
    switch (kind) {
    case CalculateSum: return ToResult(int64_t(left) + right, wraps);
    case CalculateDifference: return ToResult(int64_t(left) - right, wraps);
    case CalculateProduct: return ToResult(int64_t(left) * right, wraps);
    case CalculateQuotient: return Divide(left, right);
    case CalculateRemainder: return Remainder(left, right);
    case CalculateBits: return left & right;
    case CalculateRandom: return RandomBetween(left, right);
    default: return 0;
    }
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

// Only for the kinds up to `AssignAbsolute`.
[[gnu::always_inline]] constexpr int32_t Assign(int kind, int32_t current, int32_t value,
                                                const bool& wraps = false) {
    switch (kind) {
    case AssignSet: return value;
    case AssignAdd: return ToResult(int64_t(current) + value, wraps);
    case AssignSubtract: return ToResult(int64_t(current) - value, wraps);
    case AssignMultiply: return ToResult(int64_t(current) * value, wraps);
    case AssignDivide: return Divide(current, value);
    case AssignRemainder: return Remainder(current, value);
    case AssignMaximum: return std::max(current, value);
    case AssignMinimum: return std::min(current, value);
    default: return value < 0 ? ToResult(-int64_t(value), wraps) : value;
    }
}

// The option word of the variable command.
struct VariableOptions {
    explicit VariableOptions(int32_t word)
        : limited(word & 1), real(word & 2), plainLeft(word & 4), plainRight(word & 8),
          indirectTarget(word & 16), indirectLeft(word & 32), indirectRight(word & 64), range(word & 0x10000),
          assignment(word >> 8 & 15), calculation(word >> 12 & 15) {}

    bool IsIndirect() const { return indirectTarget || indirectLeft || indirectRight; }

    bool limited, real, plainLeft, plainRight, indirectTarget, indirectLeft, indirectRight, range;
    int assignment, calculation;
};

// The value that the variable command stores, in its standard or its fast form.
int32_t NewValue(const VariableOptions& options, int32_t current, int32_t left, int32_t right, bool fast);

} // namespace Tarnel
