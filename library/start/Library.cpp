#include "library/start/Library.h"

#include "library/core/Log.h"
#include "library/graphics/Screen.h"
#include "library/start/LibraryAreas.h"
#include "library/window/LibraryLock.h"
#include "library/window/MainWindow.h"
#include "platform/system/Process.h"

#include <atomic>
#include <mutex>

namespace ReRuv {
namespace {

std::atomic<bool> initialised = false;
std::atomic<bool> endFlag = false;

std::mutex lastErrorLock;
LastError lastError;

constexpr int RefusedColorBits = 0x01010001;

int StartLibrary() {
    windowState.quitReceived = windowState.closed = windowState.destroyed = false;
    windowState.closeState = 0;
    endFlag = false;
    if (GetScreenColorBits() == 24) {
        LogText("ReRuvライブラリは２４ビットカラーモードに対応していません\n");
        return RefusedColorBits;
    }
    if (StartAreas(LibraryAreas()) < 0) return -1;
    initialised = true;
    SetDrawTarget(BackScreen);
    SetDrawTarget(FrontScreen); // until the game draws frames, what is drawn shows at once
    return 0;
}

int EndLibraryCore() {
    if (!initialised) return 0;
    windowState.closeState = 1;
    EndAreas(LibraryAreas());
    initialised = false;
    return 0;
}

} // namespace

int InitLibrary() {
    const LibraryLock lock;
    if (initialised) return 0;
    LogText("ReRuvライブラリの初期化処理開始\n");
    LogIndentIn();
    const int failure = StartLibrary();
    LogIndentOut();
    if (failure == RefusedColorBits) return LogTextWithCode(failure, "ReRuvライブラリの初期化処理失敗\n");
    LogText(failure ? "ReRuvライブラリの初期化処理失敗\n" : "ReRuvライブラリの初期化処理終了\n");
    return failure ? -1 : 0;
}

int EndLibrary() {
    const LibraryLock lock;
    return EndLibraryCore();
}

void SetLibraryEndFlag() { endFlag = true; }
bool IsLibraryEndFlagSet() { return endFlag; }

void SetLastErrorInfo(int code, std::string_view text) {
    std::lock_guard guard(lastErrorLock);
    lastError = {code, std::string(text)};
}

LastError GetLastErrorInfo() {
    std::lock_guard guard(lastErrorLock);
    return lastError;
}

void ExitWithFatalError(std::string_view text) {
    LogText(std::string(text) + "\n");
    EndLibraryCore();
    Platform::ExitAtOnce(-1);
}

} // namespace ReRuv
