/*
 * Checks the conversions between code pages, UTF-8 and UTF-16 in both directions, including text
 * that is damaged or can't be expressed in the target.
 */
#include "platform/system/CodePages.h"

#include <gtest/gtest.h>

namespace Platform {
namespace {

TEST(CodePages, ReadWhatGamesHold) {
    const struct {
        int page;
        std::string bytes;
        const char* text;
    } cases[] = {
        {932, "\x83\x65\x83\x58\x83\x67 a\\", "テスト a\\"}, // the backslash must stay one
        {932, "\x81\x60\xB1", "～ｱ"},
        {932, "\x83", "・"}, // the text ends in the middle of a character
        {936, "\xC4\xE3\xBA\xC3", "你好"},
        {949, "\xB0\xA1", "가"},
        {950, "\xA7\x41", "你"},
        {1252, "\x80\xE9", "€é"},
        {0, "海", "海"},
    };
    for (const auto& test : cases) {
        EXPECT_EQ(CodePageToUtf8(test.bytes, test.page), test.text) << test.page;
        // The replacement character can't turn back into the lone lead byte, so this row goes one
        // way only.
        if (test.bytes == "\x83") continue;
        EXPECT_EQ(Utf8ToCodePage(test.text, test.page), test.bytes) << test.page;
    }
    // The note takes four bytes in UTF-8 but becomes a single question mark.
    EXPECT_EQ(Utf8ToCodePage("a🎵b", 932), "a?b");
}

TEST(CodePages, BrokenUnicodeIsReplacedNeverRefused) {
    EXPECT_EQ(Utf16ToUtf8(Utf8ToUtf16("a\xC3(🎵\xE3\x81")), "a\uFFFD(🎵\uFFFD\uFFFD");
    // In order: an overlong zero, a surrogate, a value above U+10FFFF and a character that is cut
    // off.
    for (const char* bad : {"\xC0\x80", "\xED\xA0\x80", "\xF5\x80\x80\x80", "\xE3\x81"})
        EXPECT_FALSE(IsWellFormedUtf8(bad));
    EXPECT_TRUE(IsWellFormedUtf8("海と🎵"));
}

} // namespace
} // namespace Platform
