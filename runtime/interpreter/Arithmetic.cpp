/*
 * Works out the number that the variable command stores. `NewValue` combines the two operands, as
 * integers or as doubles that keep their fraction, joins the result to the current value and
 * applies the variable limit last. Angle, sine and cosine replace the joining step and ignore the
 * current value.
 */
#include "runtime/interpreter/Arithmetic.h"

#include "runtime/base/GameRandom.h"

#include <cstdlib>

namespace Tarnel {
namespace {

constexpr bool IsBound(int32_t value) { return value == LargestResult || value == -LargestResult; }

double CalculateReal(int kind, int32_t left, int32_t right) {
    switch (kind) {
    case CalculateSum: return double(left) + right;
    case CalculateDifference: return double(left) - right;
    case CalculateProduct: {
        // The product is formed in 64 bits first, so one that reaches a bound comes back as
        // exactly that bound. Sums and differences stay unclamped here: two operands of
        // 2,000,000,000 give 4,000,000,000 until the value is stored.
        const int32_t whole = SaturateInt64(int64_t(left) * right);
        return IsBound(whole) ? whole : double(left) * right;
    }
    case CalculateQuotient: return double(left) / (right == 0 ? 1 : right);
    case CalculateRemainder: return Remainder(left, right);
    case CalculateBits: return left & right;
    default: return 0;
    }
}

// Tenths of a degree, 0 to 3599.
int32_t Angle(int32_t x, int32_t y) {
    // The cast drops the fraction before 3600 is added, which is why the rounding goes towards the
    // x axis. For x 10000 and y -1 the angle is about -0.06 tenths, which becomes 0; `FastAngle`
    // truncates 3599.94 to 3599.
    return int32_t(3600 - int(std::atan2(double(y), double(x)) / -ScriptPi * 1800)) % 3600;
}

// The fast form rounds down where the standard one rounds towards the x axis.
int32_t FastAngle(int32_t x, int32_t y) {
    return int32_t(std::atan2(double(y), double(x)) / ScriptPi * 1800 + 3600) % 3600;
}

// Takes tenths of a degree and gives thousandths, cut towards zero. An angle of 900 has the sine
// 1000, but 300 gives 499, because `ScriptPi` is slightly short and the sine falls just below a
// half.
int32_t Turned(double (*function)(double), double angle) {
    return int32_t(function(angle * ScriptPi / 1800) * 1000);
}

// The fraction of `value` counts until the join is done: a current 10 multiplied by 0.5 gives 5,
// though `whole` is 0. The remainder uses only the whole part.
int32_t AssignReal(int kind, int32_t current, double value) {
    const int32_t whole = TruncateToResult(value);
    switch (kind) {
    case AssignSet: return whole;
    case AssignAdd: return TruncateToResult(current + value);
    case AssignSubtract: return TruncateToResult(current - value);
    case AssignMultiply: {
        const int32_t product = SaturateInt64(int64_t(whole) * current);
        return IsBound(product) ? product : TruncateToResult(value * current);
    }
    // Only an exact zero is replaced, so dividing 10 by 0.5 gives 20.
    case AssignDivide: return TruncateToResult(current / (value == 0 ? 1 : value));
    case AssignRemainder: return Remainder(current, whole);
    case AssignMaximum: return value > current ? whole : current;
    case AssignMinimum: return value < current ? whole : current;
    default: return value >= 0 ? whole : -whole;
    }
}

} // namespace

int32_t RandomBetween(int32_t oneEnd, int32_t otherEnd) {
    // Both ends are included and may come in either order: 5 and 3 give a count of 3, added from 3
    // upwards. The widest distance needs 64 bits, and the count is at least 1, so the modulo never
    // divides by zero.
    const int64_t count = std::abs(int64_t(oneEnd) - otherEnd) + 1;
    return int32_t(std::min(oneEnd, otherEnd) + int64_t(GameRandom() % count));
}

int32_t NewValue(const VariableOptions& options, int32_t current, int32_t left, int32_t right, bool fast) {
    // Skipped for real calculations, so that these draw no random number here.
    const int32_t value = options.real ? 0 : Calculate(options.calculation, left, right, fast);
    const double real = options.real ? CalculateReal(options.calculation, left, right) : value;
    int32_t result;
    switch (options.assignment) {
    case AssignAngle: {
        const bool divides =
            options.calculation == CalculateQuotient || options.calculation == CalculateRemainder;
        // The operands themselves are the x and y; the calculated value is not used. Returning
        // before the clamp is fine, since an angle stays far below the limit.
        return fast ? FastAngle(left, right) : Angle(left, right == 0 && divides ? 1 : right);
    }
    case AssignSine: result = Turned(std::sin, real); break;
    case AssignCosine: result = Turned(std::cos, real); break;
    default:
        result = options.real ? AssignReal(options.assignment, current, real)
                              : Assign(options.assignment, current, value, fast);
    }
    return ClampVariableValue(options.limited, result);
}

} // namespace Tarnel
