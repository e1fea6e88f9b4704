/*
 * Checks that numbers, texts, system values and saves come back as the game's rules demand once
 * they are written through their addresses. The fixture writes a small game, loads it and hands
 * each test the loaded store; the expected limits follow from the sizes written there. The table
 * tests write a row's value, read it back and, for addressed variables, count the reports both
 * accesses raised. Rows share one store or state, so an earlier row can decide what a later one
 * reads.
 */
#include "runtime/base/GameIni.h"
#include "runtime/base/GameRandom.h"
#include "runtime/data/Database.h"
#include "runtime/data/SaveStream.h"
#include "runtime/data/VariableSection.h"
#include "runtime/data/VariableStore.h"
#include "runtime/map/GameMap.h"
#include "runtime/map/GamePlayer.h"
#include "runtime/presentation/state/SystemState.h"
#include "runtime/variables/SystemStrings.h"
#include "runtime/variables/SystemVariables.h"
#include "tests/support/TestGame.h"

#include <gtest/gtest.h>

using namespace Tarnel;
using namespace Authoring;
using namespace TestSupport;

namespace {

class Variables : public testing::Test, protected TestGame {
protected:
    // The files must be written before they are loaded, and the store is reset after that. Map and
    // event are then set by hand, because no map file takes part.
    Variables() {
        GameWriter written;
        // With 500 rows, 2'000'499 is the last usable address of this group and 2'000'500 is
        // already reported; the 8 rows below do the same for 2'300'007 and 2'300'008.
        written.system[Authoring::Variables].rows.resize(500);
        written.system[Authoring::Variables + 3].rows.resize(8);
        // Two common events have the ids 0 and 1, so 15'000'110 is variable 10 of event 1, while
        // 15'000'200 has no owner.
        written.commonEvents.resize(2);
        // Both databases get the same type: field 0 is a number with the default 7, field 1 a text
        // with the default "x", and there are ten rows. 1'000'000'301 is therefore row 3, field 1,
        // a text.
        written.user =
            written.changeable = {{"T", {{"Number", 7}, {"Text", "x"}}, std::vector<Table::Row>(10)}};
        EXPECT_TRUE(Write(written));
        LoadDatabases();
        LoadCommonEventFile();
        store.Reset();
        // Must differ from map 9, which the test of another map's self variables uses.
        game.map.mapId = 4;
        game.map.events.resize(1);
        // The id differs from the event's index 0 on purpose, so a lookup by index instead of id
        // would miss it.
        game.map.events[0].id = 7;
    }

