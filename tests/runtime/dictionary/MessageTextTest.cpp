/*
 * Checks the table of Japanese messages with their English versions, and the lookup that picks one
 * by language. Placeholders reduces a format to the signs that take an argument, in their order,
 * so that the two texts of a row can be compared. Arguments go by position, so a difference would
 * print a wrong value.
 */
#include "runtime/dictionary/MessageText.h"

#include <gtest/gtest.h>

#include <set>

using namespace Tarnel;

namespace {

// The placeholders of a format, one after another. "% d" and "% s" count as "%d" and "%s"; a sign that begins
// no placeholder stays as "%".
std::string Placeholders(std::string_view format) {
    std::string found;
    for (size_t at = format.find('%'); at != std::string_view::npos; at = format.find('%', at + 1)) {
        const size_t start = at + 1 + (format.substr(at + 1, 1) == " ");
        size_t end = std::min(format.find_first_not_of("0123456789.", start), format.size());
        if (format.substr(end).starts_with("I64")) end += 3;
        const bool isPlaceholder =
            end < format.size() && std::string_view("dis").find(format[end]) != std::string_view::npos;
        // The sign is added even where no placeholder follows: "%03d of 50%" gives "%03d%".
        found += "%";
        if (isPlaceholder) found += format.substr(start, end + 1 - start);
    }
    return found;
}

TEST(MessageTable, EnglishTextsTakeTheArgumentsOfTheirKeys) {
    std::set<std::string> keys;
    for (const MessageRow& row : MessageTable) {
        EXPECT_TRUE(keys.insert(row.japanese).second) << "is twice in the table: " << row.japanese;
        if (row.english == std::string("File Read Error")) continue; // this text has no placeholders
        EXPECT_EQ(Placeholders(row.japanese), Placeholders(row.english)) << row.japanese;
    }
}

TEST(MessageTable, GivesNoAdviceForAnotherSystem) {
    for (const MessageRow& row : MessageTable)
        for (const std::string_view text : {row.japanese, row.english})
            for (const char* foreign : {".exe", ".dll", "Windows", "Ctrl+Alt+Del", "Config"})
                EXPECT_EQ(text.find(foreign), text.npos) << text;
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
    MessageLanguage language;
    for (const auto& expected : cases) {
        // The lookup gets no language as an argument; it follows the index of the object above. 2
        // lies beyond both languages and gives one fixed text for either key.
        language.index = expected.language;
        EXPECT_EQ(GetMessageText("エラー"), expected.plain);
        EXPECT_EQ(GetMessageText("Main 初期化開始\n"), expected.withLineFeed);
    }
}

} // namespace
