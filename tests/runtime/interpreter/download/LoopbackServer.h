// A web server for downloads, and zip archives for it to send.
#pragma once

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>
#include <zlib.h>

#include <atomic>
#include <functional>
#include <string>
#include <thread>
#include <vector>

namespace TestSupport {

// Answers requests on the loopback address one after the other, as `answer` says. To "hang" it never answers.
class Server {
public:
    using Answer = std::function<std::string(const std::string& request)>;

    // The socket listens before the thread starts, so a download may connect at once and wait in
    // the queue. The thread comes last because Run uses the other members.
    explicit Server(Answer answer) : answer(std::move(answer)) {
        listener = socket(AF_INET, SOCK_STREAM, 0);
        // The port is left at 0, which lets the system choose a free one. getsockname then tells
        // which it is.
        sockaddr_in address{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
        socklen_t size = sizeof(address);
        if (bind(listener, reinterpret_cast<sockaddr*>(&address), size) != 0 || listen(listener, 4) != 0)
            abort();
        getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size);
        port = ntohs(address.sin_port);
        thread = std::thread([this] { Run(); });
    }
    // Shutting the listener down makes accept fail, which ends Run. Only after the join may the
    // sockets be closed, since the thread uses them and the hanging list until then.
    ~Server() {
        shutdown(listener, SHUT_RDWR);
        thread.join();
        for (int connection : hanging) close(connection);
        close(listener);
    }

    std::string Url(const std::string& path) const {
        return "http://127.0.0.1:" + std::to_string(port) + path;
    }
    std::vector<std::string> requests; // complete only when their downloads have ended
    // Raised after the request is stored, so another thread can wait for a request to arrive
    // without touching the vector.
    std::atomic<int> requestCount = 0;

private:
    void Run() {
        for (int connection; (connection = accept(listener, nullptr, nullptr)) >= 0;) {
            std::string request(65536, '\0');
            // A failed read gives -1, which as a size would be enormous, so it counts as an empty
            // request.
            request.resize(std::max<ssize_t>(0, recv(connection, request.data(), request.size(), 0)));
            requests.push_back(request);
            ++requestCount;
            const std::string text = answer(request);
            if (text == "hang") {
                // The connection stays open until the destructor, because closing it would end the
                // download.
                hanging.push_back(connection);
                continue;
            }
            // Without this flag, a client that has already gone would end the test program with a
            // signal.
            send(connection, text.data(), text.size(), MSG_NOSIGNAL);
            close(connection);
        }
    }

    Answer answer;
    int listener, port;
    std::vector<int> hanging;
    std::thread thread;
};

inline std::string Ok(const std::string& body) {
    return "HTTP/1.1 200 OK\r\nConnection: close\r\nContent-Length: " + std::to_string(body.size()) +
           "\r\n\r\n" + body;
}

struct ZipEntry {
    std::string name, bytes;
    // At 0 the true size is written, so an entry cannot claim to be empty.
    uint64_t claimedSize = 0; // written instead of the true size
};

// A zip archive of uncompressed entries. Their sizes stand in 64-bit fields, as some programs write them even
// for small files.
inline std::string ZipOf(const std::vector<ZipEntry>& entries) {
    // Takes the lowest bytes of the value first, as zip files need, which relies on a
    // little-endian machine.
    const auto field = [](uint64_t value, size_t size) {
        return std::string(reinterpret_cast<char*>(&value), size);
    };
    std::string files, directory;
    for (const auto& [name, bytes, claimedSize] : entries) {
        const uLong checksum = crc32_z(0, reinterpret_cast<const Bytef*>(bytes.data()), bytes.size());
        // This extra field has id 1 and 16 bytes: the unpacked size, which may be false, then the
        // stored size, which is always true.
        const std::string sizes = field(1, 2) + field(16, 2) +
                                  field(claimedSize ? claimedSize : bytes.size(), 8) + field(bytes.size(), 8);
        // The eight bytes of ones fill both 32-bit size fields, which sends the reader to the
        // extra field for the sizes.
        const std::string header = field(45, 2) + field(0, 8) + field(checksum, 4) + field(UINT64_MAX, 8) +
                                   field(name.size(), 2) + field(sizes.size(), 2);
        // The directory needs the offset of this entry, so it must be written before the entry is
        // added to files.
        directory += "PK\1\2" + field(45, 2) + header + field(0, 6) + field(0, 4) + field(files.size(), 4) +
                     name + sizes;
        files += "PK\3\4" + header + name + sizes + bytes;
    }
    return files + directory + "PK\5\6" + field(0, 4) + field(entries.size(), 2) + field(entries.size(), 2) +
           field(directory.size(), 4) + field(files.size(), 4) + field(0, 2);
}

} // namespace TestSupport
