/*
 * Serves the screens that hold up the game while they wait for the player. Their loops call
 * WaitForNextPoll, which keeps the window alive and the input fresh; when it returns false the
 * program is quitting, and the caller must leave its loop.
 */
#include "runtime/shell/ModalScreen.h"

#include "library/core/Library.h"
#include "library/core/Time.h"
#include "library/font/TextCalls.h"
#include "library/graphics/DrawSettings.h"
#include "library/graphics/Draws.h"
#include "library/image/ColorValue.h"
#include "platform/Dialogs.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/presentation/state/SystemState.h"
#include "runtime/shell/GameGlobals.h"
#include "runtime/shell/InputState.h"
#include "runtime/shell/Shutdown.h"

#include <algorithm>

namespace Tarnel {
namespace {

// Lets the waits run without a display, when something other than a person gives the input.
bool scriptedPlayer = false;

} // namespace

bool IsAnybodyThere() { return scriptedPlayer || Platform::HasDisplay(); }
void SetScriptedPlayer(bool present) { scriptedPlayer = present; }

bool WaitForNextPoll() {
    ReRuv::WaitMilliseconds(16);
    if (ReRuv::ProcessWindowMessages() == 0) {
        PollInput();
        return true;
    }
    QuitProgram();
    return false;
}

void WaitForAnyKey() {
    if (!IsAnybodyThere()) return;
    const InputState& input = Game().input;
    const auto isHeld = [&] {
        const auto set = [](bool held) { return held; };
        return input.padBits != 0 || std::any_of(input.keys.begin(), input.keys.end(), set) ||
               std::any_of(input.mouseHeld.begin(), input.mouseHeld.end(), set);
    };
    // Waits first until everything is released, then until something is pressed. Otherwise the key
    // that brought up the screen would close it at once.
    for (const bool wanted : {false, true})
        while (isHeld() != wanted)
            if (!WaitForNextPoll()) return;
}

void SetErrorFont() {
    ReRuv::SetDefaultFontName(GetMessageText("Meiryo"));
    ReRuv::SetDefaultFontSize(11);
    ReRuv::SetDefaultFontType(2);
    ReRuv::SetDefaultFontThickness(5);
}

void RestoreGameFont() { ReRuv::SetDefaultFontSize(Game().state.defaultFontSize); }

// Takes 0 for no change up to 255 for black, and leaves the blend mode at BlendNone.
void DarkenScreen(int opacity) {
    ReRuv::SetBlendModeAndParam(ReRuv::BlendAlpha, opacity);
    ReRuv::DrawBoxPrimitive(0, 0, Game().values.screenWidth, Game().values.screenHeight,
                            ReRuv::GetScreenColorValue(0, 0, 0), true);
    ReRuv::SetBlendModeAndParam(ReRuv::BlendNone, 255);
}

} // namespace Tarnel
