#include "runtime/interpreter/download/Download.h"

#include "library/text/FormatText.h"
#include "platform/system/Clock.h"
#include "platform/system/CodePages.h"
#include "platform/system/Files.h"
#include "runtime/base/GameFiles.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/GameIni.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/base/ScriptPath.h"
#include "runtime/data/BasicData.h"
#include "runtime/data/VariableStore.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/interpreter/download/ZipExtract.h"
#include "runtime/presentation/message/WindowWaiter.h"

#include <curl/curl.h>

#include <atomic>
#include <optional>
#include <thread>
#include <utility>

namespace Tarnel {
namespace {

constexpr int64_t LargestFile = INT32_MAX, LargestText = 100'000'000; // bytes
constexpr int TemporaryNames = 100;                                   // that are tried
constexpr long ConnectSeconds = 30, SilentSeconds = 60;

// Scripts may write addresses with blanks and letters of their language.
std::string EscapeUrl(const std::string& url) {
    std::string escaped;
    for (unsigned char byte : url) {
        if (byte > 0x20 && byte < 0x7F)
            escaped += char(byte);
        else
            escaped += ReRuv::FormatText("%%%02X", int(byte));
    }
    return escaped;
}

// What follows the last "/" of an address without its query.
std::string FileNameOf(std::string url) {
    url = url.substr(0, url.find('?'));
    const size_t slash = url.rfind('/');
    if (slash == std::string::npos || slash == 0) return {};
    return slash + 1 == url.size() ? "index.htm" : url.substr(slash + 1);
}

bool IsPlainName(const std::string& name) {
    return IsSafeRelativePath(name, PathUse::Read) && name.find('\\') == std::string::npos && name != ".";
}

struct PostData {
    std::string contentType = "application/x-www-form-urlencoded", body;
};

PostData SplitPostData(std::string data) {
    constexpr std::string_view Begin = "<<CONTENT>>", End = "<<CONTENT_END>>";
    const size_t begin = data.find(Begin);
    const size_t end = begin == std::string::npos ? begin : data.find(End, begin);
    if (end == std::string::npos) return {.body = std::move(data)};
    const size_t type = begin + Begin.size();
    return {data.substr(type, end - type), data.substr(end + End.size())};
}

} // namespace

struct Download::Connection {
    CURL* curl = curl_easy_init();
    Connection() {
        curl_easy_setopt(curl, CURLOPT_COOKIELIST, "Set-Cookie:");
    } // adds none, but keeps them from now on
    ~Connection() { curl_easy_cleanup(curl); }
};

// The request is fixed before the thread starts. What the thread finds out is read when it has finished,
// except for the atomic values.
struct Download::Worker {
    Worker(DownloadRequest&& given, std::string name)
        : request(std::move(given)), fileName(std::move(name)) {}
    ~Worker() {
        cancelled = true;
        if (thread.joinable()) thread.join();
        temporary.reset();
        if (!temporaryPath.empty()) Platform::DeleteFile(temporaryPath);
    }

    const DownloadRequest request;
    const std::string fileName;
    const std::string gameFolder = Game().values.exeFolder;
    const std::string proxy = Game().settings.proxy, proxyPort = Game().settings.proxyPort;
    const int codePage = Game().basicData.CodePage();
    const int64_t startTime = Platform::Nanoseconds();

    std::thread thread;
    std::atomic<bool> cancelled = false, finished = false;
    std::atomic<int32_t> received = 0, length = -1, elapsed = 0, httpStatus = -1;

    bool succeeded = false;
    std::string text;
    std::string errorLine1, errorLine2;

    bool WantsText() const { return request.mode >= 1; }
    bool Unpacks() const { return request.mode == UnpackDownload || request.mode == UnpackDownloadToo; }

    void Run(CURL* curl) {
        succeeded = (request.noFile || OpenTemporaryFile()) && Fetch(curl) && Keep();
        finished = true;
    }

private:
    CURL* handle = nullptr;
    std::string temporaryPath;
    std::optional<Platform::File> temporary;