    // Bound before the constructor's body runs, which already resets the store through it.
    VariableStore& store = game.variables;
};

TEST_F(Variables, IntegersByAddress) {
    game.map.width = game.map.height = 20;
    game.map.events[0].passThrough = 1;
    const struct {
        int32_t address, written, read;
        int reports = 0; // from writing and reading together
    } cases[] = {
        {-5, 1, -5},
        {999'999, 1, 999'999},
        {1'000'073, 12, 12}, // map event 7
        {1'234'567, 13, 13},
        {1'500'000, 1, 0, 1}, // no longer allowed
        {1'600'003, 1, 0},    // the running common event: only the interpreter knows it
        {2'000'499, -8, -8},
        {2'000'500, 1, 0, 1}, // behind the last variable
        {2'300'007, 9, 9},
        {2'300'008, 1, 0, 1},
        {3'000'000, 1, -1, 1}, // texts
        {5'000'000, 1, 0},
        {8'000'000, 1, 0},
        {9'000'000, 33, 33},
        {9'099'999, 1, -1}, // no such system variable
        {9'100'070, 6, 6},  // tile, then cell of event 7
        {9'100'071, 4, 4},
        {9'100'073, 13, 13},
        {9'100'074, 30, 30},
        {9'100'077, 3, 3},   // pixels beside its cell
        {9'100'075, 258, 2}, // the shadow number is a byte
        {9'100'076, 7, 2},   // no diagonals: events turn down
        {9'100'079, 1, 0},   // the picture is a text
        {9'100'080, 1, 0},   // no event 8
        {9'180'006, 7, 8},   // the player turns up
        {9'180'015, 3, 3},
        {9'180'060, 1, -1}, // there are five followers
        {9'190'000, 1, 0},
        {9'900'000, 1, 0},
        {15'000'110, 4, 4},
        {15'000'107, 1, 0, 1}, // a text
        {15'000'200, 1, 0},    // no common event 2
        {1'000'000'300, 21, 21},
        {1'000'000'301, 1, 0, 1}, // a text
        {1'100'005'000, 22, 22},  // grows the table
        {1'100'006'000, 22, 22},
        {1'200'000'000, 1, 0, 1},
        {1'314'000'000, 1, 0, 1}, // the item is a text
        {1'400'000'000, 1, 0, 1},
        {INT32_MAX, 1, 0, 1},
    };
    for (const auto& expected : cases) {
        // Cleared for each row, so the count covers just this write and this read. The variables
        // themselves are not cleared.
        reports.clear();
        store.SetIntVariable(expected.address, expected.written);
        EXPECT_EQ(store.GetIntVariable(expected.address), expected.read) << expected.address;
        EXPECT_EQ(std::ssize(reports), expected.reports) << expected.address;
    }
    // 1'100'006'000 is row 60, field 0, so the table has to grow from 10 rows to 61.
    EXPECT_EQ(game.changeableDatabase.GetDatabaseDataCount(0), 61);
    // This is row 55, which lies between the written rows 50 and 60 and was only created by the
    // growth.
    EXPECT_EQ(store.GetIntVariable(1'100'005'500), 7) << "new entries must have the defaults";
    // The 3 was written by the row 9'180'015 above.
    EXPECT_EQ(game.state.followerShadows[0], 3) << "a follower's shadow must also be set for the party";
}

TEST_F(Variables, TextsByAddress) {
    const struct {
        int32_t address;
        std::string read; // after "a" was written
        int reports = 0;
    } cases[] = {
        {-5, "<<ERROR>>", 1},
        {1'500'000, "<<ERROR>>", 2},
        {2'000'001, "<<ERROR>>", 1},
        {3'000'020, "a"},
        {3'000'019, "a"},
        {9'100'079, "a"},
        {9'100'089, "<<ERROR>>"},
        {9'180'019, "a"},
        {9'190'009, "<<ERROR>>", 1},
        {9'900'015, "a"}, // the picture of the last follower
        {9'900'020, "a"},
        {9'900'027, "a"},
        {9'900'031, "a"},
        {9'900'051, "a"},
        {9'900'060, "a"},
        {9'900'063, "<<NotFound>>"}, // no font has this name
        {9'900'066, ""},
        {9'900'052, "Data/"},
        {15'000'107, "a"},
        {15'000'110, "<<ERROR>>", 1},
        {15'000'909, "a"}, // beyond the last common event
        {1'000'000'301, "a"},
        {1'000'000'300, "<<ERROR>>", 1},
        {1'100'002'001, "a"},
    };
    for (const auto& expected : cases) {
        reports.clear();
        store.SetStringVariable(expected.address, "a");
        EXPECT_EQ(store.GetStringVariable(expected.address), expected.read) << expected.address;
        // Write and read each may report: 1'500'000 is refused both times and gives 2.
        EXPECT_EQ(std::ssize(reports), expected.reports) << expected.address;
        // Only rows that read back "a" are checked here; those must not be taken for numbers.
        EXPECT_TRUE(expected.read != "a" || !store.IsIntVariable(expected.address)) << expected.address;
    }
}

TEST_F(Variables, SelfVariablesOfAnotherMapCountForOneAccess) {
    store.SetIntVariable(1'000'070, 1);
    // The other map holds for the next access only: the write of 2 goes to map 9, and the read
    // after it finds the 1 of map 4 again.
    store.selfVariableMap = 9;
    store.SetIntVariable(1'000'070, 2);
    EXPECT_EQ(store.GetIntVariable(1'000'070), 1);
    // Has to be set anew, since the write above used it up.
    store.selfVariableMap = 9;
    EXPECT_EQ(store.GetIntVariable(1'000'070), 2);
}

TEST_F(Variables, PagesAndCommonEventsCompareThem) {
    store.SetIntVariable(1'000'073, 5); // self variable 3 of event 7
    store.SetIntVariable(2'000'000, 4);
    const struct {
        uint8_t operation;
        int32_t value;
        bool holds;
    } cases[] = {{0x21, 5, true},         {0x01, 5, false}, {0x11, 5, true},
                 {0x51, 5, false},        {0x71, 5, false}, {0x20, 99, true}, // switched off
                 {0x21, 1'100'003, true},                                     // the event's own variable
                 {0x61, 2'000'000, true}, {0x61, 2, false}};
    for (const auto& expected : cases) {
        PageConditions conditions;
        conditions.operators[0] = expected.operation;
        // The address gives just the variable's number, 3; the event comes from the argument 7, so
        // the value compared is the 5 stored at 1'000'073.
        conditions.addresses[0] = 1'000'003;
        conditions.values[0] = expected.value;
        EXPECT_EQ(conditions.TestPageConditions(7), expected.holds)
            << int(expected.operation) << expected.value;
    }

    // The condition reads 1'600'010, variable 10 of the event itself, which for id 1 is this
    // address. 14 contains both bits of 6, so the condition holds. With 9 it fails although bit 8
    // is shared, because bit 1 is missing: all bits must be present.
    store.SetIntVariable(15'000'110, 14);
    CommonEvent event = {.id = 1, .condition = 0x61, .conditionAddress = 1'600'010, .conditionValue = 6};
    EXPECT_TRUE(event.TestCommonEventCondition());
    event.conditionValue = 9;
    EXPECT_FALSE(event.TestCommonEventCondition());
}

TEST_F(Variables, SystemVariables) {
    const struct {
        int32_t number, written, read;
    } cases[] = {
        {1, -1, 16},       {2, -1, 304},   {3, -1, 320},
        {4, -1, 170},      {5, 65'537, 1}, {14, 200, -56},
        {15, 0, 1},        {22, 5, 3},     {23, -4, 0},
        {24, 1, 0},        {29, 77, 77},   {42, 9, 3},
        {48, -1, -1},                     // no download
        {53, 144, 144},    {53, 99, 144}, // no key
        {56, 305, 305},    {69, 1, 1},     {70, 5, 1},
        {72, 33, 33},      {74, 5, 1},     {75, 1, 1},
        {96, 150, 150},    {97, 40, 40},   {84, 9, 1},
        {89, 6, 6},        {92, 1, -1},    {100, -5, 0},
        {113, 1, 0},       {116, 1, 640},  {118, 1, 32},
        {120, 9, 2},       {125, 0, 1},    {132, -100'000, -99'999},
        {134, 5, 1},       {142, 1, -1},   {-1, 1, -1},
        {143, 1, -1},      {104, 8, 0}, // without a map there is nothing to see
        {110, 1234, 1234},
    };
    // Nothing is reset between rows. The second row for 53 relies on this: 99 is refused, so the
    // 144 of the row before must remain. In row 14 the value wraps to a signed byte, 200 - 256 =
    // -56.
    for (const auto& expected : cases) {
        WriteSystemVariable(game.state, expected.number, expected.written);
        EXPECT_EQ(ReadSystemVariable(game.state, expected.number), expected.read) << expected.number;
    }
}

TEST_F(Variables, ASaveHasItsOwnSystemVariables) {
    SystemState saved;
    for (int32_t number = 0; number < 143; ++number) {
        if (!IsSavedSystemVariable(number) || number == 30) continue; // 30 reads a clock
        // Read before the writes to the other state, so that a write leaking into the running game
        // shows up below.
        const int32_t live = ReadSystemVariable(game.state, number);
        const int32_t before = ReadSystemVariable(saved, number);
        bool changes = false;
        for (const int32_t value : {0, 2, 144, 305}) { // every variable can hold one of these
            WriteSystemVariable(saved, number, value);
            // One differing value is enough, as some of the four may be refused or equal what was
            // there.
            changes |= ReadSystemVariable(saved, number) != before;
        }
        EXPECT_TRUE(changes) << number;
        EXPECT_EQ(ReadSystemVariable(game.state, number), live) << number;
    }
}

TEST_F(Variables, TheViewStaysOnTheMapOrGoesRoundIt) {
    constexpr int32_t viewX = 104, viewY = 105, tile = 32;
    // The map is 960 by 640 pixels. The view is 20 tiles wide, so without loops x ends at (30 -
    // 20) * 32 = 320. With loops the x results reach from -319 to 640, which is exactly 960
    // positions, and the y results from -239 to 400, which is 640.
    game.map.width = 30, game.map.height = 20;
    const struct {
        bool loops;
        int32_t number, written, read;
    } cases[] = {{false, viewX, 100, 100},
                 {false, viewX, -5, 0},
                 {false, viewX, 9999, 10 * tile},
                 {true, viewX, -5, -5},
                 {true, viewX, -9999, 1 - 10 * tile},
                 {true, viewX, 9999, 20 * tile},
                 {true, viewY, 400, 400},
                 {true, viewY, 9999, 401 - 20 * tile}};
    for (const auto& expected : cases) {
        // Set before the write, because the accepted range depends on it.
        game.map.loopX = game.map.loopY = expected.loops;
        WriteSystemVariable(game.state, expected.number, expected.written);
        EXPECT_EQ(ReadSystemVariable(game.state, expected.number), expected.read) << expected.written;
    }
}

TEST_F(Variables, TheClockFollowsItsOffset) {
    const auto second = [this] {
        int32_t time = 0;
        // Joins hours, minutes and seconds into seconds of the day: 1:02:03 becomes 3723.
        for (int number : {80, 81, 82}) time = time * 60 + ReadSystemVariable(game.state, number);
        return time;
    };
    const int32_t before = second();
    WriteSystemVariable(game.state, 83, 3600);
    // The remainder carries it over midnight: from 84'600 to 1'800 the difference is -82'800,
    // which becomes 3'600. The two seconds allowed below are for the clock running on between the
    // readings.
    const int32_t passed = (second() - before + 86'400) % 86'400;
    EXPECT_GE(passed, 3600);
    EXPECT_LE(passed, 3602);
}

TEST_F(Variables, TheClipboardStaysClosedUnlessThePlayerSaysYes) {
    constexpr int clipboard = 57;
    // The second read must reuse the answer; asking again would leave two messages.
    for (int read = 0; read < 2; ++read) EXPECT_EQ(ReadSystemString(clipboard), "<<AccessDenied>>");
    EXPECT_EQ(messages.size(), 1u) << "the player must be asked only once";

    game.settings.clipBoardUse = 0; // the game has one of its own then
    WriteSystemString(clipboard, "kept");
    EXPECT_EQ(ReadSystemString(clipboard), "kept");
}

TEST_F(Variables, SavesKeepThem) {
    store.SetIntVariable(1'000'073, 12);
    store.SetIntVariable(2'000'002, 3);
    store.SetIntVariable(15'000'110, 4);
    store.SetStringVariable(15'000'107, "self");
    // The last character takes three bytes in UTF-8, so the text has 32'002. It must vanish as a
    // whole, leaving 31'999 bytes and no torn character.
    store.SetStringVariable(3'000'001, std::string(31'999, 'a') + "あ"); // cut at a whole character
    SaveWriter writer;
    SaveVariableStore(writer, store, 99);

    // The save holds two common events, the game now three. Loading must still leave room for the
    // third, which the write to 15'000'299 at the end proves.
    game.commonEvents.Resize(3); // the game has grown since
    VariableStore loaded;
    loaded.Reset();
    // The save has no text here, so loading must empty this one instead of merging old and new.
    loaded.SetStringVariable(3'000'005, "gone after the load");
    SaveReader reader(writer.Data());
    uint32_t seed = 0;
    ASSERT_TRUE(LoadVariableStore(reader, loaded, seed));
    // Reading must consume exactly what was written; a rest would mean that both sides disagree
    // about the layout.
    EXPECT_EQ(reader.Remaining(), 0u);
    EXPECT_EQ(seed, 99u);
    EXPECT_EQ(loaded.GetIntVariable(1'000'073), 12);
    EXPECT_EQ(loaded.GetIntVariable(2'000'002), 3);
    EXPECT_EQ(loaded.GetIntVariable(15'000'110), 4);
    EXPECT_EQ(loaded.GetStringVariable(15'000'107), "self");
    EXPECT_EQ(loaded.GetStringVariable(3'000'001), std::string(31'999, 'a'));
    EXPECT_EQ(loaded.GetStringVariable(3'000'005), "");
    loaded.SetIntVariable(15'000'299, 1);
    EXPECT_EQ(loaded.GetIntVariable(15'000'299), 1);
}

} // namespace
