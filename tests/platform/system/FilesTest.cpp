/*
 * Checks the file functions against real temporary folders: how names are matched, what each open
 * mode permits and what a failed write leaves behind. Tests that use relative names first make
 * their temporary folder the current one, which is state of the whole process. Files are read back
 * through Text, whose marker for a missing file keeps it apart from an empty one.
 */
#include "platform/system/Files.h"
#include "authoring/TemporaryFolder.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

namespace Platform {
namespace {

using Authoring::TemporaryFolder;

std::string Text(std::string_view path) {
    const auto bytes = ReadWholeFile(path);
    return bytes ? std::string(bytes->begin(), bytes->end()) : "<missing>";
}

TEST(Files, FindsNamesInAnyLetterCaseForReadingAndWriting) {
    const TemporaryFolder folder;
    SetCurrentFolder(folder.path);
    ASSERT_TRUE(CreateFolder("Save"));
    ASSERT_TRUE(WriteWholeFile("save\\Slot1.SAV", "one"));
    EXPECT_EQ(Text("SAVE/slot1.sav"), "one");
    // The other spelling must hit the existing file instead of adding a second one, which the
    // count of 1 below proves.
    ASSERT_TRUE(WriteWholeFile("SAVE/SLOT1.sav", "two"));
    EXPECT_EQ(ListFolder("save").size(), 1u);
    ASSERT_TRUE(WriteWholeFile("save/ÄÖ海Ａ.txt", "wide"));
    // Case is folded beyond ASCII, full-width letters included, and the dot and space at the end
    // of the name are dropped.
    EXPECT_EQ(Text("save/äö海ａ.TXT. "), "wide");
    EXPECT_FALSE(File::Open("save", File::Mode::Read)) << "a folder must not open as a file";
    // The first .. undoes save and the second leaves the temporary folder, so the result lies
    // beside that folder.
    EXPECT_EQ(ResolvePath("save/../../nowhere"),
              std::string(folder.path.substr(0, folder.path.rfind('/'))) + "/nowhere");
}

TEST(Files, PatternsAndOrderAreThoseThatGamesKnow) {
    // A question mark may also stand for no character, so icon1 fits three of them while icon1234
    // doesn't. In abcabd the star must try again after the first ab, because c follows it and not
    // d.
    const struct {
        const char *name, *pattern;
        bool matches;
    } cases[] = {
        {"icon001.png", "ICON???.png", true},
        {"icon1.png", "icon???.png", true},
        {"icon1234.png", "icon???.png", false},
        {"readme", "*.*", true},
        {"a.tar.gz", "*.gz", true},
        {"a.gz.txt", "*.gz", false},
        {"abcabd", "*abd", true},
        {"", "*", true},
    };
    for (const auto& test : cases)
        EXPECT_EQ(MatchesPattern(test.name, test.pattern), test.matches) << test.name << " " << test.pattern;

    const TemporaryFolder folder;
    for (const char* name : {"b", "C", "a"}) WriteWholeFile(folder.path + "/" + name, "");
    std::string order;
    for (const FileInfo& info : ListFolder(folder.path)) order += info.name;
    // Sorting by bytes would give "Cab".
    EXPECT_EQ(order, "abC");
}

TEST(Files, OpenAsTheirModeSays) {
    const TemporaryFolder folder;
    SetCurrentFolder(folder.path);
    const auto write = [](File::Mode mode, std::string_view text) {
        std::optional<File> file = File::Open("a", mode);
        return file && file->Write(text) && file->Close();
    };
    EXPECT_FALSE(File::Open("a", File::Mode::Read));
    EXPECT_TRUE(write(File::Mode::Append, "first"));
    EXPECT_TRUE(write(File::Mode::Append, " second"));
    EXPECT_FALSE(write(File::Mode::CreateNew, "x"));
    EXPECT_EQ(Text("a"), "first second");
    EXPECT_TRUE(write(File::Mode::Create, "new"));
    EXPECT_EQ(Text("A"), "new");
    ASSERT_EQ(mkfifo((folder.path + "/pipe").c_str(), 0600), 0);
    EXPECT_EQ(Text("pipe"), "<missing>") << "a pipe must be refused without waiting for its other end";
}

TEST(Files, AFailedWriteLeavesTheOldFileWhole) {
    const TemporaryFolder folder;
    const std::string path = folder.path + "/save";
    ASSERT_TRUE(WriteWholeFile(path, "old"));
    // Three targets that can't be replaced: a name below a file, a folder and a device. No
    // temporary file may stay behind either, hence the single entry at the end.
    EXPECT_FALSE(WriteWholeFile(path + "/below", "new"));
    EXPECT_FALSE(WriteWholeFile(folder.path, "new"));
    EXPECT_FALSE(WriteWholeFile("/dev/full", "new"));
    EXPECT_EQ(Text(path), "old");
    EXPECT_EQ(ListFolder(folder.path).size(), 1u);
}

TEST(Files, TakesTheNamesOfRealFoldersAsTheyAre) {
    const TemporaryFolder folder;
    for (const char* name : {"/Quest Jr.", "/Quest ", "/Quest\\2"}) {
        const std::string game = folder.path + name + "/Game";
        std::filesystem::create_directories(game + "/Data");
        ASSERT_TRUE(SetCurrentFolder(game)) << name;
        // Dots and spaces at the end are dropped from names that a game gives, but the real
        // folders above it keep theirs.
        ASSERT_TRUE(WriteWholeFile("data./new. ", "text"));
        EXPECT_EQ(ResolvePath(game + "/DATA/NEW"), game + "/Data/new");
        EXPECT_FALSE(SetCurrentFolder("Missing"));
        EXPECT_EQ(CurrentFolder(), game);
    }
}

} // namespace
} // namespace Platform
