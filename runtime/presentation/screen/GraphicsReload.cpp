/*
 * Loads or rebuilds the game's graphics after a screen mode change or a lost device. Both entry
 * points run the same sequence and differ only in the mode handed to the graphic cache and the
 * pictures. The capture graphs of the transition must exist before its still view is restored into
 * them.
 */
#include "runtime/presentation/screen/GraphicsReload.h"

#include "platform/system/Files.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/presentation/images/GraphicCache.h"
#include "runtime/presentation/message/ChoiceWindow.h"
#include "runtime/presentation/message/MessageFonts.h"
#include "runtime/presentation/message/MessageWindow.h"
#include "runtime/presentation/message/WindowHandover.h"
#include "runtime/presentation/pictures/PictureList.h"
#include "runtime/presentation/screen/ScreenTransition.h"

namespace Tarnel {
namespace {

void ReloadImages(ReloadMode mode) {
    GameGlobals& game = Game();
    if (!game.windows.messageWindow || !game.windows.choiceWindow) return; // the game is ending
    // Relative file names in the loads below resolve from this folder.
    Platform::SetCurrentFolder(game.values.exeFolder);
    game.windows.choiceWindow->LoadCursorImage();
    game.windows.messageWindow->LoadWindowImage();
    game.graphics.ReLoadGraphic(mode);
    game.messageFonts.LoadIconList();
    game.pictures.ReloadAllPictures(mode);
    game.transition.CreateCaptureGraphs();
    // Replaces the blank graph just made with the kept pixels; the other way round, the restored
    // view would be deleted.
    game.transition.RestoreStillView();
    game.transition.LoadTransitionImage(ScreenTransition::ChosenAgain, 0, false);
    game.values.tileTablesChanged = true;
}

} // namespace

void RestoreAfterScreenModeChange() { ReloadImages(ReloadMode::AfterModeChange); }
void RestoreGraphicsCallback() { ReloadImages(ReloadMode::AfterDeviceLoss); }

} // namespace Tarnel
