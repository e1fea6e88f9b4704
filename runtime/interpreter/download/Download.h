// Downloads one file at a time over HTTP or HTTPS on a thread of its own. The frame loop polls it. Scripts
// see the progress and the result through values that only the main thread writes.
#pragma once

#include "runtime/base/ScriptHost.h"

#include <cstdint>
#include <memory>
#include <string>

namespace Platform {
class HttpClient;
}

namespace Tarnel {

struct WindowWaiter;

// Values of `DownloadRequest::mode` that unpack the file as a zip archive. A mode of 1 or more is the address
// of the string variable that receives the text.
constexpr int32_t UnpackDownload = -5, UnpackDownloadToo = -2;

struct DownloadRequest {
    std::string url;         // in the encoding in which it is sent
    std::string writtenUrl;  // the same in UTF-8: gives the file its name; may be empty
    std::string destination; // relative to the game's folder; a folder ends with a separator
    bool noFile = false;     // keep the data in memory only
    int32_t mode = 0;
    bool post = false;
    std::string postBody;
    bool convertText = false;             // from the game's code page to UTF-8
    std::shared_ptr<WindowWaiter> waiter; // done when the download has ended; may be null
};

class Download {
public:
    Download();
    ~Download();
    Download(const Download&) = delete;

    bool Start(DownloadRequest request); // false only while another one runs; refusals are reported
    void Poll();                         // once a frame
    void Abort();                        // stops a running download and waits for its thread
    const DownloadProgress& Progress() const { return progress; }

private:
    struct Worker;
    void Fail();

    std::unique_ptr<Platform::HttpClient> client;
    std::unique_ptr<Worker> worker;
    DownloadProgress progress;
};

// Moves the files that an interrupted update left in "_NetDownloadData" into the data folder. Call once at
// the start.
void MergeDownloadWorkFolder();

} // namespace Tarnel
