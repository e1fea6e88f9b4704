/*
 * Checks scanf-like reading into typed destinations. The result is the number of destinations that
 * were filled, and reading ends at the first conversion that fails, leaving the later destinations
 * as they were. ExpectCases checks the value as well as the place where reading stopped, by
 * letting one more conversion collect the remaining text.
 */
#include "library/text/ScanText.h"

#include <gtest/gtest.h>

#include <cmath>

namespace ReRuv {
namespace {

template <class Value>
struct Case {
    const char *format, *text;
    Value value;
    const char* rest = ""; // what must stay unread
};

template <class Value>
void ExpectCases(std::initializer_list<Case<Value>> cases) {
    for (const auto& test : cases) {
        Value value{};
        std::string rest;
        // %99c takes the rest, spaces included, and counts as filled even if nothing is left. That
        // is why 2 is expected in every case.
        EXPECT_EQ(ScanFormatArgsByCode(Utf8, test.text, test.format + std::string("%99c"), value, rest), 2)
            << test.format;
        EXPECT_EQ(value, test.value) << test.format;
        EXPECT_EQ(rest, test.rest) << test.format;
    }
}

TEST(ScanText, ReadsEveryConversion) {
    // The width includes the sign, so %2d reads -1 from "-123". A leading 0 makes %i octal, so
    // "018" gives 1 and stops at the 8. Only a small x begins a hexadecimal number. In "a%d" the
    // literal a passes over the b although they differ.
    ExpectCases<int32_t>({{"VID_%4X", "VID_045E0&", 0x45E, "0&"},
                          {"%d", " \t-7x", -7, "x"},
                          {"%2d", "-123", -1, "23"},
                          {"%i", "0x1f", 31},
                          {"%i", "018", 1, "8"},
                          {"%i", "0X1F", 0, "X1F"},
                          {"%o", "017", 15},
                          {"a%d", "b5", 5},
                          {"%*d %d", "1 2", 2},
                          {"%%%d", "%3", 3}});
    ExpectCases<int16_t>({{"%hd", "65535", -1}});
    ExpectCases<int64_t>({{"%I64d", "9999999999", 9999999999}});
    ExpectCases<float>({{"%f", "1.5e3", 1500}, {"%g", "-.5.5", -0.5, ".5"}, {"%3f", "1.25", 1.2f, "5"}});
    ExpectCases<double>({{"%lf", "25E-2-", 0.25, "-"},
                         {"%lf", "7.e", 7},
                         {"%lf", "1e99999999999999999999", INFINITY},
                         {"%lf", "1e-99999999999999999999", 0}});
    // %s skips leading spaces, %c does not. In [c-a-] the range runs backwards and the last hyphen
    // stands for itself. A set that matches nothing still fills its destination with an empty
    // text.
    ExpectCases<std::string>({{"%3s", "abcdef", "abc", "def"},
                              {"%s", " ab c", "ab", " c"},
                              {"%c", " a", " ", "a"},
                              {"%[c-a-]", "ab-cd", "ab-c", "d"},
                              {"%[^,]", "x,y", "x", ",y"},
                              {"%[0-9]", "a", "", "a"}});
    ExpectCases<std::u16string>({{"%2S", "あいう", u"あい", "う"}});
}

TEST(ScanText, EndsWhereItCannotGoOn) {
    // The first number is always read, then something ends the scan: a plus sign, the end of the
    // text, a width of 0, a destination of the wrong type, text that is no number, or a set that
    // is not closed.
    const std::pair<const char*, const char*> cases[] = {
        {"%d %d", "1 +5"}, {"%d %d", "1 "},      {"%d %0d", "1 2"}, {"%d %hd", "1 2"},
        {"%d %s", "1 ab"}, {"%d %*f%d", "1 e5"}, {"%d %*[a", "1 a"}};
    for (const auto& [format, text] : cases) {
        int32_t first = 0, second = 0;
        EXPECT_EQ(ScanFormatArgsByCode(Utf8, text, format, first, second), 1) << format;
        EXPECT_EQ(second, 0) << format;
    }
    EXPECT_EQ(ScanFormatArgsByCode(Utf8, "1", "%d"), 0) << "a format without destinations must read nothing";
}

TEST(ScanText, ReadsOtherEncodings) {
    const auto wide = [](std::string_view text) { return ConvertStringCharCode(text, Utf8, Utf16Be); };
    std::string name;
    uint32_t number = 0;
    const ScanDestination destinations[] = {&name, &number};
    // Text and format are in UTF-16, while the name is stored in Shift JIS. The destinations are
    // filled in the order of the conversions.
    EXPECT_EQ(ScanFormatByCode(Utf16Be, ShiftJis, wide("あ 番12"), wide("%s 番%u"), destinations), 2);
    EXPECT_EQ(name, "\x82\xA0");
    EXPECT_EQ(number, 12u);
}

} // namespace
} // namespace ReRuv
