// Numbers that must come out the same on every machine.
#pragma once

#include <array>
#include <cstdint>

namespace ReRuv {

// Drops the fraction. What no int32 can hold, and no number at all, gives -2147483648.
constexpr int32_t TruncateToInt(double value) {
    return value > -2147483649.0 && value < 2147483648.0 ? int32_t(value) : INT32_MIN;
}
// The same for 64 bits.
constexpr int64_t TruncateToInt64(double value) {
    return value >= -9223372036854775808.0 && value < 9223372036854775808.0 ? int64_t(value) : INT64_MIN;
}

void FloatSinCos(float angle, float& sine, float& cosine);
void DoubleSinCos(double angle, double& sine, double& cosine);

// Entry i is the sine of i / 65536 of a full turn, in the steps of single precision that drawings rely on.
inline constexpr int SineTableSize = 65536;
const std::array<float, SineTableSize>& SineTable();

} // namespace ReRuv
