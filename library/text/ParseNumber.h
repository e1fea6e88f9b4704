// Numbers out of text, the same in every language of the system.
#pragma once

#include <cstdint>
#include <string_view>

namespace ReRuv {

// Blanks, a sign, digits; the rest is left. No digits give 0, too large a number the nearest that fits.
int32_t ParseDecimal(std::string_view text);
int64_t ParseDecimal64(std::string_view text);

} // namespace ReRuv
