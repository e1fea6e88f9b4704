/*
 * Tests what commands do to variables, texts and the database, in part with tables that list
 * operands and expected results. Starting values are put straight into the game's data,
 * ScriptRunner runs a short list of commands, and the test then reads variables, cells and error
 * reports. The database tests begin with one type of two entries, built by their fixture. Where a
 * loop there changes cells, the next pass starts from what the last one left.
 */
#include "runtime/data/Database.h"
#include "runtime/data/DatabaseNames.h"
#include "runtime/interpreter/Arithmetic.h"
#include "tests/runtime/interpreter/ScriptRunner.h"

namespace Tarnel {
namespace {

using namespace Authoring;
using namespace TestSupport;

// Options of the command that calculates with variables.
enum : int32_t {
    // Limited holds a result at 999'999 instead of LargestResult. The plain 12 in the cases below
    // is two more bits: 4 takes the left number as it stands and 8 the right one, even if it looks
    // like an address.
    Limited = 1,
    Real = 2,
    IndirectTarget = 16,
    IndirectLeft = 32,
    IndirectRight = 64,
    Range = 0x10000,
    Minus = 1 << 12,
    Times = 2 << 12,
    Through = 3 << 12,
    Rest = 4 << 12,
    Random = 6 << 12,
    // Bits 8 to 11 hold the assignment, which joins the old value with the result of the
    // calculation in the bits from 12 up.
    Plus = 1 << 8,
    Multiplied = 3 << 8,
    Divided = 4 << 8,
    Absolute = 8 << 8,
    Angle = 9 << 8,
    Sine = 10 << 8,
    Cosine = 11 << 8
};

TEST(Variables, AreCalculatedAsInTheEditorsTable) {
    // The calculation comes first and drops the fraction unless Real is set: 7 through 2 gives 3
    // and 10 times that 30, while 3.5 gives 35. Dividing 7 by zero leaves 7 with a rest of 0, and
    // an assignment that divides by 3 - 3 keeps the 10. Angles are tenths of a degree and sines
    // thousandths, so 1500 means 150 degrees and gives 500.
    const struct {
        int32_t before, left, right, options, after;
    } cases[] = {
        {0, 7, 0, Through, 7},
        {0, 7, 0, Rest, 0},
        {0, 1'500'000'000, 1'500'000'000, 12, LargestResult},
        {0, 1'500'000'000, 1'500'000'000, Limited | 12, 999'999},
        {0, INT32_MIN, -1, Through | 12, INT32_MIN}, // 2^31 wraps
        {0, 0, 1, Angle, 900},
        {0, -1, 0, Angle, 1800},
        {0, 1, 0, Angle, 0},
        {0, 900, 0, Sine, 1000},
        {0, 900, 0, Cosine, 0},
        {0, 1500, 0, Sine, 500},
        {10, 7, 2, Multiplied | Through, 30},
        {10, 7, 2, Multiplied | Through | Real, 35},
        {10, 3, 3, Divided | Minus, 10},
        {10, 3, 8, Absolute | Minus, 5},
        {-7, 2, 0, 5 << 8, -1},
        {5, 9, 12, 6 << 8 | 5 << 12, 8},
    };
    ScriptRunner game;
    for (const auto& test : cases) {
        Game().variables.SetIntVariable(V(1), test.before);
        game.Run({Command(0, {121, V(1), test.left, test.right, test.options})});
        EXPECT_EQ(game[V(1)], test.after) << test.left << " " << test.right << " " << test.options;
    }
    // The bounds may come in either order, here 10 before 5.
    for (int i = 0; i < 50; ++i) {
        game.Run({Command(0, {121, V(1), 10, 5, Random})});
        EXPECT_TRUE(game[V(1)] >= 5 && game[V(1)] <= 10);
    }
    EXPECT_TRUE(game.errors.empty());
}

TEST(Variables, AreReachedThroughOthersAndInRanges) {
    ScriptRunner game;
    game.Run({Set(0, V(1), V(5)), Set(0, V(5), 7), Set(0, V(2), V(6)), Set(0, V(6), 30),
              Command(0, {121, V(1), V(2), 1, 12}), // V1 and V2 hold addresses of variables now
              Command(0, {121, V(1), V(5), 0, 4})});
    EXPECT_EQ(game[V(1)], V(5));
    // The first command puts the address of variable 6 into variable 2, and variable 1 already
    // holds that of variable 5. So the second adds 30 to the 7 in variable 5.
    game.Run({Command(0, {121, V(2), V(6), 0, 4}),
              Command(0, {121, V(1), V(2), 0, IndirectTarget | IndirectLeft | Plus})});
    EXPECT_EQ(game[V(5)], 37);
    // The last operand counts the variables after the first, so 2 covers three: 10 to 12, then 11
    // to 13. The two in the middle get both sums.
    game.Run(
        {Command(0, {121, V(10), 4, 0, Range | Plus, 2}), Command(0, {121, V(11), 4, 0, Range | Plus, 2})});
    EXPECT_EQ(std::vector({game[V(10)], game[V(11)], game[V(12)], game[V(13)]}), std::vector({4, 8, 8, 4}));
    // 500 is not the address of a variable, so the command is reported and changes nothing.
    game.Run({Set(0, V(1), 500), Command(0, {121, V(1), 1, 0, IndirectTarget})});
    EXPECT_EQ(game.errors.size(), 1u);
    EXPECT_EQ(game[V(1)], 500);
}

TEST(Variables, JoinTextsToo) {
    ScriptRunner game;
    Game().variables.SetStringVariable(S(1), "a\\v[2]");
    // Variable 1 gets the address of string 3 for the last command. Joining fills in \v[2], so
    // string 2 becomes a5a5 and is then added to itself.
    game.Run({Set(0, V(2), 5), Command(0, {121, V(1), S(3), 0, 4}), Command(0, {121, S(2), S(1), S(1), 0}),
              Command(0, {121, S(2), S(2), V(2), Plus}), Command(0, {121, V(1), S(1), 0, IndirectTarget})});
    EXPECT_EQ(game.Text(S(2)), "a5a5a5a5") << "a number must not be joined to a text";
    EXPECT_EQ(game.Text(S(3)), "a5");
    game.Run({Set(0, S(3), 7)});
    EXPECT_EQ(game.errors.size(), 1u);
    EXPECT_EQ(game.Text(S(3)), "a5");
}

TEST(Strings, AreCutJoinedAndSearched) {
    enum : int32_t { Written = 0, FromVariable = 1 };
    // `rest` is what the source holds afterwards, as some options cut off the part they hand over.
    // When XY is removed, aXXXYYYYb shrinks to aXXYYYb, aXYYb and aYb. Replacing doesn't search
    // its own output again, so aaa becomes six letters and no more.
    const struct {
        std::string target, source;
        int32_t options;
        std::string argument, after, rest;
    } cases[] = {
        {"old", "new", 0, "", "new", "new"},
        {"old", "new", 0x100, "", "oldnew", "new"},
        {"", "a\r\nb\nc", 0x200, "", "a", "a\r\nb\nc"},
        {"", "a\r\nb\nc", 0x300, "", "a", "b\nc"},
        {"", "あいう", 0x400, "", "あ", "いう"},
        {"", "", 0x400, "", "", ""},
        {"", "あいう", 0x40100, "", "う", "あい"},
        {"aXbXc", "X", 0x800, "", "abc", "X"},
        {"aXXXYYYYbXY", "XY", 0x800, "", "aYb", "XY"}, // also removes a word that the removal has joined
        {"\x01\x03YXXYY", "XY", 0x800, "", "\x01\x03YXY", "XY"}, // control sequences stay whole
        {"aaa", "a", 0x900, "aa", "aaaaaa", "a"},
        {"key=value", "=", 0xA00, "", "key", "="},
        {"key=value", "=", 0xB00, "", "value", "="},
        {"abc", "x", 0xA00, "", "<<NotFound>>", "x"},
        {"",
         "\x01\x02\x05"
         "a",
         0x400, "", "\x01\x02\x05", "a"}, // a control sequence counts as one character
    };
    ScriptRunner game;
    for (const auto& test : cases) {
        Game().variables.SetStringVariable(S(1), test.target);
        Game().variables.SetStringVariable(S(2), test.source);
        game.Run({Command(0, {122, S(1), test.options | FromVariable, S(2)}, {"", test.argument})});
        EXPECT_EQ(game.Text(S(1)), test.after) << test.options;
        EXPECT_EQ(game.Text(S(2)), test.rest) << test.options;
    }
    game.Run({Command(0, {122, V(1), 0, 0}, {"12abc"})});
    EXPECT_EQ(game[V(1)], 12);
}

struct DatabaseCommands : testing::Test {
    // ByName is three bits, one each for the type, the entry and the item, whose names stand in
    // texts 1 to 3.
    enum : int32_t { Read = 1 << 12, Text = 2, ByName = 0x70000 };
    ScriptRunner game;

    DatabaseCommands() {
        Database& database = Game().changeableDatabase;
        // Item codes from 1000 point to an entry's numbers and 2000 to its text. The cells lie
        // entry by entry, so `ints` holds price 1 and power 2 for the Sword, then 3 and 4 for the
        // Shield.
        database.types = {{.itemCodes = {1000, 2000, 1001}, .dataCount = 2, .strings = {"a", "b"}}};
        database.types[0].intCount = 2;
        database.types[0].stringCount = 1;
        database.types[0].ints = {1, 2, 3, 4};
        database.definitions = {{.name = "Items",
                                 .dataNames = {"Sword", "Shield"},
                                 .itemNames = {"Price", "Name", "Power\\d[10]"},
                                 .itemDefaults = {100, 0, 7}}};
        IndexDatabaseNames();
        Game().databaseNames.changeableDataCounts = {2};
    }

    static const std::vector<int32_t>& Cells() { return Game().changeableDatabase.types[0].ints; }
};

// Runs the same script twice: at first plain, then as a common event, where simple commands are prepared.
TEST_F(DatabaseCommands, ReadAndWriteByNumberAndName) {
    // The second pass works on the database that the first has changed. The Shield's price goes
    // from 3 to 8 and then 13, and the count read before the write to entry 4 is first 2, then 5.
    for (bool prepared : {false, true}) {
        ScriptRunner* runner = &game;
        // In a read, entry -1 gives the number of entries and item -1 that of the items. -3 gives
        // a name, or the number that belongs to a name given in the texts.
        const SharedCommands script = Script({
            Command(0, {250, 0, 1, 2, Read, V(1)}),
            Command(0, {250, 0, 1, 0, 1 << 4, 5}), // the second entry's price grows by 5
            Command(0, {250, 0, 0, 0, Read | ByName, V(2)}, {"", "Items", "Shield", "Price"}),
            Command(0, {250, 0, 0, 1, Text}, {"changed"}),
            Command(0, {250, 0, 0, 1, Read, S(1)}),
            Command(0, {250, 0, -1, 0, Read, V(3)}),
            Command(0, {250, 0, 0, -1, Read, V(4)}),
            Command(0, {250, 0, -3, 2, Read, S(2)}),
            Command(0, {250, 0, 0, -3, Read | ByName, V(5)}, {"", "Items", "Shield", "Price"}),
            Command(0, {250, 0, 4, 2, 0, 50}), // creates an entry; those before it get the defaults
            Command(0, {250, 0, 3, 0, Read, V(6)}),
        });
        if (prepared) Game().commonEvents.events[0].commands = script;
        StartInterpreter(Game().interpreter, script, -1, 0);
        runner->Frames();
        EXPECT_EQ(game[V(1)], 4);
        EXPECT_EQ(game[V(2)], prepared ? 13 : 8);
        EXPECT_EQ(game.Text(S(1)), "changed");
        EXPECT_EQ(game[V(3)], prepared ? 5 : 2);
        EXPECT_EQ(game[V(4)], 3);
        EXPECT_EQ(game.Text(S(2)), "Power12");
        EXPECT_EQ(game[V(5)], 1);
        EXPECT_EQ(game[V(6)], 100);
        EXPECT_EQ(Game().changeableDatabase.GetDatabaseDataCount(0), 5);
    }
    EXPECT_TRUE(game.errors.empty());
}

TEST_F(DatabaseCommands, TellNamesAndTheirNumbers) {
    // The last command adds 5 to item 2 of entry 1 in type 0, which turns 4 into 9.
    game.Run({Command(0, {250, 0, -3, -3, Read, S(1)}), Command(0, {250, 0, 1, -3, Read | 1 << 4, S(1)}),
              Set(0, V(1), 9), Command(0, {250, 0, -3, -3, Read | 1 << 16, V(1)}, {"", "Items", "", ""}),
              Command(0, {250, 0, 0, 1, 1 << 4, S(1)}),
              Command(0, {121, 1'100'000'000, 5, 0, Plus, 0, 1, 2})});
    EXPECT_EQ(game.Text(S(1)), "ItemsShield");
    EXPECT_EQ(game[V(1)], 0);
    EXPECT_EQ(Game().changeableDatabase.types[0].strings[0], "aItemsShield");
    EXPECT_EQ(Cells(), (std::vector{1, 2, 3, 9}));
}

TEST_F(DatabaseCommands, InsertRemoveCopyAndResetEntries) {
    enum : int32_t { Insert = 0, Remove = 1 << 12, Copy = 2 << 12 };
    // Inserting two entries at 1 pushes the Shield from 1 to 3, and removing two at 0 brings it
    // back to 1. Copying onto entry 2, just behind the end, adds that entry. Item -2 resets one
    // entry to the defaults, and entry -2 the whole type, which falls back to two entries.
    const struct {
        std::vector<int32_t> args, cells;
        int32_t shield; // number of the entry "Shield" afterwards
    } steps[] = {
        {{252, 0, 1, 0, Insert, 2}, {1, 2, 100, 7, 100, 7, 3, 4}, 3},
        {{252, 0, 0, 0, Remove, 2}, {100, 7, 3, 4}, 1},
        {{252, 0, 2, 0, Copy, 1}, {100, 7, 3, 4, 3, 4}, 1},
        {{250, 0, 2, -2, 0, 0}, {100, 7, 3, 4, 100, 7}, 1},
        {{250, 0, -2, 0, 0, 0}, {100, 7, 100, 7}, 1},
    };
    for (const auto& [args, cells, shield] : steps) {
        game.Run(
            {Command(0, args), Command(0, {250, 0, 0, -3, Read | 1 << 17, V(1)}, {"", "", "Shield", ""})});
        EXPECT_EQ(Cells(), cells) << testing::PrintToString(args);
        EXPECT_EQ(game[V(1)], shield) << testing::PrintToString(args);
    }
    EXPECT_TRUE(game.errors.empty());
}

TEST_F(DatabaseCommands, OfCommonEventsReadDefaultsBehindTheEndAndGrowToWrite) {
    // Reading entry 3 of two gives the default 7 and must not add entries, so the count is still
    // 2. The write then grows the type to four entries, and the new price is 100 + 7.
    Game().commonEvents.events[0].commands =
        Script({Set(0, V(9), 3), Command(0, {250, 0, V(9), 2, Read, V(1)}),
                Command(0, {250, 0, -1, 0, Read, V(2)}), Command(0, {250, 0, V(9), 0, 1 << 4, V(1)})});
    game.Start();
    game.Frames();
    EXPECT_EQ(game[V(2)], 2);
    EXPECT_EQ(Cells(), (std::vector{1, 2, 3, 4, 100, 7, 107, 7}));
}

TEST_F(DatabaseCommands, LeaveTheSelfVariablesOfTheNewMapAlone) {
    constexpr int32_t EventSelf = 1'000'003, Price = 1'100'000'000;
    Game().map.mapId = 2;
    Game().variables.SetIntVariable(EventSelf, 5);
    // The address means another value on each map, so the 5 belongs to map 2. The script starts on
    // map 1 but runs on map 2, where it must leave that value alone.
    Game().map.mapId = 1;
    StartInterpreter(Game().interpreter, Script({Command(0, {111, 1, Price, 1, 2})}), -1, 0);
    Game().map.mapId = 2; // the script has moved the party
    game.Frames();
    EXPECT_EQ(game[EventSelf], 5);
}

TEST_F(DatabaseCommands, ReportWhatCannotBe) {
    const struct {
        std::vector<int32_t> args;
        std::vector<std::string> texts;
        size_t errors;
    } cases[] = {
        {{250, -1, -1, 0, 0, 5}, {}, 2},
        {{250, 0, 0, 0, Text}, {"text"}, 1},
        {{250, 0, 0, 1, 0, 5}, {}, 1},
        {{250, 0, 0, 0, Read, S(1)}, {}, 1},
        {{250, 0, 0, 0, Read | ByName, V(1)}, {"", "Items", "Bow", "Price"}, 1},
        {{250, 0, 0, 0, Read | ByName, V(1)}, {"", "Spells", "Sword", "Price"}, 1},
        {{250, 0, 0, 0, Read | ByName, V(1)}, {"", "Items", "Sword", "Weight"}, 1},
        {{250, 0, 0, 0, 0, S(1)}, {}, 1},
        {{250, 0, 0, 1, Read, V(1)}, {}, 1},
        {{250, 0, -3, -3, Read, V(1)}, {}, 1},
        {{250, 5, -1, 0, Read, V(1)}, {}, 1},
        {{252, -1, -1, 0, 0, 1}, {}, 2},
        // Must neither write a cell of another type nor allocate that many entries.
        {{250, 0, 999'999, 0, 0, 5}, {}, 1},
        {{252, 0, 0, 0, 1 << 8, 1}, {}, 1},
        {{251, 0, 0, 0, Read, 1}, {"../out.csv"}, 1},
    };
    for (const auto& test : cases) {
        game.errors.clear();
        game.Run({Command(0, test.args, test.texts)});
        EXPECT_EQ(game.errors.size(), test.errors)
            << test.args[0] << " " << test.args[1] << " " << test.args[4];
    }
    // The cases share one database, so a single check at the end shows that none of the refused
    // commands changed a cell.
    EXPECT_EQ(Cells(), (std::vector{1, 2, 3, 4}));
}

} // namespace
} // namespace Tarnel
