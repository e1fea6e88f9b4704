#include "library/text/FormatText.h"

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
    EXPECT_EQ(FormatText("%s %*d%%", std::string("n"), 4, 7), "n    7%");
}

TEST(FormatText, WritesWhatMakesNoSenseAsText) {
    const Case cases[] = {
        {"%y", 1, "y"},   {"%5 d", 1, " d"}, {"%Zd", 1, "d"}, {"%Lf", 1, "Lf"},
        {"50%", 1, "50"}, {"%l5d", 1, "5d"}, {"a%", 1, "a"},  {"%n%d", 3, "3"},
    };
    for (const Case& test : cases)
        EXPECT_EQ(FormatText(test.format, test.argument), test.expected) << test.format;
}

// Translated texts may name more, fewer or other arguments than their callers give.
TEST(FormatText, SurvivesArgumentsThatDoNotFit) {
    EXPECT_EQ(FormatText("%d %s", "text"), "0 0");
    EXPECT_EQ(FormatText("%s", 12), "12");
    EXPECT_EQ(FormatText("%999999999d", 1).size(), 65535u);
    EXPECT_EQ(FormatText("%.999999999f", 0.0).size(), 65537u);
    EXPECT_EQ(FormatText("%d", std::nan("")), FormatText("%d", INT32_MIN));
}

} // namespace
} // namespace ReRuv
