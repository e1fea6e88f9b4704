/*
 * Checks printf-like formatting: FormatText for the conversions themselves, and FormatStringByCode
 * for results in other encodings and of limited size. The tables give one argument per format and
 * compare the whole result, so padding, sign and rounding are checked together. The expected texts
 * fix this formatter's own choices, such as exponents of three digits, and the standard printf may
 * write some of them differently. The last tests pass formats and arguments that do not belong
 * together, which must still give a text.
 */
#include "library/text/FormatText.h"
#include "library/text/FormatByCode.h"

#include <cfloat>
#include <cmath>
#include <gtest/gtest.h>

namespace ReRuv {
namespace {

struct Case {
    const char* format;
    FormatArgument argument;
    const char* expected;
};

TEST(FormatText, WritesEveryConversion) {
    // The argument's type counts as well as the conversion: %x writes 16 digits for an int64_t,
    // while %u takes the int -1 as 32 bits, and %hd cuts 65535 to 16 bits, which gives -1. A
    // precision switches off filling with zeros, so %08.3d pads 007 with spaces.
    const Case cases[] = {
        {"%5d", 42, "   42"},
        {"%-5d|", 42, "42   |"},
        {"%05d", -42, "-0042"},
        {"%+d", 5, "+5"},
        {"% d", 5, " 5"},
        {"%.3d", 7, "007"},
        {"%.0d", 0, "0"},
        {"%08.3d", 7, "     007"},
        {"%#x", 255, "0xff"},
        {"%#X", 255, "0XFF"},
        {"%#o", 8, "010"},
        {"%u", -1, "4294967295"},
        {"%x", int64_t(-1), "ffffffffffffffff"},
        {"%hd", 65535, "-1"},
        {"%I64d", int64_t(-9999999999), "-9999999999"},
        {"%ld", int64_t(9999999999), "9999999999"},
        {"%d", INT32_MIN, "-2147483648"},
        {"%p", reinterpret_cast<const void*>(0xABC), "00000ABC"},
        {"%c", 'A', "A"},
        {"%3c|", 0x3042, "  あ|"},
        {"%-4s|", "ab", "ab  |"},
        {"%.2s", "abc", "ab"},
        {"%s", static_cast<const char*>(nullptr), ""},
        {"%.2i", 7, "07"},
        {"%010.2f", -3.14159, "-000003.14"},
        {"%f", 1.5, "1.500000"},
        {"%.3g", 0.5, "0.5"},
    };
    for (const Case& test : cases)
        EXPECT_EQ(FormatText(test.format, test.argument), test.expected) << test.format;
    // The star takes 4 as the width before 7 is taken as the number, which gives three spaces and
    // the 7.
    EXPECT_EQ(FormatText("%s %*d%%", std::string("n"), 4, 7), "n    7%");
}

TEST(FormatText, WritesRealNumbersItsOwnWay) {
    // Exact halves are rounded down, so 1.5 gives 1 but 1.51 gives 2. NAN and INFINITY are rounded
    // as if their letters were digits: at three places #QNAN becomes #QO, and at two places #INF
    // becomes #J. For %.1a, 0.999 is 1.998 times 2 to the power of -1, so rounding carries into
    // the exponent and gives 0x1.0p+0.
    const Case cases[] = {
        {"%.0f", 1.5, "1"},
        {"%.0f", 1.51, "2"},
        {"%-5.1f|", 2.25, "2.2  |"},
        {"%.2f", 9.999, "10.00"},
        {"%.2f", 0.12, "0.12"},
        {"%#.0f", 3.0, "3."},
        {"%f", -0.0, "0.000000"},
        {"%e", 12345.678, "1.234568e+004"},
        {"%e", 0.0, "0.000000e+000"},
        {"%E", 1e-10, "1.000000E-010"},
        {"%.1e", 9.99, "1.0e+001"},
        {"%.2e", DBL_MAX, "1.79e+308"},
        {"%g", 100000.0, "100000"},
        {"%g", 1e6, "1e+006"},
        {"%g", 0.0001, "0.0001"},
        {"%G", 0.000015, "1.5E-005"},
        {"%#g", 1.0, "1.00000"},
        {"%g", 0.0, "0"},
        {"%a", 1.0, "0x1.000000p+0"},
        {"%A", 255.0, "0x1.FE0000P+7"},
        {"%.0a", 1.5, "0x1p+0"},
        {"%.1a", 0.999, "0x1.0p+0"},
        {"%+f", NAN, "+1.#QNAN0"},
        {"%.3f", NAN, "1.#QO"},
        {"%e", NAN, "1.#QNAN0e+000"},
        {"%f", -INFINITY, "-1.#INF00"},
        {"%.2f", INFINITY, "1.#J"},
        {"%g", INFINITY, "1.#INF"},
        {"%a", INFINITY, "0x1.#INF00p+0"},
    };
    for (const Case& test : cases)
        EXPECT_EQ(FormatText(test.format, test.argument), test.expected) << test.format;
}

TEST(FormatText, WritesOtherEncodingsAndKeepsToASize) {
    EXPECT_EQ(FormatStringByCode(ShiftJis, 99, "\x82\xA0%S%s", u"い", "う"), "\x82\xA0\x82\xA2\x82\xA4");
    // The size is in units and includes the terminator, so 3 leaves room for two digits.
    EXPECT_EQ(FormatStringByCode(Utf16Be, 3, {"\0%\0d", 4}, 1234), std::string({0, '1', 0, '2'}));
    // Three bytes are left for text. After the a, the three bytes of あ no longer fit, so the
    // character is left out whole, and b does not move up into its place.
    EXPECT_EQ(FormatStringByCode(Utf8, 4, "a%sb", "あ"), "a");
    EXPECT_EQ(FormatStringByCode(Utf8, 0, "a"), "");
}

TEST(FormatText, CountsWidthsAndPrecisionsInUnitsOfTheResult) {
    // The character あ takes one unit in UTF-16 and UTF-32, two in Shift JIS and three in UTF-8, so
    // %4s adds two spaces in Shift JIS but one in UTF-8. The number behind it shows that the next
    // argument is still found.
    const struct {
        int codeFormat;
        const char* format;
        const char* text;
        const char* expected;
    } cases[] = {
        {Utf16Le, "%.1s|%d", "あい", "あ|5"},  {Utf16Le, "%3s|%2d", "あ", "  あ| 5"},
        {Utf32Be, "%-3s|%d", "あ", "あ  |5"},  {ShiftJis, "%4s|%d", "あ", "  あ|5"},
        {ShiftJis, "%.2s|%d", "あい", "あ|5"}, {Utf8, "%4s|%d", "あ", " あ|5"},
    };
    for (const auto& test : cases) {
        const auto coded = [&](const char* text) {
            return ConvertStringCharCode(text, Utf8, test.codeFormat);
        };
        EXPECT_EQ(FormatStringByCode(test.codeFormat, 99, coded(test.format), test.text, 5),
                  coded(test.expected))
            << test.codeFormat << test.format;
    }
    EXPECT_EQ(FormatStringByCode(ShiftJis, 99, "%.1s", "あ"), "\x82"); // this can cut a character
}

TEST(FormatText, WritesWhatMakesNoSenseAsText) {
    // The percent sign and what was read up to the stranger are dropped, and the rest is written
    // as text. %n writes nothing and takes no argument, so the 3 is left for %d.
    const Case cases[] = {
        {"%y", 1, "y"},   {"%5 d", 1, " d"}, {"%Zd", 1, "d"}, {"%Lf", 1, "Lf"},
        {"50%", 1, "50"}, {"%l5d", 1, "5d"}, {"a%", 1, "a"},  {"%n%d", 3, "3"},
    };
    for (const Case& test : cases)
        EXPECT_EQ(FormatText(test.format, test.argument), test.expected) << test.format;
}

// Translated texts may name more, fewer or other arguments than their callers give.
TEST(FormatText, SurvivesArgumentsThatDoNotFit) {
    // A text given to %d counts as 0, and so does the argument that is missing for %s.
    EXPECT_EQ(FormatText("%d %s", "text"), "0 0");
    EXPECT_EQ(FormatText("%s", 12), "12");
    // Width and precision are limited to 65535. The second result is longer by the two characters
    // "0.".
    EXPECT_EQ(FormatText("%999999999d", 1).size(), 65535u);
    EXPECT_EQ(FormatText("%.999999999f", 0.0).size(), 65537u);
    EXPECT_EQ(FormatText("%d", std::nan("")), FormatText("%d", INT32_MIN));
}

} // namespace
} // namespace ReRuv
