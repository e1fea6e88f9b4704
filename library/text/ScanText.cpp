/*
 * Reads fields from a text under the control of a format. Both are first decoded to one code per
 * character, and a `Scanner` then eats them from the front, so what is left of the two views is
 * the whole position. `Step` skips blanks, matches plain text or converts one field. For a field,
 * `Convert` puts the star, width and size into `how`, `ReadField` picks a reader by the letter,
 * and the reader passes its value to `Store`, which uses up one destination. The first false ends
 * the scan; values stored before it stay and are counted.
 */
#include "library/text/ScanText.h"

#include "library/text/CharStrings.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstring>
#include <optional>

namespace ReRuv {
namespace {

constexpr std::u32string_view Blanks = U" \n\r\t";
// As the largest size_t, `NoWidth` needs no special case: `substr` clips it to the text, and no
// length reaches it.
constexpr size_t MaximumDigits = 255, NoWidth = SIZE_MAX;

using Codes = std::u32string_view;

std::u32string ToCodes(std::string_view text, int format) {
    const std::vector<uint32_t> codes = DecodeStringToCodes(text, format);
    return {codes.begin(), codes.end()};
}

// Removes the first code if it is one of `oneOf`.
bool Take(Codes& from, Codes oneOf) {
    if (from.empty() || oneOf.find(from[0]) == Codes::npos) return false;
    from.remove_prefix(1);
    return true;
}

bool TakeWord(Codes& from, Codes word) {
    if (!from.starts_with(word)) return false;
    from.remove_prefix(word.size());
    return true;
}

// Gives 16 for whatever is no digit, which fails the comparison with each radix in use: 8, 10 and
// 16.
int DigitValue(char32_t code) {
    const size_t value =
        code < 0x80 ? std::string_view("0123456789abcdef").find(AsciiLower(char(code))) : Codes::npos;
    return int(std::min<size_t>(value, 16));
}

// Digits after the 255th stay in `from`, for the next part of the format to meet.
std::string TakeDigits(Codes& from, int radix) {
    std::string digits;
    for (; !from.empty() && digits.size() < MaximumDigits && DigitValue(from[0]) < radix;
         from.remove_prefix(1))
        digits += char(from[0]);
    return digits;
}

// With a radix of 0 the number's prefix decides: "0x", "0" or none.
std::optional<uint64_t> TakeInteger(Codes& field, int radix) {
    const bool negative = Take(field, U"-");
    // "0x1f" gives 31 and "017" gives 15. The "0" of an octal number is not removed, so that a
    // lone "0" still has a digit.
    if (radix == 0) radix = TakeWord(field, U"0x") ? 16 : field.starts_with(U'0') ? 8 : 10;
    const std::string digits = TakeDigits(field, radix);
    if (digits.empty()) return std::nullopt;
    uint64_t value = 0;
    for (const char digit : digits) value = value * uint64_t(radix) + uint64_t(DigitValue(char32_t(digit)));
    // Negation wraps around: "-1" becomes 2^64 - 1, which `Store` turns back into -1 for a signed
    // destination of any size.
    return negative ? 0 - value : value;
}

std::optional<double> TakeReal(Codes& field) {
    const double sign = Take(field, U"-") ? -1 : 1;
    const std::string whole = TakeDigits(field, 10);
    const std::string fraction = Take(field, U".") ? TakeDigits(field, 10) : "";
    if (whole.empty() && fraction.empty()) return std::nullopt;
    bool shrinks = false;
    std::string exponent;
    if (Take(field, U"eE")) {
        shrinks = !Take(field, U"+") && Take(field, U"-");
        exponent = TakeDigits(field, 10);
    }
    // The added zeros make each part valid for from_chars even if it is empty: ".5" becomes
    // "0.5e0" and "2e-3" becomes "02.e-03". The sign is left out and applied at the end, so
    // "-1e999" gives minus infinity.
    const std::string text = "0" + whole + "." + fraction + (shrinks ? "e-0" : "e0") + exponent;
    double value = shrinks ? 0 : INFINITY; // stays if the number is out of a double's range
    std::from_chars(text.data(), text.data() + text.size(), value);
    return sign * value;
}

// The set of characters between "[" and "]".
struct ScanSet {
    bool negated = false;
    std::u32string members;
    bool Takes(char32_t code) const { return (members.find(code) != Codes::npos) != negated; }
};

std::optional<ScanSet> TakeScanSet(Codes& format) {
    ScanSet set{.negated = Take(format, U"^")};
    // A "-" makes a range only between two members. It stands for itself at the start, before the
    // "]" and right after a range: "a-c-e" is a, b, c, "-" and e. A "]" closes the set even as its
    // first character; without one there is no set.
    for (bool mayBeRange = false; !Take(format, U"]"); format.remove_prefix(1)) {
        if (format.empty()) return std::nullopt;
        const bool isRange = mayBeRange && format[0] == U'-' && format.size() > 1 && format[1] != U']';
        mayBeRange = !isRange;
        if (!isRange) {
            set.members += format[0];
            continue;
        }
        format.remove_prefix(1);
        const uint8_t from = uint8_t(set.members.back()), to = uint8_t(format[0]);
        // The ends may come in either order. The counter is wider than they are, so the loop also
        // ends when the upper one is 255.
        for (char32_t code = std::min(from, to); code <= std::max(from, to); ++code) set.members += code;
    }
    return set;
}

enum class Size { Plain, Short, Long, Int64 };

struct Specification {
    bool suppressed = false;
    size_t width = NoWidth;
    Size size = Size::Plain;
};

// Holds only views of the text and the format, so both strings must outlive it. `Run` uses it up:
// a second scan needs a new object.
class Scanner {
public:
    Scanner(int ofCodes, int ofNarrow, Codes text, Codes wantedFormat, std::span<const ScanDestination> given)
        : codeFormat(ofCodes), narrowFormat(ofNarrow), input(text), format(wantedFormat),
          destinations(given) {}

