/*
 * Composes the caption of the main window, first from templates while the game loads, then once
 * per drawn frame from the title or from speed figures. Templates hold tags such as <TITLE> and
 * <SOFT>, which are replaced one after another before the text reaches the window. The session's
 * titleInfoMode chooses between title and figures, and TitleFigures in the shell state remembers
 * what was shown last, so that the title and the player's figures are set again only after a
 * change. The frame counter has to advance before the caption is made, because the caption reads
 * its results.
 */
#include "runtime/shell/WindowTitle.h"

#include "library/core/Time.h"
#include "library/font/TextCalls.h"
#include "library/graphics/Graphs.h"
#include "library/graphics/ScreenColor.h"
#include "library/input/InputCalls.h"
#include "library/start/Library.h"
#include "library/window/MainWindow.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/GameIni.h"
#include "runtime/base/ScriptHost.h"
#include "runtime/base/Session.h"
#include "runtime/base/TextConversion.h"
#include "runtime/data/BasicData.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/input/InputState.h"
#include "runtime/input/MouseConfinement.h"
#include "runtime/input/ReplayRecorder.h"
#include "runtime/presentation/state/SystemState.h"
#include "runtime/shell/ShellState.h"
#include "runtime/testplay/DebugOverlay.h"

#include <algorithm>