    bool OpenTemporaryFile() {
        const std::string base = gameFolder + fileName + "_tmp";
        for (int number = 0; number < TemporaryNames && !temporary; ++number) {
            temporaryPath = number == 0 ? base : base + std::to_string(number);
            temporary = Platform::File::Open(temporaryPath, Platform::File::Mode::CreateNew);
        }
        if (temporary) return true;
        errorLine1 = GetMessageText("ネット接続エラー：一時ファイルが作成できませんでした");
        errorLine2 = std::exchange(temporaryPath, {});
        return false;
    }

    // 0 from here ends the transfer.
    size_t Take(const char* data, size_t size) {
        long status = 0;
        curl_off_t announced = -1;
        curl_easy_getinfo(handle, CURLINFO_RESPONSE_CODE, &status);
        curl_easy_getinfo(handle, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &announced);
        const int64_t total = std::max<int64_t>(announced, int64_t(received) + int64_t(size));
        if (cancelled || status != 200 || total > (WantsText() ? LargestText : LargestFile)) return 0;
        length = int32_t(announced);
        received += int32_t(size);
        if (WantsText()) text.append(data, size);
        return temporary && !temporary->Write(std::string_view(data, size)) ? 0 : size;
    }

    static size_t OnData(char* data, size_t size, size_t count, void* worker) {
        return static_cast<Worker*>(worker)->Take(data, size * count);
    }

