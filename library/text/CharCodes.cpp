/*
 * Reads, writes and converts single characters in twelve encodings, and whole texts on top of
 * that. A text is decoded to one code at a time, the code is mapped to the target encoding, by way
 * of Unicode if code pages take part, and then encoded again. The code page tables are built when
 * first needed and kept. Zero serves throughout as "no character" and ends a text. The chosen
 * format and character set are shared state that the conversions don't read.
 */
#include "library/text/CharCodes.h"

#include "library/text/CharStrings.h"
#include "platform/system/CodePages.h"

#include <algorithm>
#include <array>
#include <memory>
#include <mutex>
#include <vector>

namespace ReRuv {
namespace {

// UTF-8 and its own set, 7, until a program chooses otherwise.
int charCodeFormat = Utf8, charSetIndex = 7;

struct Encoding {
    int format;
    int unitSize;
    int charSetIndex; // 0: the encoding belongs to no character set
    bool isUnicode;
    bool isCodePage; // its codes are converted to Unicode and back by tables
};
constexpr Encoding Encodings[] = {
    {ShiftJis, 1, 1, false, true}, {Gbk, 1, 4, false, true},         {Uhc, 1, 2, false, true},
    {Big5, 1, 3, false, true},     {Windows1252, 1, 5, false, true}, {Iso8859_15, 1, 6, false, true},
    {Ascii, 1, 0, false, false},   {Utf16Le, 2, 0, true, false},     {Utf16Be, 2, 0, true, false},
    {Utf32Le, 4, 0, true, false},  {Utf32Be, 4, 0, true, false},     {Utf8, 1, 7, true, false},
};

const Encoding* FindEncoding(int format) {
    const auto found = std::ranges::find(Encodings, format, &Encoding::format);
    return found == std::end(Encodings) ? nullptr : found;
}

bool IsDoubleByte(int format) {
    return format == ShiftJis || format == Gbk || format == Uhc || format == Big5;
}

bool IsLeadByte(int format, uint8_t byte) {
    // The gap from 0xA0 to 0xDF holds single-byte characters, such as half-width katakana.
    if (format == ShiftJis) return (byte >= 0x81 && byte <= 0x9F) || (byte >= 0xE0 && byte <= 0xFC);
    return IsDoubleByte(format) && byte >= 0x80;
}

// Length in bytes of a complete character, judged by its first code unit; -1 when no character begins with
// that.
int FullLength(int format, std::string_view text) {
    const uint8_t first = uint8_t(text[0]);
    if (format == Utf8) {
        if (first < 0x80) return 1;
        // 0x80 to 0xBF only continue a character, and 0xFE and 0xFF never occur.
        if (first < 0xC0 || first > 0xFD) return -1;
        return first < 0xE0 ? 2 : first < 0xF0 ? 3 : first < 0xF8 ? 4 : first < 0xFC ? 5 : 6;
    }
    if (format == Utf16Le || format == Utf16Be) {
        // The high byte tells whether a pair begins, and it comes second in little endian.
        const uint8_t high = format == Utf16Be || text.size() < 2 ? first : uint8_t(text[1]);
        // 0xD8 to 0xDB begin a surrogate pair of two units, 4 bytes; anything else stands alone.
        return (high & 0xFC) == 0xD8 ? 4 : 2;
    }
    return IsLeadByte(format, first) ? 2 : GetCodeUnitSize(format);
}

bool IsZero(std::string_view unit) { return unit.find_first_not_of('\0') == std::string_view::npos; }

uint32_t Unit(std::string_view bytes, bool bigEndian) {
    uint32_t value = 0;
    // 0x82 0xA0 becomes 0x82A0 in big endian and 0xA082 in little endian. `UnitBytes` is the
    // reverse.
    for (size_t i = 0; i < bytes.size(); ++i)
        value |= uint32_t(uint8_t(bytes[i])) << 8 * (bigEndian ? bytes.size() - 1 - i : i);
    return value;
}

std::string UnitBytes(uint32_t value, int size, bool bigEndian) {
    std::string bytes;
    for (int i = 0; i < size; ++i) bytes += char(value >> 8 * (bigEndian ? size - 1 - i : i));
    return bytes;
}

// Both directions for one code page. An entry of 0 means that there is no counterpart.
struct CodePageTable {
    std::vector<uint16_t> toUnicode = std::vector<uint16_t>(65536);
    // The highest code, if several mean the same character.
    std::vector<uint16_t> fromUnicode = std::vector<uint16_t>(65536);
};

std::unique_ptr<CodePageTable> BuildCodePageTable(int format) {
    auto table = std::make_unique<CodePageTable>();
    // ISO 8859-15 is built from Windows-1252 and corrected at the end.
    const int page = format == Iso8859_15 ? int(Windows1252) : format;
    const auto add = [&](int code, uint16_t character) {
        table->toUnicode[size_t(code)] = character;
        table->fromUnicode[character] = uint16_t(code);
    };
    for (int code = 1; code < 65536; ++code) {
        // A code of two bytes needs a valid lead byte, so encodings of one byte stop at 0xFF.
        if (code > 0xFF && !IsLeadByte(format, uint8_t(code >> 8))) continue;
        const std::string bytes = EncodeCharByCode(uint32_t(code), format);
        const std::u16string character = Platform::CodePageToUtf16(bytes, page);
        if (character.size() != 1) continue;
        // A code without a character decodes to a substitute character, which then encodes to another code.
        const bool substitute = character[0] == u'?' || character[0] == u'\u30FB';
        // A real "?" or middle dot survives the way there and back and is kept; a substitute comes
        // back as other bytes and is left out.
        if (substitute && Platform::Utf16ToCodePage(character, page) != bytes) continue;
        add(code, character[0]);
    }
    if (format == Iso8859_15) {
        constexpr std::pair<int, uint16_t> Differences[] = {{0xA4, 0x20AC}, {0xA6, 0x160}, {0xA8, 0x161},
                                                            {0xB4, 0x17D},  {0xB8, 0x17E}, {0xBC, 0x152},
                                                            {0xBD, 0x153},  {0xBE, 0x178}};
        // Overwrites both directions: the euro sign, which Windows-1252 has at 0x80, is now
        // written as 0xA4.
        for (const auto& [code, character] : Differences) add(code, character);
    }
    return table;
}

const CodePageTable& TableOf(int format) {
    static std::array<std::unique_ptr<CodePageTable>, 8> tables;
    static std::array<std::once_flag, 8> built;
    // Needs a known encoding with a set of its own, which `Conversion` ensures by asking only for
    // code pages; theirs are 1 to 6.
    const size_t index = size_t(FindEncoding(format)->charSetIndex);
    // Threads that ask for the same table at once wait for a single build. It is never replaced
    // afterwards, so pointers into it stay good.
    std::call_once(built[index], [&] { tables[index] = BuildCodePageTable(format); });
    return *tables[index];
}

// Converts single codes from one encoding to another; finds the tables once.
class Conversion {
public:
    // Sets a limit and up to two tables. Without either, a code passes unchanged, as between two
    // forms of Unicode. An unknown encoding makes every code 0, and ASCII as the target takes
    // values up to 0xFF as they are.
    Conversion(int from, int to) {
        const Encoding *source = FindEncoding(from), *target = FindEncoding(to);
        if (from == to || from == Ascii) return;
        if (!source || !target)
            highest = 0;
        else if (to == Ascii)
            highest = 0xFF;
        else if (source->isCodePage || target->isCodePage)
            highest = 0xFFFF;
        // Only conversions with a code page go on to the tables.
        if (highest != 0xFFFF) return;
        if (source->isCodePage) toUnicode = TableOf(from).toUnicode.data();
        if (target->isCodePage) fromUnicode = TableOf(to).fromUnicode.data();
    }
    uint32_t operator()(uint32_t code) const {
        // Also guards the tables, which have 65536 entries: U+1F600 has no place in a code page
        // and gives 0.
        if (code > highest) return 0;
        // Through Unicode: 0x82A0 in Shift JIS becomes 0x3042 here, and the next line looks that
        // up for the target.
        if (toUnicode) code = toUnicode[code];
        return fromUnicode ? fromUnicode[code] : code;
    }

private:
    uint32_t highest = ~0u;
    const uint16_t *toUnicode = nullptr, *fromUnicode = nullptr;
};

} // namespace

int SetCharCodeFormat(int format) {
    charCodeFormat = format;
    const Encoding* encoding = FindEncoding(format);
    // ASCII, UTF-16, UTF-32 and unknown formats have no set, so the current one stays, but 0 is
    // raised to 1.
    charSetIndex = encoding && encoding->charSetIndex ? encoding->charSetIndex : std::max(charSetIndex, 1);
    return 0;
}

int GetCharCodeFormat() { return charCodeFormat; }

int SetCharSetIndex(int index) {
    if (index < 0 || index > 7) return -1;
    charSetIndex = index;
    return 0;
}

int GetCharSetIndex() { return charSetIndex; }

int GetCodeUnitSize(int format) {
    if (format == Utf8) return 1; // by far the most frequent case
    const Encoding* encoding = FindEncoding(format);
    return encoding ? encoding->unitSize : -1;
}

int GetCharByteLength(int format, std::string_view text) {
    const int unitSize = GetCodeUnitSize(format);
    if (unitSize < 0) return -1;
    // Less than one code unit is no character. `FullLength` relies on this, as it reads the first
    // unit.
    if (text.size() < size_t(unitSize)) return 0;
    const int full = FullLength(format, text);
    // A character that the end of the text cuts off is as long as what is left of it.
    for (int length = unitSize; length < full; length += unitSize)
        if (text.size() < size_t(length + unitSize) || IsZero(text.substr(size_t(length), size_t(unitSize))))
            return length;
    // Also passes on the -1 for a byte that begins no character, as the loop doesn't run for it.
    return full;
}

// Returns 0 for an empty text, a zero character, an invalid first byte or a cut-off UTF-8
// character. `byteLength` is 0 when nothing could be measured.
uint32_t DecodeCharByCode(std::string_view text, int format, int& byteLength) {
    if (format == Utf8 && !text.empty() && uint8_t(text[0]) < 0x80) return byteLength = 1, uint8_t(text[0]);
    byteLength = std::max(GetCharByteLength(format, text), 0);
    if (byteLength == 0) return 0;
    const std::string_view bytes = text.substr(0, size_t(byteLength));
    const uint8_t first = uint8_t(bytes[0]);
    if (format == Utf8) {
        if (byteLength < FullLength(format, text)) return 0;
        // The mask keeps the payload of the first byte, 4 bits of three bytes. 0xE3 0x81 0x82
        // gives 3, then 0xC1, then 0x3042.
        uint32_t code = byteLength == 1 ? first : first & (0x7Fu >> byteLength);
        for (const char next : bytes.substr(1)) code = code << 6 | (uint8_t(next) & 0x3F);
        return code;
    }
    if (format == Utf16Le || format == Utf16Be) {
        const uint32_t unit = Unit(bytes.substr(0, 2), format == Utf16Be);
        if (byteLength == 2) return unit;
        // 0xD83D 0xDE00 gives 0x3D << 10 | 0x200 = 0xF600, and with 0x10000 added 0x1F600.
        return 0x10000 + ((unit & 0x3FF) << 10 | (Unit(bytes.substr(2), format == Utf16Be) & 0x3FF));
    }
    if (format == Utf32Le || format == Utf32Be) return Unit(bytes, format == Utf32Be);
    // Code page characters are big endian codes, the lead byte on top, just as `EncodeCharByCode`
    // writes them.
    return Unit(bytes, true);
}

std::string EncodeCharByCode(uint32_t code, int format) {
    switch (format) {
    case ShiftJis:
    case Gbk:
    case Uhc:
    case Big5: return UnitBytes(code, code < 256 ? 1 : 2, true);
    case Windows1252:
    case Iso8859_15:
    case Ascii: return UnitBytes(code, 1, true);
    case Utf16Le:
    case Utf16Be:
        if (code > 0x10FFFF) return {};
        if (code < 0x10000) return UnitBytes(code, 2, format == Utf16Be);
        // The reverse of the decoding: 0x1F600 - 0x10000 = 0xF600, whose upper bits 0x3D make
        // 0xD83D. The lower ten bits are untouched by the subtraction.
        return UnitBytes(0xD800 | (code - 0x10000) >> 10, 2, format == Utf16Be) +
               UnitBytes(0xDC00 | (code & 0x3FF), 2, format == Utf16Be);
    case Utf32Le:
    case Utf32Be: return UnitBytes(code, 4, format == Utf32Be);
    case Utf8: break;
    default: return {};
    }
    if (code < 0x80) return {char(code)};
    if (code > 0x7FFFFFFF) return {};
    // A sequence of `length` bytes carries 5 * `length` + 1 bits: 11, 16, 21, 26, 31. 0x3042 needs
    // 14 bits and so three bytes.
    int length = 2;
    while (length < 6 && code >> (5 * length + 1)) ++length;
    // The shift leaves `length` ones at the top of the low byte, and the cast drops what is above:
    // 0xFF00 >> 3 ends in 0xE0, and with the 3 from 0x3042 >> 12 it is 0xE3.
    std::string bytes(1, char(0xFF00 >> length | code >> 6 * (length - 1)));
    for (int shift = 6 * (length - 2); shift >= 0; shift -= 6) bytes += char(0x80 | (code >> shift & 0x3F));
    return bytes;
}

// 0 when the target has no such character. For a whole text `ConvertStringCharCode` is cheaper, as
// it sets up one `Conversion` for all codes.
uint32_t ConvertCharCode(uint32_t code, int from, int to) { return Conversion(from, to)(code); }

std::string ConvertStringCharCode(std::string_view text, int from, int to, size_t size) {
    // Between these two `Conversion` keeps the code's value; a text is to keep its characters.
    if (from == ShiftJis && to == Ascii)
        return ConvertStringCharCode(ConvertStringCharCode(text, from, Utf8), Utf8, to, size);
    // `size` counts the terminator, which the returned text doesn't contain: 10 bytes of UTF-16
    // leave room for 8. A `size` too small for a terminator leaves 0 instead of wrapping round.
    const size_t terminator = size_t(std::max(GetCodeUnitSize(to), 1)),
                 room = size - std::min(size, terminator);
    if (from == to) {
        // Ends the text at its terminator. If it doesn't fit, the loop below copies it character
        // by character, so that none is cut in two.
        text = text.substr(0, size_t(StrLengthByCode(from, text)) * terminator);
        if (text.size() <= room) return std::string(text);
    }
    const Conversion convert(from, to);
    std::string out;
    out.reserve(text.size());
    int length = 0;
    // A code of 0 ends the text, whether it is the terminator, the end or something undecodable.
    while (const uint32_t code = DecodeCharByCode(text, from, length)) {
        text.remove_prefix(size_t(length));
        const uint32_t converted = convert(code);
        // A character that the target lacks is left out, with nothing in its place.
        if (!converted) continue;
        const std::string bytes = EncodeCharByCode(converted, to);
        // `out` never outgrows `room`, so the subtraction can't wrap.
        if (bytes.size() > room - out.size()) break;
        out += bytes;
    }
    return out;
}

} // namespace ReRuv
