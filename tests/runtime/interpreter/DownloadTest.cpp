/*
 * Runs downloads against a small HTTP server inside the test and checks the result and what they
 * leave behind. Server answers on a thread of its own, while Fetch starts a download and calls
 * Poll on the test's thread until the waiter is done. A result of 1 means success, -1 failure and
 * 0 still running. What arrives goes to a file, into a variable or through an unpacker, depending
 * on the request.
 */
#include "runtime/interpreter/download/Download.h"
#include "platform/system/Files.h"
#include "runtime/base/GameIni.h"
#include "runtime/presentation/message/WindowWaiter.h"
#include "tests/runtime/interpreter/ScriptRunner.h"

#include <arpa/inet.h>
#include <minizip/zip.h>
#include <sys/socket.h>
#include <unistd.h>

#include <atomic>
#include <chrono>
#include <functional>
#include <thread>

namespace Tarnel {
namespace {

using namespace Authoring;
using namespace TestSupport;

// Answers every request on the loopback address as `answer` says, one after the other. An answer of "hang"
// never comes.
class Server {
public:
    using Answer = std::function<std::string(const std::string& request)>;

    explicit Server(Answer answer) : answer(std::move(answer)) {
        listener = socket(AF_INET, SOCK_STREAM, 0);
        // The port stays 0, so the system picks a free one, which getsockname then tells. Tests
        // that run side by side do not collide.
        sockaddr_in address{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
        socklen_t size = sizeof(address);
        if (bind(listener, reinterpret_cast<sockaddr*>(&address), size) != 0 || listen(listener, 4) != 0)
            abort();
        getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size);
        port = ntohs(address.sin_port);
        thread = std::thread([this] { Run(); });
    }
    ~Server() {
        // Shutting the listener down makes the waiting accept fail, which ends Run. The sockets
        // are closed only after the join, so that their numbers cannot be given out anew while the
        // thread still uses them.
        shutdown(listener, SHUT_RDWR);
        for (int connection : hanging) shutdown(connection, SHUT_RDWR);
        thread.join();
        for (int connection : hanging) close(connection);
        close(listener);
    }

    std::string Url(const std::string& path) const {
        return "http://127.0.0.1:" + std::to_string(port) + path;
    }
    std::vector<std::string> requests; // once their downloads have ended
    std::atomic<int> requestCount = 0;

private:
    void Run() {
        for (int connection; (connection = accept(listener, nullptr, nullptr)) >= 0;) {
            std::string request(65536, '\0');
            request.resize(std::max<ssize_t>(0, recv(connection, request.data(), request.size(), 0)));
            requests.push_back(request);
            ++requestCount;
            const std::string text = answer(request);
            if (text == "hang") {
                hanging.push_back(connection);
                continue;
            }
            // MSG_NOSIGNAL keeps a client that has already hung up from ending the test with
            // SIGPIPE.
            send(connection, text.data(), text.size(), MSG_NOSIGNAL);
            close(connection);
        }
    }

    Answer answer;
    int listener, port;
    std::vector<int> hanging;
    std::thread thread;
};

std::string Ok(const std::string& body) {
    return "HTTP/1.1 200 OK\r\nConnection: close\r\nContent-Length: " + std::to_string(body.size()) +
           "\r\n\r\n" + body;
}

struct DownloadTest : testing::Test {
    ScriptRunner game;

    DownloadTest() { Game().settings.proxy = "NO"; }

    // The result once the download has ended.
    int Fetch(DownloadRequest request) {
        request.waiter = std::make_shared<WindowWaiter>();
        const auto waiter = request.waiter;
        EXPECT_TRUE(Game().download.Start(std::move(request)));
        // Gives up after 3000 rounds of 2 ms, about 6 seconds, so a stuck download fails the test
        // instead of blocking it.
        for (int i = 0; i < 3000 && !waiter->done; ++i) {
            Game().download.Poll();
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
        }
        EXPECT_TRUE(waiter->done);
        return Game().download.Progress().result;
    }

