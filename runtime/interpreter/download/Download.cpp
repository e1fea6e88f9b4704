/*
 * Fetches a URL on a worker thread and turns the result into a file, an unpacked folder or a
 * string variable. Start checks the names and launches the thread, which runs BeginFile, Fetch and
 * Keep in that order. Meanwhile Poll copies the atomic counters into `progress` on the main
 * thread. Once `finished` is set, Poll joins the thread, publishes the outcome and releases the
 * waiter. Errors found on the thread are stored as two lines and shown by Poll.
 */
#include "runtime/interpreter/download/Download.h"

#include "library/text/FormatText.h"
#include "platform/net/HttpClient.h"
#include "platform/system/Clock.h"
#include "platform/system/CodePages.h"
#include "platform/system/Files.h"
#include "platform/system/RealPaths.h"
#include "runtime/base/GameFiles.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/GameIni.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/base/TextConversion.h"
#include "runtime/data/BasicData.h"
#include "runtime/data/VariableStore.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/interpreter/download/ZipExtract.h"
#include "runtime/presentation/message/WindowWaiter.h"
#include "runtime/saves/SaveFiles.h"

#include <atomic>
#include <thread>

namespace Tarnel {
namespace {

// The progress counters are int32_t, so a larger file couldn't be counted.
constexpr int64_t LargestFile = INT32_MAX; // bytes
constexpr int HttpOk = 200;

// The file name in a URL: the part after the last "/", without the query.
std::string FileNameOf(std::string url) {
    // "a/data.zip?v=2" gives "data.zip" and "a/" gives "index.htm". Without a slash the result is
    // empty, which Start reports as an error.
    url = url.substr(0, url.find('?'));
    const size_t slash = url.rfind('/');
    if (slash == std::string::npos || slash == 0) return {};
    return slash + 1 == url.size() ? "index.htm" : url.substr(slash + 1);
}

bool Unpacks(const DownloadRequest& request) {
    return request.mode == UnpackDownload || request.mode == UnpackDownloadToo;
}

// Returns the file to write or the folder to unpack into. A refused name is reported and gives nothing.
std::optional<WritablePath> FindTarget(const DownloadRequest& request, const std::string& fileName) {
    const std::string& place = request.destination;
    const bool isFolder = place.empty() || place.ends_with('/') || place.ends_with('\\');
    const std::optional<WritablePath> destination = ScriptPathToWrite(place);
    // The destination is used as it stands when it names a file, when an archive goes into it, or
    // when nothing is written. Only a plain download into a folder needs the name from the URL.
    if (!destination || request.noFile || Unpacks(request) || !isFolder) return destination;

    const bool isPlainName = fileName.find('\\') == std::string::npos && fileName != "." && fileName != "..";
    // The joined path goes through the gate again because its last part comes from the URL.
    const auto file = isPlainName ? PathGate().ToWrite(destination->Text() + "/" + fileName) : std::nullopt;
    if (!file) ReportRefusedPath(fileName);
    return file;
}

Platform::HttpRequest::Body SplitPostData(std::string data) {
    constexpr std::string_view Begin = "<<CONTENT>>", End = "<<CONTENT_END>>";
    // Cuts at the first null character. Without one, find gives npos and min keeps the full size.
    data.resize(std::min(data.size(), data.find('\0')));
    const size_t begin = data.find(Begin);
    const size_t end = begin == std::string::npos ? begin : data.find(End, begin);
    if (end == std::string::npos) return {"application/x-www-form-urlencoded", std::move(data)};
    const size_t type = begin + Begin.size();
    // "<<CONTENT>>text/plain<<CONTENT_END>>hello" gives the type "text/plain" and the body
    // "hello". Anything before the first marker is dropped.
    return {data.substr(type, end - type), data.substr(end + End.size())};
}

Platform::HttpRequest ToHttp(const DownloadRequest& request) {
    Platform::HttpRequest http{.url = request.url, .agent = "KELV RPG EDITOR"};
    const GameIniSettings& settings = Game().settings;
    if (!settings.proxy.empty())
        http.proxy = settings.proxy == "NO" ? "" : settings.proxy + ":" + settings.proxyPort;
    if (request.post) http.post = SplitPostData(request.postBody);
    return http;
}

} // namespace

// One download and its thread. The request doesn't change while the thread runs. The main thread may read the
// atomic members at any time, the other results only when `finished` is true.
struct Download::Worker {
    Worker(DownloadRequest&& given, WritablePath place)
        : request(std::move(given)), target(std::move(place)) {}
    ~Worker() {
        // Must come before the join: the callbacks in Fetch see the flag and stop, whereas the
        // join alone would wait for the whole download.
        cancelled = true;
        if (thread.joinable()) thread.join();
    }

