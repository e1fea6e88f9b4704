// Fetches one file at a time over HTTP or HTTPS on a thread of its own. The frame polls it; scripts see its
// progress and its end through values that only the main thread writes.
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

// What a download does with its data, besides saving it. From 1 up: the string variable that receives the
// text.
constexpr int32_t UnpackDownload = -5, UnpackDownloadToo = -2;

struct DownloadRequest {
    std::string url;         // as it is sent
    std::string writtenUrl;  // in UTF-8, where that differs: the file takes its name from it
    std::string destination; // below the game's folder: a folder with a separator at its end, or a file
    bool noFile = false;     // keep the data in memory only
    int32_t mode = 0;
    bool post = false;
    std::string postBody;
    bool convertText = false;             // from the game's code page
    std::shared_ptr<WindowWaiter> waiter; // done when the download has ended; may be null
};

class Download {
public:
    Download();
    ~Download();
    Download(const Download&) = delete;

    bool Start(DownloadRequest request); // false only while another one runs; refusals are reported
    void Poll();                         // once a frame
    void Abort();                        // ends a running one and waits for its thread
    const DownloadProgress& Progress() const { return progress; }

private:
    struct Worker;
    void Fail();

    std::unique_ptr<Platform::HttpClient> client;
    std::unique_ptr<Worker> worker;
    DownloadProgress progress;
};

// Moves what an interrupted update left in the data folder to its place; once at start.
void MergeDownloadWorkFolder();

} // namespace Tarnel
