#include "library/text/CharStrings.h"

#include "library/text/ParseNumber.h"

#include <algorithm>
#include <charconv>

namespace ReRuv {
namespace {

bool IsBigEndian(int format) { return format == Utf16Be || format == Utf32Be; }

uint32_t UnitAt(int format, std::string_view text, size_t position) {
    const size_t size = size_t(GetCodeUnitSize(format));
    uint32_t unit = 0;
    for (size_t i = 0; i < size; ++i)
        unit |= uint32_t(uint8_t(text[position + i])) << 8 * (IsBigEndian(format) ? size - 1 - i : i);
    return unit;
}

// The text up to its first zero code unit.
std::string_view Ended(int format, std::string_view text) {
    return text.substr(0,
                       size_t(StrLengthByCode(format, text)) * size_t(std::max(GetCodeUnitSize(format), 1)));
}

template <class Change>
std::string ChangeLetters(int format, std::string_view text, Change change) {
    std::string out(Ended(format, text));
    const size_t unitSize = size_t(std::max(GetCodeUnitSize(format), 1));
    for (size_t at = 0; at < out.size();) {
        int length = 0;
        const uint32_t code = DecodeCharByCode(std::string_view(out).substr(at), format, length);
        if (code < 0x80 && size_t(length) == unitSize) {
            const size_t letter = IsBigEndian(format) ? at + unitSize - 1 : at;
            out[letter] = change(out[letter]);
        }
        at += std::max(size_t(length), unitSize);
    }
    return out;
}

// A text of any encoding as ASCII, for reading numbers; every other character becomes "x".
std::string AsciiText(int format, std::string_view text) {
    std::string out;
    for (const uint32_t code : DecodeStringToCodes(text, format)) out += code < 0x80 ? char(code) : 'x';
    return out;
}

uint32_t Fold(uint32_t code) { return code >= 'a' && code <= 'z' ? code - 32 : code; }

} // namespace

int StrLengthByCode(int format, std::string_view text) {
    const int unitSize = GetCodeUnitSize(format);
    if (unitSize < 1) return 0;
    if (unitSize == 1) return int(std::min(text.find('\0'), text.size()));
    const size_t units = text.size() / size_t(unitSize);
    size_t length = 0;
    while (length < units && UnitAt(format, text, length * size_t(unitSize)) != 0) ++length;
    return int(length);
}

std::vector<uint32_t> DecodeStringToCodes(std::string_view text, int format) {
    std::vector<uint32_t> codes;
    int length = 0;
    while (const uint32_t code = DecodeCharByCode(text, format, length)) {
        codes.push_back(code);
        text.remove_prefix(size_t(length));
    }
    return codes;
}

int CountCharsByCode(int format, std::string_view text) {
    return int(DecodeStringToCodes(text, format).size());
}

const char* GetCharPointerByIndex(int format, std::string_view text, int index) {
    if (index < 0 || GetCodeUnitSize(format) < 0) return nullptr;
    size_t offset = 0;
    for (int length = 0; index > 0; --index, offset += size_t(length))
        if (DecodeCharByCode(text.substr(offset), format, length) == 0) return nullptr;
    return text.data() + offset;
}

int StrCompareByCode(int format, std::string_view first, std::string_view second) {
    first = Ended(format, first), second = Ended(format, second);
    const size_t unitSize = size_t(std::max(GetCodeUnitSize(format), 1));
    for (size_t at = 0; at < std::min(first.size(), second.size()); at += unitSize) {
        const uint32_t a = UnitAt(format, first, at), b = UnitAt(format, second, at);
        if (a != b) return a < b ? -1 : 1;
    }
    return first.size() == second.size() ? 0 : first.size() < second.size() ? -1 : 1;
}

int StrNCompareByCode(int format, std::string_view first, std::string_view second, int units) {
    const size_t bytes = size_t(std::max(units, 0)) * size_t(std::max(GetCodeUnitSize(format), 1));
    return StrCompareByCode(format, first.substr(0, bytes), second.substr(0, bytes));
}

int StrCompareAsciiByCode(int format, std::string_view text, std::string_view bytes) {
    if (GetCodeUnitSize(format) == 1) return StrCompareByCode(format, text, bytes);
    return StrCompareByCode(format, text, ConvertStringCharCode(bytes, Ascii, format));
}

int StrCompareNoCaseByCode(int format, std::string_view first, std::string_view second) {
    while (true) {
        int firstLength = 0, secondLength = 0;
        const uint32_t a = Fold(DecodeCharByCode(first, format, firstLength));
        const uint32_t b = Fold(DecodeCharByCode(second, format, secondLength));
        if (a == 0 || b == 0) return a == b ? 0 : a == 0 ? -1 : 1;
        if (firstLength != secondLength) return firstLength < secondLength ? -1 : 1;
        if (a != b) return a < b ? -1 : 1;
        first.remove_prefix(size_t(firstLength));
        second.remove_prefix(size_t(secondLength));
    }
}

int64_t StrCharByCode(int format, std::string_view text, uint32_t code) {
    const size_t unitSize = size_t(std::max(GetCodeUnitSize(format), 1));
    text = Ended(format, text);
    for (size_t at = 0; at < text.size();) {
        int length = 0;
        if (DecodeCharByCode(text.substr(at), format, length) == code && length > 0) return int64_t(at);
        at += std::max(size_t(length), unitSize);
    }
    return -1;
}

int64_t StrFindByCode(int format, std::string_view text, std::string_view part) {
    text = Ended(format, text), part = Ended(format, part);
    const size_t unitSize = size_t(std::max(GetCodeUnitSize(format), 1));
    for (size_t at = 0; at < text.size(); at += unitSize)
        if (text.substr(at).starts_with(part)) return int64_t(at);
    return -1;
}

std::string StrUpperByCode(int format, std::string_view text) {
    return ChangeLetters(format, text, AsciiUpper);
}
std::string StrLowerByCode(int format, std::string_view text) {
    return ChangeLetters(format, text, AsciiLower);
}

std::string_view StrCutByCode(int format, std::string_view text, size_t size) {
    const size_t unitSize = size_t(std::max(GetCodeUnitSize(format), 1));
    if (size < unitSize) return {};
    return Ended(format, text).substr(0, (size / unitSize - 1) * unitSize);
}

int32_t StrToIntByCode(int format, std::string_view text) { return ParseDecimal(AsciiText(format, text)); }

int64_t StrToInt64ByCode(int format, std::string_view text) {
    constexpr size_t MaximumDigits = 255;
    std::string ascii = AsciiText(format, text);
    ascii.erase(0, ascii.find_first_not_of(" \t\n\v\f\r"));
    const bool negative = ascii.starts_with('-');
    if (negative || ascii.starts_with('+')) ascii.erase(0, 1);
    const size_t digits = std::min(ascii.find_first_not_of("0123456789"), ascii.size());
    if (digits > MaximumDigits) return -1;
    uint64_t value = 0;
    for (const char digit : ascii.substr(0, digits)) value = value * 10 + uint64_t(digit - '0');
    return int64_t(negative ? 0 - value : value);
}

std::string IntToStrByCode(int format, int32_t value, int radix) {
    char digits[40];
    std::string out;
    for (const char digit :
         std::string_view(digits, std::to_chars(digits, digits + sizeof digits, value, radix).ptr))
        out += EncodeCharByCode(uint32_t(digit), format);
    return out;
}

} // namespace ReRuv
