/*
 * Checks string functions that are told the encoding of their text: letter case, searching,
 * measuring, cutting, comparing and numbers. The functions count differently, which the cases with
 * characters of several bytes bring out: StrLengthByCode counts units of the encoding,
 * CountCharsByCode counts characters, and the results of searching and the size for cutting are in
 * bytes.
 */
#include "library/text/CharStrings.h"

#include "platform/system/CodePages.h"

#include <gtest/gtest.h>

namespace ReRuv {
namespace {

std::string Utf16(std::u16string_view text) { return Platform::Utf16ToCodePage(text, 1200); }

TEST(CharStrings, ChangeLettersOnlyWhereTheyAreLetters) {
    // The second bytes of these characters would be letters if they stood alone: 0x83 0x61, 0x83 0x5A.
    EXPECT_EQ(StrUpperByCode(ShiftJis, "a\x83\x61z"), "A\x83\x61Z");
    EXPECT_EQ(StrLowerByCode(ShiftJis, "A\x83\x5AZ"), "a\x83\x5Az");
    // Only ASCII letters change, so ä stays. The invalid byte is kept, and the z behind it is
    // still reached.
    EXPECT_EQ(StrUpperByCode(Utf8, "aäあ\xFFz"), "Aäあ\xFFZ");
    EXPECT_EQ(StrUpperByCode(Utf16Le, Utf16(u"a慡z")), Utf16(u"A慡Z"));
    // The length is given because the text begins with a zero byte, at which a plain literal would
    // end.
    EXPECT_EQ(StrUpperByCode(Utf16Be, std::string_view("\0a", 2)), std::string_view("\0A", 2));
    EXPECT_EQ(StrCharByCode(ShiftJis,
                            "\x83\x61"
                            "a",
                            'a'),
              2);
    EXPECT_EQ(StrCharByCode(Utf8, "abc", 'x'), -1);
}

TEST(CharStrings, MeasureAndCut) {
    // The zero unit ends the text, so the c behind it does not count.
    EXPECT_EQ(StrLengthByCode(Utf16Le, Utf16(u"ab") + std::string(2, '\0') + Utf16(u"c")), 2);
    EXPECT_EQ(StrLengthByCode(Utf8, "aあ"), 4);
    EXPECT_EQ(CountCharsByCode(Utf8, "aあ"), 2);
    EXPECT_EQ(CountCharsByCode(Utf16Le, Utf16(u"a😀")), 2);
    EXPECT_EQ(StrLengthByCode(12345, "abc"), 0);
    EXPECT_EQ(StrCutByCode(Utf8, "abcdefghij", 4), "abc");
    EXPECT_EQ(StrCutByCode(Utf8, "ab", 4), "ab");
    // Five bytes hold two whole units, and one of them is kept for the terminator, so only "a"
    // remains.
    EXPECT_EQ(StrCutByCode(Utf16Le, Utf16(u"abc"), 5), Utf16(u"a"));
    EXPECT_EQ(StrCutByCode(Utf8, "abc", 0), "");
    EXPECT_EQ(StrFindByCode(Utf16Le, Utf16(u"abc"), Utf16(u"bc")), 2);
    EXPECT_EQ(StrFindByCode(Utf8, "abc", ""), 0);
    EXPECT_EQ(StrFindByCode(Utf8, "", ""), -1);
}

TEST(CharStrings, OrderAsFoldersAndFontsExpectIt) {
    // The pair "a_" and "aB" shows that letters are compared as capitals: _ is 0x5F, above B at
    // 0x42 but below b at 0x62.
    const struct {
        const char *first, *second;
        int exact, noCase;
    } cases[] = {{"abc", "ABC", 1, 0}, {"a_", "aB", 1, 1}, {"a", "ab", -1, -1},
                 {"", "", 0, 0},       {"z", "ä", -1, -1}, {"\xE3\x81\x82", "a", 1, 1}};
    for (const auto& test : cases) {
        EXPECT_EQ(StrCompareByCode(Utf8, test.first, test.second), test.exact)
            << test.first << " " << test.second;
        EXPECT_EQ(StrCompareNoCaseByCode(Utf8, test.first, test.second), test.noCase) << test.first;
        EXPECT_EQ(StrCompareNoCaseByCode(Utf8, test.second, test.first), -test.noCase) << test.first;
    }
}

TEST(CharStrings, ReadAndWriteNumbers) {
    EXPECT_EQ(StrToIntByCode(Utf16Le, Utf16(u" -00012x")), -12);
    EXPECT_EQ(StrToIntByCode(Utf8, "99999999999"), INT32_MAX);
    EXPECT_EQ(StrToInt64ByCode(Utf8, "-9223372036854775808"), INT64_MIN);
    // This is 2 to the power of 64, plus 1. The 32-bit reading above stops at its limit instead.
    EXPECT_EQ(StrToInt64ByCode(Utf8, "18446744073709551617"), 1) << "numbers beyond 64 bits must wrap around";
    EXPECT_EQ(StrToInt64ByCode(Utf8, std::string(256, '1')), -1);
    EXPECT_EQ(StrToInt64ByCode(Utf8, "-"), 0);
    EXPECT_EQ(IntToStrByCode(Utf8, 255, 16), "ff");
    EXPECT_EQ(IntToStrByCode(Utf16Le, INT32_MIN), Utf16(u"-2147483648"));
}

TEST(CharStrings, CountByUnitsOrByCharacters) {
    EXPECT_EQ(StrNCompareByCode(Utf8, "abc", "abd", 2), 0);
    EXPECT_EQ(StrNCompareByCode(Utf8, "ab", "abd", 3), -1);
    // The two bytes are one unit, 0x0141. Comparing only its low byte, 0x41, would wrongly find an
    // A.
    EXPECT_EQ(StrCompareAsciiByCode(Utf16Le, "\x41\x01", "A"), 1);
    EXPECT_EQ(StrCompareAsciiByCode(Utf16Le, {"A\0\xE9\0", 4}, "A\xE9"), 0);

    const char* text = "aあb";
    // The characters take 1, 3 and 1 bytes, so b is at 4. Index 3 gives the terminator, and one
    // further gives null.
    EXPECT_EQ(GetCharPointerByIndex(Utf8, text, 2), text + 4);
    EXPECT_EQ(GetCharPointerByIndex(Utf8, text, 3), text + 5);
    EXPECT_EQ(GetCharPointerByIndex(Utf8, text, 4), nullptr);
}

} // namespace
} // namespace ReRuv
