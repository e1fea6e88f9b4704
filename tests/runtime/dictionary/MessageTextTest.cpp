#include "runtime/dictionary/MessageText.h"

#include <gtest/gtest.h>

#include <regex>
#include <set>

using namespace Tarnel;

namespace {

// The placeholders of a format, one after another. "% d" and "% s" count as "%d" and "%s"; a sign that begins
// no placeholder stays as "%".
std::string Placeholders(const std::string& format) {
    static const std::regex placeholder("%( ?)((?:\\d*(?:\\.\\d+)?(?:I64)?[dis])?)");
    std::string found;
    for (std::sregex_iterator match(format.begin(), format.end(), placeholder), end; match != end; ++match)
        found += "%" + match->str(2);
    return found;
}

TEST(MessageTable, EnglishTextsTakeTheArgumentsOfTheirKeys) {
    std::set<std::string> keys;
    for (const MessageRow& row : MessageTable) {
        EXPECT_TRUE(keys.insert(row.japanese).second) << "stands twice: " << row.japanese;
        if (row.english == std::string("File Read Error")) continue; // leaves out all of its arguments
        EXPECT_EQ(Placeholders(row.japanese), Placeholders(row.english)) << row.japanese;
    }
}

TEST(GetMessageText, FollowsTheLanguage) {
    const struct {
        int language;
        std::string_view plain, withLineFeed;
    } cases[] = {
        {0, "エラー", "Main 初期化開始\n"},
        {1, "Error", "Main Initializing System\n"},
        {2, "<ERROR STRING>", "<ERROR STRING>"},
    };
    const int before = languageIndex;
    for (const auto& expected : cases) {
        languageIndex = expected.language;
        EXPECT_EQ(GetMessageText("エラー"), expected.plain);
        EXPECT_EQ(GetMessageText("Main 初期化開始\n"), expected.withLineFeed);
    }
    languageIndex = before;
}

} // namespace
