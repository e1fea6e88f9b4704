/*
 * Turns the events of the desktop's window into changes of `windowState`, then announces each
 * event to the listeners. Size changes are only recorded, with `formChanged` set for the next
 * message step. Focus changes are queued, and Window_ProcessActivation carries one out when it is
 * called. Repaints are tried at once and stay pending if the last one was too recent.
 */
#include "library/window/WindowProcedure.h"

#include "library/core/LibraryState.h"
#include "library/core/Log.h"
#include "library/core/Time.h"
#include "library/core/WindowListeners.h"
#include "library/window/Displays.h"
#include "library/window/MessagePump.h"
#include "library/window/ScreenServices.h"
#include "library/window/SystemServices.h"
#include "library/window/WindowForm.h"
#include "platform/desktop/ScreenPresenter.h"

#include <optional>
#include <utility>

namespace ReRuv {
namespace {

using Kind = Platform::WindowEvent::Kind;
using Size = Platform::WindowWish::Size;

constexpr int RepaintInterval = 64; // milliseconds

WindowMessageHook messageHook = nullptr;
// What the listeners were told last. Pause compares with it, so they hear of changes only.
bool paused = false;
bool repaintPending = false;
// Empty until the screen has been repainted once, so the first repaint is never held back.
std::optional<int> repaintTime;

void TellHook(int command) {
    if (messageHook) messageHook(command);
}

void Pause(bool pause) {
    if (std::exchange(paused, pause) != pause) AnnouncePause(pause);
}

void Close() {
    LogText("ウインドウを閉じようとしています\n");
    // A close state that is already set stays, so an end that the library began is not put down to
    // the player.
    if (windowState.closeState == CloseState::Open) windowState.closeState = CloseState::PlayerAsked;
    LogText("ウインドウが破棄されようとしています\n");
    windowState.closed = windowState.quitReceived = true;
    SetLibraryEndFlag();
    LogText("ソフトを終了する準備が整いました\n");
}

// A size that `windowState` doesn't know yet was chosen by the player, so the hook hears of it.
void TakeSize(Size size) {
    // Both values are needed before `size` is overwritten. The hook hears only of a step between
    // normal and large in window mode, not of a change from one large form to another.
    const bool wasLarge = windowState.size != Size::Normal, isLarge = size != Size::Normal;
    windowState.size = size;
    if (windowState.windowModeFlag && wasLarge != isLarge)
        TellHook(isLarge ? MaximizeCommand : RestoreCommand);
    ProcessWindowSize();
}

// A changed display mode harms nothing, so the program only adapts the window.
void FollowDisplays() {
    if (InRealFullScreen()) return;
    ForgetDisplayList();
    windowState.displayChanged = true;
    FollowRoom();
}

// Stretches a picture of a single pixel over the whole client area.
void PaintBackground(uint32_t color) {
    const IntSize client = ClientSize();
    Platform::PresentPicture({&color, sizeof color, 1, 1}, {0, 0, client.width, client.height}, false, false);
}

} // namespace

void Window_Procedure(const Platform::WindowEvent& event) {
    switch (event.kind) {
    case Kind::CloseAsked: Close(); break;
    case Kind::SizeChanged: TakeSize(event.size); break;
    case Kind::FrameChanged: FollowRoom(); break;
    case Kind::ResizeEnded: FollowPlayerSize(); break;
    case Kind::Activated: QueueActivation(true); break;
    case Kind::Deactivated: QueueActivation(false); break;
    case Kind::Exposed: PaintWindow(); break;
    case Kind::DisplaysChanged: FollowDisplays(); break;
    default: break; // input
    }
    // Comes after the switch, so that listeners find `windowState` already updated. Input events
    // change nothing above and are only passed on here.
    AnnounceEvent(event);
}

void ResetWindowProcedure() {
    paused = repaintPending = false;
    repaintTime.reset();
    ForgetQueuedActivations();
}

// Does nothing if the state is already known. `active` is written before the announcements, so
// listeners see the new value, and `activationInProgress` stays set until they have returned.
void Window_ProcessActivation(bool active) {
    if (active == windowState.active) return;
    windowState.activationInProgress = true;
    windowState.active = active;
    if (!active && InRealFullScreen()) { // gives the desktop its own display mode back
        Platform::MinimizeWindow();
        EnableDesktopComposition(1);
    }
    if (!windowState.windowModeFlag) ProcessWindowSize(); // it stays above all others only while it is active
    // In real full screen the loss of the focus pauses even with `keepRunning`. Gaining the focus
    // makes this false and so ends the pause.
    Pause(!active && (!windowState.keepRunning || InRealFullScreen()));
    AnnounceActivation(active);
    windowState.activationInProgress = false;
}

void ProcessWindowSize() { windowState.formChanged = true; }

void PaintWindow() {
    repaintPending = true;
    RepaintIfPending();
}

void RepaintIfPending() {
    if (!repaintPending) return;
    const int now = GetSystemMilliseconds();
    // The request stays pending for a later call. After a repaint at 1000, calls up to 1064 return
    // here and one at 1065 paints. If the clock has jumped back, the first comparison lets the
    // repaint through instead of blocking it for long.
    if (repaintTime && now >= *repaintTime && now - *repaintTime <= RepaintInterval) return;
    // Cleared before the repaint, so that a request made during it is kept for later.
    repaintPending = false;
    const ScreenFacts screen = screenServices.facts();
    if (!screen.running) return PaintBackground(screen.backgroundColor);
    repaintTime = now;
    windowState.inPaint = true;
    screenServices.repaint();
    windowState.inPaint = false;
}

int SendSystemCommand(int command) {
    TellHook(command);
    if (!windowState.mainWindow || (command != MaximizeCommand && command != RestoreCommand)) return 0;
    // A restore command in full screen still asks for the largest size.
    const bool isLarge = command == MaximizeCommand || !windowState.windowModeFlag; // full screen stays
    // As the size is recorded here, TakeSize sees no change when the desktop reports the same
    // size, and the hook is not told twice.
    windowState.size = isLarge ? LargestSize() : Size::Normal;
    ProcessWindowSize();
    return 0;
}

int SetWindowMessageHook(WindowMessageHook hook) {
    messageHook = hook;
    return 0;
}

} // namespace ReRuv
