// Compares files and saves byte by byte with what their formats demand. So a mistake that readers and writers
// share is found, too.
#include "platform/system/Files.h"
#include "runtime/data/SaveStream.h"
#include "runtime/data/VariableSection.h"
#include "tests/support/TestGame.h"

#include <gtest/gtest.h>

using namespace Tarnel;
using namespace Authoring;
using namespace TestSupport;

namespace {

// Makes bytes from a text like "28 00 'text' 00": hex numbers and quoted texts.
FileBytes Bytes(std::string_view description) {
    FileBytes bytes;
    for (size_t at = 0; at < description.size(); ++at) {
        if (description[at] == ' ') continue;
        if (description[at] == '\'') {
            const size_t end = description.find('\'', at + 1);
            bytes.insert(bytes.end(), &description[at + 1], &description[end]);
            at = end;
        } else {
            // The at++ and the step of the loop together pass the two digits, so pairs need no
            // space between them: 0102 gives 1 and 2.
            bytes.push_back(std::stoi(std::string(description.substr(at++, 2)), nullptr, 16));
        }
    }
    return bytes;
}

FileBytes operator+(FileBytes a, const FileBytes& b) {
    a.insert(a.end(), b.begin(), b.end());
    return a;
}

// Scrambles the body and puts its checksum into byte 2 of the header.
FileBytes Scrambled(FileBytes header, FileBytes body, std::array<size_t, 3> seedPlaces) {
    header[2] = 0;
    // The sum is taken over the plain bytes, so it has to come before the passes below change
    // them. It wraps at 256, since it is kept in one byte.
    for (uint8_t byte : body) header[2] += byte;
    const size_t strides[] = {1, 2, 5};
    for (size_t pass = 0; pass < 3; ++pass) {
        // The seeds are bytes of the header itself. The three tests that call this have C9, 11 and
        // 5E at their seed places, thus 201, 17 and 94, though the places differ between the
        // formats.
        uint32_t state = header[seedPlaces[pass]];
        for (size_t i = 0; i < body.size(); i += strides[pass]) {
            state = state * 214013 + 2531011;
            body[i] ^= (state >> 16 & 0x7FFF) >> 12;
        }
    }
    return header + body;
}

class StoredBytes : public testing::Test, protected TestGame {
protected:
    StoredBytes() { EXPECT_TRUE(Write({})); }

