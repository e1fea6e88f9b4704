// Formatted text. The formats are printf's with the sizes of the Windows compiler ("%I64d"), but arguments
// know their types: any integer fits "%d" and "%lld" alike, "%s" takes every kind of text. A specification
// that makes no sense is written as text. For real numbers see FormatReal.h.
#pragma once

#include "library/text/CharCodes.h"

#include <cstddef>
#include <cstdint>
#include <initializer_list>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>

namespace ReRuv {

class FormatArgument {
public:
    enum class Kind { Integer, Real, Text, WideText, Pointer };

    template <class Number>
    requires std::is_integral_v<Number> || std::is_enum_v<Number> FormatArgument(Number number)
        : kind(Kind::Integer), size(sizeof(Number)), integer(int64_t(number)) {}
    FormatArgument(double number) : kind(Kind::Real), size(8), real(number) {}
    FormatArgument(const char* text) : FormatArgument(text ? std::string_view(text) : std::string_view()) {}
    FormatArgument(std::string_view characters) : kind(Kind::Text), text(characters) {}
    FormatArgument(const std::string& characters) : FormatArgument(std::string_view(characters)) {}
    FormatArgument(std::u16string_view units)
        : kind(Kind::WideText), text(reinterpret_cast<const char*>(units.data()), units.size() * 2) {}
    FormatArgument(const char16_t* units) : FormatArgument(units ? std::u16string_view(units) : u"") {}
    FormatArgument(const std::u16string& units) : FormatArgument(std::u16string_view(units)) {}
    FormatArgument(const void* address) : kind(Kind::Pointer), size(8), integer(int64_t(address)) {}

    Kind kind;
    int size = 0; // bytes of an integer as it was given
    int64_t integer = 0;
    double real = 0;
    std::string_view text;
};

// The result is in a `CharCodeFormat`, the format in UTF-8. Widths and precisions count units of the result.
std::string FormatTextWith(std::string_view format, std::span<const FormatArgument> arguments,
                           int codeFormat = Utf8);

template <class... Arguments>
std::string FormatText(std::string_view format, const Arguments&... arguments) {
    const std::initializer_list<FormatArgument> list = {FormatArgument(arguments)...};
    return FormatTextWith(format, {list.begin(), list.size()});
}

} // namespace ReRuv
