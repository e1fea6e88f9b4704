/*
 * Checks the changeable database: access to its cells, names, moved entries, saves and CSV files.
 * The tests describe tables as `Table` values, and `Load` takes them through files on the disk
 * into `game.changeableDatabase`, so a second call replaces what the first one loaded. Access
 * errors gather in `reports` of the base class, whose size tells which accesses were reported.
 */
#include "runtime/data/Database.h"
#include "platform/system/Files.h"
#include "runtime/base/ScriptPath.h"
#include "runtime/data/DatabaseCsv.h"
#include "runtime/data/DatabaseEdits.h"
#include "runtime/data/SaveStream.h"
#include "runtime/dictionary/MessageText.h"
#include "tests/support/TestGame.h"

#include <gtest/gtest.h>

using namespace Tarnel;
using namespace Authoring;
using namespace TestSupport;

namespace {

class DatabaseTest : public testing::Test, protected TestGame {
protected:
    // A failed `ASSERT_TRUE` leaves only this method, not the test that called it.
    void Load(const std::vector<Table>& changeable) {
        GameWriter written;
        written.changeable = changeable;
        ASSERT_TRUE(Write(written));
        LoadDatabases();
    }

    // The base class is built before this member, so `game` already exists when the reference is
    // bound.
    Database& database = game.changeableDatabase;
};

const Table Items = {"Items",
                     {{"Text", ""}, {"Price", 7}},
                     {{"a", {"A", 1}}, {"b", {"B", 2}}, {"c", {"C", 3}}, {"d", {"D", 4}}}};

TEST_F(DatabaseTest, ReportsCellsThatDoNotExist) {
    Load({Items});
    // The indices are table, entry and item, and each of the three reads goes wrong at another
    // one: table 1, entry 4, item 2.
    EXPECT_EQ(database.ReadDatabaseValue(1, 0, 0), 0);
    EXPECT_EQ(database.ReadDatabaseValue(0, 4, 1), 7) << "a missing entry must give the item's default";
    EXPECT_EQ(database.ReadDatabaseString(0, 0, 2), "<<ERROR>>");
    EXPECT_EQ(reports.size(), 3u);
    EXPECT_TRUE(game.values.databaseAccessErrorFlag);

    // Neither this read nor the refused write adds a report, so the count stays at 3.
    EXPECT_EQ(database.ReadDatabaseValue(0, 0, 0), 0) << "a text must read as 0";
    EXPECT_FALSE(database.WriteDatabaseValue(0, 4, 1, 5));
    EXPECT_EQ(reports.size(), 3u);

    EXPECT_TRUE(Database().WriteDatabaseValue(0, 0, 0, 5))
        << "an empty database, as in a save without one, must accept any write";
    EXPECT_EQ(reports.size(), 4u);
}

TEST_F(DatabaseTest, NamesComeFromWhereTheTableSays) {
    Table named = Items;
    named.namingMode = 1;
    Load({Items,
          {"Before", {}, {{}, {}}, 2},
          named,
          {"Other", {}, {{}, {}}, 30'002},
          {"Circle", {}, {{}}, 30'005},
          {"Circle", {}, {{}}, 30'004},
          {"Itself", {}, {{}}, 30'006}});
    // Mode 1 takes the name from the entry's text, 2 from the table before, and 30,000 + n from
    // table n. Entry 1 of table 3 goes by 30,002 to table 2, whose mode 1 gives "B". Tables 4 and
    // 5 point at each other, which is a loop, while table 6 points at itself and counts as having
    // no data.
    const struct {
        int type, data;
        const char* name;
    } cases[] = {{0, 1, "b"},          {1, 1, "b"},       {2, 1, "B"},       {3, 1, "B"},
                 {4, 0, "×LoopError"}, {6, 0, "×NoData"}, {0, 4, "×NoData"}, {9, 0, "×NoData"}};
    // `EXPECT_EQ` goes on after a failure, so the index is set back to 1 below in either case.
    Game().language.index = 0;
    for (const auto& expected : cases)
        EXPECT_EQ(database.GetDatabaseDataName(expected.type, expected.data), expected.name) << expected.type;
    Game().language.index = 1;
}

TEST_F(DatabaseTest, EditsMoveEntriesWithTheirNames) {
    Load({Items});
    IndexDatabaseNames();
    // Joins name, text and price: "dD4" is the whole entry d, and "7" an unnamed entry with the
    // defaults.
    const auto row = [this](int data) {
        return database.GetDatabaseDataName(0, data) + database.ReadDatabaseString(0, data, 0) +
               std::to_string(database.ReadDatabaseValue(0, data, 1));
    };
    // Entries 1 and 2 go, and d moves from 3 to 1. The name index is shifted by a call of its own:
    // from 1 on by -2, which gives d the index 1 and the removed b -1.
    ASSERT_TRUE(RemoveChangeableDatabaseData(0, 1, 2));
    ShiftDatabaseDataIndices(0, 0, 1, -2);
    EXPECT_EQ(database.GetDatabaseDataCount(0), 2);
    EXPECT_EQ(row(1), "dD4");
    const auto& names = game.databaseNames.databaseNameIndex[0].data[0];
    EXPECT_EQ(names.at("b"), -1);
    EXPECT_EQ(names.at("d"), 1);

    ASSERT_TRUE(InsertChangeableDatabaseData(0, 1, 1));
    EXPECT_EQ(row(1), "7");
    EXPECT_EQ(row(2), "dD4");
    // Only three entries are left, so a copy to 4 must make the missing ones. The result is "A1"
    // and not "aA1", as the name is not copied.
    ASSERT_TRUE(CopyChangeableDatabaseData(0, 4, 0));
    EXPECT_EQ(row(4), "A1");
    InitChangeableDatabaseData(0, 4);
    EXPECT_EQ(row(4), "7");
    // There are 5 entries, so 5 to 9 fill the gap and the new ones become 10 to 12, which makes
    // 13.
    ASSERT_TRUE(InsertChangeableDatabaseData(0, 10, 3)) << "entries behind the end must be made, too";
    EXPECT_EQ(database.GetDatabaseDataCount(0), 13);

    // A table holds at most 10,000 entries, and 13 + 9988 is one too many. Next come a start whose
    // sum with the count would overflow 32 bits, a start just behind the last entry, and the first
    // index past the limit.
    EXPECT_FALSE(InsertChangeableDatabaseData(0, 0, 9'988));
    EXPECT_FALSE(InsertChangeableDatabaseData(0, INT32_MAX, 1));
    EXPECT_FALSE(RemoveChangeableDatabaseData(0, 13, 1));
    EXPECT_FALSE(CopyChangeableDatabaseData(0, 10'000, 0));
}

TEST_F(DatabaseTest, AnOldSaveGetsWhatTheGameGainedSince) {
    Load({Items});
    database.WriteDatabaseValue(0, 1, 1, 55);
    SaveWriter writer;
    SaveChangeableDatabase(writer, database);

    // The save has two items and four entries, the game now four items and one entry. Price moves
    // from item 1 to item 2, so the saved 55 must turn up there, while Weight gets its default of
    // 9.
    Table grown = Items;
    grown.items = {{"Text", ""}, {"Note", ""}, {"Price", 7}, {"Weight", 9}};
    grown.rows = {{}};
    Load({grown, {"New", {{"Number", 3}}}});
    SaveReader reader(writer.Data());
    LoadChangeableDatabase(reader, database);
    EXPECT_TRUE(reader.ok());
    EXPECT_EQ(database.GetDatabaseDataCount(0), 4);
    EXPECT_EQ(database.ReadDatabaseString(0, 3, 0), "D");
    EXPECT_EQ(database.ReadDatabaseString(0, 3, 1), "");
    EXPECT_EQ(database.ReadDatabaseValue(0, 1, 2), 55) << "a text before it must not take its place";
    EXPECT_EQ(database.ReadDatabaseValue(0, 3, 3), 9);
    EXPECT_EQ(database.ReadDatabaseValue(1, 0, 0), 3);
    EXPECT_TRUE(reports.empty());
}

TEST_F(DatabaseTest, CsvComesBackAsItWent) {
    Load({Items});
    const WritablePath path = *PathGate().ToWrite("items.csv");
    const ReadablePath written = *PathGate().ToRead("items.csv");
    const std::string awkward = "say \"hi\", x\r\ny \x01\x02\"";
    database.WriteDatabaseString(0, 1, 0, awkward);
    ASSERT_TRUE(ExportDatabaseCsv(database, path, 0, 0, 2));
    const FileBytes bytes = *Platform::ReadWholeFile(path.Text());
    EXPECT_TRUE(std::string(bytes.begin(), bytes.end())
                    .starts_with("\xEF\xBB\xBF\"Text\",\"Price\",\r\n\"A\",1,\r\n"));

    // With `false` the rows are only counted, so entry 2 is still "C" afterwards. Up to 10 rows
    // are asked for, but the file has 2.
    EXPECT_EQ(ImportDatabaseCsv(database, written, 0, 2, 10, false), 2);
    EXPECT_EQ(database.ReadDatabaseString(0, 2, 0), "C");
    EXPECT_EQ(ImportDatabaseCsv(database, written, 0, 2, 10, true), 2);
    EXPECT_EQ(database.ReadDatabaseString(0, 2, 0), "A");
    EXPECT_EQ(database.ReadDatabaseString(0, 3, 0), awkward);
    EXPECT_EQ(database.ReadDatabaseValue(0, 3, 1), 2);
    // `items.csv` is a file by now, so nothing can be created below it.
    EXPECT_FALSE(ExportDatabaseCsv(database, *PathGate().ToWrite("items.csv/below.csv"), 0, 0, 2));
}

TEST_F(DatabaseTest, CsvRows) {
    // A header without a line end counts as a row but changes nothing, and so does an empty line.
    // In the row "," the empty text is stored, while the empty number leaves the 1. What follows a
    // closing quote or a number's digits is dropped, and 99999999999 is held at the 32-bit
    // maximum. The last text has three rows, of which only the two asked for are taken.
    const struct {
        const char* text;
        int32_t rows;
        const char* first; // text and number of the first two entries afterwards
        const char* second;
    } cases[] = {
        {"header", 1, "A1", "B2"},
        {"header\n", 0, "A1", "B2"},
        {"h\nx,5\n", 1, "x5", "B2"},
        {"h\nx,5", 1, "x5", "B2"},
        {"h\n,\n\n", 2, "1", "B2"},
        {"h\n\ny\n", 2, "A1", "y2"},
        {"h\n\"a\"\"b\"junk, -7z\n", 1, "a\"b-7", "B2"},
        {"h\na,99999999999\n", 1, "a2147483647", "B2"},
        {"h\n\x83\x41,1\n", 1, "ア1", "B2"}, // not UTF-8: the game's code page
        {"h\na,1,2,3\nb,2\nc,3\n", 2, "a1", "b2"},
    };
    const ReadablePath path = *PathGate().ToRead("rows.csv");
    for (const auto& expected : cases) {
        // Loading again undoes what the case before has imported.
        Load({Items});
        Platform::WriteWholeFile(path, std::string_view(expected.text));
        EXPECT_EQ(ImportDatabaseCsv(database, path, 0, 0, 2, true), expected.rows) << expected.text;
        const char* rows[] = {expected.first, expected.second};
        for (int data : {0, 1})
            EXPECT_EQ(database.ReadDatabaseString(0, data, 0) +
                          std::to_string(database.ReadDatabaseValue(0, data, 1)),
                      rows[data])
                << expected.text;
    }
}

} // namespace
