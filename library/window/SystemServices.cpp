#include "library/window/SystemServices.h"

#include "library/core/Log.h"
#include "library/window/WindowForm.h"
#include "platform/system/SystemInfo.h"

#include <utility>

namespace ReRuv {
namespace {

constexpr const char* LibraryVersion = "3.24a";

bool comStarted = false;

} // namespace

int Window_LogSystemInfo() {
    LogText("システムの情報を出力します\n");
    LogIndentIn();
    LogFormat("ReRuvライブラリ Ver%s", LibraryVersion);
    LogFormat("論理プロセッサの数 : %d", Platform::ProcessorCount());
    LogFormat("ＯＳ  %s", Platform::SystemDescription());
    LogIndentOut();
    return 0;
}

int InitializeCom() {
    if (std::exchange(comStarted, true)) return -1;
    LogText("ＣＯＭの初期化... 成功\n");
    return 0;
}

int TerminateCom() {
    if (!std::exchange(comStarted, false)) return -1;
    LogText("ＣＯＭを終了... 完了\n");
    return 0;
}

int SetAbsoluteForegroundWindow(int topmost) {
    Platform::RaiseWindow();
    Platform::WindowWish form = CurrentForm();
    form.alwaysOnTop |= topmost == 1;
    Platform::SetWindowWish(form);
    return 0;
}

int EnableDesktopComposition(int flag) {
    Platform::AllowCompositing(flag != 0);
    return 0;
}

} // namespace ReRuv
