/*
 * Damages the files of a small game and checks that the loaders answer with a message, a failed
 * result or an ended program, and don't ask for far more memory than the file warrants. The
 * fixture writes that game and loads its basic data, then the tests cut, change, remove or replace
 * its files. The allocation functions below serve the whole test program and keep two counters,
 * which are compared around each load. Damage that ends the program is tried in the child process
 * of a death test, the rest in this one.
 */
#include "platform/system/Files.h"
#include "runtime/data/Database.h"
#include "tests/support/TestGame.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <functional>
#include <malloc.h>

using namespace Tarnel;
using namespace Authoring;
using namespace TestSupport;

// What the test program has allocated, to see whether a damaged count makes a loader ask for too much.
static size_t allocated = 0, mostAllocated = 0;

// Counts the usable size and not the requested one, because `operator delete` can get the same
// figure back from the pointer, which keeps `allocated` in balance. A null pointer counts as 0.
void* operator new(size_t size, const std::nothrow_t&) noexcept {
    void* memory = std::malloc(size);
    mostAllocated = std::max(mostAllocated, allocated += malloc_usable_size(memory));
    return memory;
}
void* operator new(size_t size) {
    if (void* memory = operator new(size, std::nothrow)) return memory;
    throw std::bad_alloc();
}
void operator delete(void* memory) noexcept {
    allocated -= malloc_usable_size(memory);
    std::free(memory);
}
void operator delete(void* memory, size_t) noexcept { operator delete(memory); }

namespace {

class DamagedFiles : public testing::Test, protected TestGame {
protected:
    DamagedFiles() {
        GameWriter written;
        const MoveRoute route = {.commands = {{28, {1, 7}, "x"}}};
        const SharedCommands script = Script({{.args = {101}, .texts = {"Hello"}},
                                              {.args = {201}, .route = std::make_shared<MoveRoute>(route)}});
        written.commonEvents = {{.name = "a", .commands = script}, {}};
        written.system.resize(4);
        written.user = {{"Items", {{"Text", ""}, {"Price", 7}}, {{"Potion", {"Heals", 50}}, {"Stone"}}},
                        {"Empty"}};
        written.maps["Map.map"] = {.header = {.width = 2, .height = 2},
                                   .layers = FilledLayers(2, 2, 8),
                                   .events = {{.id = 1, .pages = {{.commands = script}}}}};
        // A constructor can't use `ASSERT_TRUE`, which returns from the function it stands in.
        EXPECT_TRUE(Write(written));
        LoadBasicData(game.values.dataFolderPath + "BasicData/Game.dat", true);
    }

    // Loads the file cut at every length and with every byte changed, then restores it.
    void Damage(const std::string& name, size_t headerSize, const std::function<bool()>& load) {
        const std::string path = game.values.dataFolderPath + name;
        const FileBytes whole = *Platform::ReadWholeFile(path);
        const auto loadFile = [&](const FileBytes& bytes) {
            WriteFile(path, bytes);
            // Old messages go before the level is taken, so that their release doesn't enter the
            // count. With the peak set to the current level, the difference below is the most that
            // this one load held at a time.
            messages.clear();
            mostAllocated = allocated;
            const size_t before = allocated;
            const bool loaded = load();
            // An empty map may have a million cells in each of its three layers.
            const size_t limit = name.ends_with(".map") ? 12'100'000 : 100'000 + 50 * bytes.size();
            // A file cut to 0 bytes may still take 100,000, one of 200 bytes 110,000.
            EXPECT_LT(mostAllocated - before, limit) << name;
            return loaded;
        };
        ASSERT_TRUE(loadFile(whole)) << name;
        EXPECT_TRUE(messages.empty());
        // The size stays below that of the whole file, so each of these files lacks at least its
        // last byte and must be refused.
        for (size_t size = 0; size < whole.size(); ++size) {
            EXPECT_FALSE(loadFile(FileBytes(whole.begin(), whole.begin() + size)))
                << name << " cut at " << size;
            EXPECT_FALSE(messages.empty()) << name << " cut at " << size;
        }
        // The result is not checked, since a changed byte may still make a valid file; the load
        // must come back and keep to the memory limit. A byte 0x02 becomes 0x03, 0x82 and 0xFD in
        // turn. The bytes before `headerSize` are cut above but not changed here.
        for (size_t place = headerSize; place < whole.size(); ++place) {
            for (uint8_t change : {0x01, 0x80, 0xFF}) {
                FileBytes bytes = whole;
                bytes[place] ^= change;
                loadFile(bytes);
            }
        }
        WriteFile(path, whole);
    }

private:
    // There are thousands of files, so they are not synced to the disk as `Platform::WriteWholeFile` would
    // do. Ext4 would sync a file that is overwritten, so the old one is removed first.
    static void WriteFile(const std::string& path, const FileBytes& bytes) {
        std::filesystem::remove(path);
        std::ofstream file(path, std::ios::binary);
        file.write(reinterpret_cast<const char*>(bytes.data()), std::ssize(bytes));
    }
};

TEST_F(DamagedFiles, GiveAMessageAndAResult) {
    Damage("BasicData/Game.dat", 10,
           [this] { return LoadBasicData(game.values.dataFolderPath + "BasicData/Game.dat", true); });
    Damage("BasicData/CommonEvent.dat", 10, [] { return LoadCommonEventFile(); });
    Damage("BasicData/TileSetData.dat", 10, [this] { return game.tileSets.LoadTileSetFile(); });
    Damage("Map.map", 20, [] { return LoadMapFile("Map.map") != nullptr; });
    // Success is judged by the messages, which `loadFile` has cleared just before. Indexing the
    // names takes the damaged tables through that code as well.
    const auto loadDatabases = [this] {
        LoadDatabases();
        IndexDatabaseNames();
        return messages.empty();
    };
    Damage("BasicData/DataBase.dat", 10, loadDatabases);
    Damage("BasicData/DataBase.project", 0, loadDatabases);
}

TEST_F(DamagedFiles, AMissingDatabaseEndsTheProgram) {
    std::filesystem::remove(game.values.dataFolderPath + "BasicData/CDataBase.project");
    // `EXPECT_EXIT` searches what the child process writes to stderr, so the dialog's text must go
    // there. The handler has to be set before the child starts.
    Platform::SetDialogHandler([](Platform::DialogKind, const std::string&, const std::string& text) {
        std::fputs(text.c_str(), stderr);
        return Platform::DialogAnswer::Ok;
    });
    EXPECT_EXIT(LoadDatabases(), testing::ExitedWithCode(1), "CDataBase.project");
}

TEST_F(DamagedFiles, AWrongChecksumEndsTheProgram) {
    const std::string path = game.values.dataFolderPath + "BasicData/DataBase.dat";
    FileBytes file = DatabaseFile({}, FileForm::Scrambled);
    ++file[2];
    Platform::WriteWholeFile(path, file);
    EXPECT_EXIT(LoadDatabases(), testing::ExitedWithCode(1), "");
    // The child shares the disk with this process but not its memory, so a file is what can be
    // checked here.
    EXPECT_TRUE(Platform::FileExists(path + ".broken"));
}

TEST_F(DamagedFiles, ATableMayNotHaveThousandsOfItems) {
    GameWriter written;
    written.changeable = {{"Wide", std::vector<Table::Item>(5000, {"Text", ""}), {}}};
    ASSERT_TRUE(Write(written));
    LoadDatabases();
    EXPECT_EQ(messages.size(), 1u);
    EXPECT_LE(game.changeableDatabase.GetDatabaseItemCount(0), 0);
}

} // namespace
