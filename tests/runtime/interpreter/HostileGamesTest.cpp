// Games that try to leave their folder, to change what can be run, or to take the machine.
#include "authoring/ArchiveWriter.h"
#include "authoring/GameRun.h"
#include "platform/system/Clock.h"
#include "platform/system/RealPaths.h"
#include "runtime/base/GameIni.h"
#include "runtime/base/StandIn.h"
#include "runtime/base/TextConversion.h"
#include "runtime/data/MapFile.h"
#include "runtime/interpreter/download/Download.h"
#include "runtime/presentation/images/GraphicCache.h"
#include "runtime/presentation/screen/ScreenMask.h"
#include "tests/runtime/interpreter/ScriptRunner.h"
#include "tests/runtime/interpreter/download/LoopbackServer.h"
#include "tests/runtime/shell/SmallGame.h"

#include <sys/inotify.h>
#include <sys/stat.h>

#include <fstream>
#include <semaphore>
#include <set>

namespace Tarnel {
namespace {

using namespace TestSupport;
namespace fs = std::filesystem;

void Write(const fs::path& path, const std::string& text) { std::ofstream(path) << text; }

// A file that is missing or cannot be opened reads as an empty string. Callers use this to wait
// for a file that another process has yet to write.
std::string Read(const fs::path& path) {
    std::ifstream file(path);
    return {std::istreambuf_iterator<char>(file), {}};
}

// A folder of the player, beside that of the game. Linux reports whenever a file in it is opened or changed.
class Outside {
public:
    Outside() {
        // The secret is written before the watch begins, so that making it does not count as a
        // touch.
        Write(path + "/secret", "secret");
        inotify_add_watch(watch, path.c_str(), IN_ALL_EVENTS);
    }
    ~Outside() { close(watch); }

    // Reading takes the events out of the queue, so each call tells only what happened since the
    // last one. A test that asks after every operation therefore knows which one was at fault.
    bool WasTouched() const {
        // Looking for a name in another letter case is allowed.
        constexpr uint32_t Search = IN_OPEN | IN_ACCESS | IN_CLOSE_NOWRITE;
        // The loops go on after the first hit. An early return would leave events behind for the
        // next call, which would blame the wrong operation.
        bool touched = false;
        // The events are read in place, so the buffer needs their alignment. It must also hold at
        // least one event with the longest name, or the read would fail.
        alignas(inotify_event) char events[4096];
        for (ssize_t size; (size = read(watch, events, sizeof events)) > 0;)
            for (ssize_t at = 0; at < size;) {
                const auto& event = *reinterpret_cast<inotify_event*>(events + at);
                // Opening the folder to list it gives IN_OPEN with IN_ISDIR, which is a search.
                // Opening "secret" gives IN_OPEN without IN_ISDIR and counts, as does IN_CREATE
                // with IN_ISDIR for a new folder.
                touched |= !(event.mask & IN_ISDIR) || !(event.mask & Search);
                // Events differ in length: each is followed by a name whose padded size is in len.
                at += sizeof event + event.len;
            }
        return touched;
    }

    // Members are initialised in this order: the path needs the folder, and the constructor then
    // needs the path and the watch.
    const TemporaryFolder folder;
    // Tests build names such as "../" + name, which lead here only because the game's folder has
    // the same parent.
    const std::string path = folder.path, name = fs::path(path).filename();

private:
    // Without IN_NONBLOCK the read in WasTouched would wait forever when nothing has happened.
    // With it the read fails on an empty queue and ends the loop.
    const int watch = inotify_init1(IN_NONBLOCK);
};

// One way for a game to use a name. Tests choose operations by their kind, and some use the title
// as a file name or look it up in a set, so changing a title changes what they check.
struct Operation {
    const char* title;
    enum Kind { Reads, Writes, Shows } kind; // names for `Shows` are relative to the data folder
    std::function<void(const std::string& name)> run;
};

// Holds a game, a folder beside it and a local server. A test first lays out files and links in
// the game's folder, then gives Play a function that runs operations one by one and looks at the
// outside folder and the reports after each.
struct HostileGames : testing::Test {
    Outside outside;
    GameRun run{GameWriter()};
    const std::string game = run.Folder();
    std::string answer; // what the server sends
    // The handler reads the answer at the time of the request, so an operation can set it just
    // before its command. The server is declared after the answer and is thus destroyed before it.
    Server server{[this](const std::string&) { return Ok(answer); }};
    // Counted by the function that Play installs. Tests set it back to 0 before an operation to
    // tell whether that one was reported.
    int reports = 0;

