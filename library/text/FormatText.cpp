#include "library/text/FormatText.h"

#include "library/text/CharCodes.h"
#include "library/text/FormatReal.h"
#include "library/text/ParseNumber.h"

#include <algorithm>
#include <charconv>
#include <cmath>

namespace ReRuv {
namespace {

// For a real argument where the format asks for an integer.
int64_t WholePart(double value) { return std::abs(value) < 2147483648.0 ? int64_t(value) : INT32_MIN; }

constexpr int MaximumWidth = 65535; // limits widths and precisions: formats may come from a game

struct Specification {
    bool minus = false, plus = false, space = false, alternative = false, zero = false;
    int width = -1, precision = -1;
    int size = 0; // bytes, from a prefix such as "I64"; 0: the argument's own size
    char conversion = 0;
};

class Formatter {
public:
    Formatter(std::string_view wantedFormat, std::span<const FormatArgument> given, int wantedCode)
        : format(wantedFormat), arguments(given), codeFormat(wantedCode) {}

    std::string Run() {
        for (WriteText(0); at < format.size(); WriteText(0)) {
            if (++at == format.size()) break;
            Specification specification;
            if (WritePlain(format[at]))
                ++at;
            else if (format[at] == '%' || !Parse(specification))
                WriteText(1);
            else
                Write(specification);
        }
        return std::move(out);
    }

private:
    std::string Encoded(std::string text) const {
        return codeFormat == Utf8 ? std::move(text) : ConvertStringCharCode(text, Utf8, codeFormat);
    }

    void Put(std::string_view text) {
        if (codeFormat == Utf8)
            out += text;
        else
            out += ConvertStringCharCode(text, Utf8, codeFormat);
    }

    // Writes plain text up to the next '%'. The first `certain` characters are text even if they are a '%'.
    void WriteText(size_t certain) {
        const size_t percent = std::min(format.find('%', at + certain), format.size());
        Put(format.substr(at, percent - at));
        at = percent;
    }

    // The short way for what most specifications are: a letter alone, with an argument of its type.
    bool WritePlain(char conversion) {
        if (next >= arguments.size()) return false;
        const FormatArgument& argument = arguments[next];
        if (conversion == 's' && argument.kind == FormatArgument::Kind::Text) {
            Put(argument.text);
        } else if (conversion == 'd' && argument.kind == FormatArgument::Kind::Integer &&
                   argument.size == 4) {
            char digits[12];
            Put({digits, std::to_chars(digits, digits + sizeof digits, int32_t(argument.integer)).ptr});
        } else {
            return false;
        }
        ++next;
        return true;
    }

    // False at a character that makes no sense in its place; `at` then points to it.
    bool Parse(Specification& to) {
        bool flagsClosed = false, inPrecision = false, sizeSeen = false;
        for (; at < format.size(); ++at) {
            const char code = format[at];
            if (code == ' ' || code == '#' || code == '+' || code == '-') {
                if (flagsClosed) return false;
                (code == ' '   ? to.space
                 : code == '#' ? to.alternative
                 : code == '+' ? to.plus
                               : to.minus) = true;
            } else if (code >= '0' && code <= '9') {
                if (sizeSeen) return false;
                if (code == '0' && !flagsClosed) {
                    to.zero = true;
                    continue;
                }
                flagsClosed = true;
                (inPrecision ? to.precision : to.width) = Digits();
            } else if (code == '.') {
                if (inPrecision) return false;
                flagsClosed = inPrecision = true;
                to.precision = 0;
            } else if (code == '*') {
                if (sizeSeen) return false;
                const int64_t given = std::clamp<int64_t>(Next().integer, -1, MaximumWidth);
                (inPrecision ? to.precision : to.width) = int(given);
            } else if (const int size = SizePrefix()) {
                to.size = size > 0 ? size : 0;
                flagsClosed = inPrecision = sizeSeen = true;
            } else if (code == 'Z') {
                ++at;
                return true;
            } else if (std::string_view("cCdiouxXeEfgGaApnsS").find(code) != std::string_view::npos) {
                to.conversion = code;
                ++at;
                return true;
            } else {
                return false;
            }
        }
        return false;
    }

    int Digits() { // leaves `at` on the last digit
        const size_t end = std::min(format.find_first_not_of("0123456789", at), format.size());
        const int value = std::min(ParseDecimal(format.substr(at, end - at)), MaximumWidth);
        at = end - 1;
        return value;
    }

    // The size in bytes that a prefix stands for; -1 for a known prefix that changes nothing, 0 for none.
    // Leaves `at` on its last character.
    int SizePrefix() {
        static constexpr struct {
            std::string_view text;
            int bytes;
        } Prefixes[] = {{"I64", 8}, {"I32", -1}, {"I", -1}, {"ll", 8}, {"l", -1}, {"h", 2}, {"w", -1}};
        for (const auto& prefix : Prefixes) {
            if (!format.substr(at).starts_with(prefix.text)) continue;
            at += prefix.text.size() - 1;
            return prefix.bytes;
        }
        return 0;
    }

