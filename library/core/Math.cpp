#include "library/core/Math.h"

#include <cmath>

namespace ReRuv {

void FloatSinCos(float angle, float& sine, float& cosine) {
    sine = float(std::sin(double(angle)));
    cosine = float(std::cos(double(angle)));
}

void DoubleSinCos(double angle, double& sine, double& cosine) {
    sine = std::sin(angle);
    cosine = std::cos(angle);
}

const std::array<float, SineTableSize>& SineTable() {
    static const auto table = [] {
        std::array<float, SineTableSize> sines{};
        for (int i = 0; i < SineTableSize; ++i) {
            const float angle = float(i) * 3.1415927f * 2.0f * (1.0f / SineTableSize);
            sines[size_t(i)] = float(std::sin(double(angle)));
        }
        return sines;
    }();
    return table;
}

} // namespace ReRuv