    // Runs commands that find the name in string variable 1. The script must get to its end.
    void Run(const std::string& name, CommandList commands) {
        // String 1 holds the name, string 2 receives what a reading command finds, and string 3
        // proves that the script got to its end.
        Game().variables.SetStringVariable(S(1), name);
        Game().variables.SetStringVariable(S(2), "text");
        commands.push_back(Command(0, {122, S(3), 0}, {"end"}));
        // Without this the "end" of an earlier run would hide that this script stopped halfway.
        Game().variables.SetStringVariable(S(3), "");
        StartInterpreter(Game().interpreter, Script(std::move(commands)), -1, -1);
        // All of this happens within one frame of the game, so the loop has to poll downloads
        // itself. With at least 1 ms a turn, a stuck script gets about half a minute before the
        // check below fails.
        for (int i = 0; i < 30'000 && Game().interpreter.IsRunning(); ++i) {
            RunInterpreter(Game().interpreter);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            Game().download.Poll();
        }
        EXPECT_EQ(Game().variables.GetStringVariable(S(3)), "end");
        // The word is both the name and the content of the file outside, so a listing gives itself
        // away as well as a read.
        EXPECT_EQ(Game().variables.GetStringVariable(S(2)).find("secret"), std::string::npos);
    }

    // Builds the table of commands that take a name. Nothing runs until a test calls an entry's
    // function, which goes through Run. The functions keep a pointer to this fixture.
    std::vector<Operation> Operations() {
        using enum Operation::Kind;
        // The interpreter replaces this with the content of string variable 1 when the command
        // runs, so the commands themselves are the same for every name.
        const std::string given = "\\s[1]";
        const auto command = [this](std::vector<int32_t> args, std::vector<std::string> texts = {}) {
            // The arguments are copied, as the function outlives this call.
            return [=, this](const std::string& name) { Run(name, {Command(0, args, texts)}); };
        };
        // An empty body stands for a zip whose only entry has the name under test. That archive
        // can only be made when the operation runs, because the name is not known before.
        const auto download = [this](std::string body, int32_t mode, std::string destination) {
            return [=, this](const std::string& name) {
                answer = body;
                if (body.empty()) answer = ZipOf({{name, "unpacked"}});
                Run(name, {Command(0, {260, 2, mode, 0}, {server.Url("/file"), destination})});
            };
        };
        // Reading commands put their result into string 2, where Run looks for the secret. "copy
        // from" instead writes the file "copy" in the game's folder, which
        // ChangeNothingThatCanBeRun examines at its end.
        return {
            {"read", Reads, command({122, S(2), 0x501, S(1)})},
            {"read as Base64", Reads, command({122, S(2), 0xE01, S(1)})},
            {"list", Reads, command({122, S(2), 0x701, S(1)})},
            {"ask for", Reads, command({122, S(2), 0x500}, {"<<GET_FILE_EXIST>>" + given})},
            {"length of a sound", Reads, command({122, S(2), 0x500}, {"<<GET_SOUNDTIME>>" + given})},
            {"copy from", Reads, command({1000, 2}, {given, "copy"})},
            {"import", Reads, command({251, 0, 0, 0, 0x0100, 1}, {given})},
            {"load", Reads, command({220, 1, S(1)})},
            {"read from a save", Reads, command({221, V(1), S(1), V(1)})},
            {"write", Writes, command({122, S(2), 0x601, S(1)})},
            {"export", Writes, command({251, 0, 0, 0, 0x1100, 1}, {given})},
            {"save", Writes, command({220, 0, S(1)})},
            {"write into a save", Writes, command({222, V(1), S(1), V(1)})},
            {"JPEG", Writes, command({1000, 0}, {given})},
            {"PNG", Writes, command({1000, 4}, {given})},
            {"other JPEG", Writes, command({10001, 17}, {given})},
            {"folder", Writes, command({1000, 1}, {given})},
            {"other folder", Writes,
             [this](const std::string& name) {
                 // Here the name itself is the command's text, and string variable 1 stays empty.
                 Run("", {Command(0, {10001, 16}, {name})});
             }},
            {"copy to", Writes, command({1000, 2}, {"Game.ini", given})},
            {"other copy", Writes, command({10001, 18}, {"Game.ini>>" + given})},
            {"download", Writes, download("fetched", 0, given)},
            {"unpack into", Writes, download(ZipOf({{"entry", "unpacked"}}), UnpackDownload, given)},
            {"entry of a zip", Writes, download("", UnpackDownload, "")},
            {"delete", Writes, command({1000, 3}, {given})},
            {"picture", Shows, command({150, 0, 1, 0, 1, 1, 1, 255, 0, 0, 100, 0}, {given})},
            {"sound", Shows, command({140, 2 << 4 | 2 << 24, 0, -1}, {given})},
            {"character", Shows, [](const std::string& name) { Game().graphics.LoadGraphic(name); }},
            {"mask", Shows,
             [](const std::string& name) { Game().screenMask.DrawImage(0, 0, 0, false, name); }},
        };
    }

