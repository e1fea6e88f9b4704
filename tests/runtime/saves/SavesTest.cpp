#include "platform/system/Files.h"
#include "runtime/data/CommonEvents.h"
#include "runtime/data/SaveStream.h"
#include "runtime/data/Scramble.h"
#include "runtime/presentation/message/WindowHandover.h"
#include "runtime/saves/GameState.h"
#include "runtime/saves/SaveFiles.h"
#include "tests/support/TestGame.h"

#include <gtest/gtest.h>

#include "runtime/base/Session.h"
#include <csignal>
#include <functional>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace Tarnel;
using namespace Authoring;
using namespace TestSupport;

namespace {

const std::string Base = "Save/SaveData";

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

    std::string PathOf(int slot) { return folder.path + "/Save/SaveData0" + std::to_string(slot) + ".sav"; }
    FileBytes FileOf(int slot) { return Platform::ReadWholeFile(PathOf(slot)).value_or(FileBytes()); }

    static FileBytes Sections(const GameState& state) {
        SaveWriter writer;
        WriteSections(writer, state);
        return writer.Take();
    }
};

TEST_F(Saves, ALoadedGameIsTheSavedOne) {
    const FileBytes before = Sections(CopyLiveGame());
    ASSERT_TRUE(SaveGame(3, Base));
    game.variables.SetIntVariable(2'000'001, 1);
    game.systemDatabase.WriteDatabaseValue(Colours, 0, 0, 1); // no save holds it: back to the game's own
    game.map.Reset();

    ASSERT_TRUE(PrepareLoad(3, Base));
    EXPECT_EQ(game.variables.GetIntVariable(2'000'001), 1) << "the game runs on until the end of the frame";
    CommitLoad();
    EXPECT_EQ(game.variables.GetIntVariable(2'000'001), 42);
    EXPECT_EQ(game.variables.GetStringVariable(1'100'000'301), "sword");
    EXPECT_EQ(game.systemDatabase.ReadDatabaseValue(Colours, 0, 0), 255);
    EXPECT_EQ(game.state.lastSaveSlot, 3);
    EXPECT_NE(game.map.FindEvent(3), nullptr);
    game.state.lastSaveSlot = -1;
    EXPECT_EQ(Sections(CopyLiveGame()), before);
    EXPECT_TRUE(reports.empty() && messages.empty());
}

TEST_F(Saves, ARefusedFileLeavesTheGameAlone) {
    const auto change = [this](auto edit) { // of the plain bytes, with a fitting checksum
        FileBytes file = FileOf(1);
        const ScrambleSeeds seeds = {file[0], file[3], file[9]};
        const std::span<uint8_t> body = std::span(file).subspan(20);
        Scramble(body, seeds);
        edit(file);
        file[2] = Checksum(body);
        Scramble(body, seeds);
        Platform::WriteWholeFile(PathOf(1), file);
    };
    const size_t versionPlace = 24 + game.basicData.Title().size();
    const struct {
        const char* name;
        std::function<void(FileBytes&)> edit;
        const char* movedTo; // null: it stays
    } cases[] = {
        {"another game", [](FileBytes& file) { file[23] ^= 1; }, ".anotherGame"},
        {"a newer program", [=](FileBytes& file) { ++file[versionPlace]; }, ".anotherGame"},
        {"another program", [=](FileBytes& file) { file[versionPlace + 2] ^= 1; }, nullptr},
        {"no first mark", [](FileBytes& file) { file[20] = 0; }, ".broken"},
        {"no last mark", [](FileBytes& file) { file.back() = 0; }, ".broken"},
    };
    const FileBytes before = Sections(CopyLiveGame());
    for (const auto& refused : cases) {
        ASSERT_TRUE(SaveGame(1, Base));
        change(refused.edit);
        reports.clear();
        EXPECT_FALSE(PrepareLoad(1, Base)) << refused.name;
        EXPECT_EQ(reports.size(), 1u) << refused.name;
        EXPECT_EQ(Platform::FileExists(PathOf(1)), !refused.movedTo) << refused.name;
        EXPECT_TRUE(!refused.movedTo || Platform::FileExists(PathOf(1) + refused.movedTo)) << refused.name;
        CommitLoad();
        game.state.lastSaveSlot = -1;
        EXPECT_EQ(Sections(CopyLiveGame()), before) << refused.name;
    }
    EXPECT_TRUE(Platform::FileExists(PathOf(1) + ".brokenx")) << "an older file is never replaced";
    EXPECT_FALSE(PrepareLoad(2, Base)) << "missing";
}

TEST_F(Saves, AWrongChecksumEndsTheProgram) {
    ASSERT_TRUE(SaveGame(1, Base));
    FileBytes file = FileOf(1);
    file[2] ^= 1;
    Platform::WriteWholeFile(PathOf(1), file);
    game.saveSlots.Clear();
    EXPECT_EXIT(ReadSaveDataValue(1, 2'000'001, Base), testing::ExitedWithCode(1), "");
    EXPECT_TRUE(Platform::FileExists(PathOf(1) + ".broken"));
}

TEST_F(Saves, DamagedFilesAreHarmless) {
    ASSERT_TRUE(SaveGame(1, Base));
    const FileBytes whole = FileOf(1);
    for (size_t size = 0; size < whole.size(); ++size) {
        reports.clear();
        EXPECT_EQ(ReadSaveFile(PathOf(9), FileBytes(whole.begin(), whole.begin() + size), {}), nullptr);
        const bool isInHeader = size < 26 + game.basicData.Title().size(),
                   isWithoutEnd = size == whole.size() - 1;
        EXPECT_EQ(reports.empty(), isInHeader || isWithoutEnd) << size;
    }

    FileBytes plain = whole; // without seeds there is no checksum that would find the change
    Scramble(std::span(plain).subspan(20), {plain[0], plain[3], plain[9]});
    plain[0] = plain[3] = plain[9] = 0;
    ASSERT_NE(ReadSaveFile(PathOf(9), plain, NewGameState()), nullptr);
    for (size_t place = 20; place < plain.size(); ++place) {
        for (uint8_t change : {0x01, 0x80, 0xFF}) {
            FileBytes bytes = plain;
            bytes[place] ^= change;
            ReadSaveFile(PathOf(9), std::move(bytes), {});
        }
    }
}

TEST_F(Saves, ValuesOfASaveCanBeReadAndChanged) {
    EXPECT_EQ(ReadSaveDataValue(5, 2'000'001, Base), 0);
    EXPECT_EQ(ReadSaveDataValue(5, 9'000'024, Base), 0);
    ASSERT_TRUE(SaveGame(5, Base));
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
    FlushSaveSlotCache();
    game.saveSlots.Clear();
    EXPECT_EQ(ReadSaveDataValue(5, 2'000'001, Base), 43);
    EXPECT_EQ(ReadSaveDataString(5, 3'000'000, Base), "note");

    WriteSaveDataValue(6, 2'000'001, 44, Base); // begins a save
    FlushSaveSlotCache();
    game.saveSlots.Clear();
    EXPECT_EQ(ReadSaveDataValue(6, 2'000'001, Base), 44);
    EXPECT_EQ(ReadSaveDataValue(-1, 2'000'001, Base), 0);
    EXPECT_FALSE(SaveGame(0, "../outside.sav"));
}

// Files can't grow beyond this many bytes, as on a full disk.
void LimitFiles(rlim_t bytes) {
    std::signal(SIGXFSZ, SIG_IGN);
    rlimit limit{};
    getrlimit(RLIMIT_FSIZE, &limit);
    limit.rlim_cur = bytes;
    setrlimit(RLIMIT_FSIZE, &limit);
}

TEST_F(Saves, AFullDiskLosesNothing) {
    ASSERT_TRUE(SaveGame(1, Base));
    const FileBytes before = FileOf(1);
    LimitFiles(before.size() / 2);
    game.variables.SetIntVariable(2'000'001, 1);
    EXPECT_FALSE(SaveGame(1, Base));
    EXPECT_EQ(reports.size(), 1u);
    EXPECT_EQ(ReadSaveDataValue(1, 2'000'001, Base), 42);
    WriteSaveDataValue(1, 2'000'001, 43, Base);
    FlushSaveSlotCache();
    LimitFiles(RLIM_INFINITY);
    EXPECT_EQ(FileOf(1), before);

    game.session.runState = RunQuit; // the last chance to write it
    FlushSaveSlotCache();
    game.saveSlots.Clear();
    EXPECT_EQ(ReadSaveDataValue(1, 2'000'001, Base), 43);
}

// Kills a process that saves without end, at any moment.
TEST_F(Saves, AKilledProcessLeavesAWholeSave) {
    ASSERT_TRUE(SaveGame(1, Base));
    for (int tries = 0; tries < 100; ++tries) {
        const pid_t child = fork();
        if (child == 0)
            for (int32_t value = 0;; ++value) {
                game.variables.SetIntVariable(2'000'002, value);
                SaveGame(1, Base);
            }
        usleep(500 + rand() % 10'000);
        kill(child, SIGKILL);
        waitpid(child, nullptr, 0);
        game.saveSlots.Clear();
        ASSERT_EQ(ReadSaveDataValue(1, 2'000'001, Base), 42) << tries;
    }
}

} // namespace
