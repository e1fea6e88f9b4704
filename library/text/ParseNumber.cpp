/*
 * Turns the start of a text into an integer with std::from_chars, clamping to the type's range
 * where that reports an overflow.
 */
#include "library/text/ParseNumber.h"

#include <algorithm>
#include <charconv>
#include <limits>

namespace ReRuv {
namespace {

template <class Number>
Number Parse(std::string_view text) {
    text = text.substr(std::min(text.find_first_not_of(" \t\n\v\f\r"), text.size()));
    // from_chars takes no plus sign, so it is dropped, except in "+-5", which thus gives 0 and not
    // -5.
    if (text.starts_with('+') && !text.substr(1).starts_with('-')) text.remove_prefix(1);
    Number number = 0;
    const auto result = std::from_chars(text.data(), text.data() + text.size(), number);
    if (result.ec != std::errc::result_out_of_range) return number;
    return text[0] == '-' ? std::numeric_limits<Number>::lowest() : std::numeric_limits<Number>::max();
}

} // namespace

int32_t ParseDecimal(std::string_view text) { return Parse<int32_t>(text); }
int64_t ParseDecimal64(std::string_view text) { return Parse<int64_t>(text); }

} // namespace ReRuv