    std::string File(const std::string& name) const {
        const auto bytes = Platform::ReadWholeFile(game.folder.path + "/" + name);
        return bytes ? std::string(bytes->begin(), bytes->end()) : "<missing>";
    }

    size_t FileCount() const { return Platform::ListFolder(game.folder.path).size(); }
};

TEST_F(DownloadTest, SavesWhatArrivesWhole) {
    const std::string body(100'000, 'x');
    Server server([&](const std::string& request) -> std::string {
        if (request.starts_with("GET /moved"))
            return "HTTP/1.1 302 Found\r\nSet-Cookie: a=b\r\nLocation: /file.txt\r\nContent-Length: "
                   "0\r\n\r\n";
        if (request.starts_with("GET /gone"))
            return "HTTP/1.1 404 Not Found\r\nContent-Length: 4\r\n\r\ngone";
        // Announces 5000 bytes, but the connection closes after 9.
        if (request.starts_with("GET /cut"))
            return "HTTP/1.1 200 OK\r\nContent-Length: 5000\r\n\r\nonly this";
        // This length needs more than 32 bits.
        if (request.starts_with("GET /huge"))
            return "HTTP/1.1 200 OK\r\nContent-Length: 5000000000\r\n\r\nstart";
        return Ok(body);
    });
    // A destination that ends in a slash is a folder, made when needed; the file name comes from
    // the URL without its query.
    EXPECT_EQ(Fetch({.url = server.Url("/file.txt?q=a b"), .destination = "new/deep/"}), 1);
    EXPECT_EQ(File("new/deep/file.txt"), body);
    EXPECT_TRUE(server.requests[0].starts_with("GET /file.txt?q=a%20b HTTP"));
    EXPECT_EQ(Game().download.Progress().received, 100'000);
    EXPECT_EQ(Game().download.Progress().length, 100'000);
    EXPECT_EQ(Fetch({.url = server.Url("/moved"), .destination = "other.txt"}), 1);
    EXPECT_EQ(File("other.txt"), body);
    // The redirect causes a request of its own: 0 is the first download, 1 is /moved, 2 the file
    // it leads to, 3 is /gone.
    EXPECT_NE(server.requests[2].find("Cookie: a=b\r\n"), std::string::npos);
    const size_t files = FileCount();

    EXPECT_EQ(Fetch({.url = server.Url("/gone")}), -1);
    EXPECT_EQ(Game().download.Progress().httpStatus, 404);
    EXPECT_NE(server.requests[3].find("Cookie: a=b\r\n"), std::string::npos) << "also in later downloads";
    EXPECT_EQ(Fetch({.url = server.Url("/cut")}), -1);
    EXPECT_EQ(Fetch({.url = server.Url("/huge")}), -1);
    EXPECT_EQ(Fetch({.url = "ftp://127.0.0.1/file"}), -1);
    EXPECT_EQ(FileCount(), files) << "nothing is left of failed downloads";
    EXPECT_TRUE(game.errors.empty());

    // Names that would lead out of the folder are reported as errors, unlike the failures above,
    // which only give -1.
    EXPECT_EQ(Fetch({.url = server.Url("/..")}), -1);
    EXPECT_EQ(Fetch({.url = server.Url("/a\\..\\b")}), -1);
    EXPECT_EQ(game.errors.size(), 2u);
}

TEST_F(DownloadTest, PostsAndGivesTheTextToAVariable) {
    Server server(
        [](const std::string& request) { return Ok(request.substr(request.find("\r\n\r\n") + 4)); });
    // With noFile, the mode is the variable that gets the text. The part between the CONTENT marks
    // becomes the Content-Type header and is not sent in the body, so the echo is just "hello".
    EXPECT_EQ(Fetch({.url = server.Url("/echo"),
                     .noFile = true,
                     .mode = S(3),
                     .post = true,
                     .postBody = "<<CONTENT>>text/x<<CONTENT_END>>hello"}),
              1);
    EXPECT_EQ(game.Text(S(3)), "hello");
    EXPECT_TRUE(server.requests[0].starts_with("POST /echo"));
    EXPECT_NE(server.requests[0].find("Content-Type: text/x\r\n"), std::string::npos);
    EXPECT_EQ(FileCount(), 0u);
}

TEST_F(DownloadTest, CancelsAServerThatSaysNothing) {
    Server server([](const std::string&) { return "hang"; });
    const auto waiter = std::make_shared<WindowWaiter>();
    ASSERT_TRUE(Game().download.Start({.url = server.Url("/slow"), .waiter = waiter}));
    EXPECT_FALSE(Game().download.Start({.url = server.Url("/second")}));
    while (server.requestCount == 0) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    Game().download.Poll();
    // The server has the request by now but stays silent, so the download is still open when Abort
    // comes.
    EXPECT_EQ(Game().download.Progress().result, 0);
    Game().download.Abort();
    EXPECT_TRUE(waiter->done);
    EXPECT_EQ(Game().download.Progress().result, -1);
    EXPECT_EQ(FileCount(), 0u);
}

std::string ZipOf(const std::vector<std::pair<std::string, std::string>>& files) {
    // The zip library writes to a path, so the archive takes a detour over a temporary file. A
    // name that ends in a slash and has no text makes a folder entry.
    const std::string path = Platform::CreateTemporaryFile(".zip");
    zipFile zip = zipOpen64(path.c_str(), APPEND_STATUS_CREATE);
    for (const auto& [name, text] : files) {
        zipOpenNewFileInZip64(zip, name.c_str(), nullptr, nullptr, 0, nullptr, 0, nullptr, Z_DEFLATED, 6, 0);
        zipWriteInFileInZip(zip, text.data(), unsigned(text.size()));
        zipCloseFileInZip(zip);
    }
    zipClose(zip, nullptr);
    const auto bytes = Platform::ReadWholeFile(path);
    Platform::DeleteFile(path);
    return {bytes->begin(), bytes->end()};
}

TEST_F(DownloadTest, UnpacksOnlyWholeArchivesThatStayInside) {
    const std::string text(3000, 'y');
    const std::string good = ZipOf({{"pictures/", ""}, {"pictures/a.txt", text}, {"b.txt", "b"}});
    std::string damaged = good;
    // The first "b.txt" stands in the entry's own header, with the packed data right behind the
    // name. Changing that byte spoils the last entry only, so the ones before it could still be
    // unpacked.
    damaged[good.find("b.txt") + 5] ^= 0x55;
    const std::string climbing = ZipOf({{"first.txt", "1"}, {"../outside.txt", "2"}});
    Server server([&](const std::string& request) {
        return Ok(request.starts_with("GET /good")      ? good
                  : request.starts_with("GET /damaged") ? damaged
                                                        : climbing);
    });
    EXPECT_EQ(Fetch({.url = server.Url("/damaged"), .destination = "in/", .mode = UnpackDownload}), -1);
    EXPECT_EQ(Fetch({.url = server.Url("/climbing"), .destination = "in/", .mode = UnpackDownload}), -1);
    // Both bad archives begin with good entries. The empty folder shows that nothing stays of an
    // archive that fails further on; the one entry counted below is the folder itself.
    EXPECT_EQ(Platform::ListFolder(game.folder.path + "/in").size(), 0u);
    EXPECT_EQ(FileCount(), 1u);
    EXPECT_EQ(Fetch({.url = server.Url("/good"), .destination = "in/", .mode = UnpackDownload}), 1);
    EXPECT_EQ(File("in/pictures/a.txt"), text);
    EXPECT_EQ(File("in/b.txt"), "b");
}

} // namespace
} // namespace Tarnel