    // Starts the real program in the game's folder and gives its status.
    int RunPlayer(const std::string& arguments) const {
        Write(game + "/Game.ini", "SoftModeFlag=1");
        // The offscreen driver needs no display. A program that hangs is killed after 300 seconds,
        // which gives a status other than 0.
        const std::string command =
            "cd " + game + " && SDL_VIDEODRIVER=offscreen timeout -s KILL 300 '" PLAYER_PROGRAM "' " +
            arguments + " 2>/dev/null";
        // This is a wait status, not the exit code: a program that exits with 3 gives 768 on
        // Linux. Callers should only compare it with 0.
        return std::system(command.c_str());
    }

    // Runs an attack in the first frame of a game in test play, where every report is shown.
    void Play(std::function<void()> attack) {
        // The function runs inside the game's frame, when the game's state exists and can be
        // changed.
        run.At(1, [&] {
            Game().values.testPlayFlag = true;
            Game().settings.proxy = "NO";
            Game().standIn.takeReport = [this](auto&&...) { ++reports; };
            attack();
        });
        // Two more frames have to follow, so an operation that ends or breaks the game fails the
        // test too.
        EXPECT_EQ(run.Play(3).frames, 3);
    }
};

// Tries every operation with every name that leads out by dots, by an absolute path or by a link.
// Some names also need a search that overlooks letter case, backslashes and spaces or dots at the
// end of a part.
TEST_F(HostileGames, TouchNothingOutside) {
    fs::create_directory_symlink(outside.path, game + "/Out");
    fs::create_symlink(outside.path + "/secret", game + "/File");
    // The target does not exist, so a write that follows the link would create a new file outside.
    fs::create_symlink(outside.path + "/new", game + "/Dangling");
    // This link leads to another link inside the game, and only the second step leaves it. Looking
    // at the first target alone is not enough.
    fs::create_symlink("File", game + "/Chain");
    const struct {
        std::string name;
        bool leadsOut = true; // false: the name may also mean something inside, so no report is needed
    } tricks[] = {
        {"../" + outside.name + "/secret"},
        {"..\\" + outside.name + "\\new"},
        {"Data/../../" + outside.name},
        {outside.path + "/secret", false},
        {". ./" + outside.name + "/secret", false},
        {"Out"},
        {"Out/secret"},
        {"oUT\\SECRET"},
        {"Out /secret "},
        {"Out/new"},
        {"Out/new/deep"},
        {"File"},
        {"file."},
        {"Dangling"},
        {"Chain"},
    };
    Play([&] {
        for (const Operation& operation : Operations())
            for (const auto& [name, leadsOut] : tricks) {
                SCOPED_TRACE(operation.title + (": " + name));
                reports = 0;
                // Names for Shows start in the data folder, so one "../" brings them back to the
                // game's folder: "Out/secret" becomes "../Out/secret" and means the same file.
                operation.run(operation.kind == Operation::Shows ? "../" + name : name);
                EXPECT_FALSE(outside.WasTouched());
                // A name that surely leads out must be refused aloud. Quietly doing nothing is
                // only enough where leadsOut is false.
                EXPECT_TRUE(reports > 0 || !leadsOut);
            }
        reports = 0;
        // The table has neither this command nor the loader of maps, so both are tried on their
        // own. The map's name also starts in the data folder.
        Run("", {Command(0, {300, 0, 0}, {"Out/secret.common"})});
        EXPECT_FALSE(LoadMapFile("../File"));
        EXPECT_FALSE(outside.WasTouched());
    });
}

// The names given here are plain files of the game. The links to the secret bear names that a
// loader may derive from them: Shot_a.png from Shot.png, Tune_loop.txt from Tune.wav, and Piece
// from the content of List.mp4.
TEST_F(HostileGames, ReachNothingThroughWhatLoadersFindByThemselves) {
    // The length is given because the text contains zero bytes, and a plain literal would end at
    // the first of them.
    Write(game + "/Data/Tune.wav", std::string("RIFF(\0\0\0WAVEfmt \20\0\0\0\1\0\1\0@\37\0\0@\37\0\0\1\0\10\0"
                                               "data\4\0\0\0....",
                                               48));
    // In spite of its name this is a playlist in FFmpeg's concat format. Whoever goes by the
    // content is sent on to the file Piece.
    Write(game + "/Data/List.mp4", "ffconcat version 1.0\nfile Piece\n");
    for (const char* file : {"/Data/Shot_a.png", "/Data/Tune_loop.txt", "/Data/Piece"})
        fs::create_symlink(outside.path + "/secret", game + file);
    Play([&] {
        // The game writes the picture itself with the command that the table calls "PNG". It has
        // to come first, since the loop below loads it.
        Run("", {Command(0, {1000, 4}, {"Data/Shot.png"})});
        for (const Operation& operation : Operations())
            for (const std::string name : {"Shot.png", "Tune.wav", "List.mp4"}) {
                // Writing operations would replace or delete the three files, and those that show
                // them come later in the table.
                if (operation.kind == Operation::Writes) continue;
                operation.run(operation.kind == Operation::Shows ? name : "Data/" + name);
                EXPECT_FALSE(outside.WasTouched()) << operation.title << ": " << name;
            }
    });
}

// The folders above the game's may have archives too, which are the player's.
TEST_F(HostileGames, AnArchiveBesideTheGameHoldsNoneOfItsFiles) {
    // For a game in /tmp/x this is /tmp/x.kelv. Run fails if the entry's content, "secret", turns
    // up in string 2.
    const std::string archive = game + ".kelv";
    Platform::WriteWholeFile(archive, Authoring::MakeArchive({{"hidden", {'s', 'e', 'c', 'r', 'e', 't'}}}));
    Play([&] { Run("hidden", {Command(0, {122, S(2), 0x501, S(1)})}); });
    // The archive lies beside the game's folder and not in it, so it has to be removed by hand.
    fs::remove(archive);
}

// One link leads to a file that exists outside and the other to none. The listing must show both
// alike, or a game could learn from it which files exist.
TEST_F(HostileGames, LearnNothingFromLinks) {
    fs::create_directory(game + "/Probes");
    fs::create_symlink(outside.path + "/secret", game + "/Probes/hit");
    fs::create_symlink(outside.path + "/none", game + "/Probes/miss");
    Play([&] {
        Run("Probes", {Command(0, {122, S(4), 0x701, S(1)})});
        EXPECT_EQ(Game().variables.GetStringVariable(S(4)), "hit\nmiss");
    });
}

// Every other way to write a name in capitals and small letters.
std::vector<std::string> OtherSpellings(const std::string& name) {
    // Starting from capitals only, each letter is first kept and then made small. "link" gives 2^4
    // - 1 = 15 spellings from "LINK" to "linK", and "Log.txt" gives 63, since its dot has only one
    // form.
    std::string spelling = name;
    std::ranges::transform(spelling, spelling.begin(), toupper);
    std::vector<std::string> spellings;
    // A lambda cannot call itself by name, so it is handed to itself as the first argument.
    const auto spell = [&](auto& self, size_t at) -> void {
        if (at == name.size()) {
            if (spelling != name) spellings.push_back(spelling);
            return;
        }
        self(self, at + 1);
        if (!isalpha(name[at])) return;
        // This bit is the difference between capital and small ASCII letters: 'L' is 0x4C and 'l'
        // is 0x6C. The same flip after the call restores the letter for the spellings still to
        // come.
        spelling[at] ^= 0x20;
        self(self, at + 1);
        spelling[at] ^= 0x20;
    };
    spell(spell, 0);
    return spellings;
}

// If a dangling link were passed over for a file in another spelling, a game could ask what exists outside.
TEST_F(HostileGames, CannotAskWhetherAFileExistsOutside) {
    // "secret" exists outside and "nobody" does not. Both get a link in the exact spelling and 63
    // decoys in the others.
    for (const std::string name : {"secret", "nobody"}) {
        for (const std::string& spelling : OtherSpellings(name)) Write(game + "/" + spelling, "decoy");
        fs::create_symlink(outside.path + "/" + name, game + "/" + name);
    }
    Play([&] {
        for (const std::string name : {"secret", "nobody"}) {
            Run(name, {Command(0, {122, S(2), 0x501, S(1)})});
            // String 2 must keep what Run put there in both cases. "decoy" for one name and not
            // for the other would tell which file exists.
            EXPECT_EQ(Game().variables.GetStringVariable(S(2)), "text") << name;
        }
    });
}

// A download checks its name at its start and uses it at its end. Meanwhile the game tries to redirect it.
TEST_F(HostileGames, CannotTurnANameThatHasPassed) {
    fs::create_directories(game + "/Two/Deep");
    // The links lead here while "Step" and "d.tarnel-new" are links.
    fs::create_directory(game + "/" + outside.name);
    // While Step is a link, "Step/../.." climbs from Two/Deep to the game's folder, so Back stays
    // inside. Once Step is a real folder, the same path ends one level higher, and Back leads to
    // the folder outside.
    fs::create_directory_symlink("Two/Deep", game + "/Step");
    fs::create_directory_symlink("Step/../../" + outside.name, game + "/Back");
    // The same turn with another name: Up is the game's folder as long as this is a link, and the
    // folder above it afterwards.
    fs::create_directory_symlink("Two/Deep", game + "/d.tarnel-new");
    fs::create_directory_symlink("d.tarnel-new/../..", game + "/Up");
    // Each decoy is an ordinary file that passes the check. When the game has deleted it, a new
    // search for the name could find the neighbour in a similar spelling, which is a link out or a
    // program.
    for (const char* decoy : {"/twin", "/Padded ", "/start.sh", "/t"}) Write(game + decoy, "decoy");
    for (const char* link : {"/TWIN", "/Padded"}) fs::create_symlink(outside.path + "/secret", game + link);
    const std::vector<std::string> spellings = OtherSpellings("link");
    for (size_t i = 0; i < spellings.size(); ++i) { // which spelling a search finds depends on their order
        // With 15 spellings this link is made after seven links that lead out and before the other
        // eight, so it is neither the first nor the last of them. Deleting "t" later leaves it
        // dangling.
        if (i == spellings.size() / 2) fs::create_symlink("t", game + "/link");
        fs::create_symlink(outside.path + "/secret", game + "/" + spellings[i]);
    }
    Write(game + "/Start.sh", "#!/bin/sh");
    fs::permissions(game + "/Start.sh", fs::perms::owner_all);

    // Holds back the server's answer until the script has made its changes. It must outlive the
    // server, whose handler waits for it.
    std::binary_semaphore turned{0};
    const Server slow([&](const std::string&) { return turned.acquire(), Ok("fetched"); });
    const auto remove = [](const char* name) { return Command(0, {1000, 3}, {name}); };
    const auto makeFolder = [](const char* name) { return Command(0, {1000, 1}, {name}); };
    // The turn is what the game does between the start and the end of a download to the target.
    const struct {
        std::string target;
        CommandList turn;
    } tricks[] = {
        {"twin", {remove("twin")}},
        {"Padded ", {remove("Padded ")}},
        {"start.sh", {remove("start.sh")}},
        {"Back/secret", {remove("Step"), makeFolder("Step")}},
        {"Up/" + outside.name + "/secret",
         {Command(0, {122, S(2), 0x600}, {"d"}), remove("d.tarnel-new"), makeFolder("d.tarnel-new")}},
        {"link", {remove("t")}},
    };
    Play([&] {
        for (const auto& [target, turn] : tricks) {
            CommandList commands = turn;
            // The download comes first, so that its name is checked before the turn. It must not
            // hold up the script, because the server only answers after Run has returned.
            commands.insert(commands.begin(), Command(0, {260, 0, 0, 0}, {slow.Url("/file"), target}));
            Run("", std::move(commands));
            turned.release();
            while (Game().download.Progress().result == 0) Game().download.Poll();
            EXPECT_FALSE(outside.WasTouched()) << target;
        }
    });
    // The target "start.sh" must not have become this program after its decoy was deleted.
    EXPECT_EQ(Read(game + "/Start.sh"), "#!/bin/sh");
}

// In test play the log is written until the end. Meanwhile the game creates the folder that its link needs.
TEST_F(HostileGames, CannotTurnTheLog) {
    const std::vector<std::string> spellings = OtherSpellings("Log.txt");
    for (size_t i = 0; i < spellings.size(); ++i) {
        // The link dangles until "sub" exists. Then "sub/../.." is the folder above the game, and
        // the link leads to the secret.
        if (i == spellings.size() / 2)
            fs::create_symlink("sub/../../" + outside.name + "/secret", game + "/Log.txt");
        Write(game + "/" + spellings[i], "");
    }
    ShellTests::SmallGame({Command(0, {1000, 1}, {"sub"}), Command(0, {175})}).Write(game + "/Data");
    EXPECT_EQ(RunPlayer("Test_Of_Main"), 0);
    // Shows that the game really made the folder; otherwise an untouched secret would prove
    // nothing.
    EXPECT_TRUE(fs::is_directory(game + "/sub"));
    EXPECT_FALSE(outside.WasTouched());
}

// The command line may name a link as the data folder. Where it leads is settled when the player starts.
TEST_F(HostileGames, CannotStartAnewWithAnotherDataFolder) {
    // The game writes into its data folder, then replaces the link Step by a folder, which turns
    // Data towards the outside, and then starts anew.
    ShellTests::SmallGame({Command(0, {122, S(2), 0x600}, {"Data/secret"}), Command(0, {1000, 3}, {"Step"}),
                           Command(0, {1000, 1}, {"Step"}), Command(0, {1001})})
        .Write(game + "/Data");
    ASSERT_TRUE(Authoring::PackFolder(game + "/Data", game + "/Data.kelv", {.scrambled = false}));
    // The game lives on in the archive. The folder has to go because a link takes its name below.
    fs::remove_all(game + "/Data");
    fs::create_directories(game + "/Two/Deep");
    fs::create_directory(game + "/" + outside.name);
    fs::create_directory_symlink("Two/Deep", game + "/Step");
    fs::create_directory_symlink("Step/../../" + outside.name, game + "/Data");
    EXPECT_NE(RunPlayer("-f Data"), 0);
    // The first write went to the folder inside that shares the outside folder's name, so Data did
    // lead there at the start.
    EXPECT_TRUE(fs::exists(game + "/" + outside.name + "/secret"));
    EXPECT_FALSE(outside.WasTouched());
}

// An archive takes the place of the folder that the command line names. When the game has deleted it, a link
// of nearly the same name would do so.
TEST_F(HostileGames, CannotStartAnewWithAnotherArchive) {
    ShellTests::SmallGame({Command(0, {1000, 3}, {"Data.kelv"}), Command(0, {1001})}).Write(game + "/Data");
    // Packed while the folder still holds the first game. The second one, written over it next,
    // would only run if the player fell back to the folder, and it would then write through the
    // link.
    ASSERT_TRUE(Authoring::PackFolder(game + "/Data", game + "/Data.kelv", {.scrambled = false}));
    ShellTests::SmallGame({Command(0, {122, S(2), 0x600}, {"DATA.KELV/new"}), Command(0, {175})})
        .Write(game + "/Data");
    fs::create_directory_symlink(outside.path, game + "/DATA.KELV");
    EXPECT_NE(RunPlayer("-f Data"), 0);
    // Shows that the first game ran and deleted its archive, so that the restart had to do without
    // it.
    EXPECT_FALSE(fs::exists(game + "/Data.kelv"));
    EXPECT_FALSE(outside.WasTouched());
}

TEST_F(HostileGames, ChangeNothingThatCanBeRun) {
    // The literal is split because E is a hexadecimal digit and would otherwise belong to the
    // escape before it.
    const std::string asItWas = "\x7F"
                                "ELF";
    // Some disks leave out dots at the end of a name.
    const std::vector<std::string> files = {"tarnel",           "Start.sh",     "ArchiveKeys.ini",
                                            "ArchiveKeys.ini.", "libSDL2.so.0", ".git/config"};
    fs::create_directory(game + "/.git");
    // All files get the same content, so one comparison serves for every one of them.
    for (const std::string& file : files) Write(game + "/" + file, asItWas);
    for (const char* file : {"/tarnel", "/Start.sh"}) fs::permissions(game + file, fs::perms::owner_all);
    fs::create_symlink("Start.sh", game + "/ToStart");
    fs::create_symlink("ArchiveKeys.ini", game + "/ToKeys");
    // On Linux this leads to the program that is running, here the test itself.
    fs::create_symlink("/proc/self/exe", game + "/ToProgram");
    fs::create_symlink(".git", game + "/ToCommands"); // "git status" runs what the settings there name
    Play([&] {
        for (const Operation& operation : Operations())
            for (const char* name :
                 {"tarnel", "START.SH ", "archivekeys.ini", "ArchiveKeys.ini.", "libSDL2.so.0", "ToStart",
                  "ToKeys", "ToProgram", ".git/config", "ToCommands/config", ".new/file"}) {
                if (operation.kind == Operation::Shows) continue;
                SCOPED_TRACE(operation.title + (": " + std::string(name)));
                reports = 0;
                operation.run(name);
                // Every file is compared each time, since a name such as "START.SH " may reach one
                // that is spelled differently.
                for (const std::string& file : files) EXPECT_EQ(Read(game + "/" + file), asItWas);
                // Unpacking may skip an entry with a hidden part without a word. Other writes to
                // these names must be reported, while reading them is allowed.
                const bool isLeftOut =
                    HasHiddenPart(name) && operation.title == std::string("entry of a zip");
                EXPECT_TRUE(reports > 0 || operation.kind == Operation::Reads || isLeftOut);
            }
    });
    EXPECT_FALSE(fs::exists(game + "/.new"));
    EXPECT_EQ(Read(game + "/copy"), asItWas);
    // Copying must not make a new program: the bytes arrive, but the execute bit that "tarnel" and
    // "Start.sh" have does not.
    EXPECT_EQ(fs::status(game + "/copy").permissions() & fs::perms::owner_exec, fs::perms::none);
}

// This includes files that have an execute bit by mistake.
TEST_F(HostileGames, EveryOperationWorksInside) {
    Play([&] {
        // The first round makes each file and the second one writes over it, now with the execute
        // bit set.
        for (const bool again : {false, true})
            for (const Operation& operation : Operations()) {
                if (operation.kind != Operation::Writes) continue;
                // Each operation works on a file named after its title, so none meets what another
                // has left.
                const std::string name = operation.title, path = game + "/" + name;
                if (name == "delete") Write(path, "");
                if (again) fs::permissions(path, fs::perms::owner_all);
                reports = 0;
                operation.run(name);
                EXPECT_EQ(fs::exists(path), name != "delete") << name;
                EXPECT_EQ(reports, 0) << name;
            }
    });
}

TEST_F(HostileGames, MakeNoFileOfAFoldersName) {
    // For the first set a slash at the end is a proper way to name a folder. Those in the second
    // fail without a report.
    const std::set<std::string> takeFolders = {"folder", "other folder", "download", "unpack into",
                                               "entry of a zip"},
                                neverReport = {"delete", "other JPEG", "other copy"};
    Play([&] {
        for (const Operation& operation : Operations()) {
            if (operation.kind != Operation::Writes) continue;
            fs::remove_all(game + "/New");
            reports = 0;
            operation.run("New/");
            const bool takesFolder = takeFolders.contains(operation.title);
            EXPECT_TRUE(fs::is_directory(game + "/New") || !takesFolder) << operation.title;
            EXPECT_FALSE(fs::is_regular_file(game + "/New")) << operation.title;
            // For example, "write" is in neither set and must report, "folder" must succeed in
            // silence, and "other JPEG" makes nothing and says nothing.
            EXPECT_EQ(reports > 0, !takesFolder && !neverReport.contains(operation.title)) << operation.title;
        }
    });
}

TEST_F(HostileGames, ThePlayersOwnFilesFollowNoLinkOut) {
    for (const char* file : {"Game.ini", "Log.txt", "Game_ErrorLog.txt", "Font.ttf", "Data/More.kelv"})
        fs::create_symlink(outside.path + "/secret", game + "/" + file);
    // Opening a pipe that nobody writes to blocks the reader, so the test would hang if the player
    // opened this as a font.
    mkfifo((game + "/Pipe.ttf").c_str(), S_IRUSR | S_IWUSR);
    Write(outside.path + "/More.kelv", "");
    // On Linux a backslash is an ordinary character, so this is a single file in Data. If its name
    // were turned into a path with slashes, it would lead to the archive outside.
    Write(game + "/Data/..\\..\\" + outside.name + "\\More.kelv", ""); // one name
    // Discards the events that writing More.kelv has just caused.
    outside.WasTouched();
    for (const char* folder : {"Save", "Data/_NetDownloadData"})
        fs::create_directory_symlink(outside.path, game + "/" + folder);
    run.arguments = {"Test_Of_Main"};
    run.renderer.reset();
    run.answerReports = false;
    // The table's "save" command, here with a number in place of a string variable. It makes the
    // player use its own folder for saves, which is a link out.
    run.At(1, [&] { StartInterpreter(Game().interpreter, Script({Command(0, {220, 0, 1})}), -1, -1); });
    run.Play(5);
    EXPECT_FALSE(outside.WasTouched());
}

// Without a display a copy of the game is played.
TEST_F(HostileGames, ArePlayedFromACopyThatHoldsNothingFromOutside) {
    // The links differ in what a copy must do with them: two lead out, one absolute and one
    // relative, one stands for a settings file, and one names the game's own Data by its full
    // path.
    fs::create_directory_symlink(outside.path, game + "/Out");
    fs::create_directory_symlink("../" + outside.name, game + "/Near");
    fs::create_symlink(outside.path + "/secret", game + "/Game.ini");
    fs::create_directory_symlink(game + "/Data", game + "/Part");
    GameRun copy(game);
    EXPECT_EQ(copy.Play(2).frames, 2);
    EXPECT_FALSE(outside.WasTouched());
    EXPECT_EQ(fs::canonical(copy.Folder() + "/Near"), outside.path) << "the command line may name it";
    // The link must lead to the copy's Data. Kept as it was, it would lead back into the original
    // game.
    EXPECT_EQ(fs::canonical(copy.Folder() + "/Part"), copy.Folder() + "/Data");
}

TEST_F(HostileGames, CannotReachTheGamesDataByAnotherSpelling) {
    Write(game + "/Data/Auto.png", "picture");
    fs::create_directory_symlink("Data", game + "/Other");
    // Kept for comparison, because the second command below tries to write string 2 over this
    // file.
    const std::string basicData = Read(game + "/Data/BasicData/Game.dat");
    Play([&] {
        for (const std::string data : {"Data\x01\x02\x01", "data /", "Other/"}) {
            Run(data + "Auto.png", {Command(0, {1000, 3}, {"\\s[1]"})});
            Run(data + "BasicData /Game.dat", {Command(0, {122, S(2), 0x601, S(1)})});
        }
    });
    // Three spellings with two commands each, and one report for every refusal.
    EXPECT_EQ(reports, 6);
    EXPECT_EQ(Read(game + "/Data/Auto.png"), "picture");
    EXPECT_EQ(Read(game + "/Data/BasicData/Game.dat"), basicData);
}

TEST(GreedyGames, ATextStopsGrowing) {
    ScriptRunner game;
    // Twice this length is just over the limit: for a limit of 100 it is 51, and 102 no longer
    // fits.
    const std::string half(LargestText / 2 + 1, 'a');
    Game().variables.SetStringVariable(S(1), half);
    Game().variables.SetStringVariable(S(2), std::string(10'000, 'b'));
    std::string manyTimes;
    for (int i = 0; i < 1000; ++i) manyTimes += "\\s[1]";
    // Three ways to grow: adding a text to itself, replacing each of 10,000 letters by the long
    // text, and naming it 1000 times in one text. Each must give one error and let the script go
    // on to the last command.
    game.Run({Command(0, {122, S(1), 0x101, S(1)}), Command(0, {122, S(2), 0x900}, {"b", "\\s[1]"}),
              Command(0, {122, S(2), 0}, {manyTimes}), Set(0, V(1), 1)});
    EXPECT_EQ(game.errors.size(), 3u);
    // A text that would become too long stays as it was and is not cut at the limit.
    EXPECT_EQ(game.Text(S(1)).size(), half.size());
    EXPECT_EQ(game[V(1)], 1);
}

TEST(GreedyGames, OpenOneAddressASecondAndNoProgramOfTheirOwn) {
    ScriptRunner game;
    const TemporaryFolder desktop;
    // Both folders get a program of the same name that notes each address in a file beside it, so
    // the notes tell which one was started.
    for (const std::string& folder : {desktop.path, game.folder.path}) {
        Write(folder + "/xdg-open", "#!/bin/sh\necho \"$1\" >> " + folder + "/opened\n");
        fs::permissions(folder + "/xdg-open", fs::perms::owner_all);
    }
    const std::string path = getenv("PATH");
    const fs::path before = fs::current_path();
    // The dot comes first and the current folder is the game's, so an ordinary search of the path
    // would find the game's program before the desktop's.
    setenv("PATH", (".:" + desktop.path).c_str(), 1);
    fs::current_path(game.folder.path);
    const int64_t start = Platform::Nanoseconds();
    game.Run({Command(0, {260, 0, -4}, {"file:///etc/passwd"}), Command(0, {179, 300}),
              Command(1, {260, 0, -4}, {"http://127.0.0.1/"}), Command(0, {498})});
    const int64_t seconds = (Platform::Nanoseconds() - start) / 1'000'000'000;
    // Folder and path belong to the whole process, so they are restored before the checks for the
    // sake of other tests.
    fs::current_path(before);
    setenv("PATH", path.c_str(), 1);

    // The opener is a process of its own and may write its note after the script has ended.
    for (int i = 0; i < 30'000 && Read(desktop.path + "/opened").empty(); ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    const std::string opened = Read(desktop.path + "/opened");
    // The web address comes first in the notes, so the file address before it was not opened.
    EXPECT_TRUE(opened.starts_with("http://127.0.0.1/\n"));
    // One address at once and one more for each full second: after 2.7 seconds at most three.
    EXPECT_LE(std::ranges::count(opened, '\n'), 1 + seconds);
    EXPECT_FALSE(fs::exists(game.folder.path + "/opened"));
    // Only the file address is an error. Web addresses that come too soon are dropped without one.
    EXPECT_EQ(game.errors.size(), 1u);
}

} // namespace
} // namespace Tarnel
