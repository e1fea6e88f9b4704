/*
 * Checks how text with embedded control sequences is converted and searched, and which paths a
 * script may read or write. A script's path first passes through ScriptPathToWrite or
 * ScriptPathToRead, and only the place that comes out goes on to functions such as WriteGameFile.
 * The path tests build real folders and links in a TestGame. After they change dataFolderIsNamed
 * they call HoldGameFolders, so that the new value takes effect.
 */
#include "library/text/Base64.h"
#include "runtime/base/GameFiles.h"
#include "runtime/base/ScriptPath.h"
#include "runtime/base/TextConversion.h"
#include "tests/support/TestGame.h"

#include <gtest/gtest.h>

#include <dirent.h>
#include <dlfcn.h>
#include <fstream>

// Replaces a function of the system, to play a disk on which "GIT~1" is the short name of ".git".
extern "C" dirent* readdir(DIR* folder) {
    static const auto next = reinterpret_cast<dirent* (*)(DIR*)>(dlsym(RTLD_NEXT, "readdir"));
    dirent* entry = next(folder);
    // The view compares the characters; two plain pointers would compare as addresses.
    return entry && entry->d_name == std::string_view("GIT~1") ? next(folder) : entry;
}

using namespace Tarnel;
using namespace std::string_literals;

namespace {

// "あ" in Shift-JIS and in UTF-8, and a control sequence of the message compiler (length 3, op 5).
const std::string KanaInPage = "\x82\xA0", Kana = "あ", Control = "\x01\x03\x05\xA0";

} // namespace

TEST(EngineText, ConvertsAroundControlSequences) {
    // The sequence ends in A0, which is also the second byte of the kana. It must pass through
    // unconverted, so the converter has to skip by the length byte, which counts everything after
    // the 01.
    EXPECT_EQ(EngineTextToUtf8(KanaInPage + Control + KanaInPage, 932), Kana + Control + Kana);
    EXPECT_EQ(EngineTextToUtf8("a\x01\x20", 932), "a\x01\x20"); // the text ends before the sequence does
}

TEST(EngineText, EndsWithTheTextWhereverItIsCutOff) {
    // Holds one sequence of each treatment: op 5 vanishes, op 9 leaves the word without its
    // reading, op 17 (hex) vanishes with its brackets, and op 1 becomes a backslash.
    const std::string text =
        "a" + Control + "\x01\x02\x09word,reading]" + "\x01\x02\x17[x]" + "\x01\x02\x01" + KanaInPage;
    for (size_t length = 0; length <= text.size(); ++length) {
        const std::string cut = text.substr(0, length);
        // Stripping must never lengthen the text. The two calls below are made only to show that
        // they cope with every cut.
        EXPECT_LE(StripEngineText(cut).size(), length);
        EngineTextToUtf8(cut, 932);
        FindInEngineText(cut, "]", 0);
    }
    EXPECT_EQ(StripEngineText(text), "aword\\" + KanaInPage);
}

TEST(EngineText, FindsShortPatternsOnlyOutsideOfSequences) {
    const std::string text = "ab" + Control + "\x05z";
    // The 05 at index 4 is the op inside the sequence, which spans 2 to 5, so the first match is
    // at 6. The start of a sequence can still be found, as the next line shows.
    EXPECT_EQ(FindInEngineText(text, "\x05"), 6);
    EXPECT_EQ(FindInEngineText(text, "\x01"), 2);
    EXPECT_EQ(FindInEngineText(text, "b", 2), -1);
    EXPECT_EQ(FindInEngineText(text, ""), -1);
    EXPECT_EQ(FindInEngineText(text, "z", 1000), -1);
}

TEST(Texts, AreEncodedAndReplaced) {
    EXPECT_EQ(UrlEncode("a b&c/é"), "a+b&c%2F%C3%A9");
    // Replaced text isn't searched again, or this would never end. For the same reason the ab that
    // forms in the next line stays.
    EXPECT_EQ(ReplaceAll("aaa", "a", "aa"), "aaaaaa");
    EXPECT_EQ(ReplaceAll("aabb", "ab", ""), "ab");
    const uint8_t bytes[] = {'M', 'a', 0xFF, 0};
    EXPECT_EQ(ReRuv::EncodeBase64(bytes), "TWH/AA==");
    // The kana takes three bytes, of which only two would fit, so it is left out whole.
    EXPECT_EQ(Utf8Prefix("aあ", 3), "a");
    EXPECT_EQ(TextInCodePage("\uFEFFあ", 932), KanaInPage);
    // Only the pattern of lead and following bytes counts here, so an overlong form passes.
    EXPECT_TRUE(IsValidUtf8("\xE0\x80\x80"));
    EXPECT_FALSE(IsValidUtf8("\xC3("));
}

