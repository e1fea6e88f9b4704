/*
 * Saves, loads and edits save files in a real folder and checks that damage, a full disk or a
 * killed process doesn't cost the player a save. SaveGame writes a slot, PrepareLoad reads and
 * checks one, and CommitLoad then puts it in place of the running game. Single values of a save go
 * through a cache that a flush writes to disk, so tests clear the cache before they check what the
 * file holds. The simulated disk and the limit on file size belong to the whole process, so what
 * one test sets there can reach the next.
 */
#include "platform/system/Files.h"
#include "runtime/base/Session.h"
#include "runtime/data/CommonEvents.h"
#include "runtime/data/SaveStream.h"
#include "runtime/data/Scramble.h"
#include "runtime/map/MapSave.h"
#include "runtime/presentation/message/WindowHandover.h"
#include "runtime/saves/GameState.h"
#include "runtime/saves/SaveFiles.h"
#include "runtime/saves/SaveFormat.h"
#include "runtime/saves/SaveValues.h"
#include "runtime/shell/GameReload.h"
#include "tests/support/TestClock.h"
#include "tests/support/TestGame.h"

#include <gtest/gtest.h>

#include <csignal>
#include <filesystem>
#include <fstream>
#include <functional>
#include <sys/resource.h>
#include <sys/statvfs.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace Tarnel;
using namespace Authoring;
using namespace TestSupport;

// Replaces the system's function, so that a test can let the disk be full: while this file has content. Some
// disks tell no size at all.
static std::string filler;
// Shared by the whole process, so a test that clears it must set it again.
static bool tellsSize = true;

extern "C" int fstatvfs(int file, struct statvfs* disk) noexcept {
    // Until a test names something that exists, the disk isn't full. A folder with content counts
    // as well as a file.
    const bool isFull = std::filesystem::exists(filler) && !std::filesystem::is_empty(filler);
    struct statvfs64 real {};
    const int result = fstatvfs64(file, &real);
    *disk = {.f_frsize = real.f_frsize};
    // Where no size is told, the number of blocks stays 0 from the initialiser. A full disk still
    // tells its size and just has no block available.
    if (tellsSize) disk->f_blocks = real.f_blocks, disk->f_bavail = isFull ? 0 : real.f_bavail;
    return result;
}

