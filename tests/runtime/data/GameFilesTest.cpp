/*
 * Writes game files, loads them with the runtime's loaders and checks that the values come back as
 * written, converted or held within their limits. The largest test runs once for each `Storage`,
 * so the same expectations must hold for loose and packed files. The others cover texts in code
 * pages, basic settings, an older layout of tile sets and appended common events, partly with
 * bytes set by hand. Where a test loads both `Game.dat` and other data, `Game.dat` comes first.
 */
#include "authoring/ArchiveWriter.h"
#include "library/files/Archives.h"
#include "runtime/base/ScriptPath.h"
#include "runtime/data/Database.h"
#include "runtime/data/SaveStream.h"
#include "runtime/dictionary/MessageText.h"
#include "tests/support/TestGame.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

using namespace Tarnel;
using namespace Authoring;
using namespace TestSupport;

namespace {

struct Storage {
    FileForm form;
    bool isPacked = false; // in an archive
};

class GameFiles : public testing::TestWithParam<Storage>, protected TestGame {
protected:
    // The extension is set through a free function and would outlast the fixture, so it is reset
    // for the tests that run later.
    ~GameFiles() override { ReRuv::SetArchiveExtension(""); }

    // Writes the game in the form of the parameter and, if asked, packs the data folder into
    // `Data.kelv` beside it. A false result must stop the test, since the folder is removed even
    // if packing has failed.
    bool Store(const GameWriter& written) {
        if (!Write(written, GetParam().form)) return false;
        if (!GetParam().isPacked) return true;
        const std::string data = folder.path + "/Data";
        ReRuv::SetArchiveExtension("kelv");
        const bool isPacked = PackFolder(data, data + ".kelv", {}, Packing::LzAndHuffman);
        // Without the loose files, the loaders can find the data only in the archive.
        std::filesystem::remove_all(data);
        return isPacked;
    }
};

TEST_P(GameFiles, LoadAsWritten) {
    GameWriter written;
    written.basicData.settingBytes[0] = 40;
    written.basicData.texts[0] = "物語";
    written.tileSets[0].fileNames[31] = "Tiles/Sea.png";
    written.tileSets[0].tileFlags.push_back(0x210);
    const MoveRoute route = {.moveKind = 1, .commands = {{28, {2000001, 7}, "x"}, {0, {}, ""}}};
    // This goes behind the event that a `GameWriter` starts with, which is why the test expects a
    // count of 2 and finds "Greet" at index 1.
    written.commonEvents.push_back({
        .name = "Greet",
        .condition = 0x61,
        .conditionValue = 6,
        .commands = Script({{.args = {101}, .indent = 1, .texts = {"Hello", ""}},
                            {.args = {201, 1}, .route = std::make_shared<MoveRoute>(route)}}),
        .returnSelfIndex = 99,
    });
    written.system[Variables].rows.resize(3);
    written.user = {{"Items", {{"Text", ""}, {"Price", 7}}, {{"Potion", {"Heals", 50}}, {"Stone"}}},
                    {"Shelf", {{"Count", 0}}, {{}, {"Second"}}, 2}};
    // The ids are out of order and 5 occurs twice. The map must come back sorted by id, with equal
    // ids in the order written: 2, then "late", then "later".
    written.AddMap("Town", {.header = {.width = 2, .height = 3},
                            .layers = FilledLayers(2, 3, 8),
                            .events = {{.id = 5, .name = "late"},
                                       {.id = 2, .x = 1, .y = 2, .pages = {{}, {.graphicFile = "a.png"}}},
                                       {.id = 5, .name = "later"}}});
    ASSERT_TRUE(Store(written));

    ASSERT_TRUE(LoadBasicData(game.values.dataFolderPath + "BasicData/Game.dat", true));
    EXPECT_EQ(game.basicData.Title(), "物語");
    // Follows from the 40 in setting byte 0, as no size of its own is set for the game.
    EXPECT_EQ(game.basicData.ScreenWidth(), 800);

    ASSERT_TRUE(game.tileSets.LoadTileSetFile());
    EXPECT_EQ(game.tileSets.tileSets[0].fileNames[31], "Tiles/Sea.png");
    EXPECT_EQ(game.tileSets.tileSets[0].tileFlags.back(), 0x210);
    EXPECT_EQ(game.tileSets.tileSets[0].tileTags[31], 31);

    ASSERT_TRUE(LoadCommonEventFile());
    ASSERT_EQ(game.commonEvents.Count(), 2);
    const CommonEvent& event = game.commonEvents.events[1];
    EXPECT_EQ(event.name, "Greet");
    EXPECT_EQ(event.condition, 0x61);
    EXPECT_EQ(event.conditionValue, 6);
    EXPECT_EQ(event.returnSelfIndex, 99);
    // Two commands were written; the third is the end mark, checked below.
    ASSERT_EQ(event.commands->size(), 3u);
    EXPECT_EQ((*event.commands)[0].texts, (std::vector<std::string>{"Hello", ""}));
    EXPECT_EQ((*event.commands)[0].indent, 1);
    // Compares the routes themselves, since the loaded event has its own object behind the
    // pointer.
    EXPECT_EQ(*(*event.commands)[1].route, route);
    EXPECT_EQ((*event.commands)[2].code(), EndOfCommands);

    const std::shared_ptr<const MapData> map = LoadMapFile("Map/Town.map");
    ASSERT_TRUE(map);
    EXPECT_EQ(map->header.name, "Town");
    EXPECT_EQ(map->layers, FilledLayers(2, 3, 8));
    ASSERT_EQ(map->events.size(), 3u);
    EXPECT_EQ(map->events[0].pages[1].graphicFile, "a.png");
    EXPECT_EQ(map->events[1].name, "late");
    EXPECT_EQ(map->events[1].id, 5);

    LoadDatabases();
    IndexDatabaseNames();
    EXPECT_EQ(game.systemDatabase.GetDatabaseDataCount(Variables), 3);
    // The test never fills this table itself: `AddMap` has entered the file there along with the
    // map.
    EXPECT_EQ(game.systemDatabase.ReadDatabaseString(Maps, 0, 0), "Map/Town.map");
    // Includes the spare entries for sounds that are named by file.
    EXPECT_EQ(game.systemDatabase.GetDatabaseDataCount(SoundEffects), 9);
    EXPECT_EQ(game.userDatabase.ReadDatabaseString(0, 0, 0), "Heals");
    EXPECT_EQ(game.userDatabase.ReadDatabaseValue(0, 0, 1), 50);
    EXPECT_EQ(game.userDatabase.ReadDatabaseValue(0, 1, 1), 7);
    EXPECT_EQ(game.userDatabase.GetDatabaseDataName(1, 1), "Stone"); // takes its names from the table before
    // Index 2 of the name index belongs to the user database. Its maps lead from a name back to a
    // number: entry "Potion" to 0, item "Price" to 1 and table "Shelf" to 1.
    EXPECT_EQ(game.databaseNames.databaseNameIndex[2].data[0].at("Potion"), 0);
    EXPECT_EQ(game.databaseNames.databaseNameIndex[2].items[0].at("Price"), 1);
    EXPECT_EQ(game.databaseNames.databaseNameIndex[2].types.at("Shelf"), 1);
    EXPECT_TRUE(messages.empty());
}

// `Scrambled` comes twice, loose and in an archive, so that unpacking and unscrambling are also
// tried together.
INSTANTIATE_TEST_SUITE_P(EveryForm, GameFiles,
                         testing::Values(Storage{FileForm::Plain}, Storage{FileForm::Scrambled},
                                         Storage{FileForm::ScrambledWithBlock},
                                         Storage{FileForm::Scrambled, true}));

TEST(GameFilesInCodePages, BecomeUtf8) {
    TestGame test;
    GameWriter written;
    // The mark stands in the basic data, which is loaded before the events whose texts are
    // converted.
    written.basicData.isUtf8 = 0;
    // These four bytes are the two characters of the expected title in code page 932.
    written.basicData.texts[0] = "\x95\xA8\x8C\xEA";
    const MoveRoute route = {.commands = {{0, {}, "\x83\x41"}}};
    written.commonEvents[0].commands =
        Script({{.args = {201}, .texts = {"\x83\x41"}, .route = std::make_shared<MoveRoute>(route)}});
    ASSERT_TRUE(test.Write(written));
    ASSERT_TRUE(LoadBasicData(test.game.values.dataFolderPath + "BasicData/Game.dat", true));
    ASSERT_TRUE(LoadCommonEventFile());
    EXPECT_EQ(test.game.basicData.Title(), "物語");
    EXPECT_EQ(test.game.basicData.DataVersion(), 229) << "a game whose texts are not UTF-8 can't be newer";
    const EventCommand& command = test.game.commonEvents.events[0].commands->front();
    EXPECT_EQ(command.text(0), "ア");
    EXPECT_EQ(command.route->commands[0].text, "\x83\x41") << "the name of a file must stay as it is stored";
}

TEST(BasicData, ScreenSizeAndLanguage) {
    // Without a size of its own the game gets 800 by 600 for chips of 40 and 320 by 240 for chips
    // of 16, and the 3000 by 50 in the first case is ignored. With one, 3000 is cut to 1920 and 50
    // raised to 100, while 400 by 300 stays. In these cases, messages 0 come only from language 0
    // together with code page 932; language 0 with 949 or 936 gives 1.
    const struct {
        uint8_t chipSize, hasOwnSize;
        int16_t width, height;
        uint8_t codePage, language;
        int screenWidth, screenHeight, codePageNumber, messages;
    } cases[] = {{40, 0, 3000, 50, 0, 0, 800, 600, 932, 0},
                 {40, 1, 3000, 50, 1, 1, 1920, 100, 932, 1},
                 {16, 1, 400, 300, 2, 0, 400, 300, 949, 1},
                 {16, 0, 0, 0, 104, 0, 320, 240, 936, 1}};
    // One game serves all cases, so each load must also replace the size and language that the
    // case before has set.
    TestGame test;
    for (const auto& expected : cases) {
        GameWriter written;
        std::vector<uint8_t>& bytes = written.basicData.settingBytes;
        bytes[0] = expected.chipSize;
        bytes[17] = expected.codePage;
        bytes[20] = expected.language;
        bytes[21] = expected.hasOwnSize;
        written.basicData.settingWords[16] = expected.width;
        written.basicData.settingWords[17] = expected.height;
        ASSERT_TRUE(test.Write(written));
        ASSERT_TRUE(LoadBasicData(test.game.values.dataFolderPath + "BasicData/Game.dat", true));
        EXPECT_EQ(test.game.basicData.ScreenWidth(), expected.screenWidth);
        EXPECT_EQ(test.game.basicData.ScreenHeight(), expected.screenHeight);
        EXPECT_EQ(test.game.basicData.CodePage(), expected.codePageNumber);
        EXPECT_EQ(Game().language.index, expected.messages);
    }
}

TEST(BasicData, BuildsItsScatteredTextOrDoesWithout) {
    TestGame test;
    BasicInfoData written;
    written.texts[2] = "abc";
    FileBytes file = BasicDataFile(written, FileForm::Plain);
    // Takes `file` by reference, so the edits add up: the second load still has the 'x' of the
    // first. The load itself must succeed both times, even when the text can't be built.
    const auto builtText = [&] {
        Platform::WriteWholeFile("Game.dat", file);
        EXPECT_TRUE(LoadBasicData("Game.dat", true));
        return test.game.basicData.Text(2);
    };
    file.end()[-2] = 'x'; // the last letter; the closing byte stands behind it
    EXPECT_EQ(builtText(), "abx");
    file.end()[-5] = 0x70; // an entry of the second table
    EXPECT_EQ(builtText(), "");
}

// Files of the first editors have 8 auto-tiles, and flags of one byte.
TEST(TileSets, OfTheFirstEditors) {
    TestGame test;
    ASSERT_TRUE(test.Write({}));
    // The file is put together by hand, in the order in which the loader reads it.
    SaveWriter file;
    for (char c : {'\0', 'K', '\0', '\0', 'E', 'L', 'U', 'V', 'M', '\0'}) file.U8(c); // the header
    file.U8(0xCF);
    file.I32(1);
    for (int text = 0; text < 9; ++text) file.Text32("");
    file.U8(0xFF);
    file.I32(0);
    file.U8(0);
    // The number of flags, followed by one byte for each.
    file.I32(10);
    for (uint8_t flags : {0x10, 0x01, 0, 0, 0, 0, 0, 0, 0x02, 0x03}) file.U8(flags);
    file.U8(0xCF);
    // The unnamed stream is destroyed at the end of the statement, which closes the file before it
    // is loaded.
    std::ofstream(test.game.values.dataFolderPath + "BasicData/TileSetData.dat", std::ios::binary)
        .write(reinterpret_cast<const char*>(file.Data().data()), std::ssize(file.Data()));
    ASSERT_TRUE(test.game.tileSets.LoadTileSetFile());
    const std::vector<int32_t>& flags = test.game.tileSets.tileSets[0].tileFlags;
    // Room for the auto-tiles grows from 8 to 32, so 10 flags become 34, and the old flags 8 and 9
    // move to 32 and 33. The old 0x10 turns into 0x210, while 0x01 stays as it is.
    ASSERT_EQ(flags.size(), 34u);
    EXPECT_EQ(flags[0], 0x210);
    EXPECT_EQ(flags[1], 0x01);
    EXPECT_EQ(flags[32], 0x02) << "the first plain tile must move behind the auto-tiles";
    EXPECT_EQ(flags[33], 0x03);
}

TEST(AppendedCommonEvents, TakeTheirPlaceOrNone) {
    TestGame test;
    const ReadablePath path = *PathGate().ToRead("more.common");
    // As the stream lives for one statement only, the file is complete when the lambda returns.
    const auto write = [&path](FileBytes bytes) {
        std::ofstream(path.Text(), std::ios::binary)
            .write(reinterpret_cast<const char*>(bytes.data()), std::ssize(bytes));
    };
    const std::vector<CommonEvent> events = {{.name = "a"}, {.name = "b"}};
    FileBytes file = AppendedEventFile(events);
    write(file);
    // The two events take the places 1 and 2. "b" also gets the id 2 from its place, not from the
    // file.
    EXPECT_EQ(AppendCommonEventFile(path, 1), 2);
    ASSERT_EQ(test.game.commonEvents.Count(), 3);
    EXPECT_EQ(test.game.commonEvents.events[2].name, "b");
    EXPECT_EQ(test.game.commonEvents.events[2].id, 2);
    // From 0 on, both events replace existing ones, so the count stays at 3.
    EXPECT_EQ(AppendCommonEventFile(path, 0), 2);
    EXPECT_EQ(test.game.commonEvents.Count(), 3);
    // One missing byte at the end is enough to refuse the whole file: the result is -1, and
    // neither of the two events is added.
    file.resize(file.size() - 1);
    write(file);
    EXPECT_EQ(AppendCommonEventFile(path, 3), -1);
    EXPECT_EQ(test.game.commonEvents.Count(), 3);
}

} // namespace
