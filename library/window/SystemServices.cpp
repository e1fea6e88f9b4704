/*
 * Writes facts about the machine and its clocks into the log, and offers small desktop services
 * for the main window. The component calls keep only a flag, which checks that starts and ends
 * alternate.
 */
#include "library/window/SystemServices.h"

#include "library/core/Log.h"
#include "library/core/Time.h"
#include "library/window/WindowForm.h"
#include "platform/system/SystemInfo.h"

#include <utility>

namespace ReRuv {
namespace {

constexpr const char* LibraryVersion = "3.24a";

bool comStarted = false;

template <class Time>
bool Changes(Time& last, Time now) {
    // exchange stores the new reading and returns the previous one, so each change counts once.
    return std::exchange(last, now) != now;
}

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

void LogMemory() {
    constexpr double Megabyte = 1048576;
    LogFormat("メモリ総量:%.2fMB  空きメモリ領域:%.2fMB ", double(Platform::TotalMemory()) / Megabyte,
              double(Platform::AvailableMemory()) / Megabyte);
}

// The milliseconds are derived from the fine clock, so that one always has the better resolution.
void CompareClocks() {
    constexpr int EnoughChanges = 60, MostLooks = 10'000; // a clock may stand still
    LogText("タイマーの精度を検査します\n");
    int milliseconds = GetSystemMilliseconds(), coarseChanges = 0, fineChanges = 0;
    uint64_t count = GetPerfCount();
    // Ends after 60 changes of the fine clock; the limit on looks ends it if that clock stands
    // still. Both clocks are read in each look, so their counts cover the same span.
    for (int look = 0; look < MostLooks && fineChanges < EnoughChanges; ++look) {
        coarseChanges += Changes(milliseconds, GetSystemMilliseconds());
        fineChanges += Changes(count, GetPerfCount());
    }
    LogFormat("精度結果 更新回数 マルチメディアタイマー：%d  パフォーマンスカウンター：%d", coarseChanges,
              fineChanges);
    // Counts per millisecond equal the frequency in KHz: 10,000,000 counts per second are 10,000
    // of either.
    LogFormat("パフォーマンスカウンターを使用します タイマー精度 : %lf KHz ",
              double(MillisecondsToPerfCount(1)));
}

int InitializeCom() {
    // The flag is true after this line either way, so a failed second start does not undo the
    // first.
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
    // Only adds the wish: a full-screen window that is already on top stays so when topmost is 0.
    form.alwaysOnTop |= topmost == 1;
    Platform::SetWindowWish(form);
    return 0;
}

int EnableDesktopComposition(int flag) {
    Platform::AllowCompositing(flag != 0);
    return 0;
}

} // namespace ReRuv
