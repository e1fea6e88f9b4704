// `FormatText` for other encodings than UTF-8, and for results of a limited size.
#pragma once

#include "library/text/CharCodes.h"
#include "library/text/FormatText.h"

namespace ReRuv {

// The format and the result are in a `CharCodeFormat`; 8-bit arguments stay UTF-8. The result ends with the
// last whole character that fits into `units` code units together with a terminator.
template <class... Arguments>
std::string FormatStringByCode(int codeFormat, size_t units, std::string_view format,
                               const Arguments&... arguments) {
    const std::initializer_list<FormatArgument> list = {FormatArgument(arguments)...};
    const std::string text = FormatTextWith(ConvertStringCharCode(format, codeFormat, Utf8),
                                            {list.begin(), list.size()}, codeFormat);
    return ConvertStringCharCode(text, codeFormat, codeFormat, units * size_t(GetCodeUnitSize(codeFormat)));
}

} // namespace ReRuv
