/*
 * Runs downloads against a small web server on the same machine and checks their results, their
 * requests and what they leave in the game's folder. Most tests go through Fetch, which starts a
 * request, polls until its waiter is done and returns 1 for success or -1 for failure. Downloads
 * run one at a time, so the requests a server has recorded can be checked by index once they have
 * ended. The cancelling test starts and polls by itself because its server never answers, and the
 * last test uses the script command, which needs interpreter frames between the polls.
 */
#include "runtime/interpreter/download/Download.h"
#include "platform/system/Files.h"
#include "runtime/base/GameFiles.h"
#include "runtime/base/GameIni.h"
#include "runtime/presentation/message/WindowWaiter.h"
#include "runtime/saves/SaveFiles.h"
#include "runtime/saves/SaveValues.h"
#include "tests/runtime/interpreter/ScriptRunner.h"
#include "tests/runtime/interpreter/download/LoopbackServer.h"

#include <chrono>
#include <map>

namespace Tarnel {
namespace {

using namespace Authoring;
using namespace TestSupport;

struct DownloadTest : testing::Test {
    // Each test gets a fixture of its own, so a test that expects no files can compare the count
    // with 0.
    ScriptRunner game;

    DownloadTest() { Game().settings.proxy = "NO"; }

    // Runs a download to its end and returns its result.
    int Fetch(DownloadRequest request) {
        // A waiter that the caller put into the request is replaced, since the loop below has to
        // watch this one.
        request.waiter = std::make_shared<WindowWaiter>();
        // This copy keeps the waiter within reach after the request has been moved into Start.
        const auto waiter = request.waiter;
        EXPECT_TRUE(Game().download.Start(std::move(request)));
        // The loop gives up after 3000 rounds of at least 2 ms, about 6 seconds, so a download
        // that gets stuck fails the test instead of blocking it.
        for (int i = 0; i < 3000 && !waiter->done; ++i) {
            Game().download.Poll();
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
        }
        EXPECT_TRUE(waiter->done);
        return Game().download.Progress().result;
    }

    // A file that can't be read gives a text instead of an error, so a test can also expect a file
    // to be absent.
    std::string File(const std::string& name) const {
        const auto bytes = Platform::ReadWholeFile(game.folder.path + "/" + name);
        return bytes ? std::string(bytes->begin(), bytes->end()) : "<missing>";
    }

