/*
 * Checks that file operations stay bound to the place where a name was found, even when links are
 * swapped or folders renamed in between. The fixture holds one folder and keeps a victim file in
 * another, and the tests try to get from the first to the second. Replacements for fstat, fchmod
 * and readdir imitate unusual disks; they are steered by two static variables that a test must
 * reset, since they affect the whole process. One test repeats the basic operations in a child
 * process that is shut into a sandbox.
 */
#include "platform/system/Places.h"
#include "authoring/TemporaryFolder.h"
#include "platform/font/FontFace.h"
#include "platform/net/ZipReader.h"

#include <gtest/gtest.h>

#include <cerrno>
#include <cstddef>
#include <dirent.h>
#include <dlfcn.h>
#include <fcntl.h>
#include <fstream>
#include <functional>
#include <linux/filter.h>
#include <linux/seccomp.h>
#include <sched.h>
#include <sys/prctl.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

// These replace functions of the system, to play a disk on which every file keeps an execute bit.
static bool keepsExecuteBits = false;

extern "C" int fstat(int file, struct stat* status) noexcept {
    // Asks through fstatat, since a call of fstat would land in this function again.
    const int result = fstatat(file, "", status, AT_EMPTY_PATH);
    if (keepsExecuteBits) status->st_mode |= 0111;
    return result;
}

extern "C" int fchmod(int file, mode_t mode) noexcept {
    // The raw system call avoids calling this replacement again.
    if (!keepsExecuteBits) return int(syscall(SYS_fchmod, file, mode));
    errno = EPERM;
    return -1;
}

// And for one that knows files by names that it doesn't list.
static std::string unlistedName;

extern "C" dirent* readdir(DIR* folder) {
    // Finds the next definition after this one, which is the real readdir.
    static const auto next = reinterpret_cast<dirent* (*)(DIR*)>(dlsym(RTLD_NEXT, "readdir"));
    dirent* entry = next(folder);
    // A name occurs once in a folder, so the entry after the hidden one needs no check. An empty
    // unlistedName hides nothing.
    return entry && entry->d_name == unlistedName ? next(folder) : entry;
}

namespace Platform {
namespace {

namespace fs = std::filesystem;

// Reads through the standard library, so the check doesn't depend on the functions under test or
// on the held folders.
std::string Text(const fs::path& path) {
    std::ifstream file(path);
    return file ? std::string{std::istreambuf_iterator<char>(file), {}} : "<missing>";
}

// The inner folder is current and held, and starts with two entries: the folder a and link, which
// leads to a/b. Held folders are shared by the whole process, so the destructor releases them,
// before the members delete the folders themselves.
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
    // The link is resolved here, so file means a/b/file from now on, wherever the link points
    // later.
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
    // A place that is put together by hand gets no more rights: its path leads through the new
    // link to the victim, which does exist.
    EXPECT_FALSE(DeleteFile(Place{other.root, "a/victim"}));
    EXPECT_FALSE(OpenFile(Place{other.root, "a/victim"}, File::Mode::Read));
    // One entry means that the victim is still there and nothing was added.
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
    // Both modes would change the content that the two names share. WriteWholeFile below puts a
    // new file under one name instead.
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
    // The temporary object ends with this statement without a call of Keep, so its half-written
    // content must vanish.
    NewFile::Begin(place)->Content().Write("half");
    EXPECT_EQ(Text(inner.path + "/file"), "old");
    // The third entry beside a and link is the old file.
    EXPECT_EQ(ListFolder(inner.path).size(), 3u);
}

TEST_F(Places, OfTwoWritersOfAFileTheLaterWins) {
    const Place place = Place::Find("file").value();
    // Both writers begin before either keeps, so their unfinished files exist side by side. The
    // cleanup below must spare the one that is still being written, and the result is whole text
    // from one writer, never a mixture.
    std::optional<NewFile> late = NewFile::Begin(place), early = NewFile::Begin(place);
    late->Content().Write("la");
    early->Content().Write("early");
    EXPECT_TRUE(early->Keep());
    EXPECT_EQ(Text(inner.path + "/file"), "early");
    RemoveUnfinishedFiles(Place::Find(inner.path).value()); // as another player does at its start
    late->Content().Write("te");
    EXPECT_TRUE(late->Keep());
    EXPECT_EQ(Text(inner.path + "/file"), "late");
}

TEST_F(Places, AFileMayHaveTheLongestName) {
    // The name uses up all that the system permits, so a temporary name made by adding to it would
    // be too long.
    EXPECT_TRUE(WriteWholeFile(std::string(NAME_MAX, 'n'), "text"));
}

// Shuts this process into a folder without /proc. Its files can't get another name, and the system refuses
// calls that are newer than Linux 5.0 instead of saying that it lacks them.
bool EnterSandbox(const std::string& folder) {
    constexpr uint32_t FirstNewCall = SYS_pidfd_send_signal;
    // Loads the number of the call. Calls from FirstNewCall on jump over two rules and linkat over
    // one, which takes both to the last rule and its EPERM; all others reach the rule that allows
    // them.
    sock_filter rules[] = {BPF_STMT(BPF_LD | BPF_W | BPF_ABS, offsetof(seccomp_data, nr)),
                           BPF_JUMP(BPF_JMP | BPF_JGE | BPF_K, FirstNewCall, 2, 0),
                           BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, SYS_linkat, 1, 0),
                           BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ALLOW),
                           BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ERRNO | EPERM)};
    const sock_fprog filter{std::size(rules), rules};
    // Without the right to call chroot, a new user namespace grants it. Where that is forbidden
    // too, the function returns false.
    const bool isShut =
        chroot(folder.c_str()) == 0 || (unshare(CLONE_NEWUSER) == 0 && chroot(folder.c_str()) == 0);
    // The system accepts a filter from an ordinary process only after it has given up new
    // privileges. Neither step can be undone, so this must run in a child process.
    return isShut && prctl(PR_SET_NO_NEW_PRIVS, 1, 0, 0, 0) == 0 &&
           prctl(PR_SET_SECCOMP, SECCOMP_MODE_FILTER, &filter) == 0;
}

