// Numbers that must come out the same on every machine.
#pragma once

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

} // namespace ReRuv
