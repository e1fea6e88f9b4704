/*
 * Keeps a desktop text window beside the game that mirrors the tail of the debug text. Opening
 * starts with an empty text and sets the open flag, on which refreshing and answering depend.
 * Refreshing copies text only after a change, while answering polls the window for its button and
 * its close box. The button writes the complete text to a file, not just the part in view.
 */
#include "runtime/testplay/DebugWindow.h"

#include "library/window/ActiveWait.h"
#include "library/window/MainWindow.h"
#include "platform/desktop/Displays.h"
#include "platform/desktop/TextView.h"
#include "platform/desktop/Window.h"
#include "platform/system/Process.h"
#include "runtime/base/DebugText.h"
#include "runtime/base/GameFiles.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/base/TextConversion.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/presentation/message/MessageCompiler.h"

#include <algorithm>

namespace Tarnel {
namespace {

constexpr size_t ShownBytes = 2000;
constexpr int ViewWidth = 250;

// The debug window's place: right of the main window, but not beyond the desktop.
int LeftEdge() {
    const Platform::WindowPlace main = Platform::GetWindowPlace();
    const std::vector<Platform::Display> displays = Platform::ListDisplays();
    const int beside = main.left + main.width + main.frameRight + 2;
    if (displays.empty()) return beside;
    // The remainder keeps the index inside the list, whatever number comes back for the cursor.
    const Platform::Display& display = displays[size_t(Platform::DisplayUnderCursor()) % displays.size()];
    // With a display 1920 wide at 0 and a main window ending at 1800, the place beside it would be
    // 1802. The limit is 1920 - 250 = 1670, so the debug window then overlaps the game instead of
    // leaving the desktop.
    return std::min(beside, display.left + display.width - ViewWidth);
}

// Saves the debug text into a file beside the game and opens it.
void SaveDebugLog() {
    const std::string path = Game().values.exeFolder + "DebugLog.txt";
    // When the file cannot be written, nothing is opened and no report appears.
    if (!WriteTextFile(path, LiteralBackslashCodesToText(ReplaceAll(Game().debugText.Text(), "\r\n", "\n"))))
        return;
    // The program that shows the file takes the keyboard, and the report must be drawn all the same.
    const int keptRunning = ReRuv::GetKeepRunningWhenInactive();
    ReRuv::SetKeepRunningWhenInactive(1);
    Platform::OpenWithDesktop(path);
    ShowRuntimeError(GetMessageText("デバッグウィンドウの内容をDebugLog.txtにセーブしました"));
    // Puts back the value found before, not 0, because the game may have chosen to run while
    // inactive.
    ReRuv::SetKeepRunningWhenInactive(keptRunning);
}

} // namespace

void OpenDebugWindow() {
    DebugText& debug = Game().debugText;
    const Platform::WindowPlace main = Platform::GetWindowPlace();
    Platform::OpenTextView({.title = "デバッグウィンドウ",
                            .hint = "F3:デバッグウィンドウ切換",
                            .button = "ログ保存",
                            .left = LeftEdge(),
                            .top = main.top - main.frameTop,
                            .width = ViewWidth});
    ReRuv::SetDialogWindowForMessages(Platform::TextViewId());
    Platform::RaiseWindow();
    debug.Clear();
    debug.open = true;
}

void CloseDebugWindow() {
    Game().debugText.open = false;
    // The library lets go of the view's id before the view is closed, so it is not left holding
    // the id of a closed window.
    ReRuv::SetDialogWindowForMessages(0);
    Platform::CloseTextView();
}

void RefreshDebugWindow() {
    DebugText& debug = Game().debugText;
    if (!debug.changed) return;
    // The flag is cleared even when the window is closed. Nothing is lost by that, since opening
    // clears the text anyway.
    debug.changed = false;
    if (!debug.open) return;
    const std::string& text = debug.Text();
    // Taking the smaller size first prevents an unsigned underflow for short texts: 300 bytes
    // start at 0, 2500 bytes at 500. The start then moves past bytes of the form 10xxxxxx, which
    // continue a UTF-8 character cut in two.
    size_t start = text.size() - std::min(text.size(), ShownBytes);
    while (start < text.size() && (uint8_t(text[start]) & 0xC0) == 0x80) ++start; // whole characters only
    Platform::SetTextViewText(LiteralBackslashCodesToText(text.substr(start)));
}

void AnswerDebugWindow() {
    if (!Game().debugText.open) return;
    switch (Platform::TakeTextViewAnswer()) {
    case Platform::TextViewAnswer::None: break;
    case Platform::TextViewAnswer::CloseAsked: CloseDebugWindow(); break;
    case Platform::TextViewAnswer::ButtonPressed: SaveDebugLog(); break;
    }
}

} // namespace Tarnel
