/*
 * Sends a report of up to three lines to the log, the debug text and the screen, and builds the
 * texts that say where the scripts are. ShowRuntimeError first decides whether the report counts
 * at all, then records it, and shows it last. The place texts come from Game().executionPoint and
 * from the chain of ScriptFrame records, followed through caller and callee.
 */
#include "runtime/base/RuntimeError.h"

#include "library/text/FormatText.h"
#include "library/window/MainWindow.h"
#include "platform/system/Files.h"
#include "runtime/base/DebugText.h"
#include "runtime/base/GameFiles.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/ScriptHost.h"
#include "runtime/base/Session.h"
#include "runtime/base/ShellHost.h"
#include "runtime/base/StandIn.h"
#include "runtime/base/TextConversion.h"
#include "runtime/dictionary/MessageText.h"

namespace Tarnel {
namespace {

constexpr std::string_view LineEnd = "\r\r\n"; // in the log; programs that read it expect this form

std::optional<WritablePath> LogPath() { return PathGate().ToWrite("Game_ErrorLog.txt"); }

// Reports show paths as the author knows them, from the game's folder on.
ReportLines WithoutGameFolder(ReportLines lines) {
    const std::string& folder = Game().values.exeFolder;
    if (folder.empty()) return lines;
    // In the first line, whatever stands before the folder goes too: with the folder "/games/a/",
    // "Missing: /games/a/Data/x.png" becomes "Data/x.png". The other lines are cut only if they
    // begin with the folder.
    if (const size_t found = lines[0].find(folder); found != std::string::npos)
        lines[0].erase(0, found + folder.size());
    for (size_t i = 1; i < lines.size(); ++i)
        if (lines[i].starts_with(folder)) lines[i].erase(0, folder.size());
    return lines;
}

void AppendErrorLog(const ReportLines& lines) {
    std::string text;
    for (const std::string& line : lines) text += line + std::string(LineEnd);
    text += "--------------------" + std::string(LineEnd);
    const std::optional<WritablePath> path = LogPath();
    // Without a log path the report still reaches the debug text and the screen.
    if (!path) return;
    auto log = Platform::OpenFile(path->Content(), Platform::File::Mode::Append);
    // Deleting gives up the old entries to make room for a new log. If the second try fails too,
    // this report is left out of the log.
    if (!log) { // a file that can't be written to lies in the way
        DeleteErrorLog();
        log = Platform::OpenFile(path->Content(), Platform::File::Mode::Append);
    }
    if (log) log->Write(text);
}

std::string Place(int mapEventId, int commonEventId, int line) {
    std::string text(GetMessageText("処理地点:【"));
    if (mapEventId != -1) text += ReRuv::FormatText(GetMessageText("マップEv %d "), mapEventId);
    if (commonEventId != -1) text += ReRuv::FormatText(GetMessageText("コモンEv %d "), commonEventId);
    return text + ReRuv::FormatText(GetMessageText("行 %d 】"), line);
}

// For a frame that has called another, ShownLine takes 1 off, so the entry names the call itself
// and not the command after it.
std::string ChainEntry(const ScriptFrame& interpreter) {
    std::string text;
    if (interpreter.mapEventId != -1) text += ReRuv::FormatText("Ev%d ", interpreter.mapEventId);
    if (interpreter.commonEventId != -1) text += ReRuv::FormatText("Common%d", interpreter.commonEventId);
    return text + ReRuv::FormatText(" line%d", interpreter.ShownLine());
}

} // namespace

std::string ExecutionTrail() {
    const ExecutionPoint& point = Game().executionPoint;
    std::string text = " -->[";
    if (point.mapEventId != -1) text += ReRuv::FormatText("MapEv%d/", point.mapEventId);
    if (point.commonEventId != -1) text += ReRuv::FormatText(GetMessageText("ｺﾓﾝ%d/"), point.commonEventId);
    return text + ReRuv::FormatText(GetMessageText("%d行]"), point.line) + "\r\n";
}

void ShowRuntimeError(std::string_view line1, std::string_view line2, std::string_view line3) {
    GameGlobals& game = Game();
    if (game.standIn.takeReport)
        return game.standIn.takeReport(std::string(line1), std::string(line2), std::string(line3));
    if (game.values.sceneResetPending || game.session.runState != RunGame) return;
    if (ReRuv::IsMainWindowClosed()) return; // nobody reads it, and the script may be about to save
    game.shell.FlushSaves();

    const ReportLines lines = WithoutGameFolder({std::string(line1), std::string(line2), std::string(line3)});
    AppendErrorLog(lines);
    game.values.lastErrorText = lines[0] + "\n" + lines[1] + "\n" + lines[2];
    // Only the last line has no line break here, because ExecutionTrail brings its own.
    game.debugText.Append(lines[0] + "\r\n" + lines[1] + "\r\n" + lines[2] + ExecutionTrail());
    // This stays last: the window runs on while the report is shown, and the game's data may be
    // different afterwards.
    game.shell.ShowReport(lines);
}

void DeleteErrorLog() {
    if (const auto path = LogPath()) DeleteGameFile(*path);
}

std::string ExecutionPointText() {
    const ExecutionPoint& point = Game().executionPoint;
    const ScriptFrame* interpreter = point.interpreter;
    // With no interpreter known, the numbers stored in the point itself have to do.
    if (!interpreter) return Place(point.mapEventId, point.commonEventId, point.line);
    const std::string place = Place(interpreter->mapEventId, interpreter->commonEventId, interpreter->line);
    if (!interpreter->caller) return place;
    // Starts at the caller, as `place` already names the running event. CallStackText breaks the
    // line after each arrow, and removing the breaks keeps the report to one line.
    return place + "       <=[ " + ReplaceAll(CallStackText(interpreter->caller, true), "\r\n", "") + " ]";
}

std::string CallStackText(const ScriptFrame* interpreter, bool upward) {
    std::string text;
    if (!interpreter) return text;
    // Downward, any frame of the chain gives the same text: the walk first climbs to the outermost
    // caller, then follows callee to the end, past the frame it was given.
    if (!upward)
        while (interpreter->caller) interpreter = interpreter->caller;
    while (interpreter) {
        if (!text.empty()) text += upward ? " <- \r\n" : " -> \r\n";
        text += ChainEntry(*interpreter);
        interpreter = upward ? interpreter->caller : interpreter->callee;
    }
    return text;
}

} // namespace Tarnel
