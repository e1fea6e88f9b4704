/*
 * Checks the text, id and JSON value types that the Live2D part is built on. Texts are tested for
 * their hash, their use of tracked memory and their conversion to other encodings. Ids are texts
 * kept once in a table, and JSON values must answer questions of a foreign kind with a default or
 * a shared error value. Those shared values have to be created before the JSON test uses them and
 * released at its end.
 */
#include "library/live2d/JsonValues.h"
#include "library/text/CharCodes.h"

#include <gtest/gtest.h>

using namespace ReRuv;

namespace {

TEST(Live2DText, HashesItsBytes) {
    // The hash runs from the last byte to the first, times 31 each step: "ab" is 98 * 31 + 97 =
    // 3135. Bytes count as signed, so 0xFE is -2; 0xFF would be -1 but gives -2 as well.
    const std::pair<const char*, int32_t> cases[] = {{"", 0}, {"ab", 3135}, {"\xFE", -2}, {"\xFF", -2}};
    for (const auto& [text, hash] : cases) EXPECT_EQ(D_csmString(text).Hash(), hash) << text;
    // Equal hashes do not make equal texts; the bytes decide.
    EXPECT_NE(D_csmString("\xFE"), D_csmString("\xFF"));
}

TEST(Live2DText, OnlyLongTextsTakeMemoryAndCopiesHaveTheirOwn) {
    const size_t before = GetTrackedBlockCount();
    const auto blocksOf = [before](size_t length) {
        const std::string letters(length, 'x');
        D_csmString copy;
        copy = D_csmString(letters.c_str());
        const D_csmString second = copy;
        // Clearing one text must leave the other's letters alone.
        copy.Clear();
        EXPECT_EQ(copy.Length(), 0);
        EXPECT_EQ(second.InCharCode(), letters);
        EXPECT_EQ(second.Wide(), std::u16string(length, u'x'));
        // Counted while both texts are still alive, so this is what they hold and not what they
        // leak.
        return GetTrackedBlockCount() - before;
    };
    EXPECT_EQ(blocksOf(62), 0u);
    EXPECT_EQ(blocksOf(63), 2u);
    EXPECT_EQ(blocksOf(126), 2u);
    EXPECT_EQ(blocksOf(127), 3u);
}

TEST(Live2DText, ConvertsAnewAfterAChange) {
    SetCharCodeFormat(ShiftJis);
    D_csmString text = "あ";
    EXPECT_STREQ(text.InCharCode(), "\x82\xA0");
    // The first conversion must not be handed out again once the text has changed.
    text = "い";
    EXPECT_STREQ(text.InCharCode(), "\x82\xA2");
    // The format is shared by the whole library, so it is put back for later tests.
    SetCharCodeFormat(Utf8);
}

TEST(Live2DIds, AreOneTextEach) {
    Live2DIdTable table;
    const D_csmString* eye = table.Register("eye");
    EXPECT_NE(table.Register("mouth"), eye);
    // Equal texts give the same address, so ids can be compared as pointers.
    EXPECT_EQ(table.Register("eye"), eye);
    EXPECT_EQ(table.Count(), 2);
}

TEST(Live2DJson, EachKindAnswersOnlyItsOwnQuestions) {
    Live2D_CreateStaticValues();
    JsonStaticValues& statics = *Live2D_StaticValues();
    D_JsonString word("true");
    const struct {
        D_JsonValue& value;
        const char* text;
        std::string answers;
    } cases[] = {{statics.yes, "true", "bool true static "},
                 {statics.no, "false", "bool static "},
                 {word, "true", "string equal "},
                 {statics.error, "ERROR", "string equal error static "},
                 {statics.null, "D_JsonNullValue", "null static "}};
    for (const auto& [value, text, wanted] : cases) {
        const std::pair<bool, const char*> questions[] = {
            {value.IsBool(), "bool "},
            {value.AsBool(false) && value.EqualsBool(true), "true "},
            {value.IsString(), "string "},
            {value.EqualsChars(text) && value.EqualsString(text), "equal "},
            {value.IsError(), "error "},
            {value.IsNull(), "null "},
            {value.IsStaticValue(), "static "}};
        std::string answers;
        for (const auto& [yes, name] : questions) answers += yes ? name : "";
        EXPECT_EQ(answers, wanted);
        EXPECT_STREQ(value.GetTextChars(), text);
        // A failed lookup gives the shared error object itself, which is why addresses are
        // compared.
        EXPECT_EQ(&value.MemberByKey("key"), &statics.error);
        EXPECT_EQ(&value.MemberByKey(D_csmString("key")), &statics.error);
        EXPECT_TRUE(value.GetKeyList().empty());
        EXPECT_EQ(std::pair(value.AsInt(7), value.AsFloat(8)), std::pair(7, 8.f));
    }

    EXPECT_STREQ(statics.error.GetTextChars(), "ERROR");
    EXPECT_STREQ(word.ElementByIndex(0).GetTextChars(), "D_JsonError:type mismatch");
    Live2D_ReleaseStaticValues();
}

} // namespace
