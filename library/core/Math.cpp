#include "library/core/Math.h"

#include <cmath>

namespace ReRuv {

void FloatSinCos(float angle, float& sine, float& cosine) {
    sine = float(std::sin(double(angle)));
    cosine = float(std::cos(double(angle)));
}

} // namespace ReRuv
