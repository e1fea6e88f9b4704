/*
 * Checks the conversion of texts between encodings, the coding of single characters, the choice of
 * the code for the program's own texts, and the parsing of decimal numbers. Most checks run
 * through tables of input and expected result. Texts in other encodings are written as byte
 * escapes, and a literal is split where the next letter would otherwise be read as one more
 * hexadecimal digit.
 */
#include "library/text/CharCodes.h"

#include "library/text/Characters.h"
#include "library/text/ParseNumber.h"
#include "platform/system/CodePages.h"

#include <gtest/gtest.h>

namespace ReRuv {
namespace {

std::string Utf16(std::u16string_view text) { return Platform::Utf16ToCodePage(text, 1200); }

TEST(CharCodes, ConvertsBetweenEncodings) {
    // The same format on both sides copies even invalid bytes, but only if the format is known:
    // 12345 gives an empty text, even to itself.
    const struct {
        std::string from;
        int fromFormat;
        std::string to;
        int toFormat;
    } cases[] = {
        {"aあ😀", Utf8, Utf16(u"aあ😀"), Utf16Le},
        {Utf16(u"aあ😀b"), Utf16Le,
         "a\x82\xA0"
         "b",
         ShiftJis}, // characters that the code page lacks are left out
        {"\x82\xA0\xB1", ShiftJis, "あｱ", Utf8},
        {"\xB1", Ascii, "\xB1", ShiftJis}, // bytes are copied, not converted
        {"A\xB1"
         "B\x81\x7D"
         "C",
         ShiftJis,
         "AB\xB1"
         "C",
         Ascii}, // converted: "AｱB±C"
        {"€", Utf8, "\xA4", Iso8859_15},
        {"\xA4", Iso8859_15, "€", Utf8},
        {"¤", Utf8, "\xA4", Iso8859_15},
        {"A", Utf8, "A", Gbk},
        {"中", Utf8, "\xD6\xD0", Gbk},
        {"한", Utf8, "\xC7\xD1", Uhc},
        {"a\xFF"
         "b",
         Utf8, "a", ShiftJis}, // stops where the bytes are no valid text
        {"a\xFF"
         "b",
         Utf8,
         "a\xFF"
         "b",
         Utf8}, // nothing to convert
        {"a", 12345, "", Utf8},
        {"a", 12345, "", 12345},
    };
    for (const auto& test : cases)
        EXPECT_EQ(ConvertStringCharCode(test.from, test.fromFormat, test.toFormat), test.to)
            << test.from << " " << test.fromFormat << " to " << test.toFormat;
}

// Every encoding must write and read characters of every length. A character that is cut off must never be
// read past the end of the text.
TEST(CharCodes, EncodesAndDecodesAndStopsAtTheEnd) {
    for (const int format : {Utf8, Utf16Le, Utf16Be, Utf32Le, Utf32Be}) {
        // In UTF-8 these take 1, 2, 3, 4 and 4 bytes. The last two need a surrogate pair in
        // UTF-16, and 0x10FFFF is the highest code point.
        for (const uint32_t code : {0x41u, 0x7FFu, 0x3042u, 0x1F600u, 0x10FFFFu}) {
            const std::string bytes = EncodeCharByCode(code, format);
            int length = 0;
            EXPECT_EQ(DecodeCharByCode(bytes, format, length), code) << format;
            EXPECT_EQ(length, int(bytes.size()));
            // Without its last byte the character is incomplete, and 0x41 in UTF-8 becomes an
            // empty text. The result of the conversion is not compared, as the call only has to
            // come back.
            const std::string cut(bytes, 0, bytes.size() - 1);
            ConvertStringCharCode(cut, format, Utf8);
            EXPECT_LE(GetCharByteLength(format, cut), int(cut.size()));
        }
    }
    // 0x81 announces a second byte that is not there, so the length is 1 and not 2.
    EXPECT_EQ(GetCharByteLength(ShiftJis, "\x81"), 1);
    EXPECT_EQ(ConvertStringCharCode("a\xE3\x81", Utf8, Utf16Le), Utf16(u"a"));
}

TEST(CharCodes, TheProgramChoosesTheCodeOfItsTexts) {
    SetCharCodeFormat(ShiftJis);
    EXPECT_EQ(GetCharSetIndex(), 1);
    // The second byte, 0x5C, would be a backslash if it stood alone.
    EXPECT_EQ(FromLibraryCode("\x95\x5C"), "表");
    EXPECT_EQ(ToLibraryCode("表"), "\x95\x5C");
    SetCharCodeFormat(Utf16Le);
    EXPECT_EQ(GetCharSetIndex(), 1) << "an encoding without a character set must leave the one that was set";
    EXPECT_EQ(SetCharSetIndex(2), 0);
    // A refused index must leave the one set before, so 2 is still read below.
    EXPECT_EQ(SetCharSetIndex(8), -1);
    EXPECT_EQ(GetCharSetIndex(), 2);
    SetCharCodeFormat(Utf8);
    EXPECT_EQ(GetCharSetIndex(), 7);
}

// Only one sign is taken, so in "+-7" the minus is already the first stranger and the result is 0.
// Numbers that are too large stop at the limit of their type.
TEST(ParseNumber, SaturatesAndStopsAtTheFirstStranger) {
    const struct {
        const char* text;
        int64_t value;
    } cases[] = {{" \t-00012x", -12},
                 {"+7", 7},
                 {"+-7", 0},
                 {"-", 0},
                 {"", 0},
                 {"x1", 0},
                 {"99999999999", 2147483647},
                 {"-99999999999", INT32_MIN}};
    for (const auto& test : cases) EXPECT_EQ(ParseDecimal(test.text), test.value) << test.text;
    EXPECT_EQ(ParseDecimal64("-99999999999999999999"), INT64_MIN);
}

} // namespace
} // namespace ReRuv