    const DownloadRequest request;
    const WritablePath target;

    std::thread thread;
    std::atomic<bool> cancelled = false, finished = false;
    // -1 means not known yet.
    std::atomic<int32_t> received = 0, length = -1, elapsed = 0, httpStatus = -1;

    bool succeeded = false;
    std::string text;
    std::string errorLine1, errorLine2;

    bool WantsText() const { return request.mode >= 1; }

    void Run(Platform::HttpClient& client) {
        // A stage runs only if the one before it succeeded. `finished` is set last because it
        // tells the main thread that the plain members may now be read.
        succeeded = (request.noFile || BeginFile()) && Fetch(client) && Keep();
        finished = true;
    }

private:
    const PathGate gate;
    // Built from `request`, which is declared earlier and so already initialized. These members
    // are filled while Start constructs the worker, so the thread itself needn't read the
    // settings.
    const Platform::HttpRequest http = ToHttp(request);
    const int codePage = Game().basicData.CodePage();
    const int64_t startTime = Platform::Nanoseconds();
    // Takes its place at the target when it is complete. An archive to unpack is only temporary.
    std::optional<Platform::NewFile> file;

    // Returns false so that a failing step can report and fail in one expression.
    bool Report(std::string_view line1, std::string line2) {
        errorLine1 = line1;
        errorLine2 = std::move(line2);
        return false;
    }

    bool BeginFile() {
        // An archive goes to a scratch file, since the target is then the folder to unpack into.
        const auto path = Unpacks(request) ? gate.ToWrite("Download_tmp") : target;
        if (path && CreateFoldersForPath(*path))
            if (auto begun = Platform::NewFile::Begin(path->Content())) file.emplace(std::move(*begun));
        return file || Report(GetMessageText("ネット接続エラー：一時ファイルが作成できませんでした"),
                              path ? path->Text() : "");
    }