    void Store(const std::string& name, const FileBytes& bytes) {
        EXPECT_TRUE(Platform::WriteWholeFile(game.values.dataFolderPath + name, bytes));
    }
};

TEST_F(StoredBytes, BasicData) {
    // A text has its length in front, counting the closing zero: 'Game' takes 5. 0x36 is 54, the
    // ten header bytes plus the 44 body bytes before the closing C3, so a change to the length of
    // this data has to change it too.
    const FileBytes body = Bytes("01000000 28 01000000 05000000 'Game' 00" // chip size 40, a title
                                 "36000000 02000000"                       // where the file ends
                                 "02000000 0000 0300 00000000 00000000 FFFF C3");
    Store("Game.dat", Scrambled(Bytes("C9 00 00 00 00 00 5E 00 11 'U'"), body, {0, 8, 6}));
    ASSERT_TRUE(LoadBasicData(game.values.dataFolderPath + "Game.dat", true));
    EXPECT_EQ(game.basicData.Title(), "Game");
    EXPECT_EQ(game.basicData.ScreenWidth(), 800);
    EXPECT_EQ(game.basicData.Word(1), 3);
}

// Here the length of the command's text takes a single byte: 03 counts 'ab' and the zero. The 02
// behind the 1C counts the numbers.
constexpr const char* Route = "04 05 06 02 41 07 01000000" // settings 1, 2, 3, 0, options, setting 5
                              "1C 02 01000000 07000000 03 'ab' 00";

// Setting 0 stands fourth in the bytes but first in the struct, so 04 05 06 02 becomes 2, 4, 5, 6.
// Common events and map pages share this layout.
void ExpectRoute(const MoveRoute& route) {
    EXPECT_EQ(route, (MoveRoute{2, 4, 5, 6, 0x41, 7, {{0x1C, {1, 7}, "ab"}}}));
}

TEST_F(StoredBytes, CommonEvents) {
    // A command is a count of numbers, the numbers with the code in front, the indent, a count of
    // texts, the texts, and a byte that is 01 when a route follows. So 01 65000000 01 02 is code
    // 101 with indent 1 and two texts. The last command closes with 80 and has no route.
    FileBytes body = Bytes("0102030405 03000000 9D0102" // the extra block
                           "90 01000000"
                           "8E 07000000 61 80841E00 06000000 0000 06000000 'Greet' 00"
                           "03000000 01 65000000 01 02 03000000 'Hi' 00 01000000 00 00"
                           "02 C9000000 01000000 00 00 01") +
                     Bytes(Route) +
                     Bytes("01 00000000 00 00 80"
                           "02000000 AABB 02000000 'x' 00"
                           "8F 01000000 02000000 't' 00 02000000 0102"
                           "01000000 02000000 02000000 'p' 00 02000000 'q' 00"
                           "01000000 01000000 05000000 01000000 09000000 90 03000000");
    // No count precedes these 100 texts, so a reader has to know their number to find the 91
    // behind them.
    for (int text = 0; text < 100; ++text) body = body + Bytes("02000000 'h' 00");
    body = body + Bytes("91 02000000 'm' 00 92 02000000 'n' 00 0A000000 92 90");
    Store("Events.dat", Scrambled(Bytes("C9 'P' 00 11 00 'TUK' 00 5E"), body, {0, 3, 9}));

    ASSERT_TRUE(LoadCommonEventFile("Events.dat"));
    const CommonEvent& event = game.commonEvents.events[0];
    // The bytes give 7 behind the 8E, yet the id is the event's place in the list.
    EXPECT_EQ(event.id, 0);
    EXPECT_EQ(event.name, "Greet");
    EXPECT_EQ(event.condition, 0x61);
    EXPECT_EQ(event.conditionAddress, 2'000'000);
    EXPECT_EQ(event.conditionValue, 6);
    EXPECT_EQ(event.returnSelfIndex, 10);
    ASSERT_EQ(event.commands->size(), 3u);
    const EventCommand& first = event.commands->front();
    EXPECT_EQ(first.code(), 101);
    EXPECT_EQ(first.indent, 1);
    EXPECT_EQ(first.texts, (std::vector<std::string>{"Hi", ""}));
    ExpectRoute(*(*event.commands)[1].route);
    EXPECT_EQ(event.commands->back().code(), EndOfCommands);
    EXPECT_TRUE(messages.empty());
}

TEST_F(StoredBytes, Map) {
    const FileBytes body = Bytes("00000000 'f' 05000000 'Town' 00 03000000 02000000 01000000 02000000"
                                 "01000000 02000000 03000000 04000000 05000000 06000000"
                                 "6F 00000000 05000000 02000000 'e' 00 08000000 09000000 01000000"
                                 "02000000 AABB"
                                 "79 00000000 06000000 'a.png' 00 08 02 C8 01"
                                 "03 21 11 20 20 01000000 02000000 00000000 00000000"
                                 "03000000 04000000 00000000 00000000") +
                           Bytes(Route) +
                           Bytes("01000000 01 00000000 00 00 00 01000000 05 7A 70"
                                 "6F 00000000 04000000 01000000 00 00000000 00000000 00000000 00000000 70"
                                 "66");
    const FileBytes header = Bytes("C9 00 00 11 00 00 00 00 00 5E 00 00 00 00 00 00 'U' 00 00 00");
    Store("Town.map", Scrambled(header, body, {0, 3, 9}));

    const std::shared_ptr<const MapData> map = LoadMapFile("Town.map");
    ASSERT_TRUE(map);
    EXPECT_EQ(map->header.name, "Town");
    EXPECT_EQ(map->header.tileSetIndex, 3);
    EXPECT_EQ(map->header.width, 2);
    EXPECT_EQ(map->layers, (MapLayers{{{1, 2}, {3, 4}, {5, 6}}}));
    ASSERT_EQ(map->events.size(), 2u);
    // The file has event 5 before event 4; after loading they stand in the order of their ids.
    EXPECT_EQ(map->events[0].id, 4);
    const MapEvent& event = map->events[1];
    EXPECT_EQ(event.x, 8);
    EXPECT_EQ(event.y, 9);
    const EventPage& page = event.pages[0];
    EXPECT_EQ(page.graphicFile, "a.png");
    EXPECT_EQ(page.direction, 8);
    EXPECT_EQ(page.pattern, 2);
    EXPECT_EQ(page.opacity, 200);
    EXPECT_EQ(page.displayMode, 1);
    EXPECT_EQ(page.conditions.triggerKind, 3);
    EXPECT_EQ(page.conditions.operators[1], 0x11);
    EXPECT_EQ(page.conditions.addresses[1], 2);
    EXPECT_EQ(page.conditions.values[1], 4);
    ExpectRoute(page.route);
    // The page stores a count of 1 and the byte 05; the other two are filled up with zeros.
    EXPECT_EQ(page.extraBytes, (std::vector<uint8_t>{5, 0, 0}));
}

// The first editors wrote shorter tables and definitions.
TEST_F(StoredBytes, Databases) {
    // D0070000 marks a text field and E8030000 a number field. The data holds the numbers before
    // the texts: field 0 is 'a' and field 1 is 5, though 5 is stored first. The three types begin
    // differently: with the field count at once, with -1 before it, or with -2 and one more
    // number.
    const FileBytes tables = Bytes("02000000 D0070000 E8030000 01000000 05000000 02000000 'a' 00"
                                   "FFFFFFFF 01000000 E8030000 01000000 06000000"
                                   "FEFFFFFF 01000000 01000000 D0070000 01000000 02000000 'b' 00");
    const FileBytes header = Bytes("00 'K' 00 00 'ELUVM' 00");
    Store("BasicData/DataBase.dat", header + Bytes("C0 03000000") + tables + Bytes("C0"));
    // These definitions stop behind their fourth part, a text, while those of the other database
    // go on with settings of the items. Type A names one item, though its table has two.
    Store("BasicData/DataBase.project",
          Bytes("03000000"
                "02000000 'A' 00 01000000 02000000 'i' 00 01000000 02000000 'd' 00 02000000 '?' 00"
                "02000000 'B' 00 00000000 00000000 01000000 00"
                "02000000 'C' 00 00000000 01000000 02000000 'e' 00 01000000 00"));
    Store("BasicData/CDataBase.dat", header + Bytes("C1 03000000") + tables + Bytes("C1"));
    const FileBytes definition = Bytes("02000000 'A' 00 01000000 02000000 'i' 00 01000000 02000000 'd' 00"
                                       "02000000 '?' 00 02000000 0102 01000000 02000000 't' 00"
                                       "01000000 02000000 02000000 'p' 00 02000000 'q' 00"
                                       "01000000 01000000 08000000 02000000 00000000 07000000");
    Store("BasicData/CDataBase.project", Bytes("03000000") + definition + definition + definition);

    LoadDatabases();
    for (const Database* database : {&game.userDatabase, &game.changeableDatabase}) {
        EXPECT_EQ(database->ReadDatabaseString(0, 0, 0), "a");
        EXPECT_EQ(database->ReadDatabaseValue(0, 0, 1), 5);
        EXPECT_EQ(database->ReadDatabaseValue(1, 0, 0), 6);
        EXPECT_EQ(database->GetDatabaseDataName(0, 0), "d");
        // Type 2 stores a 1 behind its -2, and its data name is its first text 'b' instead of the
        // 'e' or 'd' of the definitions.
        EXPECT_EQ(database->GetDatabaseDataName(2, 0), "b");
        EXPECT_EQ(database->GetDatabaseItemName(0, 0), "i");
    }
    EXPECT_EQ(game.userDatabase.GetDatabaseTypeName(2), "C");
    EXPECT_EQ(game.changeableDatabase.ItemDefault(2, 1), 7);
    EXPECT_TRUE(messages.empty());

    SaveWriter save;
    SaveChangeableDatabase(save, game.changeableDatabase);
    // Saving uses the -2 form for all three types; those loaded without the additional number get
    // 0 for it.
    EXPECT_EQ(save.Data(), Bytes("6F 03000000"
                                 "FEFFFFFF 00000000 02000000 D0070000 E8030000 01000000 05000000"
                                 "02000000 'a' 00"
                                 "FEFFFFFF 00000000 01000000 E8030000 01000000 06000000"
                                 "FEFFFFFF 01000000 01000000 D0070000 01000000 02000000 'b' 00"));
}

TEST_F(StoredBytes, VariablesInSaves) {
    VariableStore store;
    store.mapSelfVariables = {{}, {{}, {7, 8}}};
    store.variableBlocks = {{1, 2}, {}};
    store.stringVariables = {"a", ""};
    store.commonSelfInts = {{5}};
    store.commonSelfStrings = {{"b"}};
    SaveWriter save;
    SaveVariableStore(save, store, 9);
    // The counts differ in width: the values of one map event or one common event are counted in
    // one byte, the other lists in four. An empty text still takes a length of 1 and its zero.
    EXPECT_EQ(save.Data(), Bytes("09000000 02000000 00000000 02000000 00 02 07000000 08000000"
                                 "02000000 02000000 01000000 02000000 00000000"
                                 "02000000 02000000 'a' 00 01000000 00"
                                 "01000000 01 05000000 01000000 01 02000000 'b' 00"));
}

// The length of a text in a save is an unsigned number of 16 bits.
TEST_F(StoredBytes, LongTextsInSaves) {
    // 40,000 would turn negative as a signed 16-bit number, and 70,000 does not fit at all. Of the
    // latter 65,534 characters stay, so that the length with the closing zero is 65,535.
    for (size_t size : {40'000, 70'000}) {
        SaveWriter save;
        save.Text16(std::string(size, 'a'));
        SaveReader reader(save.Data());
        EXPECT_EQ(reader.Text16().size(), std::min<size_t>(size, 65'534));
        EXPECT_EQ(reader.Remaining(), 0u);
    }
}

} // namespace