namespace Tarnel {
namespace {

constexpr int TitlePlusText = 8, LoadingTemplateText = 11, TitleTemplateText = 12; // texts of the basic data
constexpr int GaugeSteps = 4;
constexpr int FramesPerFigureLine = 5;

// Empty outside software mode, so that the <SOFT> tag simply vanishes from the caption.
std::string SoftwareModeText() {
    return Game().settings.softModeFlag >= 1 ? std::string(GetMessageText("【ソフトウェアモード】")) : "";
}

// The title goes in first, so tags inside it are filled by the later steps too. Replacing <TITLE>
// leaves <TITLE_PLUS> alone, since the closing bracket is part of the search text.
std::string FillTemplate(std::string_view text, std::string_view softwareMode) {
    const BasicInfoData& data = Game().basicData;
    const std::string titled = ReplaceAll(text, "<TITLE>", data.Title());
    return ReplaceAll(ReplaceAll(titled, "<TITLE_PLUS>", data.Text(TitlePlusText)), "<SOFT>", softwareMode);
}

// The title from the game's own template, or from the built-in one when that is empty.
std::string GameTitle(std::string_view own, std::string_view softwareMode) {
    const std::string_view builtIn =
        GetMessageText("<TITLE><TITLE_PLUS>　 <SOFT>　 F4:画面変更 / F8:情報変更");
    return FillTemplate(own.empty() ? builtIn : own, softwareMode);
}

// Only games in UTF-8 choose their caption while they load.
std::string_view TemplateWhileLoading(int text) {
    const BasicInfoData& data = Game().basicData;
    return data.isUtf8 == 1 ? std::string_view(data.Text(size_t(text))) : std::string_view();
}

// The tag for the gauge must be spelled exactly as SetLoadingWindowTitle replaces it. A template
// of the game's own that lacks the tag shows no gauge.
std::string LoadingLine() {
    if (const std::string_view own = TemplateWhileLoading(LoadingTemplateText); !own.empty())
        return std::string(own);
    return std::string(GetMessageText("起動中です、初期化処理を行っています")) + " <GUAGE>  <SOFT>";
}

// The number of the stage is the number of filled boxes: WindowOpened (0) shows four empty ones,
// EventsLoaded (2) two of each kind, ScriptsReady (4) four filled ones. A new stage therefore
// needs a look at GaugeSteps.
std::string LoadingGauge(int stage) {
    std::string gauge;
    for (int step = 0; step < GaugeSteps; ++step)
        gauge += step < stage ? GetMessageText("■ ") : GetMessageText("□ ");
    return gauge;
}

// Returns "12.3ms||||||": one stroke per millisecond at first, then other signs for several milliseconds
// each.
std::string DurationBar(int64_t microseconds) {
    // The second number is the tenth of a millisecond, cut and not rounded: 12345 gives 12 and 345
    // / 100 = 3, so "12.3ms".
    std::string bar = ReRuv::FormatText("%I64d.%I64dms", microseconds / 1000, microseconds % 1000 / 100);
    int signs = 0;
    // Up to 10 ms each millisecond gets a stroke, then 12, 15, 18, 21 and 24 get a box, then every
    // fifth from 30 a star. So 12345 microseconds give ten strokes and one box. The limit of 21
    // signs is reached at 55 ms, and longer times add nothing to the bar.
    for (int ms = 0; int64_t(ms) * 1000 < microseconds && signs < 21; ++ms) {
        const bool shown = ms < 10 || (ms <= 25 ? ms % 3 == 0 : ms % 5 == 0);
        if (!shown) continue;
        bar += ms < 10 ? "|" : ms <= 25 ? GetMessageText("■") : GetMessageText("★");
        ++signs;
    }
    return bar;
}

std::string AuthorsFigures() {
    const GameValues& values = Game().values;
    const SystemState& state = Game().state;
    TitleFigures& figures = Game().shellState.titleFigures;
    // Moves the older samples back by one and drops the last, which frees the first place for the
    // newest. The caption shows the peak of all the samples kept, so a short burst stays readable
    // for several updates.
    std::shift_right(figures.scriptSteps.begin(), figures.scriptSteps.end(), 1);
    figures.scriptSteps[0] = std::max(0, Game().scripts.commandStepCounter);
    const int steps = *std::max_element(figures.scriptSteps.begin(), figures.scriptSteps.end());
    const int64_t longest =
        std::max<int64_t>(0, *std::max_element(values.passTimeHistory.begin(), values.passTimeHistory.end()));

    int mouseX = 0, mouseY = 0;
    ReRuv::GetMouseCursorPosition(&mouseX, &mouseY);
    // The index into these names is clamped below, so a skip level outside 0 to 2 still finds a
    // name.
    constexpr const char* skipNames[] = {"NoSkip", "Skipx2", "Skipx3"};
    return ReRuv::FormatText(
        GetMessageText("FPS[描画%d=%I64d.%I64dms<%s>/内部%d]ﾏｳｽX%d Y%d/ｽﾌﾟﾗｲﾄ%d枚 [(%d.%dk)Ev処理]=%s"),
        figures.drawnFps, Game().shellState.drawDurationUs / 1000,
        Game().shellState.drawDurationUs % 1000 / 100, skipNames[std::clamp(state.frameSkipLevel, 0, 2)],
        state.measuredFps, mouseX / values.screenScale, mouseY / values.screenScale,
        ReRuv::GetGraphHandleCount(), steps / 1000, steps % 1000 / 100, DurationBar(longest));
}

// The hint about F9 appears only where locking the cursor is allowed. Each skip level above 1
// counts as the lowest quality.
std::string PlayersFigures() {
    const SystemState& state = Game().state;
    const int drawnFps = Game().shellState.titleFigures.drawnFps;
    const std::string_view skip = state.frameSkipLevel <= 0 ? GetMessageText("高スペック用/なめらか")
                                  : state.frameSkipLevel == 1 ? GetMessageText("中スペック用/ノーマル")
                                                              : GetMessageText("低スペック用/ガクガク");
    if (!Game().mouseConfinement.allowed)
        return ReRuv::FormatText(GetMessageText("[描画FPS%d/内部FPS%d] [%s(F5で変更)]　 F8:情報変更"),
                                 drawnFps, state.measuredFps, skip);
    return ReRuv::FormatText(
        GetMessageText("[描画FPS%d/内部FPS%d] [%s(F5で変更)]　 F8:情報変更 / F9:カーソルロック[%s]"),
        drawnFps, state.measuredFps, skip, Game().mouseConfinement.mode ? "ON" : "OFF");
}

void CountDrawnFrame(TitleFigures& figures) {
    const int now = ReRuv::GetSystemMilliseconds();
    ++figures.updates;
    // The mask keeps the difference positive when the millisecond counter wraps: from 2147483640
    // to 10 it yields 18. Until a full second has passed, drawnFps keeps the count of the previous
    // one.
    if (((now - figures.secondStart) & 0x7FFFFFFF) < 1000) return;
    figures.drawnFps = figures.updates;
    figures.updates = 0;
    figures.secondStart = now;
}

// Counts 60 played frames as one second, so 5400 frames are 90 seconds and show as 00:01:30.
void DrawReplayClock() {
    const int seconds = Game().replay.PlayedFrames() / 60;
    ReRuv::DrawFormattedTextDefault(530, 460, ReRuv::GetScreenColorValue(235, 235, 255), "%.2i:%.2i:%.2i",
                                    seconds / 3600, seconds / 60 % 60, seconds % 60);
}

void UpdateCaption(TitleFigures& figures) {
    int& mode = Game().session.titleInfoMode;
    const SystemState& state = Game().state;
    // ComposeTitle is a request for one rebuild, after which the mode becomes ShowTitle. In
    // ShowTitle the caption is set only on the return from another mode, so a change to the
    // title's text needs ComposeTitle to become visible.
    if (mode == ComposeTitle || (mode == ShowTitle && figures.shownMode != ShowTitle)) {
        const std::string& own = Game().basicData.Text(TitleTemplateText);
        ReRuv::SetMainWindowCaption(GameTitle(own, SoftwareModeText()) + state.windowTitleText);
        mode = ShowTitle;
    } else if (mode == ShowFigures && Game().values.testPlayFlag) {
        // Testing the counter instead of the values limits the costly line to every fifth frame.
        // It also limits how often AuthorsFigures takes a sample of the script steps.
        if (figures.updates % FramesPerFigureLine == 0) ReRuv::SetMainWindowCaption(AuthorsFigures());
    } else if (mode == ShowFigures) {
        // The mode is part of the comparison along with the three numbers that the line shows. A
        // switch of the cursor lock alone does not refresh the caption; it appears with the next
        // change of a figure.
        const std::array<int, 4> shown = {mode, figures.drawnFps, state.measuredFps, state.frameSkipLevel};
        if (shown != figures.shownFigures || figures.shownMode != mode)
            ReRuv::SetMainWindowCaption(PlayersFigures());
        figures.shownFigures = shown;
    }
    figures.shownMode = mode;
}

} // namespace

// The first stage sets the plain title without gauge or software mode and returns before any
// messages are processed.
void SetLoadingWindowTitle(LoadingStage stage) {
    if (stage == BeforeTheWindow) {
        ReRuv::SetMainWindowCaption(GameTitle(TemplateWhileLoading(TitleTemplateText), ""));
        return;
    }
    const std::string line = FillTemplate(LoadingLine(), SoftwareModeText());
    ReRuv::SetMainWindowCaption(ReplaceAll(line, "<GUAGE>", LoadingGauge(stage)));
    ReRuv::ProcessWindowMessages(); // so that it is seen while the loading goes on
}

// Counting comes first because UpdateCaption reads both the running count and the finished rate.
// The rate is copied into the system state at the end, for readers outside the shell.
void UpdateWindowTitle() {
    TitleFigures& figures = Game().shellState.titleFigures;
    CountDrawnFrame(figures);
    if (Game().values.replayPlayback) DrawReplayClock();
    UpdateCaption(figures);
    if (Game().values.testPlayFlag && Game().input.functionHeld[8]) DrawDebugOverlay();
    Game().state.drawnFps = figures.drawnFps;
}

} // namespace Tarnel
