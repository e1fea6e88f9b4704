/*
 * Fetches one address at a time through libcurl, with a single handle that keeps cookies between
 * requests. Fetch sets every option anew, then blocks while libcurl calls OnData and OnProgress,
 * which pass on to the listener through a Transfer on Fetch's stack. When the listener returns
 * false, the transfer ends and Fetch fails.
 */
#include "platform/net/HttpClient.h"

#include "platform/system/LateFunction.h"

#include <curl/curl.h>

namespace Platform {

constexpr char Curl[] = "libcurl.so.4";
LATE_FUNCTION(Curl, curl_easy_cleanup);
LATE_FUNCTION(Curl, curl_easy_getinfo);
LATE_FUNCTION(Curl, curl_easy_init);
LATE_FUNCTION(Curl, curl_easy_perform);
LATE_FUNCTION(Curl, curl_easy_reset);
LATE_FUNCTION(Curl, curl_easy_setopt);
LATE_FUNCTION(Curl, curl_global_init);
LATE_FUNCTION(Curl, curl_slist_append);
LATE_FUNCTION(Curl, curl_slist_free_all);

namespace {

constexpr long ConnectSeconds = 30, SilentSeconds = 60, MostRedirections = 10;

std::string EscapeUrl(std::string_view url) {
    constexpr char Digits[] = "0123456789ABCDEF";
    std::string escaped;
    for (const unsigned char byte : url) {
        // A percent sign passes unchanged, so an address that is already escaped isn't escaped
        // twice. A space becomes %20, and the byte 0xC3 becomes %C3.
        if (byte > 0x20 && byte < 0x7F)
            escaped += char(byte);
        else
            escaped += {'%', Digits[byte >> 4], Digits[byte & 15]};
    }
    return escaped;
}

struct Transfer {
    CURL* curl;
    const HttpListener& listener;

    bool TellProgress() const {
        long status = 0;
        curl_off_t length = -1;
        curl_easy_getinfo(curl, CURLINFO_RESPONSE_CODE, &status);
        curl_easy_getinfo(curl, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &length);
        // The status is -1 until a response has come, and the length is -1 while it is unknown.
        return listener.onProgress({status > 0 ? int(status) : -1, length});
    }
};

// The listener hears the status and length before the data. Any result other than `size` makes
// libcurl abort.
size_t OnData(char* data, size_t, size_t size, void* given) {
    const Transfer& transfer = *static_cast<Transfer*>(given);
    return transfer.TellProgress() && transfer.listener.onData({data, size}) ? size : 0;
}

// Anything but zero aborts. libcurl also calls this while no data comes, so a silent transfer can
// be stopped too.
int OnProgress(void* transfer, curl_off_t, curl_off_t, curl_off_t, curl_off_t) {
    return !static_cast<Transfer*>(transfer)->TellProgress();
}

void SetLimits(CURL* curl) {
    curl_easy_setopt(curl, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(curl, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(curl, CURLOPT_FOLLOWLOCATION, 1L);
    curl_easy_setopt(curl, CURLOPT_MAXREDIRS, MostRedirections);
    curl_easy_setopt(curl, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(curl, CURLOPT_QUICK_EXIT, 1L); // an aborted search for the server ends by itself
    curl_easy_setopt(curl, CURLOPT_CONNECTTIMEOUT, ConnectSeconds);
    // Gives up after 60 seconds below one byte per second. The whole transfer has no time limit,
    // so a long download may go on.
    curl_easy_setopt(curl, CURLOPT_LOW_SPEED_LIMIT, 1L);
    curl_easy_setopt(curl, CURLOPT_LOW_SPEED_TIME, SilentSeconds);
}

// Gives the list of header lines, which must outlive the transfer.
curl_slist* SetRequest(CURL* curl, const HttpRequest& request) {
    curl_easy_setopt(curl, CURLOPT_URL, EscapeUrl(request.url).c_str());
    curl_easy_setopt(curl, CURLOPT_USERAGENT, request.agent.c_str());
    if (request.proxy) curl_easy_setopt(curl, CURLOPT_PROXY, request.proxy->c_str());
    // A header without a value removes libcurl's own. With "Expect: 100-continue", a larger post
    // would first wait for the server's consent.
    curl_slist* headers = curl_slist_append(nullptr, "Expect:");
    if (request.post) {
        const auto& [type, bytes] = *request.post;
        // Cut at the first line break, so that the type can't add header lines of its own.
        const std::string line = "Content-Type: " + type.substr(0, type.find_first_of("\r\n"));
        headers = curl_slist_append(headers, line.c_str());
        curl_easy_setopt(curl, CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(bytes.size()));
        // libcurl doesn't copy these bytes, so the request must stay unchanged until the transfer
        // ends.
        curl_easy_setopt(curl, CURLOPT_POSTFIELDS, bytes.data());
    }
    curl_easy_setopt(curl, CURLOPT_HTTPHEADER, headers);
    return headers;
}

} // namespace

HttpClient::HttpClient() {
    // Runs once per process, and later clients reuse its result.
    static const CURLcode prepared = curl_global_init(CURL_GLOBAL_DEFAULT);
    if (prepared == CURLE_OK) curl = curl_easy_init();
    // Adds no cookie, but turns on keeping them.
    if (curl) curl_easy_setopt(curl, CURLOPT_COOKIELIST, "Set-Cookie:");
}

HttpClient::~HttpClient() { curl_easy_cleanup(curl); }

bool HttpClient::Fetch(const HttpRequest& request, const HttpListener& listener) {
    if (!curl) return false;
    Transfer transfer{curl, listener};
    // Clears the last request's proxy and post body, which would otherwise be used again.
    curl_easy_reset(curl); // cookies stay
    SetLimits(curl);
    curl_slist* headers = SetRequest(curl, request);
    curl_easy_setopt(curl, CURLOPT_WRITEFUNCTION, OnData);
    curl_easy_setopt(curl, CURLOPT_WRITEDATA, &transfer);
    curl_easy_setopt(curl, CURLOPT_NOPROGRESS, 0L);
    curl_easy_setopt(curl, CURLOPT_XFERINFOFUNCTION, OnProgress);
    curl_easy_setopt(curl, CURLOPT_XFERINFODATA, &transfer);
    const CURLcode result = curl_easy_perform(curl);
    curl_slist_free_all(headers);
    // Tells the final status even if no data came. A status such as 404 still counts as success
    // here; the listener must judge it.
    return transfer.TellProgress() && result == CURLE_OK;
}

} // namespace Platform
