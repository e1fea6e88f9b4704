// Reads values out of a text of any encoding, as sscanf does:
//
//     uint32_t vendor;
//     if (ScanFormatArgsByCode(Utf8, name, "VID_%4X", vendor) == 1) ...
//
// Unlike sscanf it goes on after plain text that doesn't match, takes no "+" before a number, and knows its
// destinations: one that is missing or of the wrong type ends the scan. Integers have 32 bits, 16 with "h"
// and 64 with "I64"; reals are floats, doubles with "l"; "%s", "%c" and "%[" fill either kind of string.
#pragma once

#include "library/text/CharCodes.h"

#include <array>
#include <span>
#include <variant>

namespace ReRuv {

using ScanDestination = std::variant<int16_t*, uint16_t*, int32_t*, uint32_t*, int64_t*, uint64_t*, float*,
                                     double*, std::string*, std::u16string*>;

// Gives the number of fields that were assigned. `text` and `format` are in `codeFormat`. A `std::string`
// gets its text in `narrowFormat`, from "%[" in `codeFormat`.
int ScanFormatByCode(int codeFormat, int narrowFormat, std::string_view text, std::string_view format,
                     std::span<const ScanDestination> destinations);

template <class... Values>
int ScanFormatArgsByCode(int codeFormat, std::string_view text, std::string_view format, Values&... values) {
    const std::array<ScanDestination, sizeof...(Values)> destinations = {&values...};
    return ScanFormatByCode(codeFormat, GetCharCodeFormat(), text, format, destinations);
}

size_t CountLeadingBlanks(std::u32string_view codes); // blanks, tabs and line ends

} // namespace ReRuv
