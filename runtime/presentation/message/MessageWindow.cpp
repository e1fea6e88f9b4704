/*
 * Shows one message at a time and takes it from opening to closing. UpdateFrame opens the window
 * when a pending text appears, lets it type, waits for keys and closes it; Draw paints the text
 * and the key sign without changing these states. The window talks to the rest of the game through
 * the shared WindowHandover: it reads the text and the requests to close there, and reports
 * whether it is open and fully shown.
 */
#include "runtime/presentation/message/MessageWindow.h"

#include "library/graphics/DrawSettings.h"
#include "library/graphics/Draws.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/GameIni.h"
#include "runtime/input/InputState.h"
#include "runtime/presentation/message/WindowHandover.h"
#include "runtime/presentation/state/SystemState.h"

#include <algorithm>
#include <utility>

namespace Tarnel {
namespace {

// Whether the player pressed confirm or cancel, or clicked in a game that lets the mouse do this.
bool PlayerGoesOn() {
    const InputState& input = Game().input;
    return input.buttonPressed[Confirm] || input.buttonPressed[Cancel] ||
           (Game().state.mouseOperation == 1 && input.mousePressed[LeftButton]);
}

} // namespace

// The window enters itself in the shared state and the destructor clears the entry, so one window
// should exist at a time, at a fixed address.
MessageWindow::MessageWindow() {
    Game().windows.messageWindow = this;
    LoadWindowImage();
}

MessageWindow::~MessageWindow() {
    sign.Release();
    Game().windows.messageWindow = nullptr;
}

void MessageWindow::LoadWindowImage() {
    sign.Release();
    // The prefix is needed because the method hides the free function of the same name.
    // `sign.frames` has to be at least 1 afterwards, since UpdateFrame takes a remainder with it.
    sign = Tarnel::LoadWindowImage(KeyWaitSign);
    signClock = 0;
    open = signVisible = false;
    openDelay = 0;
    text.InvalidateColors();
}

// The pending text stays until Close clears it; meanwhile `open` keeps UpdateFrame from opening it
// again.
void MessageWindow::OpenText() {
    WindowHandover& windows = Game().windows;
    open = windows.windowsBusy = true;
    text.typingSpeed = Game().state.defaultTypingSpeed;
    text.sourceText = windows.pendingMessageText;
    text.lastText.clear(); // so that the same text is typed anew, too
    openDelay = windows.messageOpenDelay;
    TextRenderer(text, 1, 1, false, 0);
    ComputePosition();
}

void MessageWindow::ComputePosition() {
    const GameValues& values = Game().values;
    const SystemState& state = Game().state;
    // -1 means the default place: a screen of 640 x 480 gives 640 / 40 = 16 and 480 * 9.5 / 15 =
    // 304. Other values are multiplied by the scale.
    text.x = float(state.messageWindowX == -1 ? values.screenWidth / 40
                                              : state.messageWindowX * values.screenScale);
    text.y = float(state.messageWindowY == -1 ? int(values.screenHeight * 9.5 / 15)
                                              : state.messageWindowY * values.screenScale);
}

void MessageWindow::UpdateFrame() {
    WindowHandover& windows = Game().windows;
    // The flag is cleared in each update and set again below while the text is complete. Its old
    // value tells whether the end of the text was already handled.
    const bool wasFullyShown = std::exchange(windows.messageFullyShown, false);
    // This is the state at the start of the update; opening or closing below shows here in the
    // next one.
    windows.messageOpen = open;
    signClock = (signClock + 1) % (sign.frames * UpdatesPerWindowFrame);
    if (openDelay >= 1) {
        // The position settings may have changed during the delay, so they are read again. Typing
        // starts with the next update.
        if (--openDelay == 0) ComputePosition();
        return;
    }
    text.AdvanceTyping();

    if (!open) {
        if (!windows.pendingMessageText.empty()) OpenText();
        return;
    }
    const bool alone = !windows.choicesFollowMessage;
    if (alone && windows.closeMessageRequest) return Close();
    // Read before `ReadTyped` may set it, so that the whole text shows for a frame.
    const bool closesByItself = text.autoClose;
    if (!wasFullyShown && text.IsFullyShown()) text.ReadTyped();
    if (text.waitingForKey) {
        // The return comes even after the key press, so the same press can't close the message as
        // well.
        signVisible = text.waitingForKey = !PlayerGoesOn();
        return;
    }
    if (!text.IsFullyShown()) return;
    windows.messageFullyShown = true;
    signVisible = alone;
    // A message with choices ignores the keys here and waits for `closeMessageAfterChoice`.
    if (alone ? PlayerGoesOn() || closesByItself : windows.closeMessageAfterChoice) Close();
}

void MessageWindow::Close() {
    WindowHandover& windows = Game().windows;
    signVisible = open = false;
    text.sourceText.clear();
    windows.ReleaseMessageWaiter();
    windows.closeMessageRequest = windows.windowsBusy = false;
    windows.pendingMessageText.clear();
    windows.LinkChoicesToMessage(false);
}

void MessageWindow::Draw() {
    if (signVisible && sign.IsLoaded()) DrawSign();
    if (openDelay >= 1) return;
    ReRuv::SetBlendModeAndParam(ReRuv::BlendNone, 255);
    TextRenderer(text, 1, 1, true, 0);
}

void MessageWindow::DrawSign() const {
    const SystemState& state = Game().state;
    const GameValues& values = Game().values;
    const int scale = values.screenScale;
    // The pictures of the sign stand one below the other in the image; the clock picks one by its
    // y.
    const int width = sign.cut.width, height = sign.cut.height / sign.frames;
    const int left = (state.signX - width / 2) * scale;
    // In unscaled units, like the settings it is compared with: a height of 480 at scale 2 gives
    // 464 / 2 = 232.
    const int lowest = int(values.screenHeight * 14.5 / 15) / scale;
    const int top = state.messageWindowY == -1
                        ? int(values.screenHeight * 14.2 / 15)
                        : std::max(std::min(lowest, state.messageWindowY + state.signYOffset), 0) * scale;

    if (DrawsInSoftware())
        ReRuv::SetBlendModeAndParam(ReRuv::BlendAlpha, 254);
    else
        ReRuv::SetBlendModeAndParam(ReRuv::BlendNone, 255);
    ReRuv::DrawGraphRegionStretched(left, top, left + width * scale, top + height * scale, 0,
                                    signClock / UpdatesPerWindowFrame * height, width, height, sign.cut.graph,
                                    true);
}

} // namespace Tarnel