TEST(ScriptPaths, StayInTheFolderOfTheGame) {
    TestSupport::TestGame test;
    const std::string folder = test.game.values.exeFolder;
    EXPECT_EQ(ScriptPathToWrite("Save/Slot1.sav")->Text(), folder + "Save/Slot1.sav");
    // The sequence with op 1 stands for a backslash, and so separates folder and file.
    EXPECT_EQ(ScriptPathToWrite("Save\x01\x02\x01Slot1.sav"s)->Text(), folder + "Save/Slot1.sav");
    EXPECT_TRUE(ScriptPathToWrite("a.b.c"));
    EXPECT_TRUE(ScriptPathToWrite(".txt") && ScriptPathToWrite("Save/.SAV")) << "the name may be empty";
    // The folder exists but the replaced readdir doesn't list it, which marks GIT~1 as another
    // name for something else.
    std::filesystem::create_directory(folder + "GIT~1");
    const std::vector<std::string> refused = {"C:/x",         "a/../b",       "..",       "./a",
                                              "%TEMP%",       "/etc/x",       "\\\\x",    "\\x\\y",
                                              "a\\..\\b",     "a\\\\..\\\\b", ".profile", "Save/.git/config",
                                              "GIT~1/config", ".txt/a",       ".git/.txt"};
    for (const std::string& path : refused) EXPECT_FALSE(ScriptPathToWrite(path)) << path;
    // Each refusal is reported exactly once, and the accepted paths above report nothing.
    EXPECT_EQ(test.reports.size(), refused.size());
    EXPECT_FALSE(ScriptPathToRead("../secret"));
    // Hidden folders are closed to writing only.
    EXPECT_TRUE(ScriptPathToRead("Save/.hidden/picture.png"));
}

TEST(ScriptPaths, FollowLinksThatStayInsideAndTheDataFolderOfTheCommandLine) {
    TestSupport::TestGame test;
    const Authoring::TemporaryFolder elsewhere;
    std::filesystem::create_directory(test.folder.path + "/Real");
    std::filesystem::create_directory_symlink("Real", test.folder.path + "/Link");
    std::filesystem::create_directory_symlink(elsewhere.path, test.folder.path + "/Data");
    // The link is found in another letter case, and the missing folder new is created on the way.
    EXPECT_TRUE(WriteGameFile(ScriptPathToWrite("link/new/a.txt").value(), "a"));
    EXPECT_TRUE(Platform::FileExists("Real/new/a.txt"));
    EXPECT_TRUE(DataPath("../Real/new/a.txt"));

    EXPECT_FALSE(DataPath("a.png"))
        << "a link must not stand for the data folder unless the command line names it";
    test.game.values.dataFolderIsNamed = true;
    HoldGameFolders();
    EXPECT_TRUE(DataPath("a.png"));

    std::filesystem::create_symlink("/etc/passwd", test.folder.path + "/Packed.kelv");
    EXPECT_FALSE(ScriptPathToRead("Packed/a.txt")) << "an archive behind a link must not stand for a folder";
}

