// The real numbers of `FormatText`. They differ from C's: exactly one half rounds down, a decimal exponent
// has three digits, and infinities and NaNs read "1.#INF00" and "1.#QNAN0".
#pragma once

#include <string>

namespace ReRuv {

struct RealStyle {
    char conversion = 'f';    // one of "eEfgGaA"
    int precision = -1;       // -1: none given
    bool alternative = false; // the flag "#"
};

// The text of a number without its sign.
std::string FormatRealBody(double value, const RealStyle& style);

} // namespace ReRuv