    size_t FileCount() const { return Platform::ListFolder(game.folder.path).size(); }
};

TEST_F(DownloadTest, SavesWhatArrivesWhole) {
    const std::string body(100'000, 'x');
    // Each path stands for one kind of answer, and all other paths get the whole body.
    Server server([&](const std::string& request) -> std::string {
        if (request.starts_with("GET /moved"))
            return "HTTP/1.1 302 Found\r\nSet-Cookie: a=b\r\nLocation: /file.txt\r\nContent-Length: "
                   "0\r\n\r\n";
        if (request.starts_with("GET /gone"))
            return "HTTP/1.1 404 Not Found\r\nContent-Length: 4\r\n\r\ngone";
        // The header promises 5000 bytes but only 9 follow before the connection closes.
        if (request.starts_with("GET /cut"))
            return "HTTP/1.1 200 OK\r\nContent-Length: 5000\r\n\r\nonly this";
        // The promised length is above 4,294,967,295, so it does not fit in 32 bits, and only 5
        // bytes of it arrive.
        if (request.starts_with("GET /huge"))
            return "HTTP/1.1 200 OK\r\nContent-Length: 5000000000\r\n\r\nstart";
        return Ok(body);
    });
    // The destination ends in a slash, so the file takes its name from the address, without the
    // query. The folders on the way do not exist yet.
    EXPECT_EQ(Fetch({.url = server.Url("/file.txt?q=a b"), .destination = "new/deep/"}), 1);
    EXPECT_EQ(File("new/deep/file.txt"), body);
    EXPECT_TRUE(server.requests[0].starts_with("GET /file.txt?q=a%20b HTTP"));
    EXPECT_EQ(Game().download.Progress().received, 100'000);
    EXPECT_EQ(Game().download.Progress().length, 100'000);
    EXPECT_EQ(Fetch({.url = server.Url("/moved"), .destination = "other.txt"}), 1);
    EXPECT_EQ(File("other.txt"), body);
    // Request 1 was for the moved address and request 2 is the one it led to, so a cookie set by a
    // redirect must already go out with the next request.
    EXPECT_NE(server.requests[2].find("Cookie: a=b\r\n"), std::string::npos);
    // Counted after the successful downloads, so a difference further down can only come from the
    // failed ones.
    const size_t files = FileCount();

    EXPECT_EQ(Fetch({.url = server.Url("/gone")}), -1);
    EXPECT_EQ(Game().download.Progress().httpStatus, 404);
    EXPECT_NE(server.requests[3].find("Cookie: a=b\r\n"), std::string::npos)
        << "later downloads must send the cookies";
    EXPECT_EQ(Fetch({.url = server.Url("/cut")}), -1);
    EXPECT_EQ(Fetch({.url = server.Url("/huge")}), -1);
    EXPECT_EQ(Fetch({.url = "ftp://127.0.0.1/file"}), -1);
    EXPECT_EQ(FileCount(), files) << "failed downloads must leave no files";
    EXPECT_TRUE(game.errors.empty());

    // With no destination the name comes from the address. A name that is ".." or has backslashes
    // is refused and, unlike the failures above, reported as an error.
    EXPECT_EQ(Fetch({.url = server.Url("/..")}), -1);
    EXPECT_EQ(Fetch({.url = server.Url("/a\\..\\b")}), -1);
    EXPECT_EQ(game.errors.size(), 2u);
}

TEST_F(DownloadTest, ASaveThatArrivesReplacesTheOldOne) {
    // Each save holds its own slot number in V(1), which tells the two files apart later.
    for (const int slot : {1, 2}) {
        Game().variables.SetIntVariable(V(1), slot);
        EXPECT_TRUE(SaveGame(slot, "S"));
    }
    Server server([&](const std::string&) { return Ok(File("S01.sav")); });
    // The server sends the save of slot 1 and it is stored as that of slot 2. Reading slot 2 must
    // then give 1; a 2 would still be the old save.
    EXPECT_EQ(Fetch({.url = server.Url("/save"), .destination = "S02.sav"}), 1);
    EXPECT_EQ(ReadSaveDataValue(2, V(1), "S"), 1);
}

TEST_F(DownloadTest, PostsAndGivesTheTextToAVariable) {
    // The answer is what follows the blank line of the request, so the variable ends up with the
    // very body that was posted.
    Server server(
        [](const std::string& request) { return Ok(request.substr(request.find("\r\n\r\n") + 4)); });
    // Without a file, the mode is the address of the string variable that takes the text. What
    // stands between the two marks sets the content type, but only up to its line break: the rest
    // must not become a header line of its own.
    EXPECT_EQ(Fetch({.url = server.Url("/echo"),
                     .noFile = true,
                     .mode = S(3),
                     .post = true,
                     .postBody = "<<CONTENT>>text/x\r\nSmuggled: 1<<CONTENT_END>>hello"}),
              1);
    EXPECT_EQ(game.Text(S(3)), "hello");
    EXPECT_TRUE(server.requests[0].starts_with("POST /echo"));
    EXPECT_NE(server.requests[0].find("Content-Type: text/x\r\n"), std::string::npos);
    EXPECT_EQ(server.requests[0].find("Smuggled"), std::string::npos);
    EXPECT_EQ(FileCount(), 0u);
}

TEST_F(DownloadTest, CancelsAServerThatSaysNothing) {
    Server server([](const std::string&) { return "hang"; });
    const auto waiter = std::make_shared<WindowWaiter>();
    ASSERT_TRUE(Game().download.Start({.url = server.Url("/slow"), .waiter = waiter}));
    // Only one download runs at a time, so a second start is refused while the first still waits.
    EXPECT_FALSE(Game().download.Start({.url = server.Url("/second")}));
    while (server.requestCount == 0) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    // The request has reached the server by now, so this poll meets a download that is truly under
    // way, and its result is still 0.
    Game().download.Poll();
    EXPECT_EQ(Game().download.Progress().result, 0);
    game.Run({Set(0, 9'000'048, -1)}); // this system variable holds the result of a download
    EXPECT_TRUE(waiter->done);
    EXPECT_EQ(Game().download.Progress().result, -1);
    EXPECT_EQ(FileCount(), 0u);
}

TEST_F(DownloadTest, UnpacksOnlyWholeArchivesThatStayInside) {
    const std::string text(3000, 'y');
    // The name \x95\x5C is 表 in the game's code page, and its second byte equals a backslash that
    // must not split the path. "wait...png" has dots but does not climb. Of the three spellings of
    // one folder, the last file d.txt must win over the earlier one.
    const std::string good = ZipOf({{"pictures/", ""},
                                    {"pictures/a.txt", text},
                                    {"HEAD", "h"},
                                    {"b.txt", "b"},
                                    {"wait...png", "w"},
                                    {"New/Icons/c.txt", "c"},
                                    {"new/icons/D.txt", "old"},
                                    {"NEW/ICONS/d.txt", "d"},
                                    {"pictures/.hidden", "h"},
                                    {"\x95\x5C.txt", "j"}});
    std::string damaged = good;
    // This changes one byte of the stored text and leaves the headers alone, so only the checksum
    // can tell.
    damaged[good.find("yyy")] ^= 0x55;
    // The harmless entry comes first, so unpacking that wrote files before it had seen all names
    // would leave first.txt behind.
    const std::string climbing = ZipOf({{"first.txt", "1"}, {"../outside.txt", "2"}});
    // Each entry of the huge archive claims 1.5 billion bytes and only their sum of 3 billion
    // passes the signed 32-bit range. The lying one claims 10 bytes for a text of 3000.
    const std::map<std::string, std::string> archives = {
        {"/good", good},
        {"/damaged", damaged},
        {"/climbing", climbing},
        {"/huge", ZipOf({{"a", "a", 1'500'000'000}, {"b", "b", 1'500'000'000}})},
        {"/lying", ZipOf({{"a", text, 10}})}};
    Server server([&](const std::string& request) {
        // Cuts the path out of the first line: for "GET /good HTTP" the space is at 9, and 9 - 4 =
        // 5 characters from position 4 are "/good". A path that is not in the map would throw on
        // the server's thread and end the program.
        return Ok(archives.at(request.substr(4, request.find(" HTTP") - 4)));
    });
    for (const char* name : {"/damaged", "/climbing", "/huge", "/lying"})
        EXPECT_EQ(Fetch({.url = server.Url(name), .destination = "in/", .mode = UnpackDownload}), -1) << name;
    EXPECT_EQ(game.errors.size(), 2u) << "only the climbing and the huge archive must be reported";
    EXPECT_EQ(FileCount(), 0u);
    EXPECT_EQ(Fetch({.url = server.Url("/good"), .destination = "in/", .mode = UnpackDownload}), 1);
    EXPECT_EQ(File("in/pictures/a.txt"), text);
    EXPECT_EQ(File("in/b.txt"), "b");
    EXPECT_EQ(File("in/wait...png"), "w");
    EXPECT_EQ(File("in/表.txt"), "j");
    EXPECT_EQ(File("in/New/Icons/c.txt") + File("in/New/Icons/d.txt"), "cd")
        << "names that differ only in letter case must mean one folder or file";
    EXPECT_EQ(File("in/pictures/.hidden") + File("in/HEAD"), "<missing><missing>");
}

TEST_F(DownloadTest, AnInterruptedUpdateIsFinishedAtTheStart) {
    // Both files have the same path below their folders, so merging has to replace the old one.
    ASSERT_TRUE(WriteGameFile(*ScriptPathToWrite("Data/Maps/a.mps"), "old"));
    ASSERT_TRUE(WriteGameFile(*ScriptPathToWrite("Data/_NetDownloadData/Maps/a.mps"), "new"));
    MergeDownloadWorkFolder();
    EXPECT_EQ(File("Data/Maps/a.mps"), "new");
    EXPECT_FALSE(Platform::FolderExists("Data/_NetDownloadData"));
}

TEST_F(DownloadTest, TheCommandTakesAnyHarmlessAddress) {
    Server server([](const std::string&) { return Ok("text"); });
    const auto run = [&](const std::string& path, bool noFile, int32_t options = 0) {
        // The command holds up the script until its download ends, so V(1) turns from 0 to 1 only
        // then. The lowest bit of the second word asks for no file.
        game.Run({Set(0, V(1), 0),
                  Command(0, {260, 2 | noFile, S(1), options}, {server.Url(path), "", "c d"}),
                  Set(0, V(1), 1)});
        // Polling moves the download on and Frames lets the script notice its end, so both are
        // needed in each round.
        for (int i = 0; i < 30'000 && !game[V(1)]; ++i) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            Game().download.Poll();
            game.Frames();
        }
        return Game().download.Progress().result;
    };
    // None of these addresses has to yield a file name, as no file is written. The two dots in the
    // last one are only part of a name.
    for (const char* path : {"", "?a=1", "/time:now", "/v1..2"}) EXPECT_EQ(run(path, true), 1) << path;
    EXPECT_EQ(game.Text(S(1)), "text");
    EXPECT_EQ(run("/表あ.txt", false), 1);
    EXPECT_EQ(File("表あ.txt"), "text");
    EXPECT_TRUE(server.requests.back().starts_with("GET /%95"))
        << "the address must be in the game's code page";
    enum : int32_t { KeepUtf8 = 0x2, EncodeQuery = 0x4, Post = 0x10, EncodePost = 0x40 };
    // Here é stays as its two UTF-8 bytes, C3 A9, instead of going through the code page, and
    // spaces become plus signs in both query and body.
    EXPECT_EQ(run("/ask?é b", true, KeepUtf8 | EncodeQuery | Post | EncodePost), 1);
    EXPECT_TRUE(server.requests.back().starts_with("POST /ask?%C3%A9+b ")) << server.requests.back();
    EXPECT_TRUE(server.requests.back().ends_with("\r\n\r\nc+d"));
    EXPECT_TRUE(game.errors.empty());
}

} // namespace
} // namespace Tarnel