    bool Fetch(Platform::HttpClient& client) {
        const int64_t largest = WantsText() ? int64_t(LargestText) : LargestFile;
        const auto onProgress = [&](const Platform::HttpResponse& response) {
            elapsed = int32_t((Platform::Nanoseconds() - startTime) / 1'000'000'000);
            httpStatus = response.status;
            // Refuses a file that is announced as too large before its data arrives, and keeps the
            // cast below within range.
            if (response.status == HttpOk && response.length > largest) return false;
            if (response.status == HttpOk) length = int32_t(response.length);
            return !cancelled;
        };
        const auto onData = [&](std::string_view data) {
            // Counts the real bytes as well, since the announced length may be missing or wrong.
            // The check comes before the addition, so `received` can't pass the limit.
            if (httpStatus != HttpOk || received + std::ssize(data) > largest) return false;
            received += int32_t(data.size());
            if (WantsText()) text += data;
            return !file || file->Content().Write(data);
        };
        // The status is checked again because a failed request without a body never reaches
        // onData.
        return client.Fetch(http, {onProgress, onData}) && httpStatus == HttpOk;
    }

    bool Unpack() {
        const ZipResult result = ExtractZipToFolder(file->Content(), target, gate, codePage, cancelled);
        if (result.kind == ZipResult::Refused) Report(GetMessageText(PathRefusal), result.entry);
        if (result.kind == ZipResult::TooLarge)
            Report(GetMessageText("[ダウンロード] ZIPファイルの中身が大きすぎるため展開できませんでした。"),
                   request.url);
        return result.kind == ZipResult::Unpacked;
    }

    // Converts, saves or unpacks the finished download.
    bool Keep() {
        text.resize(std::min(text.size(), text.find('\0')));
        // Changes only the text in memory; a file keeps the bytes as they were received.
        if (request.convertText) text = Platform::CodePageToUtf8(text, codePage);
        if (request.noFile) return true;
        if (Unpacks(request)) return file->Content().Flush() && Unpack();
        return file->KeepSafely() ||
               Report(GetMessageText("[ダウンロード] ファイルがダウンロードできませんでした。"
                                     "以下のファイルが読み取り専用になっていないかご確認下さい。"),
                      target.Text());
    }
};

Download::Download() = default;
Download::~Download() = default;

bool Download::Start(DownloadRequest request) {
    if (worker) return false;
    const std::string fileName = FileNameOf(request.writtenUrl.empty() ? request.url : request.writtenUrl);
    if (fileName.empty())
        ShowRuntimeError(GetMessageText("URLにファイル名が指定されていません"), "URL : " + request.url);
    std::optional<WritablePath> target = fileName.empty() ? std::nullopt : FindTarget(request, fileName);
    if (!target) {
        // A refused download never reaches Poll, so the waiter must be released here or its script
        // would go on waiting.
        if (request.waiter) request.waiter->Finish();
        Fail();
        return true;
    }

    // Has to happen before `request` is moved into the worker.
    if (request.waiter) request.waiter->done = false;
    // Made once and reused. It is declared before `worker` in the class, so it outlives the thread
    // that refers to it.
    if (!client) client = std::make_unique<Platform::HttpClient>();
    progress = {.result = 0};
    worker = std::make_unique<Worker>(std::move(request), std::move(*target));
    worker->thread = std::thread(&Worker::Run, worker.get(), std::ref(*client));
    return true;
}

void Download::Poll() {
    if (!worker) return;
    const bool finished = worker->finished; // read first: if it is true, the values below are final
    progress.received = worker->received;
    progress.length = worker->length;
    progress.elapsed = worker->elapsed;
    progress.httpStatus = worker->httpStatus;
    // The lower bounds of 1 avoid dividing by zero. With 4000 of 10000 bytes after 2 seconds, the
    // speed is 2000 and 3 seconds remain.
    progress.speed = progress.received / std::max(1, progress.elapsed);
    if (progress.length >= 0)
        progress.remaining = (progress.length - progress.received) / std::max(1, progress.speed);
    if (!finished) return;

    // Empties `worker` first, so Start accepts a new download from here on.
    const std::unique_ptr<Worker> ended = std::move(worker);
    ended->thread.join();
    if (ended->succeeded) {
        progress.result = 1;
        if (!ended->request.noFile) ForgetSaves(ended->target);
        if (ended->WantsText()) Game().variables.SetStringVariable(ended->request.mode, ended->text);
    } else {
        Fail();
        // Network failures and other HTTP statuses leave no message; scripts see them as a result
        // of -1.
        if (!ended->errorLine1.empty()) ShowRuntimeError(ended->errorLine1, ended->errorLine2);
    }
    // Comes last, so that a waiting script finds the result and the text in place.
    if (ended->request.waiter) ended->request.waiter->Finish();
}

void Download::Abort() {
    if (!worker) return;
    // Copied because the reset destroys the request that holds it. The reset also cancels the
    // thread and joins it.
    const std::shared_ptr<WindowWaiter> waiter = worker->request.waiter;
    worker.reset();
    if (waiter) waiter->Finish();
    Fail();
}

// The HTTP status is left alone, so scripts can still read it after a failure.
void Download::Fail() { progress.received = progress.length = progress.result = -1; }

void MergeDownloadWorkFolder() {
    const std::string& data = Game().values.dataFolderPath;
    const std::string work = data + "_NetDownloadData";
    // A link is not followed, and the work folder is removed only after the move has succeeded.
    if (Platform::IsLink(work) || !MoveFolderTree(work, data)) return;
    if (const auto emptied = PathGate().ToWrite(work)) Platform::RemoveFolder(emptied->Entry());
}

} // namespace Tarnel
