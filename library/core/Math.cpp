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
    [[maybe_unused]] static const bool built = (BuildSineTable(), true);
    return sines;
}

} // namespace ReRuv