    FormatArgument Next() { return next < arguments.size() ? arguments[next++] : FormatArgument(0); }

    void Write(const Specification& how) {
        switch (how.conversion) {
        case 0:
        case 'n': return;
        case 'c':
        case 'C': return FormatCharField(how);
        case 's':
        case 'S': return FormatStringField(how);
        case 'd':
        case 'i':
        case 'o':
        case 'u':
        case 'x':
        case 'X':
        case 'p': return FormatIntegerField(how);
        default: return FormatFloatField(how);
        }
    }

    void FormatCharField(const Specification& how) {
        const FormatArgument argument = Next();
        const uint32_t code = argument.size == 1 ? uint8_t(argument.integer) : uint32_t(argument.integer);
        const uint32_t converted = ConvertCharCode(code, Utf8, codeFormat);
        const bool isMissing = code && !converted;
        Pad(how, {}, isMissing ? std::string() : EncodeCharByCode(converted, codeFormat), 1);
    }

    void FormatStringField(const Specification& how) {
        const FormatArgument argument = Next();
        const bool isWide = argument.kind == FormatArgument::Kind::WideText;
        const bool isText = isWide || argument.kind == FormatArgument::Kind::Text;
        const int given = isWide ? Utf16Le : Utf8;
        const std::string number = isText ? std::string() : std::to_string(argument.integer);
        std::string_view text = isText ? argument.text : number;
        std::string converted;
        if (given != codeFormat) text = converted = ConvertStringCharCode(text, given, codeFormat);
        const size_t unitSize = size_t(GetCodeUnitSize(codeFormat));
        if (how.precision >= 0) text = text.substr(0, size_t(how.precision) * unitSize);
        Pad(how, {}, text, text.size() / unitSize);
    }

    void FormatIntegerField(const Specification& how) {
        const FormatArgument argument = Next();
        const bool isSigned = how.conversion == 'd' || how.conversion == 'i';
        const bool isPointer = how.conversion == 'p';
        const int bytes = how.size ? how.size : std::max(argument.size, 4);
        int64_t value =
            argument.kind == FormatArgument::Kind::Real ? WholePart(argument.real) : argument.integer;
        if (bytes == 2)
            value = isSigned ? int64_t(int16_t(value)) : int64_t(uint16_t(value));
        else if (bytes == 4)
            value = isSigned ? int64_t(int32_t(value)) : int64_t(uint32_t(value));

        const bool negative = isSigned && value < 0;
        const uint64_t magnitude = negative ? 0 - uint64_t(value) : uint64_t(value);
        const int radix = how.conversion == 'o' ? 8 : isSigned || how.conversion == 'u' ? 10 : 16;
        char buffer[64];
        std::string digits(buffer, std::to_chars(buffer, buffer + sizeof buffer, magnitude, radix).ptr);
        const int precision = isPointer ? 8 : how.precision;
        if (int(digits.size()) < precision) digits.insert(0, size_t(precision) - digits.size(), '0');

        std::string lead = Sign(how, isSigned, negative);
        if (how.alternative && radix == 8) lead = "0";
        if (how.alternative && radix == 16) lead = "0x";
        if (how.conversion == 'X' || isPointer) {
            std::transform(digits.begin(), digits.end(), digits.begin(), AsciiUpper);
            std::transform(lead.begin(), lead.end(), lead.begin(), AsciiUpper);
        }
        Specification field = how;
        field.zero = how.zero && precision < 0;
        const size_t length = digits.size();
        Pad(field, lead, Encoded(std::move(digits)), length);
    }

    void FormatFloatField(const Specification& how) {
        const FormatArgument argument = Next();
        const double value =
            argument.kind == FormatArgument::Kind::Real ? argument.real : double(argument.integer);
        std::string digits = FormatRealBody(value, {how.conversion, how.precision, how.alternative});
        const size_t length = digits.size();
        Pad(how, Sign(how, true, value < 0), Encoded(std::move(digits)), length);
    }

    static std::string Sign(const Specification& how, bool isSigned, bool negative) {
        if (!isSigned) return {};
        return negative ? "-" : how.plus ? "+" : how.space ? " " : "";
    }

    // `text` is already in the encoding of the result and counts as `length` characters of the width.
    void Pad(const Specification& how, std::string_view lead, std::string_view text, size_t length) {
        const int fill = std::max(0, how.width - int(lead.size() + length));
        const bool zeros = how.zero && !how.minus;
        if (!how.minus && !zeros) Put(std::string(size_t(fill), ' '));
        Put(lead);
        if (zeros) Put(std::string(size_t(fill), '0'));
        out += text;
        if (how.minus) Put(std::string(size_t(fill), ' '));
    }

    std::string_view format;
    std::span<const FormatArgument> arguments;
    const int codeFormat;
    std::string out;
    size_t at = 0, next = 0;
};

} // namespace

std::string FormatTextWith(std::string_view format, std::span<const FormatArgument> arguments,
                           int codeFormat) {
    return Formatter(format, arguments, codeFormat).Run();
}

} // namespace ReRuv