TEST_F(Places, AreAllThereInASandbox) {
    constexpr const char* FontFile = "/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf";
    // The child's exit status is otherwise the number of failed cases, which can't reach 255.
    constexpr int NoSandbox = 255;
    if (!FileExists(FontFile)) GTEST_SKIP() << "needs the package fonts-dejavu-core";
    fs::create_directory(outer.path + "/Game");
    fs::copy_file(FontFile, outer.path + "/Game/Font.ttf");
    std::ofstream(outer.path + "/Game/Empty.zip") << "PK\5\6" + std::string(18, '\0');
    std::ofstream(outer.path + "/Data.kelv") << "archive";

    // The order matters: the second case replaces the file of the first, and the third counts Save
    // along with the font and the zip archive.
    const struct {
        const char* what;
        std::function<bool()> works;
    } cases[] = {
        {"a new file", [] { return WriteWholeFile("Save", "one"); }},
        {"a file to replace", [] { return WriteWholeFile("Save", "two") && Text("/Game/Save") == "two"; }},
        {"the game's folder", [] { return ListFolder("/Game").size() == 3; }},
        {"an archive beside it", [] { return ReadWholeFile("/Data.kelv") && !FolderExists("/Data.kelv"); }},
        {"a font",
         [] { return AddFontFile("Font.ttf") && FontFace::Open({.face = "DejaVu Sans"}) != nullptr; }},
        {"a zip archive",
         [] { return ZipReader::Open(*File::Open("Empty.zip", File::Mode::Read), 932).has_value(); }},
    };
    // Runs in the child only. The paths start at / because the outer folder has become the root by
    // then.
    const auto failures = [&] {
        if (!EnterSandbox(outer.path)) return NoSandbox;
        SetCurrentFolder("/Game");
        HoldFolders({"/Game", "/Data.kelv"});
        int count = 0;
        for (const auto& test : cases)
            if (!test.works()) std::fprintf(stderr, "%s fails\n", test.what), ++count;
        return count;
    };
    bool isEntered = true;
    // Runs in the parent with the child's status, so the value of isEntered survives for the check
    // below.
    const auto allWork = [&](int status) {
        isEntered = !testing::ExitedWithCode(NoSandbox)(status);
        return status == 0 || !isEntered;
    };
    // _exit skips cleanup at the end of the child, which would otherwise touch what the parent
    // still uses.
    EXPECT_EXIT(_exit(failures()), allWork, "");
    if (!isEntered) GTEST_SKIP() << "here nobody may enter a sandbox";
}

TEST_F(Places, AProgramHasAnExecuteBitAndSaysWhatItIs) {
    // With the execute bit set, either the start of the content or the ending of the name, in any
    // case, makes a program. The ELF text is split because E and F would be read as further digits
    // of \x7F.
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

TEST_F(Places, AnUnlistedNameIsKnownByItsFolder) {
    WriteWholeFile("ARCHIV~1.INI", "keys");
    WriteWholeFile("Shown", "");
    unlistedName = "ARCHIV~1.INI";
    EXPECT_TRUE(IsUnlistedName(Place::Find(unlistedName).value()));
    // One listed file, one listed folder and one name that doesn't exist: none of them counts as
    // unlisted.
    for (const char* name : {"Shown", "a", "new"}) EXPECT_FALSE(IsUnlistedName(Place::Find(name).value()));
    unlistedName.clear();
}

TEST_F(Places, ADiskThatKeepsExecuteBitsTakesSavesButNoPrograms) {
    keepsExecuteBits = true;
    EXPECT_TRUE(WriteWholeFile("save", "data") && WriteWholeFile("save", "more"));
    // The final dot of the last name is dropped, so it would become run.sh as well.
    EXPECT_FALSE(WriteWholeFile("save", "#!/bin/sh") || WriteWholeFile("run.sh", "data") ||
                 WriteWholeFile("run.sh.", "data"));
    std::optional<File> log = File::Open("log", File::Mode::Append);
    EXPECT_TRUE(log->Write("#"));
    // Together with the # already written this would start a script, so the check must span
    // several writes. The reopened file below shows that content from before the opening counts
    // too.
    EXPECT_FALSE(log->Write("!/bin/sh"));
    WriteWholeFile("log", "#");
    EXPECT_FALSE(File::Open("log", File::Mode::Append)->Write("!/bin/sh"));
    keepsExecuteBits = false;
    EXPECT_EQ(Text(inner.path + "/save"), "more");
}

} // namespace
} // namespace Platform
