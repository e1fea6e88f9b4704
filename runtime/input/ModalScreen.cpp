/*
 * Gives screens that halt the game their own small loop of waiting, polling and drawing. Such a
 * loop calls WaitForNextPoll, then looks at the fresh input, for instance through a ConfirmWatch.
 */
#include "runtime/input/ModalScreen.h"

#include "library/core/Time.h"
#include "library/font/TextCalls.h"
#include "library/graphics/DrawSettings.h"
#include "library/graphics/Draws.h"
#include "library/graphics/ScreenColor.h"
#include "library/input/InputCalls.h"
#include "library/start/Library.h"
#include "platform/desktop/Dialogs.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/InterfaceSettings.h"
#include "runtime/base/ShellHost.h"
#include "runtime/base/StandIn.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/input/InputState.h"

#include <utility>

namespace Tarnel {

bool IsAnybodyThere() { return Game().standIn.answersScreens || Platform::HasDisplay(); }

bool WaitForNextPoll() {
    ReRuv::WaitMilliseconds(16);
    // On closing it returns before the poll, so `Game().input` still holds the previous one.
    if (ReRuv::ProcessWindowMessages() != 0) return false;
    Game().shell.ServeOtherWindows();
    PollInput();
    return true;
}

bool ConfirmWatch::IsConfirmed() {
    const InputState& input = Game().input;
    // Button and mouse share one count. With a `longestHold` of 30 the 31st held poll confirms,
    // and so does each one after it until both are released.
    held = input.buttonHeld[Confirm] || input.mouseHeld[LeftButton] ? held + 1 : 0;
    return input.buttonPressed[Confirm] || input.mousePressed[LeftButton] || held > longestHold;
}

void WaitForAnyKey() {
    // Without anybody there it returns at once.
    if (IsAnybodyThere()) ReRuv::WaitAnyKey(WaitForNextPoll);
}

// The old value is kept, not assumed, so these objects can be nested: an inner one puts back
// false, the outer one what was there first.
PlayerSteers::PlayerSteers() : wasPlaying(std::exchange(Game().values.replayPlayback, false)) {}
PlayerSteers::~PlayerSteers() { Game().values.replayPlayback = wasPlaying; }

void SetErrorFont() {
    ReRuv::SetDefaultFontName(GetMessageText("Meiryo"));
    ReRuv::SetDefaultFontSize(11);
    ReRuv::SetDefaultFontType(2);
    ReRuv::SetDefaultFontThickness(5);
}

void RestoreGameFont() { ReRuv::SetDefaultFontSize(Game().interface.defaultFontSize); }

void DrawFilledBox(int x1, int y1, int x2, int y2, uint32_t colour, int opacity) {
    ReRuv::SetBlendModeAndParam(ReRuv::BlendAlpha, opacity);
    ReRuv::DrawBoxPrimitive(x1, y1, x2, y2, colour, true);
    ReRuv::SetBlendModeAndParam(ReRuv::BlendNone, 255);
}

void DarkenScreen(int opacity) {
    DrawFilledBox(0, 0, Game().values.screenWidth, Game().values.screenHeight,
                  ReRuv::GetScreenColorValue(0, 0, 0), opacity);
}

} // namespace Tarnel
