/*
 * Runs the script command that fetches an address, posts to it or shows it in the browser. It
 * builds a DownloadRequest from the texts and option bits, converting to the game's code page
 * before any URL encoding. Two modes go to the desktop's browser and the others to the downloader,
 * which takes a request only when Start accepts it. A shared waiter lets the script wait for the
 * download.
 */
#include "platform/system/Clock.h"
#include "platform/system/Process.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/base/TextConversion.h"
#include "runtime/data/BasicData.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/interpreter/Commands.h"
#include "runtime/interpreter/Interpreter.h"
#include "runtime/interpreter/Operands.h"
#include "runtime/interpreter/ScriptState.h"
#include "runtime/interpreter/download/Download.h"
#include "runtime/presentation/message/WindowWaiter.h"

namespace Tarnel {
namespace {

constexpr int32_t OpenInBrowser = -4, OpenInBrowserToo = -1;
constexpr int64_t TimeBetweenAddresses = 1'000'000'000; // nanoseconds; each address starts a program

enum UrlOption {
    KeepUrlUtf8 = 0x2,
    EncodeQuery = 0x4,
    Post = 0x10,
    KeepPostUtf8 = 0x20,
    EncodePost = 0x40,
    KeepTextUtf8 = 0x100
};

std::string InGameCodePage(const std::string& text, bool keep) {
    return keep ? text : TextInCodePage(text, Game().basicData.CodePage());
}

void ShowInBrowser(const std::string& url) {
    if (url.starts_with("http://") || url.starts_with("https://")) {
        const int64_t now = Platform::Nanoseconds();
        int64_t& next = Scripts().nextBrowserTime;
        // An address that comes within a second of the last one opened is dropped without a
        // message.
        if (now < next) return;
        next = now + TimeBetweenAddresses;
        Platform::OpenWithDesktop(url);
        return;
    }
    ShowRuntimeError(
        GetMessageText(
            "【ダウンロード】「http://」または「https://」から始まるURL以外を開くことはできません。"),
        url, ExecutionPointText());
}

} // namespace

bool CmdOpenUrl(Game_Interpreter& self, const EventCommand& command) {
    const int32_t options = command.arg(3); // 0 when the command has none
    const bool utf8 = Game().basicData.isUtf8 == 1;
    // The options to keep UTF-8 count only in games whose data is UTF-8; the others convert
    // regardless.
    const auto keeps = [&](UrlOption option) { return utf8 && (options & option); };
    const auto compiled = [&](int text) {
        return CompileText(self, command.text(text), MessageMode::ValuesOnly);
    };

    DownloadRequest request;
    request.writtenUrl = compiled(0);
    request.url = InGameCodePage(request.writtenUrl, keeps(KeepUrlUtf8));
    request.destination = DecompileMessageText(compiled(1));
    request.noFile = command.arg(1) & 1;
    request.mode = RebaseCommonSelf(self.commonEventId, command.arg(2));
    request.convertText = !keeps(KeepTextUtf8);
    const size_t query = request.url.find('?');
    // Encodes all that follows the first question mark, including any & and =, and leaves the part
    // before it alone.
    if ((options & EncodeQuery) && query != std::string::npos)
        request.url = request.url.substr(0, query + 1) + UrlEncode(request.url.substr(query + 1));
    // The body is the third text, so without one the request isn't a post.
    request.post = (options & Post) && command.texts.size() >= 3;
    if (request.post) {
        request.postBody = InGameCodePage(DecompileMessageText(compiled(2)), keeps(KeepPostUtf8));
        if (options & EncodePost) request.postBody = UrlEncode(request.postBody);
    }
    // Returns before a waiter is made, so the wait bit has no effect here.
    if (request.mode == OpenInBrowser || request.mode == OpenInBrowserToo) {
        ShowInBrowser(request.url);
        return true;
    }

    const bool waits = command.arg(1) & 2;
    const auto waiter = waits ? std::make_shared<WindowWaiter>() : nullptr;
    // Has to be set before the request is moved into Start. The interpreter takes the waiter only
    // on success; after a refusal it would wait for a download that never began.
    request.waiter = waiter;
    if (Game().download.Start(std::move(request)))
        self.waitingForDownload = waiter;
    else
        ShowRuntimeError(
            GetMessageText("前のインターネット接続が未終了です、以下のURLに接続できませんでした"),
            command.text(0));
    return true;
}

} // namespace Tarnel
