/*
 * Checks how message text is turned into control records, turned back into codes, brought up to
 * date from old saves and measured in columns. The Compiler tests share a fixture that writes and
 * loads a small game, so that codes naming a variable or a database cell have known values to
 * fetch. Tables of written text and expected bytes go through Compile. Mistakes collect as reports
 * in the fixture's game, so a test that counts them depends on what ran before. The CompiledText
 * tests need no game and hand their bytes straight to the functions.
 */
#include "runtime/base/ControlCodes.h"
#include "runtime/data/Database.h"
#include "runtime/data/VariableStore.h"
#include "runtime/presentation/message/MessageCompiler.h"
#include "runtime/presentation/state/SystemState.h"
#include "tests/support/TestGame.h"

#include <gtest/gtest.h>

using namespace Tarnel;
using namespace Authoring;
using namespace TestSupport;

namespace {

// V + n is the number of the variable read by \v[n], S + n that of \s[n]. The next block lies
// 100'000 higher, so \v1[3] reads V + 100'003.
constexpr int V = 2'000'000, S = 3'000'000, FaceNumber = 9'000'000;

struct Compiler : testing::Test {
    TestGame run;

    Compiler() {
        GameWriter writer;
        writer.user = {{"Items",
                        {{"Price", 0}, {"Text", ""}},
                        {{"Potion", {50, "Heals"}}, {"\\c[1]Gem", {900, "\\v[1]"}}}}};
        EXPECT_TRUE(run.Write(writer));
        run.game.basicData = writer.basicData;
        LoadDatabases();
        run.game.variables.Reset();
        // Sets 0 to 7, so event 7, which Compile names, has the last one.
        run.game.variables.commonSelfInts.assign(8, std::vector<int32_t>(100));
        run.game.variables.commonSelfStrings.assign(8, std::vector<std::string>(5));
        VariableStore& variables = run.game.variables;
        variables.SetIntVariable(V + 1, -7);
        variables.SetIntVariable(V + 5, 12);
        variables.SetIntVariable(V + 12, 34);
        variables.SetIntVariable(V + 100'003, 56);
        variables.SetStringVariable(S + 3, "\\c[2]");
        // The variables of common event 7 start at 15'000'000 + 7 * 100. This one is \cself[2],
        // and the next line sets the text \cself[5].
        variables.SetIntVariable(15'000'702, 8);
        variables.SetStringVariable(15'000'705, "own");
    }

    static std::string Compile(std::string text, MessageMode mode = MessageMode::Full) {
        return MessageTextCompiler(std::move(text), {.mapEvent = -1, .commonEvent = 7, .map = 0}, mode);
    }
};

// The byte strings below are split before letters such as c or b, as a hex escape takes in every
// hex digit that follows it.
struct Case {
    std::string written, compiled;
};

} // namespace

// A record is 01, a length that counts itself and all after it, the code and its value. Values are
// written in base 64 with 0x0E added to each digit: \isize[200] is 3 * 64 + 8, hence 0E 11 16.
// Codes that take negative numbers are shifted first: \mx adds 5000, so 38 becomes 78 * 64 + 46,
// or 5C 3C. The numbers out of range in this table are clamped without a report.
TEST_F(Compiler, ReplacesEveryFormattingCode) {
    // Saves and string variables hold these bytes, so they must never change.
    const Case cases[] = {
        {"\\\\c[3]", "\x01\x02\x01"
                     "c[3]"},
        {"a\\qb", "a\x01\x02\x01qb"},
        {"end\\", "end\x01\x02\x01"},
        {"\\Ax", "\\Ax"},
        {"a\r\nb", "a\nb"},
        {"\\c[2]", "\x01\x06\x02\x0E\x0E\x10\x01"},
        {"\\c[-5]", "\x01\x06\x02\x0E\x0E\x0E\x01"},
        {"\\f[30]", "\x01\x05\x03\x0E\x2C\x01"},
        {"\\f[1]", "\x01\x05\x03\x0E\x10\x01"},
        {"\\m[99999]", "\x01\x05\x04\x18\x0E\x01"}, // as wide as the screen
        {"\\-[-3]", "\x01\x03\x07\x75"},
        {"\\-[150]", "\x01\x03\x07\xDC"},
        {"\\font[2]", "\x01\x04\x11\x10\x01"},
        {"\\sp[0]", "\x01\x06\x0C\x1D\x4D\x4D\x01"},
        {"\\sp[70000]", "\x01\x06\x0C\x1C\x37\x2E\x01"},
        {"\\space[-1000]", "\x01\x04\x12\x0E\x0E"},
        {"\\i[64]", "\x01\x05\x16\x0E\x0F\x0E"},
        {"\\iS[1]", "\x01\x05\x1F\x0E\x0E\x0F"},
        {"\\isize[200]", "\x01\x05\x25\x0E\x11\x16"},
        {"\\cE[-1]", "\x01\x05\x21\x0E\x0E\x0E"},
        {"\\cS[0]", "\x01\x05\x24\x0E\x0E\x0F"},
        {"\\wE[9]", "\x01\x05\x23\x0E\x13\x01"},
        {"\\mx[38]", "\x01\x05\x18\x5C\x3C\x01"},
        {"\\my[-9000]", "\x01\x05\x19\x0E\x0E\x01"},
        {"\\ax[9000]", "\x01\x05\x1D\xAA\x1E\x01"},
        {"\\ay[0]", "\x01\x05\x1E\x5C\x16\x01"},
        {"\\bx[0]", "\x01\x05\x26\x5C\x16\x01"},
        {"\\f+[0]", "\x01\x05\x27\x5C\x16\x01"},
        {"\\E\\N", "\x01\x02\x05\x01\x02\x06"},
        {"\\>\\<\\.\\!\\^", "\x01\x02\x20\x01\x02\x0B\x01\x02\x0E\x01\x02\x0F\x01\x02\x10"},
        {"\\A+\\A-\\sh+\\sh-", "\x01\x02\x1A\x01\x02\x1B\x01\x02\x28\x01\x02\x29"},
        {"<L><C><R><X>", "\x01\x02\x13\x01\x02\x14\x01\x02\x15<X>"},
        {"\\<L>", "\x01\x02\x0BL>"},
        {"\\r[a,b]", "\x01\x02\x09"
                     "a,b]"},
        {"\\img[a\\b.png]\\imgS[", "\x01\x02\x17"
                                   "a\\b.png]\x01\x02\x22"},
    };
    for (const auto& [written, compiled] : cases) {
        EXPECT_EQ(Compile(written), compiled) << written;
        // A second pass must change nothing: the c[3] left behind a backslash record, for one,
        // must not be read as a colour.
        EXPECT_EQ(Compile(compiled), compiled) << "compiled text must stay as it is: " << written;
    }
    EXPECT_TRUE(run.reports.empty());
}

TEST_F(Compiler, AndItsInverseAgreeOnCodesWithoutANumber) {
    const std::string text = R"(\E\N\r[a,b]\<\>\.\!<L><C><R>\A+\A-\img[a]\imgS[b]\sh+\sh-)";
    const std::string compiled = MessageTextCompiler(text, {}, MessageMode::Full);
    EXPECT_EQ(compiled.find_first_of("\\<"), std::string::npos);
    EXPECT_EQ(DecompileMessageText(compiled), text);
}

// Inner codes go first: \v[\v[5]] becomes \v[12] and then 34. What comes from the database is
// compiled in turn, so the name of Gem arrives with a colour record.
TEST_F(Compiler, ReplacesValues) {
    const Case cases[] = {
        {"\\v[1] and \\v1[3]", "-7 and 56"},
        {"\\v[\\v[5]]", "34"},
        {"\\s[3]", "\\c[2]"},
        {"\\cself[2]\\cself[5]", "8own"},
        {"\\self[1]", "0"}, // no map event runs
        {"\\udb[0:0:0] \\udb[0:0:1]: \\udb[0]", "50 Heals: Items"},
        {"\\udb[0:0] a:b", "Potion a:b"},
        {"\\udb[0:1:1]", "-7"}, // authors write codes into databases, too
        {"\\udb[0:1]\\s[3]", "\x01\x06\x02\x0E\x0E\x0F\x01Gem\x01\x06\x02\x0E\x0E\x10\x01"},
        {"\\pic[3]", "<<NotFound>>"},
        {"begun: \\v[", "begun: \\v["}, // a script adds the number later
    };
    for (const auto& [written, compiled] : cases) EXPECT_EQ(Compile(written), compiled) << written;
    // ValuesOnly puts 12 in place of \v[5] and leaves the rest alone, even the lone carriage
    // return and \pic[1].
    EXPECT_EQ(Compile("a\\b\\\\\\c[1]<C>\r\\v[5]\\pic[1]", MessageMode::ValuesOnly),
              "a\\b\\\\\\c[1]<C>\r12\\pic[1]");
    EXPECT_TRUE(run.reports.empty());
}

TEST_F(Compiler, TakesHeaderAndFrameOfMessages) {
    run.game.state.messagePrefix = "\\E";
    run.game.state.messageSuffix = "!";
    const auto header = [&](const char* text) {
        // Compiled in a statement of its own, as the arguments of one call may be evaluated in
        // either order and the face number must be read afterwards.
        const std::string compiled = Compile(text, MessageMode::Message);
        return std::pair(compiled, run.game.variables.GetIntVariable(FaceNumber));
    };
    // These checks build on one another: 12 stays in the variable through the next two texts,
    // since neither starts with a finished header.
    EXPECT_EQ(header("@12\r\nHello"), std::pair(std::string("\x01\x02\x05Hello!"), 12));
    EXPECT_EQ(header("@13"), std::pair(std::string("\x01\x02\x05!"), 12))
        << "a header without an end must take the whole text";
    EXPECT_EQ(header("no @1\n"), std::pair(std::string("\x01\x02\x05no @1\n!"), 12));
    EXPECT_TRUE(run.reports.empty());
    EXPECT_EQ(header("@1234567890\nx").second, 0);
    EXPECT_EQ(run.reports.size(), 1u);
}

// A missing bracket does not lose the number: \v[5 still gives 12, and [5 stays behind as text.
// The number 10000 is clamped to 9999, which is 2 * 64 * 64 + 28 * 64 + 15.
TEST_F(Compiler, ReportsMistakesAndGoesOn) {
    const Case cases[] = {
        {"\\c[3", "\x01\x06\x02\x0E\x0E\x11\x01[3"},
        {"\\v[5", "12[5"},
        {"\\udb[0:0", "\\udb[0:0"},
        {"\\c[10000]", "\x01\x06\x02\x10\x2A\x1D\x01"},
        {"\\font[-14]", "\x01\x04\x11\x0E\x01"},
    };
    for (const auto& [written, compiled] : cases) {
        run.reports.clear();
        EXPECT_EQ(Compile(written), compiled) << written;
        EXPECT_EQ(run.reports.size(), 1u) << written;
    }
}

TEST(CompiledText, TurnsBackIntoCodes) {
    const Case cases[] = {
        {"\x01\x02\x01"
         "BGM\\a",
         "\\BGM\\a"},
        {"\x01\x02\x15\x01\x02\x17"
         "a]\x01\x02\x28",
         "<R>\\img[a]\\sh+"},
        {"a\x01\x05\x03\x0E\x2C\x01"
         "b\x01\x05\x16\x0E\x0E\x0F"
         "c",
         "abc"},
        {"\x01\x06\x02\x0E\x0E\x10\x01", "\x01\x06\x02\x0E\x0E\x10\x01"}, // other lengths stay
        {"\x01\x02\x10", "\x01\x02\x10"},
        {"cut\x01\x05", "cut\x01\x05"},
    };
    for (const auto& [compiled, written] : cases) EXPECT_EQ(DecompileMessageText(compiled), written);
    EXPECT_EQ(DecompileMessageTextOneLine("a\n\x01\x02\x01"
                                          "b"),
              "a\\n\\b");
    // Only the backslash record changes here; the record of \E stays as bytes.
    EXPECT_EQ(LiteralBackslashCodesToText("a\x01\x02\x01"
                                          "b\\\x01\x02\x05"),
              "a\\b\\\x01\x02\x05");
}

// In old texts the byte after 01 is the code, in new ones the length, so 01 02 opens a colour in
// the first and a two-byte record in the second. The length follows from the code alone: a colour
// cut off after one digit still gets 06.
TEST(CompiledText, OfOldSavesGetsItsLengths) {
    const Case cases[] = {
        {"\x01\x02\x0E\x0E\x10\x01x", "\x01\x06\x02\x0E\x0E\x10\x01x"},
        {"\x01\x05\x01\x01"
         "a\x01\x08",
         "\x01\x02\x05\x01\x02\x01"
         "a\x01\x08"},
        {"\x01\x18\x5C\x3C\x01\x01\x20", "\x01\x05\x18\x5C\x3C\x01\x01\x02\x20"},
        {"plain", "plain"},
        {"\x01\x02\x0E", "\x01\x06\x02\x0E"}, // cut off
    };
    for (const auto& [old, upgraded] : cases) EXPECT_EQ(UpgradeMessageCodes(old), upgraded);
}

// A line break and a stray UTF-8 continuation byte such as 80 take no column.
TEST(CompiledText, WidthCountsHalfWidthColumns) {
    const std::pair<const char*, int> cases[] = {{"ABC", 3}, {"ｱｲ", 2}, {"アイ", 4},  {"例", 2},
                                                 {"\nA", 1}, {"é😀", 4}, {"\x80z", 1}, {"", 0}};
    for (const auto& [text, columns] : cases) EXPECT_EQ(Utf8DisplayWidth(text), columns) << text;
}
