/*
 * Breaks into whatever is being drawn, lays three lines of text on a band over the screen and
 * waits for an answer. Afterwards the draw target and the mask switch are put back, so the
 * interrupted drawing can go on. The band is drawn and shown once; the wait polls input without
 * drawing again.
 */
#include "runtime/shell/ReportScreen.h"

#include "library/font/TextCalls.h"
#include "library/graphics/DrawSettings.h"
#include "library/graphics/Masks.h"
#include "library/graphics/Screen.h"
#include "library/graphics/ScreenColor.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/TextConversion.h"
#include "runtime/input/InputState.h"
#include "runtime/input/ModalScreen.h"
#include "runtime/shell/HotKeys.h"
#include "runtime/testplay/DebugWindow.h"

namespace Tarnel {
namespace {

constexpr int LongestHold = 10; // polls after which a held button closes the report too

void DrawLine(int y, int secondY, const std::string& line) {
    const uint32_t white = ReRuv::GetScreenColorValue(255, 255, 255);
    // A `secondY` of 0 means that the line is never split.
    if (secondY == 0 || ReRuv::GetTextWidthDefaultFont(line) < Game().values.screenWidth) {
        ReRuv::DrawTextDefaultFont(10, y, line, white);
        return;
    }
    // Splits by bytes: a line of 80 bytes gives up to 40 to the first row. The second row starts
    // where the first really ended, so nothing is lost or doubled.
    const std::string_view half = Utf8Prefix(line, line.size() / 2);
    ReRuv::DrawTextDefaultFont(10, y, half, white);
    ReRuv::DrawTextDefaultFont(10, secondY, std::string_view(line).substr(half.size()), white);
}

void DrawReport(const ReportLines& lines) {
    SetErrorFont();
    ReRuv::SetBrightColor(255, 255, 255);
    DrawFilledBox(0, 192, Game().values.screenWidth, 288, ReRuv::GetScreenColorValue(0, 50, 0), 240);
    DrawLine(200, 210, lines[0]);
    DrawLine(234, 244, lines[1]);
    DrawLine(260, 0, lines[2]);
    ReRuv::FlipScreen();
}

void WaitForAnswer() {
    // With nobody to answer, the wait would never end.
    if (!IsAnybodyThere()) return;
    const InputState& input = Game().input;
    ConfirmWatch answer(LongestHold);
    // Ends too when the window is closed, because WaitForNextPoll then returns false.
    while (WaitForNextPoll()) {
        if (input.functionHeld[11] || input.functionHeld[12]) return HandleHotKeys();
        if (answer.IsConfirmed()) return;
    }
}

} // namespace

void ShowReportScreen(const ReportLines& lines) {
    RefreshDebugWindow();
    // A report may come while a frame is drawn: into the picture of a filter, or through a mask.
    const int target = ReRuv::GetDrawSettings().target;
    const bool isMasked = ReRuv::GetUseMaskPlane();
    ReRuv::SetDrawTarget(ReRuv::BackScreen);
    ReRuv::SetUseMaskPlane(false);
    DrawReport(lines);
    WaitForAnswer();
    ReRuv::SetDrawTarget(target);
    ReRuv::SetUseMaskPlane(isMasked);
    RestoreGameFont();
}

} // namespace Tarnel
