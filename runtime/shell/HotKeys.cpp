/*
 * Turns function keys and Print Screen into actions. HandleHotKeys takes the collected presses out
 * of the input state, checks what the player's settings, the game's setting bytes and test play
 * allow, and calls the helpers. Returning to the title happens in two steps: the key sets the run
 * state and a pending reset here, and the frame loop acts on them.
 */
#include "runtime/shell/HotKeys.h"

#include "library/font/TextCalls.h"
#include "library/graphics/Screen.h"
#include "library/graphics/ScreenColor.h"
#include "library/window/ActiveWait.h"
#include "runtime/base/Clipboard.h"
#include "runtime/base/DebugText.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/GameIni.h"
#include "runtime/base/Session.h"
#include "runtime/base/TextConversion.h"
#include "runtime/data/BasicData.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/input/InputState.h"
#include "runtime/input/KeyCodes.h"
#include "runtime/input/ModalScreen.h"
#include "runtime/input/MouseConfinement.h"
#include "runtime/interpreter/download/Download.h"
#include "runtime/presentation/message/WindowHandover.h"
#include "runtime/presentation/pictures/PictureList.h"
#include "runtime/presentation/screen/WindowMode.h"
#include "runtime/presentation/state/SystemState.h"
#include "runtime/shell/GameReload.h"
#include "runtime/shell/Screenshot.h"
#include "runtime/testplay/DebugWindow.h"
#include "runtime/testplay/PictureListPage.h"
#include "runtime/testplay/VariableListPage.h"
#include "runtime/variables/SystemVariables.h"

#include <ranges>
#include <span>
#include <utility>

namespace Tarnel {
namespace {

// The setting bytes by which a game allows each key.
enum KeySwitch { AllowsF4 = 22, AllowsF5, AllowsF8, AllowsF11, AllowsF12, AllowsPrint };

// The choice under the cursor, else the text picture under the mouse.
std::string SelectedText() {
    // The index is checked against the list, so a cursor of -1 or one past the end falls through
    // to the pictures. These are searched from last to first, and the first visible text under the
    // mouse wins.
    const WindowHandover& windows = Game().windows;
    if (windows.choiceCursorIndex >= 0 && windows.choiceCursorIndex < int(windows.choiceTexts.size()))
        return windows.choiceTexts[size_t(windows.choiceCursorIndex)];
    for (Picture& picture : Game().pictures.pictures | std::views::reverse)
        if (picture.isText && picture.drawnOpacity >= 1 && picture.IsMouseOver())
            return picture.textBox.sourceText;
    return {};
}

void CopySelectedText() {
    if (Game().settings.clipBoardUse >= 1) SetClipboardText(StripEngineText(SelectedText()));
}

void ToggleMouseConfinement() {
    // Switches 0 to 1 and 1 to 0.
    Game().mouseConfinement.ConfineMouse(1 - Game().mouseConfinement.mode);
    Game().session.titleInfoMode = ComposeTitle;
}

// Takes over what the author saved in the editor since the game began.
void ReloadAuthorsData() {
    struct Line {
        int y;
        std::string_view text;
    };
    // clang-format off
    const Line lines[] = {
        {150, GetMessageText("【注意】テストプレイ時はShiftを押しながらF11で全画面化になります（【非テストプレイ時】ならF11だけで全画面化です！）")},
        {168, GetMessageText("・マップファイル")},
        {186, GetMessageText("・タイルセット設定")},
        {204, GetMessageText("・ユーザデータベース・システムデータベース")},
        {222, GetMessageText("・コモンイベント")},
        {249, GetMessageText("以上のファイルを最新版に更新しています。")},
        {294, GetMessageText("※可変データベースは更新されませんのでご注意下さい。")},
    };
    // clang-format on
    ReRuv::SetDefaultFontSize(10);
    DarkenScreen(180);
    for (const Line& line : lines)
        ReRuv::DrawTextDefaultFont(50, line.y, line.text, ReRuv::GetScreenColorValue(200, 200, 255));
    // Shows the notice before the reload starts, so that the author can read it while the files
    // load.
    ReRuv::FlipScreen();

    ReloadTestPlayData();
    // Undoes the change of the default font size made for the notice.
    RestoreGameFont();
}

// UpdateAndDrawFrame checks the run state before the pending reset, so the flags set here don't
// lead to ResetAfterLoad; ResetGame clears the pending flag later.
void ReturnToTitle() {
    GameGlobals& game = Game();
    game.values.titleReturnReason = ReturnedByKey;
    DarkenScreen(255);
    ReRuv::FlipScreen();
    game.download.Abort();
    game.values.sceneResetPending = true; // a script that waits in a report goes no further
    game.session.runState = RunToTitle;   // the images and records go when the game begins anew
}

void HandleTestPlayKeys(std::span<const bool> pressed, bool shift) {
    // The array is indexed by the key's number, so 3 is F3.
    if (pressed[3]) Game().debugText.open ? CloseDebugWindow() : OpenDebugWindow();
    if (pressed[7]) DrawPictureListPage();
    if (pressed[9]) DrawVariableListPage();
    // With Shift, F11 switches to full screen instead.
    if (pressed[11] && !shift) ReloadAuthorsData();
}

void HandlePrintKey() {
    const GameGlobals& game = Game();
    // Both sides must agree: the player's setting and the game's byte, number 27 by the count from
    // 22.
    const bool allowed = game.settings.screenShotFlag && game.basicData.Byte(AllowsPrint);
    // `printHeld` isn't updated while a recording plays.
    const bool held =
        game.input.printHeld || (game.input.rawKeys[KeySysRq] && game.input.keyEnabled[KeySysRq]);
    if (allowed && held && ReRuv::IsMainWindowActive()) SaveScreenshot();
}

} // namespace

void HandleHotKeys() {
    GameGlobals& game = Game();
    const BasicInfoData& data = game.basicData;
    // Leaves an empty set behind, so a second call before the next press finds nothing to do.
    const auto pressed = std::exchange(game.input.functionPressed, {});
    const bool testPlay = game.values.testPlayFlag, shift = game.input.shiftHeld;

    AnswerDebugWindow();
    if (pressed[2] && game.settings.selectedTextToClipBoardF2 == 1) CopySelectedText();
    if (pressed[4] && data.Byte(AllowsF4)) StepWindowSize();
    // Cycles through 0, 1, 2 and back to 0: (2 + 1) % 3 is 0.
    if (pressed[5] && data.Byte(AllowsF5)) SetFrameSkipMode((game.state.frameSkipLevel + 1) % 3);
    if (pressed[8] && data.Byte(AllowsF8)) game.session.titleInfoMode = (game.session.titleInfoMode + 1) % 2;
    // In test play one press of F9 can do both, this and the variable list.
    if (pressed[9] && game.mouseConfinement.allowed) ToggleMouseConfinement();
    if (testPlay) HandleTestPlayKeys(pressed, shift);
    // In test play Shift decides and the game's byte isn't asked; otherwise the byte alone
    // decides.
    if (pressed[11] && (testPlay ? shift : data.Byte(AllowsF11) != 0)) ToggleFullScreen();
    if (pressed[12] && game.settings.f12Reset && data.Byte(AllowsF12)) ReturnToTitle();
    RecoverFullScreen();
    HandlePrintKey();
}

} // namespace Tarnel
