/*
 * Computes sines and cosines in double precision, rounding once for float results, or reads them
 * from a table filled on first use.
 */
#include "library/core/Math.h"

#include <numbers>

namespace ReRuv {
namespace {

std::array<float, SineTableSize> sines;

void BuildSineTable() {
    for (size_t i = 0; i < sines.size(); ++i) {
        const float angle = float(i) * std::numbers::pi_v<float> * 2.0f * (1.0f / SineTableSize);
        sines[i] = float(std::sin(double(angle)));
    }
}

} // namespace

void FloatSinCos(float angle, float& sine, float& cosine) {
    sine = float(std::sin(double(angle)));
    cosine = float(std::cos(double(angle)));
}

void DoubleSinCos(double angle, double& sine, double& cosine) {
    sine = std::sin(angle);
    cosine = std::cos(angle);
}

const std::array<float, SineTableSize>& SineTable() {
    // A local static is initialised once, even when several threads arrive together.
    [[maybe_unused]] static const bool built = (BuildSineTable(), true);
    return sines;
}

void SinCosLookup(float angle, float& sine, float& cosine) {
    constexpr float FarthestAngle = 10, EntriesPerRadian = 10430.378f;
    // The negated test also catches NaN, which has no index.
    if (!(std::abs(angle) <= FarthestAngle)) return FloatSinCos(angle, sine, cosine);
    const auto entry = [index = std::lrint(angle * EntriesPerRadian)](int ahead) {
        // A negative index wraps correctly: -1 becomes 2^64 - 1, whose remainder is 65535, the
        // last entry.
        return SineTable()[size_t(index + ahead) % SineTableSize];
    };
    sine = entry(0);
    cosine = entry(SineTableSize / 4);
}

} // namespace ReRuv
