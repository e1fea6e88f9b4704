#include "platform/system/Places.h"
#include "authoring/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <cerrno>
#include <dirent.h>
#include <dlfcn.h>
#include <fcntl.h>
#include <fstream>
#include <sys/stat.h>

// These replace functions of the system, to play a disk on which every file keeps an execute bit.
static bool keepsExecuteBits = false;

extern "C" int fstat(int file, struct stat* status) noexcept {
    const int result = fstatat(file, "", status, AT_EMPTY_PATH);
    if (keepsExecuteBits) status->st_mode |= 0111;
    return result;
}

extern "C" int fchmod(int file, mode_t mode) noexcept {
    if (!keepsExecuteBits)
        return fchmodat(AT_FDCWD, ("/proc/self/fd/" + std::to_string(file)).c_str(), mode, 0);
    errno = EPERM;
    return -1;
}

// And for one that knows files by names that it doesn't list.
static std::string hiddenName;

extern "C" dirent* readdir(DIR* folder) {
    static const auto next = reinterpret_cast<dirent* (*)(DIR*)>(dlsym(RTLD_NEXT, "readdir"));
    dirent* entry = next(folder);
    return entry && entry->d_name == hiddenName ? next(folder) : entry;
}

namespace Platform {
namespace {

namespace fs = std::filesystem;

std::string Text(const fs::path& path) {
    std::ifstream file(path);
    return file ? std::string{std::istreambuf_iterator<char>(file), {}} : "<missing>";
}

struct Places : testing::Test {
    const Authoring::TemporaryFolder inner, outer;

    Places() {
        SetCurrentFolder(inner.path);
        HoldFolders({inner.path});
        fs::create_directories(inner.path + "/a/b");
        fs::create_directory_symlink("a/b", inner.path + "/link");
        std::ofstream(outer.path + "/victim") << "victim";
    }
    ~Places() override { HoldFolders({}); }
};

TEST_F(Places, AreActedOnWhereTheyWereFoundOrNotAtAll) {
    const Place file = Place::Find("link/file").value(), other = Place::Find("a/other").value();
    fs::remove(inner.path + "/link");
    fs::create_directory_symlink(outer.path, inner.path + "/link");
    EXPECT_TRUE(WriteWholeFile(file, "text"));
    EXPECT_EQ(Text(inner.path + "/a/b/file"), "text");

    fs::rename(inner.path + "/a", inner.path + "/moved");
    fs::create_directory_symlink(outer.path, inner.path + "/a");
    EXPECT_FALSE(WriteWholeFile(other, "text"));
    EXPECT_FALSE(OpenFile(other, File::Mode::Append));
    EXPECT_FALSE(CreateFolder(other));
    EXPECT_FALSE(MoveFileOver(Place::Find("moved/b/file").value(), other));
    EXPECT_FALSE(DeleteFile(Place{other.root, "a/victim"}));
    EXPECT_FALSE(OpenFile(Place{other.root, "a/victim"}, File::Mode::Read));
    EXPECT_EQ(std::distance(fs::directory_iterator(outer.path), {}), 1);
}

TEST_F(Places, NoPathLeadsOutOfTheHeldFolders) {
    fs::create_symlink(outer.path + "/victim", inner.path + "/out");
    EXPECT_FALSE(ReadWholeFile("out") || WriteWholeFile("out", "text") || GetFileInfo("out"));
    EXPECT_TRUE(ReadWholeFile(outer.path + "/victim")) << "a file that is named directly must open";
    EXPECT_FALSE(Place::Find(outer.path)->IsHeld());
    EXPECT_TRUE(DeleteFile("out")) << "the link must be deleted, not the file behind it";
    fs::create_directory_symlink(inner.path, outer.path + "/in");
    fs::create_symlink(outer.path + "/victim", inner.path + "/out");
    HoldFolders({outer.path + "/in"});
    EXPECT_FALSE(ReadWholeFile(outer.path + "/in/out")) << "a held folder that was named by a link holds too";
    EXPECT_EQ(Text(outer.path + "/victim"), "victim");
}

TEST_F(Places, AFileWithTwoNamesKeepsTheOther) {
    WriteWholeFile("one", "old");
    fs::create_hard_link(inner.path + "/one", inner.path + "/two");
    EXPECT_FALSE(File::Open("two", File::Mode::Append) || File::Open("two", File::Mode::Create));
    EXPECT_TRUE(WriteWholeFile("two", "new"));
    EXPECT_EQ(Text(inner.path + "/one"), "old");
}

TEST_F(Places, AMoveReplacesOnlyWhenItShall) {
    WriteWholeFile("from", "from");
    WriteWholeFile("to", "to");
    const Place from = Place::Find("from").value(), to = Place::Find("to").value();
    EXPECT_FALSE(MoveWithoutReplacing(from, to));
    EXPECT_TRUE(MoveFileOver(from, to));
    EXPECT_EQ(Text(inner.path + "/to"), "from");
    EXPECT_TRUE(MoveWithoutReplacing(to, from));
}

TEST_F(Places, AnUnfinishedFileLeavesNothing) {
    const Place place = Place::Find("file").value();
    WriteWholeFile(place, "old");
    NewFile::Begin(place)->Content().Write("half");
    EXPECT_EQ(Text(inner.path + "/file"), "old");
    EXPECT_EQ(ListFolder(inner.path).size(), 3u);
}

TEST_F(Places, AProgramHasAnExecuteBitAndSaysWhatItIs) {
    const struct {
        const char *name, *text;
        bool isProgram;
    } cases[] = {{"save", "data", false},
                 {"start", "#!/bin/sh", true},
                 {"game",
                  "\x7F"
                  "ELF",
                  true},
                 {"Run.SH", "data", true},
                 {"a.desktop", "", true},
                 {"empty", "", false}};
    for (const auto& [name, text, isProgram] : cases) {
        WriteWholeFile(name, text);
        const Place place = Place::Find(name).value();
        EXPECT_FALSE(IsProgram(place)) << name;
        fs::permissions(inner.path + "/" + name, fs::perms::owner_all);
        EXPECT_EQ(IsProgram(place), isProgram) << name;
        EXPECT_TRUE(WriteWholeFile(name, text));
        EXPECT_FALSE(IsProgram(place)) << name << ": writing must clear the execute bit";
    }
}

TEST_F(Places, AHiddenNameIsKnownByItsFolder) {
    WriteWholeFile("ARCHIV~1.INI", "keys");
    WriteWholeFile("Shown", "");
    hiddenName = "ARCHIV~1.INI";
    EXPECT_TRUE(IsHiddenName(Place::Find(hiddenName).value()));
    for (const char* name : {"Shown", "a", "new"}) EXPECT_FALSE(IsHiddenName(Place::Find(name).value()));
    hiddenName.clear();
}

TEST_F(Places, ADiskThatKeepsExecuteBitsTakesSavesButNoPrograms) {
    keepsExecuteBits = true;
    EXPECT_TRUE(WriteWholeFile("save", "data") && WriteWholeFile("save", "more"));
    EXPECT_FALSE(WriteWholeFile("save", "#!/bin/sh") || WriteWholeFile("run.sh", "data"));
    std::optional<File> log = File::Open("log", File::Mode::Append);
    EXPECT_TRUE(log->Write("#"));
    EXPECT_FALSE(log->Write("!/bin/sh"));
    WriteWholeFile("log", "#");
    EXPECT_FALSE(File::Open("log", File::Mode::Append)->Write("!/bin/sh"));
    keepsExecuteBits = false;
    EXPECT_EQ(Text(inner.path + "/save"), "more");
}

} // namespace
} // namespace Platform