    int Run() {
        while (!format.empty() && Step()) {
        }
        return assigned;
    }

private:
    // These give false when the scan ends.
    bool Step() {
        if (const size_t blanks = CountLeadingBlanks(format)) {
            format.remove_prefix(blanks);
            return SkipBlanks();
        }
        // Must come before the test for a single "%", which would take the first half and start a
        // conversion.
        if (TakeWord(format, U"%%")) return MatchLiteral(U"%");
        if (Take(format, U"%")) return Convert();
        // The format begins with neither a blank nor a "%" here, so the literal has at least one
        // code and the loop in `Run` moves on.
        const Codes literal = format.substr(0, std::min(format.find_first_of(Blanks), format.find(U'%')));
        format.remove_prefix(literal.size());
        return MatchLiteral(literal);
    }

    // False at the end of the input, so a blank in the format, "%s" or "%[" ends the scan there.
    bool SkipBlanks() {
        input.remove_prefix(CountLeadingBlanks(input));
        return !input.empty();
    }

    bool MatchLiteral(Codes literal) {
        // With the literal "VID_" and the input "PID_12" nothing is equal, one code is skipped and
        // "ID_12" remains. After a full match the literal's own length is the limit.
        const size_t equal = size_t(std::ranges::mismatch(literal, input).in1 - literal.begin());
        // Skips the first difference too.
        input.remove_prefix(std::min({equal + 1, literal.size(), input.size()}));
        return true;
    }

    bool Convert() {
        // Assigning the whole struct also clears the width and size of the field before.
        how = {.suppressed = Take(format, U"*")};
        if (const std::string width = TakeDigits(format, 10); !width.empty())
            how.width = size_t(StrToIntByCode(Utf8, width));
        // Among numbers `Long` matters only to reals: "%ld" still stores 32 bits.
        how.size = Take(format, U"hH")        ? Size::Short
                   : Take(format, U"lL")      ? Size::Long
                   : TakeWord(format, U"I64") ? Size::Int64
                                              : Size::Plain;
        if (how.width == 0 || format.empty() || !ReadField()) return false;
        assigned += !how.suppressed;
        return true;
    }