namespace {

const std::string Base = "Save/SaveData";

// Each test is itself the game, with its own folder, reports and messages. The values set here, 42
// and "sword", are the ones that a good save must give back.
class Saves : public testing::Test, protected TestGame {
protected:
    Saves() {
        GameWriter written;
        written.changeable = {{"Items", {{"Number", 7}, {"Text", "x"}}, std::vector<Table::Row>(10)}};
        written.AddMap("Town", {.header = {.width = 4, .height = 4}, .events = {{.id = 3}}});
        EXPECT_TRUE(Write(written));
        Start();
        game.variables.SetIntVariable(2'000'001, 42);
        game.variables.SetStringVariable(1'100'000'301, "sword");
    }

    // Puts a single 0 before the number, so it fits slots 0 to 9: slot 3 is SaveData03.sav.
    std::string PathOf(int slot) { return folder.path + "/Save/SaveData0" + std::to_string(slot) + ".sav"; }
    FileBytes FileOf(int slot) { return Platform::ReadWholeFile(PathOf(slot)).value_or(FileBytes()); }

    // Gives the contents of a state without the file around them, so that two states can be
    // compared byte by byte. Whole files wouldn't do, since their first bytes depend on the clock.
    static FileBytes Sections(const GameState& state) {
        SaveWriter writer;
        WriteSections(writer, state);
        return writer.Take();
    }
};

TEST_F(Saves, ALoadedGameIsTheSavedOne) {
    constexpr int32_t byFirstText = 1;
    // Names come from the first text of an entry, so "Sword" must be built again after the load.
    // Entry 10 also lies behind the ten that the game starts with.
    game.changeableDatabase.types[0].namingMode = byFirstText;
    game.changeableDatabase.SetDatabaseDataCount(0, 11);
    game.changeableDatabase.WriteDatabaseString(0, 10, 1, "Sword");
    const FileBytes before = Sections(CopyLiveGame());
    ASSERT_TRUE(SaveGame(3, Base));
    game.variables.SetIntVariable(2'000'001, 1);
    // Saves don't hold this value, so a load restores the game's own.
    game.systemDatabase.WriteDatabaseValue(Colours, 0, 0, 1);
    // Empties the map, so that finding event 3 later shows that the load brought it back.
    game.map.Reset();

    ASSERT_TRUE(PrepareLoad(3, Base));
    EXPECT_EQ(game.variables.GetIntVariable(2'000'001), 1)
        << "the old game must run until the end of the frame";
    CommitLoad();
    EXPECT_EQ(game.variables.GetIntVariable(2'000'001), 42);
    EXPECT_EQ(game.variables.GetStringVariable(1'100'000'301), "sword");
    EXPECT_EQ(game.systemDatabase.ReadDatabaseValue(Colours, 0, 0), 255);
    EXPECT_EQ(game.changeableDatabase.GetDatabaseDataName(0, 10), "Sword");
    EXPECT_EQ(game.state.lastSaveSlot, 3);
    EXPECT_NE(game.map.FindEvent(3), nullptr);
    // The load has set this to 3, but `before` was taken ahead of the first save, when it was
    // still -1.
    game.state.lastSaveSlot = -1;
    EXPECT_EQ(Sections(CopyLiveGame()), before);
    EXPECT_TRUE(reports.empty() && messages.empty());
}

// A member of another type would be read from the wrong bytes of every save that players have. These lengths
// change only with `SaveVersion`.
TEST_F(Saves, EveryMemberKeepsItsWidth) {
    MapState map;
    map.mapId = 0;
    // One event here and one picture below, so that the lengths include the members of the
    // elements too.
    map.events.resize(1);
    PictureList pictures;
    pictures.pictures.resize(1);
    const auto length = [](auto&& write) {
        SaveWriter writer;
        write(writer);
        return writer.Data().size();
    };
    EXPECT_EQ(length([&](SaveWriter& writer) { WriteMapState(writer, map); }), 184u);
    EXPECT_EQ(length([&](SaveWriter& writer) { WritePlayer(writer, {}); }), 575u);
    EXPECT_EQ(length([&](SaveWriter& writer) { SystemState().Save(writer); }), 542u);
    EXPECT_EQ(length([&](SaveWriter& writer) { pictures.Save(writer); }), 426u);
}

TEST_F(Saves, ARefusedFileLeavesTheGameAlone) {
    // The body is unscrambled, edited and scrambled again with the same seeds. The byte at 2 moves
    // by the difference between the new and the old checksum, modulo 256, so an edited body passes
    // that check, while an edit of this byte itself stays wrong by 1.
    const auto change = [this](auto edit) { // edits the unscrambled bytes; a right checksum stays right
        FileBytes file = FileOf(1);
        const ScrambleSeeds seeds = {file[0], file[3], file[9]};
        const std::span<uint8_t> body = std::span(file).subspan(20);
        Scramble(body, seeds);
        const uint8_t before = Checksum(body);
        edit(file);
        file[2] += Checksum(body) - before;
        Scramble(body, seeds);
        Platform::WriteWholeFile(PathOf(1), file);
    };
    // The place depends on the title's length. Two bytes further on the map begins, and a change
    // there makes the file count as another program's.
    const size_t versionPlace = 24 + game.basicData.Title().size();
    const struct {
        const char* name;
        std::function<void(FileBytes&)> edit;
        const char* movedTo; // null: the file stays where it is
    } cases[] = {
        {"another game", [](FileBytes& file) { file[23] ^= 1; }, ".anotherGame"},
        {"a newer program", [=](FileBytes& file) { ++file[versionPlace]; }, ".anotherGame"},
        {"another program", [=](FileBytes& file) { file[versionPlace + 2] ^= 1; }, nullptr},
        {"no first mark", [](FileBytes& file) { file[20] = 0; }, ".broken"},
        {"no last mark", [](FileBytes& file) { file.back() = 0; }, ".broken"},
        {"a wrong checksum", [](FileBytes& file) { ++file[2]; }, ".broken"},
    };
    const FileBytes before = Sections(CopyLiveGame());
    // Each round writes a new save, since the one before may have been moved away.
    for (const auto& refused : cases) {
        ASSERT_TRUE(SaveGame(1, Base));
        change(refused.edit);
        reports.clear();
        EXPECT_FALSE(PrepareLoad(1, Base)) << refused.name;
        EXPECT_EQ(reports.size(), 1u) << refused.name;
        EXPECT_EQ(Platform::FileExists(PathOf(1)), !refused.movedTo) << refused.name;
        EXPECT_TRUE(!refused.movedTo || Platform::FileExists(PathOf(1) + refused.movedTo)) << refused.name;
        // After a refusal nothing is prepared, so this call must change nothing.
        CommitLoad();
        game.state.lastSaveSlot = -1;
        EXPECT_EQ(Sections(CopyLiveGame()), before) << refused.name;
    }
    // Three cases end in `.broken`. The second finds that name taken, so an x is added.
    EXPECT_TRUE(Platform::FileExists(PathOf(1) + ".brokenx")) << "an older file must never be replaced";
    EXPECT_FALSE(PrepareLoad(2, Base)) << "a missing save must be refused";
}

TEST_F(Saves, DamagedFilesAreHarmless) {
    ASSERT_TRUE(SaveGame(1, Base));
    const FileBytes whole = FileOf(1);
    // Tries each length that is too short. None may load; a file cut before the map, or one that
    // lacks just its last byte, is refused without a report, and the lengths between give one.
    for (size_t size = 0; size < whole.size(); ++size) {
        reports.clear();
        // Once set, this flag would keep the later rounds quiet.
        game.saveSlots.hasReportedOtherPlayer = false;
        EXPECT_EQ(ReadSaveFile(PathOf(9), FileBytes(whole.begin(), whole.begin() + size), {}), nullptr);
        const bool isInHeader = size < 26 + game.basicData.Title().size(),
                   isWithoutEnd = size == whole.size() - 1;
        EXPECT_EQ(reports.empty(), isInHeader || isWithoutEnd) << size;
    }

    FileBytes plain = whole; // without seeds there is no checksum to find the change
    Scramble(std::span(plain).subspan(20), {plain[0], plain[3], plain[9]});
    plain[0] = plain[3] = plain[9] = 0;
    ASSERT_NE(ReadSaveFile(PathOf(9), plain, NewGameState()), nullptr);
    for (size_t place = 20; place < plain.size(); ++place) {
        // Flips the lowest bit, the highest bit and then all bits of a byte, so that lengths and
        // counts become slightly wrong or huge. The result doesn't matter; the reader just has to
        // come back.
        for (uint8_t change : {0x01, 0x80, 0xFF}) {
            FileBytes bytes = plain;
            bytes[place] ^= change;
            ReadSaveFile(PathOf(9), std::move(bytes), {});
        }
    }
}

TEST_F(Saves, ValuesOfASaveCanBeReadAndChanged) {
    // Without a save both values read as 0. The second turns to 1 once the slot has one.
    EXPECT_EQ(ReadSaveDataValue(5, 2'000'001, Base), 0);
    EXPECT_EQ(ReadSaveDataValue(5, 9'000'024, Base), 0);
    ASSERT_TRUE(SaveGame(5, Base));
    // The running game now differs from the save, so the 42 can't come from it.
    game.variables.SetIntVariable(2'000'001, 1);
    EXPECT_EQ(ReadSaveDataValue(5, 2'000'001, Base), 42);
    EXPECT_EQ(ReadSaveDataValue(5, 9'000'024, Base), 1);
    EXPECT_EQ(ReadSaveDataString(5, 1'100'000'301, Base), "sword");

    const FileBytes before = FileOf(5);
    WriteSaveDataValue(5, 2'000'001, 43, Base);
    WriteSaveDataString(5, 3'000'000, "note", Base);
    WriteSaveDataValue(5, 1'600'005, 1, Base);
    EXPECT_EQ(ReadSaveDataValue(5, 2'000'001, Base), 43);
    EXPECT_EQ(FileOf(5), before);
    // So far reads gave 43 while the file kept its old bytes. The flush writes them, and clearing
    // the cache forces the next read to use the file.
    FlushSaveSlotCache();
    game.saveSlots.Clear();
    EXPECT_EQ(ReadSaveDataValue(5, 2'000'001, Base), 43);
    EXPECT_EQ(ReadSaveDataString(5, 3'000'000, Base), "note");

    WriteSaveDataValue(6, 2'000'001, 44, Base); // creates a save
    FlushSaveSlotCache();
    game.saveSlots.Clear();
    EXPECT_EQ(ReadSaveDataValue(6, 2'000'001, Base), 44);
    EXPECT_EQ(ReadSaveDataValue(-1, 2'000'001, Base), 0);
    EXPECT_FALSE(SaveGame(0, "../outside.sav"));
}

TEST_F(Saves, AValueGoesIntoASaveThatWasMissingBefore) {
    // This read finds no file. The later write must look again: a new save with just its own value
    // would replace the one that was brought along, and the 42 would be lost.
    EXPECT_EQ(ReadSaveDataValue(2, 2'000'001, Base), 0);
    ASSERT_TRUE(SaveGame(1, Base));
    Platform::WriteWholeFile(PathOf(2), FileOf(1)); // the player brings it along, or a script downloads it
    WriteSaveDataValue(2, 2'000'002, 5, Base);
    FlushSaveSlotCache();
    game.saveSlots.Clear();
    EXPECT_EQ(ReadSaveDataValue(2, 2'000'001, Base), 42);
    EXPECT_EQ(ReadSaveDataValue(2, 2'000'002, Base), 5);
}

TEST_F(Saves, ASaveOfSingleValuesIsNoGameToLoad) {
    // Creates a save that holds a value but no game. Loading it gives a report and ends the run,
    // yet the file keeps its name, since it isn't broken.
    WriteSaveDataValue(1, 2'000'001, 5, Base);
    FlushSaveSlotCache();
    EXPECT_FALSE(PrepareLoad(1, Base));
    EXPECT_EQ(reports.size(), 1u);
    EXPECT_EQ(game.session.runState, RunQuit);
    EXPECT_TRUE(Platform::FileExists(PathOf(1)));
}

TEST_F(Saves, AnAuthorHearsOfAValueThatNoSaveKeeps) {
    ASSERT_TRUE(SaveGame(1, Base));
    const struct {
        int32_t slot, address;
        bool isText, isKept;
    } cases[] = {
        {1, 2'000'001, false, true},     {-1, 2'000'001, false, false},
        {1, 3'000'000, true, true},      {-1, 3'000'000, true, false},
        {1, 1'000'030, false, true},     {1, 1'100'000, false, false},  // belongs to the running map event
        {1, 15'000'005, true, true},     {1, 1'600'005, true, false},   // belongs to the running common event
        {1, 15'000'000, false, true},    {1, 15'009'900, false, false}, // the game lacks this event
        {1, 9'000'029, false, true},     {1, 9'000'023, false, false},  // belongs to the running game
        {1, 1'100'000'300, false, true}, {1, 1'312'000'000, false, false},
        {1, 3'000'001, false, false},    {1, 9'900'051, true, false},
    };
    // The same writes run twice. Outside a test play they must all be quiet; in one, each value
    // that isn't kept gives exactly one report.
    for (const bool isTestPlay : {false, true}) {
        game.values.testPlayFlag = isTestPlay;
        for (const auto& write : cases) {
            reports.clear();
            if (write.isText)
                WriteSaveDataString(write.slot, write.address, "a", Base);
            else
                WriteSaveDataValue(write.slot, write.address, 5, Base);
            EXPECT_EQ(reports.size(), size_t(isTestPlay && !write.isKept)) << write.address;
        }
    }
}

// Files can't grow beyond this many bytes, as on a full disk.
void LimitFiles(rlim_t bytes) {
    // By default this signal ends a process that writes beyond the limit. Ignored, it lets the
    // write fail with an error instead.
    std::signal(SIGXFSZ, SIG_IGN);
    rlimit limit{};
    getrlimit(RLIMIT_FSIZE, &limit);
    // Only the soft limit changes, so that a later call can raise it again.
    limit.rlim_cur = bytes;
    setrlimit(RLIMIT_FSIZE, &limit);
}

TEST_F(Saves, AFullDiskLosesNothing) {
    ASSERT_TRUE(SaveGame(1, Base));
    const FileBytes before = FileOf(1);
    // Half of the save still fits, so the write fails midway and not at its start.
    LimitFiles(before.size() / 2);
    game.variables.SetIntVariable(2'000'001, 1);
    EXPECT_FALSE(SaveGame(1, Base));
    EXPECT_EQ(reports.size(), 1u);
    // The failed save must not reach the cache either: this reads the old 42 and not the game's 1.
    EXPECT_EQ(ReadSaveDataValue(1, 2'000'001, Base), 42);
    WriteSaveDataValue(1, 2'000'001, 43, Base);
    FlushSaveSlotCache();
    LimitFiles(RLIM_INFINITY);
    EXPECT_EQ(FileOf(1), before);

    game.saveSlots.Clear(); // as a return to the title does
    // The flush failed, so the 43 exists only in memory and must survive the clearing. The flush
    // at exit then writes it, and the read after the next clearing takes it from the file.
    EXPECT_EQ(ReadSaveDataValue(1, 2'000'001, Base), 43);
    FlushSaveSlotCacheAtExit();
    game.saveSlots.Clear();
    EXPECT_EQ(ReadSaveDataValue(1, 2'000'001, Base), 43);
    EXPECT_NE(FileOf(1), before);
    EXPECT_TRUE(messages.empty());
}

TEST_F(Saves, AFullDiskIsNamedAndSoIsWhatItCost) {
    ASSERT_TRUE(SaveGame(1, Base));
    // The root folder exists and has content, so the disk counts as full from here on.
    filler = "/";
    for (const int slot : {1, 2}) EXPECT_FALSE(SaveGame(slot, Base));
    WriteSaveDataValue(1, 2'000'001, 43, Base);
    // At exit there is no later chance to write the 43, so its loss is told in a message with the
    // file's path. The two failed saves gave a report each.
    FlushSaveSlotCacheAtExit();
    // From now on this leftover alone fills the disk, so the save succeeds only if it is cleared
    // away before the free space is asked for.
    filler = folder.path + "/Save/0.tarnel-new"; // a process was killed while it saved
    std::ofstream(filler) << "half";
    EXPECT_TRUE(SaveGame(1, Base)) << "what it left must make room for the next save";
    ASSERT_EQ(reports.size(), 2u);
    for (const std::string& report : reports) EXPECT_NE(report.find("容量"), std::string::npos) << report;
    ASSERT_EQ(messages.size(), 1u);
    EXPECT_NE(messages[0].find(PathOf(1)), std::string::npos);
}

TEST_F(Saves, ADiskThatTellsNoSizeTakesThem) {
    tellsSize = false;
    // A failure here doesn't end the test, so the next line still restores the value for the tests
    // that follow.
    EXPECT_TRUE(SaveGame(1, Base));
    tellsSize = true;
}

TEST_F(Saves, NoSaveLooksLikeAScript) {
    constexpr int64_t Second = 162; // its numbers would begin the file with "#!"
    TestClock clock;
    // Passes the difference to the present reading, so that the clock stands at exactly 162
    // seconds. The '#' confirms that this moment was met; without it the check of the second byte
    // would mean little.
    clock.Pass(Second * 1'000'000'000 - Platform::Nanoseconds());
    const FileBytes file = MakeSaveFile(CopyLiveGame());
    EXPECT_EQ(file[0], '#');
    EXPECT_NE(file[1], '!') << "some disks would refuse it";
}

TEST_F(Saves, AFileThatTakesNoValuesIsReportedOnce) {
    ASSERT_TRUE(SaveGame(1, Base));
    FileBytes cut = FileOf(1);
    // Takes away the closing mark. Both writes and the flush at exit concern this one file, so a
    // single report is due and its bytes must stay as they are.
    cut.pop_back();
    Platform::WriteWholeFile(PathOf(2), cut);
    for (const int32_t value : {1, 2}) WriteSaveDataValue(2, 2'000'001, value, Base);
    FlushSaveSlotCacheAtExit();
    EXPECT_EQ(reports.size(), 1u);
    EXPECT_EQ(FileOf(2), cut);
}

TEST_F(Saves, ASaveOfAnotherProgramIsNeverLost) {
    ASSERT_TRUE(SaveGame(1, Base));
    FileBytes foreign = FileOf(1);
    foreign[26 + game.basicData.Title().size()] ^= 1; // the map begins there
    for (const int slot : {1, 2, 3}) Platform::WriteWholeFile(PathOf(slot), foreign);
    // The link leads to slot 3, so a save through it must replace the file behind it and keep the
    // old bytes beside that file.
    std::filesystem::create_symlink("SaveData03.sav", folder.path + "/Save/Link.sav");
    game.saveSlots.Clear();
    for (const int slot : {1, 2, 3}) EXPECT_EQ(ReadSaveDataValue(slot, 2'000'001, Base), 0);
    EXPECT_EQ(reports.size(), 1u) << "one report is enough for all of them";
    // `||` goes on to the second call only if the first returns false. Each adds a report: 1 + 2 =
    // 3.
    EXPECT_FALSE(PrepareLoad(1, Base) || LoadReplay(1, Base));
    EXPECT_EQ(reports.size(), 3u) << "whoever loads one must learn why nothing happens";

    LimitFiles(100);
    EXPECT_FALSE(SaveGame(1, Base));
    // There is no room for this value now, so it waits in memory until the flush at exit.
    WriteSaveDataValue(2, 2'000'001, 43, Base);
    LimitFiles(RLIM_INFINITY);
    for (const int slot : {1, 2}) EXPECT_EQ(FileOf(slot), foreign) << "a failed save must change nothing";

    EXPECT_TRUE(SaveGame(1, Base));
    FlushSaveSlotCacheAtExit();
    EXPECT_TRUE(SaveGame(0, "Save/Link.sav"));
    game.saveSlots.Clear();
    // Slots 1 and 3 were saved from the running game and hold its 42. Slot 2 got the 43 that had
    // been waiting.
    for (const int slot : {1, 2, 3}) {
        EXPECT_EQ(ReadSaveDataValue(slot, 2'000'001, Base), slot == 2 ? 43 : 42);
        EXPECT_EQ(Platform::ReadWholeFile(PathOf(slot) + ".anotherPlayer"), foreign) << slot;
    }
}

TEST_F(Saves, AMoveThatFailedIsNotReportedAsDone) {
    // A hundred zero bytes are no save, so the damage is reported, but the text must not name a
    // new place for the file.
    EXPECT_EQ(ReadSaveFile(PathOf(9), FileBytes(100), {}), nullptr); // there is no such file to move
    EXPECT_EQ(reports, std::vector{"セーブデータが破損しています" + PathOf(9)});
}

TEST_F(Saves, DamagedBasicDataCostsNoSave) {
    GameWriter written;
    written.basicData.texts[0] = "A story";
    const FileBytes whole = BasicDataFile(written.basicData, FileForm::Plain);
    const auto readBasicData = [this](const FileBytes& bytes) {
        Platform::WriteWholeFile(folder.path + "/Game.dat", bytes);
        return LoadBasicData(folder.path + "/Game.dat", true);
    };
    ASSERT_TRUE(readBasicData(whole));
    ASSERT_TRUE(SaveGame(1, Base));
    // The first cut loses one byte, long after the title was read. The second leaves 20 bytes, too
    // few to reach the title.
    for (const size_t size : {whole.size() - 1, size_t(20)}) {
        ASSERT_FALSE(readBasicData({whole.begin(), whole.begin() + size}));
        EXPECT_EQ(game.basicData.Title() == "A story", size > 20)
            << "what was read before the damage must stay";
        // Checks both directions: a save made with whole data loads while the data is damaged, and
        // a save made now loads after the repair.
        EXPECT_TRUE(PrepareLoad(1, Base));
        EXPECT_TRUE(SaveGame(2, Base));
        ASSERT_TRUE(readBasicData(whole));
        EXPECT_TRUE(PrepareLoad(2, Base)) << "a load must work again after the repair";
    }
    EXPECT_EQ(reports, std::vector<std::string>());
}

TEST_F(Saves, EntriesWithoutItemsAreNoMoreThanTheGameHas) {
    GameState saved = CopyLiveGame();
    // Entries without items take no bytes in the file, so a count of 100'000 costs nothing to
    // claim. The reader must come down to the 10 rows of the game's own data.
    saved.changeableDatabase.types[0] = {
        .itemCodes = {}, .stringCount = 0, .dataCount = 100'000, .strings = {}};
    const auto read = ReadSaveFile(PathOf(9), MakeSaveFile(saved), NewGameState());
    ASSERT_NE(read, nullptr);
    EXPECT_EQ(read->changeableDatabase.GetDatabaseDataCount(0), 10);

    game.changeableDatabase.types.push_back(saved.changeableDatabase.types[0]); // unknown to the game's files
    ASSERT_TRUE(SaveGame(1, Base) && PrepareLoad(1, Base));
    CommitLoad();
    EXPECT_LE(game.changeableDatabase.definitions.back().dataNames.size(), 1u)
        << "names would fill the memory";
}

// Again and again, kills a process that saves all the time.
TEST_F(Saves, AKilledProcessLeavesAWholeSave) {
    ASSERT_TRUE(SaveGame(1, Base));
    for (int tries = 0; tries < 100; ++tries) {
        // The child works on its own copy of the game and doesn't leave its loop, so it can't run
        // into the checks below. The wait of 0.5 to 10.5 ms lets the kill hit different moments of
        // a save.
        const pid_t child = fork();
        if (child == 0)
            for (int32_t value = 0;; ++value) {
                game.variables.SetIntVariable(2'000'002, value);
                SaveGame(1, Base);
            }
        usleep(500 + rand() % 10'000);
        kill(child, SIGKILL);
        // Waits until the child is gone, so that nothing writes while the save is checked.
        waitpid(child, nullptr, 0);
        game.saveSlots.Clear();
        ASSERT_EQ(ReadSaveDataValue(1, 2'000'001, Base), 42) << tries;
        ASSERT_EQ(Platform::ListFolder(folder.path + "/Save").size(), 1u) << tries;
    }
    ASSERT_TRUE(SaveGame(1, Base));
    // Counts what really lies in the folder. The save just made must have cleared away whatever a
    // killed process left there.
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder.path + "/Save"), {}), 1);
}

} // namespace
