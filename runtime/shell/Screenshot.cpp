/*
 * Saves the screen as a PNG file and then tells the player how it went. The picture is taken
 * before the notice is drawn, so the notice isn't in it. The game stands still until a key is
 * pressed.
 */
#include "runtime/shell/Screenshot.h"

#include "library/core/HandleTable.h"
#include "library/core/Time.h"
#include "library/font/TextCalls.h"
#include "library/graphics/DrawSettings.h"
#include "library/graphics/Screen.h"
#include "library/graphics/ScreenColor.h"
#include "library/window/MainWindow.h"
#include "runtime/base/GameFiles.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/Session.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/input/ModalScreen.h"
#include "runtime/presentation/screen/ScreenImages.h"

namespace Tarnel {
namespace {

std::string FileNameOfNow() {
    const ReRuv::DateTimeRecord now = ReRuv::GetLocalDateTime();
    // Each part after the year has two digits, so sorting by name also sorts by time.
    return ReRuv::FormatText("ScreenShot_%d_%02d%02d_%02d_%02d_%02d.png", now.year, now.month, now.day,
                             now.hour, now.minute, now.second);
}

void DrawNotice(std::string_view text, std::string_view fileName) {
    const GameValues& values = Game().values;
    // Positions are worked out in unscaled pixels and scaled at the end. A 640 x 480 screen at
    // scale 2 counts as 320 x 240, which puts the band at 192 to 288 and the lines at 228 and 252,
    // before `raised` is taken off.
    const int scale = values.screenScale, width = values.screenWidth / scale,
              height = values.screenHeight / scale;
    const int font = ReRuv::CreateFontFromName("", 12, -1, 0);
    const int raised = values.chipSize == 16 ? 10 * scale : 0;
    const auto drawCentred = [&](int y, std::string_view line) {
        const int x = width / 2 * scale - ReRuv::GetTextWidthWithFont(line, font) / 2;
        ReRuv::DrawTextWithFont(x, y - raised, line, ReRuv::GetScreenColorValue(255, 255, 255), font);
    };
    ReRuv::SetBrightColor(255, 255, 255);
    DrawFilledBox(0, int(height * 0.4 * scale), width * scale, int(height * 0.6 * scale),
                  ReRuv::GetScreenColorValue(0, 90, 0), 180);
    drawCentred(int(height / 2.1) * scale, text);
    drawCentred(int(height / 1.9) * scale, fileName);
    // The font is made for each notice, so it has to go with it.
    ReRuv::DeleteHandle(font);
}

} // namespace

void SaveScreenshot() {
    ReRuv::SetMainWindowCaption(GetMessageText("スクリーンショット撮影中です、しばらくお待ち下さい"));
    const std::string fileName = FileNameOfNow();
    const std::optional<WritablePath> path = PathGate().ToWrite(fileName);
    const std::vector<uint8_t> file = ScreenAsPng();
    // Nothing is written when the path is refused or the picture is empty; both lead to the
    // failure text.
    const bool saved = path && !file.empty() && WriteGameFile(*path, file);
    DrawNotice(saved ? GetMessageText("スクリーンショットを撮影しました")
                     : GetMessageText("スクリーンショットの保存に失敗しました."),
               fileName);
    ReRuv::FlipScreen();
    const PlayerSteers player;
    WaitForAnyKey();
    // The caption was overwritten at the start, so the title has to be composed again.
    Game().session.titleInfoMode = ComposeTitle;
}

} // namespace Tarnel