    bool ReadField() {
        if (Take(format, U"dDuU")) return ReadInteger(10);
        if (Take(format, U"xX")) return ReadInteger(16);
        if (Take(format, U"oO")) return ReadInteger(8);
        if (Take(format, U"iI")) return ReadInteger(0);
        if (Take(format, U"eEfFgG")) return ReadReal();
        if (Take(format, U"sS"))
            return SkipBlanks() && ReadText({true, std::u32string(Blanks)}, narrowFormat);
        // Unlike "%s" and "%[" this skips no blanks: they are characters to read like others.
        if (Take(format, U"cC")) {
            if (how.width == NoWidth) how.width = 1;
            return ReadText({.negated = true}, narrowFormat);
        }
        if (Take(format, U"[")) {
            const std::optional<ScanSet> set = TakeScanSet(format);
            return how.size == Size::Plain && set && SkipBlanks() && ReadText(*set, codeFormat);
        }
        return true; // the unknown letter is matched as plain text
    }

    // Shows `take` only as many characters of the input as the width allows.
    template <class TakeNumber>
    auto ReadNumber(TakeNumber take) {
        SkipBlanks();
        // The reader shortens its own view, and the input then advances by as much: "%2d" on
        // "1234" sees "12", and "34" is left.
        Codes field = input.substr(0, how.width);
        const size_t offered = field.size();
        const auto number = take(field);
        input.remove_prefix(offered - field.size());
        return number;
    }

    bool ReadInteger(int radix) {
        const std::optional<uint64_t> value =
            ReadNumber([&](Codes& field) { return TakeInteger(field, radix); });
        if (!value) return false;
        // Too large a value keeps its low bits: "%hd" on "70000" stores 70000 - 65536 = 4464.
        if (how.size == Size::Short) return Store<int16_t, uint16_t>(*value);
        if (how.size == Size::Int64) return Store<int64_t, uint64_t>(*value);
        return Store<int32_t, uint32_t>(*value);
    }

    bool ReadReal() {
        const std::optional<double> value = ReadNumber(TakeReal);
        return value && (how.size == Size::Long ? Store<double>(*value) : Store<float>(*value));
    }

    // The width counts units of the destination.
    bool ReadText(const ScanSet& set, int formatIfNarrow) {
        // A suppressed field must not look at the next destination, which belongs to a later
        // field.
        const bool isWide = !how.suppressed && NextIs<std::u16string>();
        const int target = isWide ? Utf16Le : formatIfNarrow;
        const size_t unitSize = size_t(std::max(GetCodeUnitSize(target), 1));
        std::string bytes;
        // The width is checked before each character, so a surrogate pair is stored whole even
        // with a width of 1. A character whose conversion gives 0 is taken from the input but not
        // stored.
        for (; !input.empty() && set.Takes(input[0]) && bytes.size() / unitSize < how.width;
             input.remove_prefix(1))
            if (const uint32_t code = ConvertCharCode(input[0], codeFormat, target))
                bytes += EncodeCharByCode(code, target);
        if (!isWide) return Store<std::string>(bytes);
        std::u16string wide(bytes.size() / unitSize, 0);
        std::memcpy(wide.data(), bytes.data(), bytes.size());
        return Store<std::u16string>(wide);
    }

    template <class Type>
    bool NextIs() const {
        return !destinations.empty() && std::holds_alternative<Type*>(destinations[0]);
    }

    // Stores the value in the next destination, if that has one of these types.
    template <class... Types>
    bool Store(const auto& value) {
        // A suppressed field succeeds without using up a destination.
        if (how.suppressed) return true;
        if (!(NextIs<Types>() || ...)) return false;
        ((NextIs<Types>() ? void(*std::get<Types*>(destinations[0]) = Types(value)) : void()), ...);
        // Comes after the assignment, which still reads the first destination.
        destinations = destinations.subspan(1);
        return true;
    }

    int codeFormat, narrowFormat;
    Codes input, format;
    std::span<const ScanDestination> destinations;
    Specification how;
    int assigned = 0;
};

} // namespace

size_t CountLeadingBlanks(std::u32string_view codes) {
    return std::min(codes.find_first_not_of(Blanks), codes.size());
}

int ScanFormatByCode(int codeFormat, int narrowFormat, std::string_view text, std::string_view format,
                     std::span<const ScanDestination> destinations) {
    // The decoded strings are temporaries that live until the end of this statement, so the scan
    // has to run within it.
    return Scanner(codeFormat, narrowFormat, ToCodes(text, codeFormat), ToCodes(format, codeFormat),
                   destinations)
        .Run();
}

} // namespace ReRuv
