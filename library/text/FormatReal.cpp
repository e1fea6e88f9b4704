#include "library/text/FormatReal.h"

#include "library/text/CharCodes.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <ranges>

namespace ReRuv {
namespace {

constexpr int DefaultPrecision = 6;
constexpr std::string_view DigitLetters = "0123456789abcdef";

// Appends the first `count` digits of a fraction. True when the rest is more than half a unit of the last
// digit.
bool AppendFraction(std::string& digits, double fraction, int count, int radix) {
    for (; count > 0; --count) {
        fraction *= radix;
        const int digit = int(std::fmod(fraction, radix));
        fraction -= digit;
        digits += DigitLetters[size_t(digit)];
    }
    return std::fmod(fraction * radix, radix) > radix / 2;
}

// Adds one to the last digit. A carry out of the first digit puts a "1" in front.
void RoundUp(std::string& digits, int radix) {
    for (char& digit : digits | std::views::reverse) {
        const size_t next = (DigitLetters.find(digit) + 1) % size_t(radix);
        digit = DigitLetters[next];
        if (next != 0) return;
    }
    digits.insert(0, "1");
}

std::string WithPoint(std::string digits, size_t wholeDigits, const RealStyle& style) {
    if (digits.size() > wholeDigits || style.alternative) digits.insert(wholeDigits, ".");
    return digits;
}

// A number with one digit before the point, times a power of the base.
struct Scientific {
    std::string digits;
    int exponent = 0;
};

Scientific ToScientific(double value, int fractionDigits, int base, int radix) {
    Scientific number;
    double mantissa = value;
    for (; mantissa > 0 && mantissa < 1; mantissa *= base) --number.exponent;
    for (; mantissa >= base; mantissa /= base) ++number.exponent;
    number.digits = DigitLetters[size_t(mantissa)];
    if (!AppendFraction(number.digits, std::fmod(mantissa, 1), fractionDigits, radix)) return number;

    const double unit = std::pow(base, number.exponent) * std::pow(radix, -fractionDigits);
    if (std::isinf(value + unit)) return number; // the rounded number would be larger than any double
    RoundUp(number.digits, radix);
    if (number.digits.size() > size_t(fractionDigits) + 1 ||
        DigitLetters.find(number.digits[0]) == size_t(base))
        number = {"1" + std::string(size_t(fractionDigits), '0'), number.exponent + 1};
    return number;
}

std::string ExponentText(char letter, int exponent, size_t leastDigits) {
    std::string digits = std::to_string(std::abs(exponent));
    digits.insert(0, leastDigits - std::min(leastDigits, digits.size()), '0');
    return std::string{letter, exponent < 0 ? '-' : '+'} + digits;
}

std::string FormatExponentBody(double value, const RealStyle& style) {
    const Scientific number = ToScientific(value, style.precision, 10, 10);
    return WithPoint(number.digits, 1, style) + ExponentText(style.conversion, number.exponent, 3);
}

std::string FormatFixedBody(double value, const RealStyle& style) {
    const double fraction = std::fmod(value, 1);
    std::string digits;
    double whole = value - fraction;
    do {
        const int digit = int(std::fmod(whole, 10));
        digits += DigitLetters[size_t(digit)];
        whole = (whole - digit) / 10;
    } while (whole >= 1);
    std::ranges::reverse(digits);
    if (AppendFraction(digits, fraction, style.precision, 10)) RoundUp(digits, 10);
    return WithPoint(digits, digits.size() - size_t(style.precision), style);
}

std::string FormatGeneralBody(double value, const RealStyle& style) {
    constexpr int LeastPlainExponent = -4;
    const int significant = std::max(style.precision, 1);
    auto [digits, exponent] = ToScientific(value, significant - 1, 10, 10);
    const bool isPlain = exponent >= LeastPlainExponent && exponent < significant;
    if (isPlain && exponent < 0) digits.insert(0, size_t(-exponent), '0');
    const size_t wholeDigits = isPlain ? size_t(std::max(exponent, 0)) + 1 : 1;
    if (!style.alternative) digits.resize(std::max(digits.find_last_not_of('0') + 1, wholeDigits));
    const std::string text = WithPoint(digits, wholeDigits, style);
    return isPlain ? text : text + ExponentText(style.conversion == 'G' ? 'E' : 'e', exponent, 3);
}

std::string FormatHexBody(double value, const RealStyle& style) {
    Scientific number = ToScientific(value, style.precision, 2, 16);
    const bool upper = style.conversion == 'A';
    if (upper) std::ranges::transform(number.digits, number.digits.begin(), AsciiUpper);
    return "0x" + WithPoint(number.digits, 1, style) + ExponentText(upper ? 'P' : 'p', number.exponent, 1);
}

// Infinities and NaNs. Their words are treated like the digits of a fraction: cut to the precision, rounded,
// and filled up with zeros.
std::string FormatSpecialBody(double value, const RealStyle& style) {
    constexpr std::array<std::string_view, 6> Nans = {"1", "1$", "1#R", "1#QO", "1#QNB", "1#QNAN"};
    constexpr std::array<std::string_view, 6> Infinities = {"1", "1$", "1#J", "1#IO", "1#INF", "1#INF"};
    const char kind = AsciiLower(style.conversion);
    const size_t precision = size_t(kind == 'g' ? std::max(style.precision - 1, 0) : style.precision);
    std::string digits((std::isnan(value) ? Nans : Infinities)[std::min(precision, Nans.size() - 1)]);
    if (kind != 'g') digits.resize(precision + 1, '0');
    const std::string text = WithPoint(digits, 1, style);
    if (kind == 'e') return text + ExponentText(style.conversion, 0, 3);
    if (kind == 'a') return "0x" + text + ExponentText(style.conversion == 'A' ? 'P' : 'p', 0, 1);
    return text;
}

} // namespace

std::string FormatRealBody(double value, const RealStyle& wanted) {
    RealStyle style = wanted;
    if (style.precision < 0) style.precision = DefaultPrecision;
    if (!std::isfinite(value)) return FormatSpecialBody(value, style);
    switch (AsciiLower(style.conversion)) {
    case 'e': return FormatExponentBody(std::abs(value), style);
    case 'g': return FormatGeneralBody(std::abs(value), style);
    case 'a': return FormatHexBody(std::abs(value), style);
    default: return FormatFixedBody(std::abs(value), style);
    }
}

} // namespace ReRuv