// The command line names "Data". It opens a link to the outside only if that is the game's one source of
// data.
TEST(ScriptPaths, LeadOutByOneLinkThatTheCommandLineNames) {
    // A real file or folder beside the link is a second source of data and closes the link. Alone,
    // a linked folder can be read and written, a linked archive only read, and an archive name
    // that leads to a folder is refused.
    const struct {
        std::string link, target;
        const char* beside; // an ordinary folder or file
        bool reads, writes;
    } cases[] = {{"Data", "", "", true, true},
                 {"Data", "", "Data.kelv", false, false},
                 {"Data.kelv", "/archive", "", true, false},
                 {"Data.kelv", "/archive", "Data/", false, false},
                 {"Data.kelv", "", "", false, false},
                 {"Data.kelv", "", "Data/", false, false}};
    for (const auto& [link, target, beside, reads, writes] : cases) {
        SCOPED_TRACE(link + target + " " + beside);
        TestSupport::TestGame test;
        const Authoring::TemporaryFolder elsewhere;
        std::ofstream(elsewhere.path + "/archive") << "archive";
        std::filesystem::create_symlink(elsewhere.path + target, test.folder.path + "/" + link);
        if (beside == std::string("Data/")) std::filesystem::create_directory(test.folder.path + "/Data");
        if (beside == std::string("Data.kelv")) std::ofstream(test.folder.path + "/Data.kelv") << "archive";
        test.game.values.dataFolderIsNamed = true;
        HoldGameFolders();
        EXPECT_EQ(ScriptPathToRead(link).has_value(), reads);
        for (const std::string& name : {link, link + "/new"}) {
            const std::optional<WritablePath> place = ScriptPathToWrite(name);
            // Even where writing is allowed, it works only below the link: the link's own name
            // can't be overwritten.
            EXPECT_EQ(place && WriteGameFile(*place, "text"), writes && name != link) << name;
        }
    }
}

TEST(GameFiles, MovesWhatAFolderHolds) {
    TestSupport::TestGame test;
    EXPECT_TRUE(CreateFoldersForPath(*ScriptPathToWrite("From/Head/Inner/file")));
    EXPECT_TRUE(CreateGameFolder(*ScriptPathToWrite("To")));
    // Each file contains its own path, so its text tells later where it came from.
    for (const char* file : {"From/a.txt", "From/Head/Inner/b.txt", "From/.hidden", "To/a.txt"})
        EXPECT_TRUE(Platform::WriteWholeFile(file, std::string_view(file)));

    // Both names mean the same folder, which can't be moved into itself.
    EXPECT_FALSE(MoveFolderTree("From", "from"));
    // To exists already, so the contents are merged: a.txt is replaced, Head moves with all it
    // holds, and the hidden file stays behind.
    EXPECT_TRUE(MoveFolderTree("From", "To"));
    const auto moved = Platform::ReadWholeFile("To/a.txt");
    EXPECT_EQ(std::string(moved->begin(), moved->end()), "From/a.txt");
    EXPECT_TRUE(Platform::FileExists("To/Head/Inner/b.txt"));
    EXPECT_FALSE(Platform::FolderExists("From/Head"));
    EXPECT_TRUE(Platform::FileExists("From/.hidden"));
}

TEST(GameFiles, TakeNoNameOfAFolder) {
    TestSupport::TestGame test;
    for (const std::string name : {"New/", "New\\", "New/.", "HEAD", "Head"}) {
        const std::string folder = name.starts_with("New") ? "New" : name;
        const WritablePath path = ScriptPathToWrite(name).value();
        EXPECT_FALSE(WriteGameFile(path, "text")) << name;
        // Removes whatever the refused write might have left, so that CreateGameFolder starts from
        // nothing.
        std::filesystem::remove(test.folder.path + "/" + folder);
        EXPECT_TRUE(CreateGameFolder(path) && Platform::FolderExists(folder)) << name;
        std::filesystem::remove(test.folder.path + "/" + folder);
    }
}

TEST(GameFiles, AreDeletedWhateverTheirName) {
    TestSupport::TestGame test;
    std::ofstream(test.folder.path + "/Head") << "text";
    // Head is refused as a name to write a file under, but an existing file of that name can still
    // be deleted.
    EXPECT_TRUE(DeleteGameFile(ScriptPathToWrite("Head").value()));
}

TEST(GameFiles, TellsWhenAFileCannotBeWritten) {
    TestSupport::TestGame test;
    EXPECT_TRUE(WriteTextFile("lines.txt", "a\nb\n"));
    const auto text = Platform::ReadWholeFile("lines.txt");
    // Line ends are written as carriage return and line feed.
    EXPECT_EQ(std::string(text->begin(), text->end()), "a\r\nb\r\n");
    // Unlike WriteGameFile, this creates no missing folder. The failure yields the only message.
    EXPECT_FALSE(WriteTextFile("Missing/lines.txt", "a"));
    EXPECT_EQ(test.messages.size(), 1u);
}