    static int OnProgress(void* given, curl_off_t, curl_off_t, curl_off_t, curl_off_t) {
        Worker& worker = *static_cast<Worker*>(given);
        worker.elapsed = int32_t((Platform::Nanoseconds() - worker.startTime) / 1'000'000'000);
        return worker.cancelled;
    }

    void SetProxy() {
        if (proxy == "NO")
            curl_easy_setopt(handle, CURLOPT_NOPROXY, "*");
        else if (!proxy.empty())
            curl_easy_setopt(handle, CURLOPT_PROXY, (proxy + ":" + proxyPort).c_str());
    }

    bool Fetch(CURL* curl) {
        handle = curl;
        curl_easy_reset(curl); // cookies stay
        curl_easy_setopt(curl, CURLOPT_URL, EscapeUrl(request.url).c_str());
        curl_easy_setopt(curl, CURLOPT_PROTOCOLS_STR, "http,https");
        curl_easy_setopt(curl, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
        curl_easy_setopt(curl, CURLOPT_FOLLOWLOCATION, 1L);
        curl_easy_setopt(curl, CURLOPT_MAXREDIRS, 10L);
        curl_easy_setopt(curl, CURLOPT_USERAGENT, "KELV RPG EDITOR");
        curl_easy_setopt(curl, CURLOPT_NOSIGNAL, 1L);
        curl_easy_setopt(curl, CURLOPT_CONNECTTIMEOUT, ConnectSeconds);
        curl_easy_setopt(curl, CURLOPT_LOW_SPEED_LIMIT, 1L);
        curl_easy_setopt(curl, CURLOPT_LOW_SPEED_TIME, SilentSeconds);
        curl_easy_setopt(curl, CURLOPT_WRITEFUNCTION, OnData);
        curl_easy_setopt(curl, CURLOPT_WRITEDATA, this);
        curl_easy_setopt(curl, CURLOPT_NOPROGRESS, 0L);
        curl_easy_setopt(curl, CURLOPT_XFERINFOFUNCTION, OnProgress);
        curl_easy_setopt(curl, CURLOPT_XFERINFODATA, this);
        SetProxy();

        curl_slist* headers = curl_slist_append(nullptr, "Expect:");
        const PostData post = SplitPostData(request.postBody.substr(0, request.postBody.find('\0')));
        if (request.post) {
            headers = curl_slist_append(headers, ("Content-Type: " + post.contentType).c_str());
            curl_easy_setopt(curl, CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(post.body.size()));
            curl_easy_setopt(curl, CURLOPT_POSTFIELDS, post.body.data());
        }
        curl_easy_setopt(curl, CURLOPT_HTTPHEADER, headers);
        const CURLcode result = curl_easy_perform(curl);
        curl_slist_free_all(headers);

        long status = 0;
        curl_off_t announced = -1;
        curl_easy_getinfo(curl, CURLINFO_RESPONSE_CODE, &status);
        curl_easy_getinfo(curl, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &announced);
        if (announced == 0) length = 0;
        httpStatus = status > 0 ? int32_t(status) : -1;
        return result == CURLE_OK && status == 200 && !cancelled;
    }

    // Brings the data to its place.
    bool Keep() {
        text.resize(std::min(text.size(), text.find('\0')));
        if (request.convertText) text = Platform::CodePageToUtf8(text, codePage);
        if (request.noFile) return true;
        const bool written = temporary->Close();
        temporary.reset();

        std::string target = gameFolder + request.destination;
        if (Unpacks()) return written && ExtractZipToFolder(temporaryPath, target, codePage);
        if (target.ends_with('/') || target.ends_with('\\')) target += fileName;
        if (written && Platform::CopyFileOver(temporaryPath, target)) return true;
        errorLine1 = GetMessageText("[ダウンロード] "
                                    "ファイルがダウンロードできませんでした。以下のファイルが読み取り専用にな"
                                    "っていないかご確認下さい。");
        errorLine2 = target;
        return false;
    }
};

Download::Download() = default;
Download::~Download() = default;

bool Download::Start(DownloadRequest request) {
    if (worker) return false;
    if (request.waiter) request.waiter->done = false;
    std::string name = FileNameOf(request.url);
    const bool refused = name.empty() || !IsPlainName(name);
    if (refused) {
        const std::shared_ptr<WindowWaiter> waiter = request.waiter;
        if (name.empty())
            ShowRuntimeError(GetMessageText("URLにファイル名が指定されていません"), "URL : " + request.url);
        else
            ShowRuntimeError(
                GetMessageText(
                    "エラー：ゲームフォルダ外部にはファイル出力/読込はできません([./]も使えません)"),
                name, ExecutionPointText());
        if (waiter) waiter->Finish();
        Fail();
        return true;
    }

    static const CURLcode prepared = curl_global_init(CURL_GLOBAL_DEFAULT);
    if (!connection) connection = std::make_unique<Connection>();
    if (!request.noFile) CreateFoldersForPath(request.destination);
    progress = {.result = 0};
    worker = std::make_unique<Worker>(std::move(request), std::move(name));
    worker->finished = prepared != CURLE_OK || !connection->curl;
    if (!worker->finished)
        worker->thread = std::thread([work = worker.get(), curl = connection->curl] { work->Run(curl); });
    return true;
}

void Download::Poll() {
    if (!worker) return;
    const bool finished = worker->finished; // first: what follows is then final
    progress.received = worker->received;
    progress.length = worker->length;
    progress.elapsed = worker->elapsed;
    progress.httpStatus = worker->httpStatus;
    progress.speed = progress.received / std::max(1, progress.elapsed);
    if (progress.length >= 0)
        progress.remaining = (progress.length - progress.received) / std::max(1, progress.speed);
    if (!finished) return;

    const std::unique_ptr<Worker> ended = std::move(worker);
    if (ended->thread.joinable()) ended->thread.join();
    if (ended->succeeded) {
        progress.result = 1;
        if (ended->WantsText()) Game().variables.SetStringVariable(ended->request.mode, ended->text);
    } else {
        Fail();
        if (!ended->errorLine1.empty()) ShowRuntimeError(ended->errorLine1, ended->errorLine2);
    }
    if (ended->request.waiter) ended->request.waiter->Finish();
}

void Download::Abort() {
    if (!worker) return;
    const std::shared_ptr<WindowWaiter> waiter = worker->request.waiter;
    worker.reset();
    if (waiter) waiter->Finish();
    Fail();
}

void Download::Fail() { progress.received = progress.length = progress.result = -1; }

void MergeDownloadWorkFolder() {
    const std::string& data = Game().values.dataFolderPath;
    const std::string work = data + "_NetDownloadData";
    if (Platform::FolderExists(work) && MoveFolderTree(work, data)) Platform::RemoveFolder(work);
}

} // namespace Tarnel
