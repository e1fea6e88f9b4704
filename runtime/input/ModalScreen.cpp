#include "runtime/input/ModalScreen.h"

#include "library/core/Time.h"
#include "library/font/TextCalls.h"
#include "library/graphics/DrawSettings.h"
#include "library/graphics/Draws.h"
#include "library/image/ColorValue.h"
#include "library/input/InputCalls.h"
#include "library/start/Library.h"
#include "platform/desktop/Dialogs.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/InterfaceSettings.h"
#include "runtime/base/ShellHost.h"
#include "runtime/base/Shutdown.h"
#include "runtime/base/StandIn.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/input/InputState.h"

#include <utility>

namespace Tarnel {

bool IsAnybodyThere() { return Game().standIn.answersScreens || Platform::HasDisplay(); }

bool WaitForNextPoll() {
    ReRuv::WaitMilliseconds(16);
    if (ReRuv::ProcessWindowMessages() == 0) {
        Game().shell.ServeOtherWindows();
        PollInput();
        return true;
    }
    QuitProgram();
    return false;
}

void WaitForAnyKey() {
    if (IsAnybodyThere()) ReRuv::WaitAnyKey(WaitForNextPoll);
}

PlayerSteers::PlayerSteers() : wasPlaying(std::exchange(Game().values.replayPlayback, false)) {}
PlayerSteers::~PlayerSteers() { Game().values.replayPlayback = wasPlaying; }

void SetErrorFont() {
    ReRuv::SetDefaultFontName(GetMessageText("Meiryo"));
    ReRuv::SetDefaultFontSize(11);
    ReRuv::SetDefaultFontType(2);
    ReRuv::SetDefaultFontThickness(5);
}

void RestoreGameFont() { ReRuv::SetDefaultFontSize(Game().interface.defaultFontSize); }

void DarkenScreen(int opacity) {
    ReRuv::SetBlendModeAndParam(ReRuv::BlendAlpha, opacity);
    ReRuv::DrawBoxPrimitive(0, 0, Game().values.screenWidth, Game().values.screenHeight,
                            ReRuv::GetScreenColorValue(0, 0, 0), true);
    ReRuv::SetBlendModeAndParam(ReRuv::BlendNone, 255);
}

} // namespace Tarnel
