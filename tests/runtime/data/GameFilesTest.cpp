#include "library/files/Archives.h"
#include "runtime/data/Database.h"
#include "tests/support/ArchiveWriter.h"
#include "tests/support/TestGame.h"

#include <gtest/gtest.h>

#include <filesystem>

using namespace Tarnel;
using namespace TestSupport;

namespace {

struct Storage {
    FileForm form;
    bool isPacked = false; // in an archive
};

class GameFiles : public testing::TestWithParam<Storage>, protected TestGame {
protected:
    ~GameFiles() override { ReRuv::SetArchiveExtension(""); }

    bool Store(const GameWriter& written) {
        if (!Write(written, GetParam().form)) return false;
        if (!GetParam().isPacked) return true;
        const std::string data = folder.path + "/Data";
        ReRuv::SetArchiveExtension("kelv");
        const bool isPacked = PackFolder(data, data + ".kelv", {}, Packing::LzAndHuffman);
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
    const MoveRoute route = {.setting0 = 1, .commands = {{28, {2000001, 7}, "x"}, {0, {}, ""}}};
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
    written.AddMap("Town", {.header = {.width = 2, .height = 3},
                            .layers = FilledLayers(2, 3, 8),
                            .events = {{.id = 5, .name = "late"},
                                       {.id = 2, .x = 1, .y = 2, .pages = {{}, {.graphicFile = "a.png"}}},
                                       {.id = 5, .name = "later"}}});
    ASSERT_TRUE(Store(written));

    ASSERT_TRUE(LoadBasicData(game.values.dataFolderPath + "BasicData/Game.dat", true));
    EXPECT_EQ(game.basicData.Title(), "物語");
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
    ASSERT_EQ(event.commands->size(), 3u);
    EXPECT_EQ((*event.commands)[0].texts, (std::vector<std::string>{"Hello", ""}));
    EXPECT_EQ((*event.commands)[0].indent, 1);
    EXPECT_EQ(*(*event.commands)[1].route, route);
    EXPECT_EQ((*event.commands)[2].code(), EndOfCommands);

    const std::shared_ptr<const MapData> map = LoadMapFile("Map/Town.map");
    ASSERT_TRUE(map);
    EXPECT_EQ(map->header.name, "Town");
    EXPECT_EQ(map->layers, FilledLayers(2, 3, 8));
    ASSERT_EQ(map->events.size(), 3u);
    EXPECT_EQ(map->events[0].pages[1].graphicFile, "a.png");
    EXPECT_EQ(map->events[1].name, "late");
    EXPECT_EQ(map->FindEventIndex(5), 1);

    LoadDatabases();
    IndexDatabaseNames();
    EXPECT_EQ(game.systemDatabase.GetDatabaseDataCount(Variables), 3);
    EXPECT_EQ(game.systemDatabase.ReadDatabaseString(Maps, 0, 0), "Map/Town.map");
    EXPECT_EQ(game.systemDatabase.GetDatabaseDataCount(SoundEffects), 9); // spare entries
    EXPECT_EQ(game.userDatabase.ReadDatabaseString(0, 0, 0), "Heals");
    EXPECT_EQ(game.userDatabase.ReadDatabaseValue(0, 0, 1), 50);
    EXPECT_EQ(game.userDatabase.ReadDatabaseValue(0, 1, 1), 7);
    EXPECT_EQ(game.userDatabase.GetDatabaseDataName(1, 1), "Stone"); // named as the table before
    EXPECT_EQ(game.databaseNames.databaseNameIndex[2].data[0].at("Potion"), 0);
    EXPECT_EQ(game.databaseNames.databaseNameIndex[2].items[0].at("Price"), 1);
    EXPECT_EQ(game.databaseNames.databaseNameIndex[2].types.at("Shelf"), 1);
    EXPECT_TRUE(messages.empty());
}

INSTANTIATE_TEST_SUITE_P(EveryForm, GameFiles,
                         testing::Values(Storage{FileForm::Plain}, Storage{FileForm::Scrambled},
                                         Storage{FileForm::ScrambledWithBlock}, Storage{FileForm::Scrambled, true}));

} // namespace
