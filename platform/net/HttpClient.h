// Fetches addresses over HTTP and HTTPS, one at a time, and keeps cookies from one request to the next.
// No other scheme is spoken, not after a redirection either.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>

namespace Platform {

struct HttpRequest {
    struct Body {
        std::string contentType; // ends at its first line break
        std::string bytes;
    };

    std::string url; // blanks and bytes beyond ASCII are escaped for the server
    std::string agent;
    std::optional<std::string> proxy; // "host:port"; empty: no proxy; nullopt: the system's
    std::optional<Body> post;
};

struct HttpResponse {
    int status = -1;     // -1 until a header has come
    int64_t length = -1; // as announced by the server; -1 if it isn't
};

// Both are called on the thread that fetches; false ends the transfer.
struct HttpListener {
    std::function<bool(const HttpResponse&)> onProgress; // about once a second at least, and before all data
    std::function<bool(std::string_view)> onData;
};

class HttpClient {
public:
    HttpClient(); // make the first one before other threads use any
    ~HttpClient();
    HttpClient(const HttpClient&) = delete;

    // Blocks. True when the whole answer has come, whatever its status. Gives up on a server that is silent
    // for a minute.
    bool Fetch(const HttpRequest& request, const HttpListener& listener);

private:
    void* curl = nullptr;
};

} // namespace Platform
