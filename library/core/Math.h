// Numbers that must come out the same on every machine.
#pragma once

#include <array>
#include <cmath>
#include <cstdint>

namespace ReRuv {

// Drops the fraction. NaN and values outside the range of int32 give -2147483648.
constexpr int32_t TruncateToInt(double value) {
    return value > -2147483649.0 && value < 2147483648.0 ? int32_t(value) : INT32_MIN;
}
// The same for 64 bits.
constexpr int64_t DoubleToInt64(double value) {
    return value >= -9223372036854775808.0 && value < 9223372036854775808.0 ? int64_t(value) : INT64_MIN;
}
// The same for four at once.
constexpr std::array<int32_t, 4> Double4ToInt4(const std::array<double, 4>& v) {
    return {TruncateToInt(v[0]), TruncateToInt(v[1]), TruncateToInt(v[2]), TruncateToInt(v[3])};
}
constexpr std::array<int32_t, 4> Float4ToInt4(const std::array<float, 4>& v) {
    return Double4ToInt4({v[0], v[1], v[2], v[3]});
}

// The low 64 bits of a × b ÷ divisor, with an exact product. All bits are set for a divisor of 0.
constexpr uint64_t MultiplyDivide(uint64_t a, uint64_t b, uint64_t divisor) {
    return divisor ? uint64_t(static_cast<unsigned __int128>(a) * b / divisor) : UINT64_MAX;
}

// Computed in double precision and rounded once.
inline float FloatPow(float base, float exponent) { return float(std::pow(double(base), double(exponent))); }
inline float FloatExp(float exponent) { return float(std::exp(double(exponent))); }
inline float FloatAcos(float cosine) { return float(std::acos(double(cosine))); }
void FloatSinCos(float angle, float& sine, float& cosine);
void DoubleSinCos(double angle, double& sine, double& cosine);

// One full turn: entry i is sin(2π × i ÷ 65536), and the cosine stands a quarter of the table further on.
// Built at its first use.
constexpr int SineTableSize = 65536;
const std::array<float, SineTableSize>& SineTable();

// Takes the nearest entries of the table; computes angles beyond 10 radians with `FloatSinCos`.
void SinCosLookup(float angle, float& sine, float& cosine);

} // namespace ReRuv
