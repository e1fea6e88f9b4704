/*
 * Handles the debug text command and the command that clears that text. A prefix in the text
 * chooses the work: a message box, a change to the picture or variable watch list, or plain text
 * for the debug window. Plain text and watch notices are appended only while the window is open,
 * but the watch lists change either way.
 */
#include "library/text/FormatText.h"
#include "library/text/ParseNumber.h"
#include "platform/desktop/Dialogs.h"
#include "runtime/base/DebugText.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/base/TextConversion.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/interpreter/Commands.h"
#include "runtime/interpreter/Interpreter.h"
#include "runtime/interpreter/Operands.h"
#include "runtime/interpreter/ScriptState.h"

#include <map>

namespace Tarnel {
namespace {

// Leaves the text untouched when the prefix does not match, so several prefixes can be tried in
// turn.
bool TakePrefix(std::string_view& text, std::string_view prefix) {
    if (!text.starts_with(prefix)) return false;
    text.remove_prefix(prefix.size());
    return true;
}

struct WatchRequest {
    bool on = false;
    int32_t number = 0;
};

// "ON=5" begins to watch number 5, "OFF=5" or "5" ends it.
WatchRequest ReadWatchRequest(const Game_Interpreter& self, std::string_view text) {
    const bool on = TakePrefix(text, "ON=");
    if (!on) TakePrefix(text, "OFF=");
    return {on, ReRuv::ParseDecimal(CompileText(self, std::string(text)))};
}

// The map keeps one entry per number, so beginning a watch twice changes nothing more, and ending
// an absent one is harmless.
void Watch(std::map<int, int>& list, const WatchRequest& request, MessageKey begin, MessageKey end) {
    if (request.on)
        list[request.number] = 1;
    else
        list.erase(request.number);
    DebugText& debugText = Game().debugText;
    if (debugText.open)
        debugText.Append(ReRuv::FormatText(GetMessageText(request.on ? begin : end), request.number) +
                         "\r\n");
    debugText.changed = true;
}

} // namespace

bool CmdDebugText(Game_Interpreter& self, const EventCommand& command) {
    std::string_view text = command.text(0);
    // The 11 skips "MessageBox:". The prefix is not taken off the text itself, so the whole line
    // also reaches the last branch and is logged when the window is open.
    if (text.starts_with("MessageBox:"))
        Platform::ShowMessage(Platform::DialogKind::Ok, "Message",
                              StripEngineText(CompileText(self, std::string(text.substr(11)))));
    if (TakePrefix(text, "PictureWatch:")) {
        Watch(Game().debugText.pictureWatchList, ReadWatchRequest(self, text), "# 開始 ﾋﾟｸﾁｬ番号監視 %d",
              "# 終了 ﾋﾟｸﾁｬ番号監視 %d");
    } else if (TakePrefix(text, "ValWatch:")) {
        WatchRequest request = ReadWatchRequest(self, text);
        // The number is treated as a store address here, and the list stays as it was when
        // rebasing fails.
        if (RebaseStoreAddress(self, request.number))
            Watch(Game().debugText.valWatchList, request, "# 開始 変数監視=> %d", "# 停止 変数監視=> %d");
        Scripts().lists.Forget(); // stores into what is watched are prepared differently
    } else if (Game().debugText.open) {
        const std::string shown = ReplaceAll(CompileText(self, std::string(text)), "\n", "\r\n");
        Game().debugText.Append(StripEngineText(shown) + ExecutionTrail());
    }
    return true;
}

bool CmdClearDebugText(Game_Interpreter&, const EventCommand&) {
    if (Game().debugText.open) Game().debugText.Clear();
    return true;
}

} // namespace Tarnel
