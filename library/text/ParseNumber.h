// Reads numbers from text, whatever the locale.
#pragma once

#include <cstdint>
#include <string_view>

namespace ReRuv {

// Blanks, a sign, digits; the rest is ignored. No digits give 0; a number that is too large gives the nearest
// value that fits.
int32_t ParseDecimal(std::string_view text);
int64_t ParseDecimal64(std::string_view text);

} // namespace ReRuv
